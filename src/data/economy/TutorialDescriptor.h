#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/OrderedMap.h"
#include "data/world/EventSceneEntities.h"

// A page that explains something.
class TutorialDescriptor final {
public:
    static OrderedMap<int, TutorialDescriptor> Parse(std::string_view text);
    explicit TutorialDescriptor(const XmlElement& element);

    const std::string& Image() const;  // in the player's language

    int _id = 0;
    std::string _title, _message;  // localization keys
    std::string _image, _imageKR;
    int _width = 0, _height = 0;
    std::vector<EventSceneSpineDescriptor> _spines;
};
