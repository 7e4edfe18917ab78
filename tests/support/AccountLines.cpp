/*
 * Puts what the account of the running game holds into lines of text, and tells two such lists
 * apart. AccountLines reads the singletons EgoPlayer and SmithCharges and gives a line for each
 * number, quest, filled slot, set gem and hero. A line is a few words, a JSON record, or both, so
 * two accounts can be compared as plain strings. Difference takes two lists and names the lines
 * that one has and the other lacks, whatever their order.
 */
#include "support/AccountLines.h"

#include <nlohmann/json.hpp>
#include <set>

#include "account/EgoPlayer.h"
#include "account/SmithCharges.h"
#include "account/items/EquippableItem.h"
#include "account/items/ItemInstanceInfo.h"
#include "account/items/SpinelItem.h"
#include "account/items/StorageManager.h"
#include "account/quests/QuestManager.h"

std::vector<std::string> AccountLines() {
    EgoPlayer& player = EgoPlayer::Instance();
    const auto& storage = player.Storage().Bags();
    std::vector<std::string> lines;
    const std::pair<const char*, int> numbers[] = {
        {"gold", player.Gold()},
        {"crystal", player.Crystal()},
        {"rp", player.Rp()},
        {"exp", player.Exp()},
        {"level", player.Level()},
        {"adventure exp", player.AdvExp()},
        {"free decompositions", SmithCharges::Instance().ChargedDecomposeCount},
        {"adventure level", player.AdvLevel()},
        {"chain slots", player.ChainSlot()},
        {"slots", player.NormalBag().MaxSlotNumber()},
        {"storage slots", storage[0].MaxSlotNumber()},
        {"gold for the rankings", player.LbGold()},
        {"research points for the rankings", player.LbRp()},
        {"crafts for the rankings", player.LbCraft()},
    };
    // Gold of 120 becomes "gold 120".
    for (const auto& [name, number] : numbers) lines.push_back(name + (" " + std::to_string(number)));
    lines.push_back("recipes " + Json(player.Recipes()).dump());
    for (const auto& [id, quest] : player.Quest().ProgressDict())
        lines.push_back("quest " + quest->GetJsonObject().dump());

    // The owner is put in front of the record, so the same item carried and stored gives two
    // different lines. The hero stays 0 for bags that belong to no hero.
    const auto add = [&](const std::string& owner, const ItemBag& bag, const char* location, int hero = 0) {
        for (const auto& slot : bag.Slots()) {
            if (slot->IsEmpty()) continue;
            lines.push_back(owner + ItemInstanceInfo::MakeRecord(*slot, location, hero).dump());
            const auto equipment = std::dynamic_pointer_cast<EquippableItem>(slot->Item());
            // The cast gives null for what can't be worn, and such a slot has no gems to list.
            if (!equipment) continue;
            for (const std::int64_t id : equipment->SpinelItemIds()) {
                Json gem = {{"ud", id}};
                // A gem whose id finds nothing still gets its line, with "ud" alone.
                if (const auto item = player.Tessaron().FindSpinel(id)) ItemInstanceInfo::AddOwnFields(gem, *item);
                lines.push_back("set " + gem.dump());
            }
        }
    };
    constexpr const char* locations[] = {"EB", "NB", "UB", "AB"};
    // The index picks both the bag and its name, so the two orders must agree. Storage below uses
    // the first three names.
    for (int i = 0; i < 4; ++i) add("", *player.ItemBags()[i], locations[i]);
    for (int i = 0; i < 3; ++i) add("stored ", storage[i], locations[i]);
    for (const auto& hero : player.Heroes()) {
        add("", hero->EquipBag(), "ES", hero->CharId());
        add("", hero->AvatarEquipBag(), "AS", hero->CharId());
        lines.push_back(hero->Name() + hero->MakeSkillsJson().dump() + hero->MakeSkillSetsJson().dump());
    }
    return lines;
}

std::string Difference(const std::vector<std::string>& device, const std::vector<std::string>& server) {
    std::string text;
    // Multisets sort the lines, which set_difference needs, and keep equal ones: two on the device
    // against one on the server leave one "device: " line.
    const std::multiset<std::string> a(device.begin(), device.end()), b(server.begin(), server.end());
    std::vector<std::string> only;
    std::ranges::set_difference(a, b, std::back_inserter(only));
    for (const auto& line : only) text += "device: " + line + "\n";
    // Without this the device's lines would come out a second time as the server's.
    only.clear();
    std::ranges::set_difference(b, a, std::back_inserter(only));
    for (const auto& line : only) text += "server: " + line + "\n";
    return text;
}
