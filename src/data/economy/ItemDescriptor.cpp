/*
 * Holds the rules that items of different kinds share: the bag for a type, its code in messages,
 * the look of a rarity, and the keys of the texts. The type drives most of this, so a new ItemType
 * needs a place in TYPE_CODES, TextKey and BagOf. Records are filled from XML through the
 * constructor, which leaves the shared attributes to Read, or in packed form through Fields.
 */
#include "data/economy/ItemDescriptor.h"

#include <algorithm>
#include <iterator>

#include "data/store/RecordXml.h"

namespace {

using ItemType = ItemDescriptor::ItemType;
using ItemRarity = ItemDescriptor::ItemRarity;

struct TypeCode {
    ItemType type;
    std::string_view code;
};
// Searched in both directions, so each type and each code may stand here only once. UNKNOWN has no
// entry: it is sent as "UN", and a code that isn't listed comes back as UNKNOWN.
constexpr TypeCode TYPE_CODES[] = {
    {ItemType::EQUIPPABLE, "EQ"}, {ItemType::USE, "US"},     {ItemType::SKILL, "SK"},  {ItemType::KEY, "KE"},
    {ItemType::RECIPE, "RE"},     {ItemType::QUEST, "QU"},   {ItemType::SPINEL, "SP"}, {ItemType::CLASS, "CL"},
    {ItemType::MATERIAL, "MA"},   {ItemType::EQRATIO, "ER"}, {ItemType::AVATAR, "AV"}, {ItemType::ETC, "ET"},
};

struct RarityLook {
    Color32 color;
    std::string sprite;
};
// The rarity's number is the index, so the rows must keep the order of ItemRarity: RARE is 4 and
// finds the fifth row.
const RarityLook& LookOf(ItemRarity rarity) {
    static const RarityLook looks[] = {
        {{0xFF, 0xFF, 0xFF, 0xFF}, "empty"},  // of none
        {{0x9D, 0x9D, 0x9D, 0xFF}, "poor"},      {{0xFF, 0xFF, 0xFF, 0xFF}, "common"},
        {{0x1E, 0xFF, 0x00, 0xFF}, "uncommon"},  {{0x00, 0x70, 0xDD, 0xFF}, "rare"},
        {{0xA3, 0x35, 0xEE, 0xFF}, "unique"},    {{0xFF, 0x80, 0x00, 0xFF}, "epic"},
        {{0xE6, 0xCC, 0x80, 0xFF}, "legendary"}, {{0xE6, 0xCC, 0x80, 0xFF}, "artifact"},
    };
    // As an unsigned number a negative rarity becomes very large, so one check catches both ends
    // and gives the look of none.
    const auto i = static_cast<std::size_t>(rarity);
    return looks[i < std::size(looks) ? i : 0];
}

// "usable_name_12": the texts of items stand in groups.
std::string TextKey(ItemType type, std::string_view text, int number) {
    std::string_view group;
    switch (type) {
        case ItemType::EQUIPPABLE:
            group = "equip";
            break;
        case ItemType::USE:
        case ItemType::SKILL:
        case ItemType::KEY:
        case ItemType::RECIPE:
        case ItemType::QUEST:
            group = "usable";
            break;
        case ItemType::SPINEL:
            group = "spinel";
            break;
        case ItemType::CLASS:
        case ItemType::MATERIAL:
        case ItemType::EQRATIO:
        case ItemType::ETC:
            group = "consumable";
            break;
        case ItemType::AVATAR:
            group = "avatar";
            break;
        case ItemType::UNKNOWN:
            // Without a known type there is no group, and the bare number is the key.
            return std::to_string(number);
    }
    return std::string(group) + std::string(text) + std::to_string(number);
}

}  // namespace

ItemDescriptor::Bag ItemDescriptor::BagOf(ItemType type) {
    if (type == ItemType::EQUIPPABLE) return Bag::EB;
    if (type == ItemType::AVATAR) return Bag::AB;
    // This relies on the enum's order: USE to QUEST are 20 to 24 and share a bag. A type put
    // between them lands there too, while SPINEL at 30 or MATERIAL at 41 goes to NB.
    return type >= ItemType::USE && type <= ItemType::QUEST ? Bag::UB : Bag::NB;
}

std::string ItemDescriptor::ClientToServerType(ItemType type) {
    const auto known = std::ranges::find(TYPE_CODES, type, &TypeCode::type);
    return std::string(known == std::end(TYPE_CODES) ? "UN" : known->code);
}

ItemDescriptor::ItemType ItemDescriptor::ServerToClientType(std::string_view code) {
    const auto known = std::ranges::find(TYPE_CODES, code, &TypeCode::code);
    return known == std::end(TYPE_CODES) ? ItemType::UNKNOWN : known->type;
}

Color32 ItemDescriptor::GetRarityColor(ItemRarity rarity) { return LookOf(rarity).color; }

std::string ItemDescriptor::GetRarityColorHex(ItemRarity rarity) {
    const Color32 color = GetRarityColor(rarity);
    // Six digits and the closing zero. Alpha is left out, so RARE gives "0070DD".
    char digits[7];
    std::snprintf(digits, sizeof digits, "%02X%02X%02X", color.r, color.g, color.b);
    return digits;
}

std::string ItemDescriptor::GetRaritySpriteName() const { return "border" + LookOf(_rarity).sprite + "_01"; }

std::string ItemDescriptor::GetRarityCoverName() const {
    // Costumes share one cover whatever their rarity; their border still shows it.
    return "cover" + (_type == ItemType::AVATAR ? "avatar" : LookOf(_rarity).sprite) + "_01";
}

std::string ItemDescriptor::GetLocalNameKey() const {
    // An EQUIPPABLE item with number 12 gives "equip_name_12"; without a number _name itself
    // serves as the key.
    return _descriptionNo > 0 ? TextKey(_type, "_name_", _descriptionNo) : _name;
}

std::string ItemDescriptor::GetLocalDescriptionKey() const {
    // There is no plain text to fall back on here as there is for the name, so the number is
    // returned, "0" by default.
    return _descriptionNo > 0 ? TextKey(_type, "_dec_", _descriptionNo) : std::to_string(_descriptionNo);
}

// ETC is set before the attributes are read, and the type in the XML then replaces it.
ItemDescriptor::ItemDescriptor(const XmlElement& element) : _type(ItemType::ETC) {
    RecordXml xml(element);
    xml("id", _id)("type", _type)("IconName", _iconName)("stackCount", _stackCount)("isViewInfo", _isViewInfo);
    Read(xml);
}

void ItemDescriptor::Read(RecordXml& xml) {
    // Derived classes call this from their own constructors, so an attribute belongs here only if
    // it has the same name in their tables.
    xml("kind", _kind)("name", _name)("desNo", _descriptionNo)("rarity", _rarity);
    xml.ByNumber("limitClass", _limitClass)("limitLevel", _limitLevel);
    xml("crystal", _crystal)("buyPrice", _value)("sellPrice", _sellValue)("throwable", _throwable);
    xml("propId", _propId)("decomposeId", _decomposeId);
}

void ItemDescriptor::Fields(BinaryHelper& packed) {
    // Values are told apart by position alone, so this order must match the packed table. The
    // stack count has only 16 bits there.
    packed.Serialize(_id, AsByte(_type), AsByte(_kind), _name, _iconName, _descriptionNo, AsByte(_rarity),
                     AsByte(_limitClass), AsByte(_limitLevel), _crystal, _value, _sellValue, Int16(_stackCount),
                     _throwable, _propId, _decomposeId, _isViewInfo);
}
