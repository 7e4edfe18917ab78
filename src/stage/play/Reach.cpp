/*
 * Finds things near an actor and lets them interact with it, and puts new items into the player's
 * bags. How far a hero reaches is summed from his passives, while other actors only touch what
 * they collide with. Calling in items uses a fixed distance instead and leaves things of other
 * types alone.
 */
#include "stage/play/Reach.h"

#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "account/items/ItemBase.h"
#include "actors/actions/ActorActionDie.h"
#include "data/battle/PassiveSkill.h"
#include "engine/base/Log.h"
#include "stage/StageInstance.h"
#include "stage/hud/StageHud.h"
#include "stage/map/Map.h"
#include "units/Prop.h"
#include "units/Unit.h"

namespace {

using PropType = ActorDescriptor::ActorType;

constexpr int CALLING_DISTANCE = 7;  // from which things come along to another stage

int SumOf(const Unit& hero, PassiveType type) {
    int sum = 0;
    for (const auto& passive : hero.Passives())
        if (passive->Desc()._type == type) sum += static_cast<int>(passive->Value());
    return sum;
}

// Whether a thing stands on the hero, or at most so many cells away.
bool IsInReach(const Unit& hero, int x, int y, const Prop& prop, int reach) {
    // The reach extends from the edges of the hero's whole body. With x 10, width 2 and reach 1,
    // things from x 9 to 12 count; with reach 0 only 10 and 11, his own cells.
    return prop.x() >= x - reach && prop.x() < x + reach + hero.Width() && prop.y() >= y - reach &&
           prop.y() < y + reach + hero.Height();
}

bool IsBreakable(const Prop& prop) {
    const ActorDescriptor& desc = *prop.Desc();
    return desc._blockable && desc._destroyable && desc._type != PropType::TREASURE_BOX &&
           desc._type != PropType::CRYSTAL_BOX;
}

}  // namespace

void reach::InteractProp(StageInstance& floor, Actor& actor, int x, int y, bool pickupItems) {
    const Unit* hero = pickupItems && &actor == floor.Player() ? floor.Player() : nullptr;
    // One cell around the hero is picked up even without passives, but breaking starts at 0, which
    // covers just the cells he stands on.
    const int pickUp = hero ? 1 + SumOf(*hero, PassiveType::GET_ITEM_RANGE) : 0;
    const int breaking = hero ? SumOf(*hero, PassiveType::DESTROY_NEARBY_PROP) : 0;
    // The loop runs over a copy, because an interaction or a kill can change the floor's own list
    // meanwhile.
    const auto props = floor.Props();
    for (const auto& prop : props) {
        if (!prop) continue;
        if (hero ? IsInReach(*hero, x, y, *prop, pickUp) : prop->TestCollision(&actor)) prop->Interact(&actor);
        // The interaction above may have removed the thing, so it is tested once more before it is
        // broken.
        if (hero && prop && IsBreakable(*prop) && IsInReach(*hero, x, y, *prop, breaking) &&
            !floor.CurrentMap()->IsCollision(prop->Cell()))
            ActorActionDie::Kill(*prop, &actor);
    }
}

void reach::PickAllNearbyItems(StageInstance& floor, Actor& target) {
    const auto props = floor.Props();
    for (const auto& prop : props) {
        if (!prop || prop->Desc()->_type != PropType::ITEM) continue;
        int distance = 0;
        Actor::CalcDirection(target.x(), target.y(), prop->x(), prop->y(), distance);
        if (distance <= CALLING_DISTANCE) prop->Interact(&target);
    }
}

std::optional<reach::Slots> reach::AddItemOverlay(StageInstance& floor, ItemDescriptor::ItemType type, int id,
                                                  int count) {
    const auto item = InventoryManager::MakeNewItem(type, id);
    if (!item) return std::nullopt;
    const auto added = EgoPlayer::Instance().AddItemLikeServer(item, count);
    // An empty result means that no slot has taken anything. It must be ruled out here, as the
    // first slot is read below.
    if (added.empty()) {
        engine::log::Error("failed to add items into inven");
        return std::nullopt;
    }
    // Equipment is shown from the slot it went into, other items from their descriptor with the
    // count.
    if (type == ItemDescriptor::ItemType::EQUIPPABLE)
        floor.Hud().ShowNewItem(*added.begin()->first);
    else
        floor.Hud().ShowNewItem(*item->Desc(), count);
    return Slots(added.begin(), added.end());
}
