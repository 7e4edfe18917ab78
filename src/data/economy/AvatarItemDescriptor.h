#pragma once

#include <vector>

#include "core/OrderedMap.h"
#include "data/economy/ItemDescriptor.h"
#include "data/store/RecordXml.h"

// Something to wear: a costume, or what EquippableItemDescriptor makes of it. There are many costumes, and few are seen
// in one run: apart from its id, a costume is read when it is first looked up.
class AvatarItemDescriptor : public ItemDescriptor {
public:
    MEMBER_ENUM(EquipPart, int, HEAD = 0, CHEST, THIGH, CUFF, R_HAND, FOOT, NECK, R_FINGER, L_FINGER, L_HAND, B_HAND,
                CAPE, UTILITY, MAX_NUMBER)

    // The slot of a hero's bag that takes a piece of this part. A weapon for both hands lies in the right one, and a
    // ring on the first finger unless that has one.
    static constexpr int WornSlot(EquipPart part, bool wearsARing = false) {
        using enum EquipPart;
        if (part == R_FINGER || part == L_FINGER) return static_cast<int>(wearsARing ? L_FINGER : R_FINGER);
        return static_cast<int>(part == B_HAND ? R_HAND : part);
    }

    static OrderedMap<int, AvatarItemDescriptor> Parse(std::string_view text);
    AvatarItemDescriptor() { _type = ItemType::AVATAR; }
    explicit AvatarItemDescriptor(const XmlElement& element);  // whose document outlives LazyParse

    void LazyParse();

    bool CanPreview() const override { return !_prefab.empty(); }
    bool IsWeapon() const { return IsKind(ItemKind::SWORD, ItemKind::DAGGER); }
    bool IsArmor() const { return IsKind(ItemKind::SHIELD, ItemKind::SHOES); }
    bool IsAccessory() const { return IsKind(ItemKind::NECKLACE, ItemKind::RING); }  // a cape is none of the three

    EquipPart _part = EquipPart::HEAD;
    std::string _prefab;             // its model; empty: it isn't seen on the hero
    std::vector<std::string> _deco;  // more models that belong to it
    int _effectId = 0;
    std::string _effectNode;  // the node of the model that carries the effect
    int _requiredItemId = 0;  // what the hero must wear before this can be bought

protected:
    void Read(RecordXml& xml);  // what costumes and equipment share

private:
    bool IsKind(ItemKind first, ItemKind last) const { return _kind >= first && _kind <= last; }

    XmlDocument _document;  // holds the element
    XmlElement _node;
};
