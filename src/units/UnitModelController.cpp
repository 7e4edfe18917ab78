/*
 * Puts garments, weapons and effects on a unit's model and takes them off again. PlaceOf tells
 * whether a part is a child of the model or hangs from a point of it, and both EquipModel and
 * UnequipModel go by that. Garments are found again by the names they were given, pieces in the
 * hands as children of their point, and effects by the part noted in WornEffect. Setup has to name
 * the unit first; while that has no model, looks go to its reserved list instead.
 */
#include "units/UnitModelController.h"

#include <algorithm>

#include "account/items/ItemBase.h"
#include "core/EngineHelper.h"
#include "core/ResourceManager.h"
#include "core/Well512.h"
#include "data/battle/EffectDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "units/Unit.h"

using engine::Object;

// How a part of the equipment is worn: as a garment, which is a child of the model, or hanging from a point of it. A
// helmet hangs on models that have a point for it.
struct UnitModelController::Place {
    EquipPart part;
    const char *garment = nullptr, *point = nullptr;
    int baseModel = -1;  // index into those of the record, which are below; -1: none
};

// The table is static, so the pointer stays valid. UTILITY has neither garment nor point, and has
// to be handled before Wear.
const UnitModelController::Place* UnitModelController::PlaceOf(EquipPart part) {
    static constexpr Place places[] = {
        {EquipPart::HEAD, "head", "helmetpoint_01", 0}, {EquipPart::CHEST, "chest", nullptr, 1},
        {EquipPart::THIGH, "thigh", nullptr, 2},        {EquipPart::CUFF, "cuff", nullptr, 3},
        {EquipPart::FOOT, "foot", nullptr, 4},          {EquipPart::CAPE, "cape"},
        {EquipPart::R_HAND, nullptr, "weaponpoint_01"}, {EquipPart::B_HAND, nullptr, "weaponpoint_01"},
        {EquipPart::L_HAND, nullptr, "shieldpoint_01"}, {EquipPart::UTILITY},
    };
    const auto* place = std::ranges::find(places, part, &Place::part);
    return place == std::end(places) ? nullptr : place;  // rings and necklaces are too small to be seen
}

namespace {

std::shared_ptr<engine::Template> LoadItem(const std::string& name) {
    auto item = ResourceManager::Load<engine::Template>("Prefab/Item/" + name);
    if (!item) engine::log::Warning(name + " does not exist.!!");
    return item;
}

// A garment finds the nodes that it moves with among those of its parent.
Object* PutOn(Object& parent, const std::string& item, const std::string& name = "") {
    Object* worn = engine::Scene::Current().Instantiate(LoadItem(item).get(), &parent);
    if (worn && !name.empty()) worn->SetName(name);
    return worn;
}

// The effect of a piece hangs from a node of the body, and would outlast the piece.
struct WornEffect final : engine::Component {
    UnitModelController::EquipPart part{};
};

// R_HAND and B_HAND share one point, so the effect of either weapon goes when the other is put on
// or taken off.
void RemoveItemEffect(const Object& model, UnitModelController::EquipPart part) {
    using enum UnitModelController::EquipPart;
    const auto isWeapon = [](auto worn) { return worn == R_HAND || worn == B_HAND; };
    for (WornEffect* effect : model.GetAllInChildren<WornEffect>())
        if (effect->part == part || (isWeapon(effect->part) && isWeapon(part))) effect->Host().Destroy();
}

// For "chest" this removes what has chest_main or chest_deco in its name, one node after another
// until none is found. The names given in Wear and EquipModel have to keep to this pattern.
void TakeOff(const Object& model, const std::string& garment) {
    for (const char* layer : {"_main", "_deco"})
        while (Object* worn = EngineHelper::FindNodeContains(&model, garment + layer)) worn->Destroy();
}

}  // namespace

UnitModelController::Look UnitModelController::LookOf(const AvatarItemDescriptor& desc) {
    return {desc._prefab, desc._part, desc._deco, desc._effectId, desc._effectNode};
}

void UnitModelController::Setup(Unit* target) { _target = target; }

