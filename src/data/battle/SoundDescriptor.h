/*
 * Declares a sound's table record, whose fields hold zero or empty text until the element
 * constructor reads them.
 */
#pragma once

#include <string>
#include <string_view>

#include "core/OrderedMap.h"
#include "engine/base/Xml.h"

class SoundDescriptor final {
public:
    static OrderedMap<int, SoundDescriptor> Parse(std::string_view text);
    explicit SoundDescriptor(const XmlElement& element);

    int _id = 0;
    std::string _name;  // in Sound/
    float _volume = 0;
};
