/*
 * Gives the hero a unit for the screens and dresses it later. Setup creates it and raises
 * _needEquipItem; the next Update puts on what the bags then hold, and hides the unit.
 */
#include "account/heroes/EgoCharacter.h"

#include "account/Player.h"
#include "account/items/ItemBase.h"
#include "core/ResourceManager.h"
#include "data/battle/PlayerDescriptor.h"
#include "shell/SceneManagerGame.h"
#include "units/Unit.h"

bool EgoCharacter::Setup(Player& owner, const Json& charObj) {
    const bool complete = Character::Setup(owner, charObj);
    // Depends on the descriptor and not on the result: a record with broken skills still gets its
    // unit.
    if (Desc()) MakeBaseInstance();
    return complete;
}

void EgoCharacter::MakeBaseInstance() {
    if (!SceneManagerGame::HasInstance()) return;  // nobody looks
    engine::Object* object = ResourceManager::Create("Prefab/Unit", SceneManagerGame::Instance()->UI3DRoot());
    Unit* unit = object ? object->Get<Unit>() : nullptr;
    if (!unit) return;
    object->SetLocalPosition({10, 10, 10});
    unit->SetHero(this);
    unit->Setup({.id = Desc()->_id,
                 .dir = Direction::NONE,
                 .team = ActorTeam::PLAYER,
                 .level = Owner()->Level(),
                 .advLevel = Owner()->AdvLevel(),
                 .layer = engine::layers::UI3D});
    // Being in the list, too, the unit receives later changes of level, equipment and skills.
    AddInstance(unit);
    _baseInstance = unit;
    _needEquipItem = true;
}

void EgoCharacter::Update() {
    // The flag stays raised until there is a unit to dress.
    if (!_needEquipItem || !BaseInstance()) return;
    _needEquipItem = false;
    Unit& unit = *BaseInstance();
    // For each part the avatar item goes on before the ordinary equipment.
    for (int part = 0; part < EquipBag().MaxSlotNumber(); ++part)
        for (Equipment* bag : {&AvatarEquipBag(), &EquipBag()})
            if (const auto item = std::dynamic_pointer_cast<AvatarItem>(bag->GetSlot(part)->Item())) unit.Equip(item);
    unit.Restore(0);
    unit.Host().SetActive(false);
}
