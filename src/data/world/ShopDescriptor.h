#pragma once

#include <string>
#include <vector>

#include "data/store/DescriptorBase.h"
#include "data/store/RecordXml.h"

// A building of a town and the screen that it opens. What it sells stands in the shop levels.
class ShopDescriptor final : public DescriptorBase {
public:
    static constexpr int BLACKSMITH_ID = 1001011;

    ShopDescriptor() = default;
    explicit ShopDescriptor(const XmlElement& element);

    int _id = 0;
    std::string _name;          // a localization key
    std::string _ambientSound;  // played when the screen opens
    std::string _sprite;        // at night with another on top, whose name ends in "_effect"
    int _x = 0, _y = 0, _width = 0, _height = 0;
    std::string _npc, _subNpc;                               // who runs it, and who stands in during a certain quest
    std::string _bg;                                         // the picture behind the screen
    float _tweenMin = 0, _tweenMax = 0, _tweenDuration = 0;  // how the night sprite pulses
    std::vector<int> _tutorailIds;                           // what the help button shows

protected:
    void Fields(BinaryHelper& packed) override;
};
