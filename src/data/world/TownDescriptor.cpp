/*
 * Fills a town and its shops from an XML element, and lists the same members for the packed form.
 */
#include "data/world/TownDescriptor.h"

#include "data/store/XmlTable.h"

TownDescriptor::TownDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("name", _name)("sprite", _sprite)("x", _x)("y", _y)("width", _width)("height", _height);
    // Children gets no name here, so the child elements are all read as shops.
    _shops = ReadRecords<ShopDescriptor>(xml.Children());
}

void TownDescriptor::Fields(BinaryHelper& packed) {
    packed.Serialize(_id, _name, _sprite, _x, _y, _width, _height, _shops);
}
