#pragma once

#include <string>
#include <string_view>

#include "data/Kinds.h"
#include "data/store/DescriptorBase.h"
#include "engine/base/Enum.h"
#include "engine/base/Math.h"
#include "engine/base/Xml.h"

class RecordXml;

// What every item of the game has, whatever its kind. The classes derived from it are the tables in which items stand;
// TableManager::FindItem looks one up by its type and id.
class ItemDescriptor : public DescriptorBase {
public:
    MEMBER_ENUM(ItemType, int, UNKNOWN = 0, EQUIPPABLE = 10, USE = 20, SKILL, KEY, RECIPE, QUEST, SPINEL = 30,
                CLASS = 40, MATERIAL, EQRATIO, AVATAR = 50, ETC = 90)
    MEMBER_ENUM(ItemKind, int, UNKNOWN = 0, SWORD, AXE, BOW, LONGBOW, B_SWORD, B_AXE, DAGGER, SHIELD, HELMET, ARMOR,
                LEGS, GLOVE, SHOES, CAPE, NECKLACE, RING, HEAL, KEY, SKILL, RECIPE, QUEST, CLASS, EQRATIO, BASIC,
                LEATHER, METAL, BRICK, JEWEL, MATERIAL, UTILITY, SPINEL)
    MEMBER_ENUM(ItemRarity, int, POOR = 1, COMMON, UNCOMMON, RARE, UNIQUE, EPIC, LEGENDARY, ARTIFACT)

    // The bags of an account, and of its storage, by what they hold; then what a hero wears. So the server calls them,
    // and in this order it looks for what is used up, as the game does.
    MEMBER_ENUM(Bag, int, EB = 0, NB, UB, AB, ES, AS)
    static Bag BagOf(ItemType type);

    static constexpr Color32 POSITIVE_COLOR{0x77, 0x96, 0xE7, 0xFF};  // of a gain
    static constexpr Color32 NEGATIVE_COLOR{0xA0, 0x2E, 0x2E, 0xFF};  // of a loss, and of what the hero can't meet

    // The two letters that stand for a type in messages to and from the server.
    static std::string ClientToServerType(ItemType type);
    static ItemType ServerToClientType(std::string_view code);

    static Color32 GetRarityColor(ItemRarity rarity);
    static std::string GetRarityColorHex(ItemRarity rarity);  // "1EFF00", for colour tags in labels
    // The sprites around and over an item's slot.
    std::string GetRaritySpriteName() const;
    std::string GetRarityCoverName() const;

    virtual std::string GetLocalNameKey() const;
    virtual std::string GetLocalDescriptionKey() const;
    virtual bool CanPreview() const { return false; }  // whether there is a model to look at

    int _id = 0;
    ItemType _type = ItemType::UNKNOWN;
    ItemKind _kind = ItemKind::UNKNOWN;
    std::string _name;
    std::string _iconName;
    int _descriptionNo = 0;  // of its name and description; without one, _name is shown
    ItemRarity _rarity{};
    ActorClass _limitClass = ActorClass::ALL;  // who may use it, and from which player level on
    int _limitLevel = 0;
    int _crystal = 0;    // its price in crystals,
    int _value = 0;      // in gold,
    int _sellValue = 0;  // and what a shop gives for it
    int _stackCount = 0;
    bool _throwable = false;
    int _propId = 0;       // how it lies on the floor of a dungeon
    int _decomposeId = 0;  // what taking it apart gives; 0: it can't be taken apart
    bool _isViewInfo = false;

protected:
    ItemDescriptor() = default;
    explicit ItemDescriptor(const XmlElement& element);
    void Read(RecordXml& xml);  // what costumes and equipment have as well
    void Fields(BinaryHelper& packed) override;
};
