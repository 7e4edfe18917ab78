#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "data/economy/AvatarItemDescriptor.h"
#include "engine/scene/Object.h"

class AvatarItem;
class Unit;

// Dresses the model of a unit: body pieces move with its nodes, weapons, shields and some helmets hang from them.
class UnitModelController {
public:
    using EquipPart = AvatarItemDescriptor::EquipPart;

    struct Look {
        std::string prefab;  // below "Prefab/Item/"; of a UTILITY the id of an effect
        EquipPart part{};
        std::vector<std::string> decoList;
        int effectId = 0;
        std::string effectNode;  // where the effect hangs
    };
    static Look LookOf(const AvatarItemDescriptor& desc);

    void Setup(Unit* target);
    // False when there is nothing to show, or no place for it. Before the unit has a model, it is kept for later.
    bool EquipModel(const Look& look, bool previewMode = false);
    void EquipRandomModels();  // one each of the weapons, shields and helmets that the unit's record offers
    bool UnequipModel(const AvatarItem& item, bool useBaseModel);  // with its body below, if it has any
    engine::Object* WeaponObj() const { return _weaponObj; }

private:
    struct Place;
    static const Place* PlaceOf(EquipPart part);
    bool Wear(engine::Object& model, engine::Object* point, const Place& place, const std::string& item);
    void RemoveUtility();
    void AddItemEffect(engine::Object& model, const Look& look);

    engine::Ref<Unit> _target;
    engine::Ref<engine::Object> _weaponObj;
    int _utility = 0;  // the effect that is worn
};
