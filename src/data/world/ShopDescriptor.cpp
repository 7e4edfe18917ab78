/*
 * Fills a shop from its XML element and lists the same members for the packed form; a new member
 * has to go into both.
 */
#include "data/world/ShopDescriptor.h"

ShopDescriptor::ShopDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("name", _name)("ambient_sound", _ambientSound)("sprite", _sprite);
    xml("x", _x)("y", _y)("width", _width)("height", _height);
    xml("npc", _npc)("sub_npc", _subNpc)("bg", _bg);
    xml("tween_min", _tweenMin)("tween_max", _tweenMax)("tween_duration", _tweenDuration);
    xml("tutorialIds", _tutorailIds);
}

void ShopDescriptor::Fields(BinaryHelper& packed) {
    // The packed data follows this order, so the two can only change together.
    packed.Serialize(_id, _name, _ambientSound, _sprite, _x, _y, _width, _height, _npc, _subNpc, _bg, _tweenMin,
                     _tweenMax, _tweenDuration, _tutorailIds);
}
