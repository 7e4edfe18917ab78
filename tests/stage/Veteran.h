/*
 * Gives tests a seasoned hero and a server that answers each request with a default reply. The
 * server is a member with its own initializer, so it exists before the constructor body asks for
 * its address. The account is set up first, since the skills and items go to its current
 * character.
 */
#pragma once

#include "account/items/EquippableItem.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "support/PlayedStage.h"
#include "support/PlayerInfo.h"
#include "support/RestServer.h"

// A server that is content with everything, and a hero who has played for a long time.
class Veteran : public PlayedStage {
protected:
    Veteran() {
        NetworkManager::Instance()->SetApiServerUrl(server.Url());
        account.Setup(PlayerInfo({{"name", "Maud"},
                                  {"crystal", 1000},
                                  {"level", 8},
                                  {"gold", 100000},
                                  {"inven_slot_count", 40},
                                  {"storage_slot_count", 25}}));
        Character& hero = *account.Current();
        hero.ResetSkillWithSkillSet({12101011, 12301011, 12102011, 12201011}, 3);
        for (int slot = 0; slot < Character::SKILL_EQUIP_SIZE; ++slot) hero.EquipSkill(slot, slot);
        for (const int id : {1152, 1852, 1952, 2052, 2152, 2252, 2352}) {
            // Each id is also passed as the last argument, so no two items share that value; the
            // part in the descriptor picks the slot.
            const auto item = std::dynamic_pointer_cast<EquippableItem>(
                ItemBase::CreateItem(id, ItemDescriptor::ItemType::EQUIPPABLE, id));
            item->ConvertUnique();
            hero.EquipBag().SlotFor(item->EquipDesc()->_part).SetItem(item, 1);
        }
    }

    RestServer server{[](const Json&) { return RestServer::Reply{}; }};
};