bool UnitModelController::EquipModel(const Look& look, bool previewMode) {
    if (look.prefab.empty() || !_target) return false;
    Object* model = _target->ModelObj();
    // True means here only that the look is reserved; LazyInit puts it on later. The preview mode
    // isn't kept with it.
    if (!model) {
        LoadItem(look.prefab);  // so that it is there when the unit is first seen
        _target->ReservedEquipItems().push_back(look);
        return true;
    }

    const Place* place = PlaceOf(look.part);
    if (!place) return false;
    Object* point = place->point ? EngineHelper::FindNodeRecursive(model, place->point) : nullptr;
    // For this part the prefab is the number of an effect on the unit. The old effect has to go
    // first, as reading the new number overwrites _utility.
    if (look.part == EquipPart::UTILITY) {
        RemoveUtility();
        if (engine::ReadNumber(look.prefab, _utility)) _target->AddEffect(_utility, nullptr, true, 0, previewMode);
    } else if (!Wear(*model, point, *place, look.prefab)) {
        return false;
    }
    RemoveItemEffect(*model, look.part);
    for (const std::string& deco : look.decoList) {
        // The decoration of a garment gets a name such as chest_deco, by which TakeOff finds it
        // later. One at a point isn't renamed.
        const std::string name = place->garment && !point ? place->garment + std::string("_deco") : "";
        if (!deco.empty() && !PutOn(point ? *point : *model, deco, name)) return false;
    }
    AddItemEffect(*model, look);
    return true;
}

void UnitModelController::RemoveUtility() { _target->RemoveEffect(std::exchange(_utility, 0)); }

bool UnitModelController::Wear(Object& model, Object* point, const Place& place, const std::string& item) {
    if (!point && !place.garment) {
        engine::log::Warning(std::string(place.point) +
                             " is NOT FOUND !! actorId=" + std::to_string(_target->Desc()->_id));
        return false;
    }
    // Tried before anything is taken off, so that a missing prefab leaves the old piece on.
    if (!LoadItem(item)) return false;
    if (!point) {
        TakeOff(model, place.garment);
        PutOn(model, item, place.garment + std::string("_main"));
        return true;
    }
    // The points of the hands are emptied first, decorations included; the one for a helmet is
    // not.
    if (!place.garment) point->DestroyChildren();
    Object* worn = PutOn(*point, item);
    // Kept for Unit::WeaponTrail, which looks for the trail below it. Shields aren't noted.
    if (place.part == EquipPart::R_HAND || place.part == EquipPart::B_HAND) _weaponObj = worn;
    return true;
}

void UnitModelController::AddItemEffect(Object& model, const Look& look) {
    if (look.effectId <= 0 || look.effectNode.empty()) return;
    Object* node = EngineHelper::FindNodeRecursive(&model, look.effectNode);
    const EffectDescriptor* desc = TableManager::Instance().FindEffect(look.effectId);
    if (!node || !desc) return;
    Object* effect = ResourceManager::Create("Prefab/Effect/" + desc->_name, node);
    if (!effect) return;
    effect->SetName(std::to_string(look.effectId));
    effect->Add<WornEffect>().part = look.part;
}

// Each list that isn't empty gives one model; an empty one leaves its part as it is.
void UnitModelController::EquipRandomModels() {
    const ActorDescriptor& desc = *_target->Desc();
    const std::pair<const std::vector<std::string>&, EquipPart> choices[] = {{desc._weaponModels, EquipPart::R_HAND},
                                                                             {desc._shieldModels, EquipPart::L_HAND},
                                                                             {desc._helmetModels, EquipPart::HEAD}};
    for (const auto& [models, part] : choices)
        if (!models.empty()) EquipModel({Well512::Pick(models), part});
}

bool UnitModelController::UnequipModel(const AvatarItem& item, bool useBaseModel) {
    const AvatarItemDescriptor* desc = item.AvatarDesc();
    if (!desc || !_target) return false;
    const Place* place = PlaceOf(desc->_part);
    Object* model = _target->ModelObj();
    Object* point = place && place->point ? EngineHelper::FindNodeRecursive(model, place->point) : nullptr;

    std::string base;
    // Only garments go back to a base model, for THIGH the one at index 2. If the record has none
    // there, the call ends before anything is taken off.
    if (useBaseModel && !point && place && place->baseModel >= 0) {
        const std::vector<std::string>& models = _target->Desc()->_baseModels;
        const auto index = static_cast<std::size_t>(place->baseModel);
        if (index >= models.size() || models[index].empty()) return false;
        base = models[index];
    }
    // Nothing is worn yet, so the waiting looks of this part are dropped, and the base model, if
    // one is wanted, is reserved behind the others.
    if (!model) {
        std::erase_if(_target->ReservedEquipItems(), [&](const Look& look) { return look.part == desc->_part; });
        return base.empty() || EquipModel({base, desc->_part});
    }

    if (desc->_part == EquipPart::UTILITY) {
        RemoveUtility();
    } else if (point && !place->garment) {
        point->DestroyChildren();
    } else if (place && place->garment && !point) {
        // Loaded first, so that the unit doesn't end up with neither garment.
        if (!base.empty() && !LoadItem(base)) return false;
        TakeOff(*model, place->garment);
        if (!base.empty()) PutOn(*model, base, place->garment + std::string("_main"));
    }
    RemoveItemEffect(*model, desc->_part);
    return true;
}
