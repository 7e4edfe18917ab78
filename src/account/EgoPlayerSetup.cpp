/*
 * Unpacks the login reply into the player. SetupAll hands the parts on in an order in which later
 * ones find what earlier ones have set; Setup reads the account's own record and passes it to
 * SetupBags and SetupTown. A false from any of these ends the setup, and members filled until then
 * keep their new values. The quest event switches come from the device's preferences instead,
 * under keys that OwnKey makes for the account, so that several accounts can share a device.
 */
#include <algorithm>
#include <nlohmann/json.hpp>

#include "account/BossRun.h"
#include "account/EgoPlayer.h"
#include "account/RecordManager.h"
#include "account/SmithCharges.h"
#include "account/items/ItemMarks.h"
#include "account/items/StorageManager.h"
#include "account/mail/MailDescriptor.h"
#include "account/mail/NoticeDescriptor.h"
#include "account/quests/EventQuestTrigger.h"
#include "account/quests/QuestManager.h"
#include "core/JsonHelper.h"
#include "engine/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/files/Preferences.h"

using engine::Preferences;

namespace {

constexpr int MOST_SLOTS = 10'000;  // more are no bag but a mistake

// The plain keys belong to the first account that has played here.
std::string KeyByNumber(std::string_view key, int playerId) {
    // The first number seen here is stored and then stays. If it was 7, player 7 uses "fighter" as
    // it is, while player 12 gets "fighter_12".
    constexpr const char* firstPlayer = "FirstPlayerId";
    Preferences& stored = Preferences::Current();
    if (!stored.Has(firstPlayer)) stored.SetInt(firstPlayer, playerId);
    return std::string(key) + (stored.GetInt(firstPlayer, 0) == playerId ? "" : "_" + std::to_string(playerId));
}

// Earlier versions knew every account by its number. The event switches are stored at each login.
void BringMemoriesForward(const EgoPlayer& player) {
    Preferences& stored = Preferences::Current();
    // The switches are the sign that this has been done. SetupQuestEvent stores them under the own
    // key, so this must run before it, or nothing would be carried over.
    if (stored.Has(player.OwnKey(EventQuestTrigger::EVENT_SWITCH))) return;
    for (const char* key : {EventQuestTrigger::EVENT_SWITCH, ItemMarks::LOCKED, ItemMarks::HIDDEN,
                            MailDescriptor::LocalKey, NoticeDescriptor::ShownNoticesKey})
        if (const std::string old = KeyByNumber(key, player.PlayerId()); stored.Has(old))
            stored.SetString(player.OwnKey(key), stored.GetString(old));
    // These are read under the plain key, whichever account is playing.
    for (const char* hero : {"fighter", "archer"}) stored.SetInt(player.OwnKey(hero), stored.GetInt(hero));
}

bool IsSlotCount(int count) { return count >= 0 && count <= MOST_SLOTS; }

// Logs the failure itself, so callers only decide whether to go on. 7 passes; 7.0 and "7" don't.
bool IsInt(const Json& node, const std::string& what) {
    if (node.is_number_integer()) return true;
    engine::log::Error("!" + what + ".IsInt: False");
    return false;
}

}  // namespace

// Each part relies on those before it. Without the first, or without a hero, nobody can play: then false.
bool EgoPlayer::SetupAll(const Json& reply) {
    const Json* part;
    // The player number read here goes into the keys of the stored switches, so it must be there
    // before the steps below.
    if (!JsonHelper::GetObjectField(reply, "player_info", part) || !Setup(*part)) return false;
    if (JsonHelper::GetObjectField(reply, "quest_info", part)) Quest().Setup(*part);
    if (!Created()) BringMemoriesForward(*this);
    SetupQuestEvent();
    if (JsonHelper::GetArrayField(reply, "characters_info", part))
        for (const Json& hero : *part) AddCharacter(hero);
    if (!SelectCharacter(ActorClass::ALL)) return false;
    if (JsonHelper::GetArrayField(reply, "inventory_info", part)) SetupInventory(*part);
    if (JsonHelper::GetArrayField(reply, "storage_info", part)) Storage().SetupItems(*part);
    if (JsonHelper::GetArrayField(reply, "tessaron_info", part)) Tessaron().Setup(*part);
    if (JsonHelper::GetArrayField(reply, "record_info", part)) Record().Setup(*part);
    // Runs last, when the bags and the storage have been filled.
    Quest().UpdateItemProgress();
    return true;
}

bool EgoPlayer::Setup(const Json& playerObj) {
    // Ties a key to the member it fills, so that read writes straight into the player. Going
    // through SetGold would count the balance as newly earned: from 0 to 500 it would add 500 to
    // _lbGold.
    struct Field {
        const char* key;
        int& value;
    };
    const auto read = [&](const Field& field) { return JsonHelper::GetIntField(playerObj, field.key, field.value, 0); };
    const Field needed[] = {{"player_id", _playerId},  {"crystal", _crystal}, {"rp", _rp},
                            {"level", _level},         {"exp", _exp},         {"gold", _gold},
                            {"chain_slot", _chainSlot}};
    const Field others[] = {{"adv_level", _advLevel}, {"adv_exp", _advExp},    {"lb_gold", _lbGold},
                            {"lb_rp", _lbRp},         {"lb_craft", _lbCraft},  {"lb_revival", _lbRevival},
                            {"lb_boss", _lbBoss},     {"lb_puzzle", _lbPuzzle}};
    if (!std::ranges::all_of(needed, [&](const Field& field) { return read(field); })) return false;
    if (!JsonHelper::GetStringField(playerObj, "name", _name)) return false;
    if (!SmithCharges::Instance().Setup(playerObj)) return false;
    // The results are ignored here, so a missing value doesn't stop the login.
    for (const Field& field : others) read(field);
    BossRun::Instance().Setup(playerObj);

    if (!SetupBags(playerObj) || !SetupTown(playerObj)) return false;
    // Needs _exp and _advLevel from above. The level that the experience table gives takes the
    // place of the one just read.
    UpdateLevel();
    _setupFinished = true;
    return true;
}

bool EgoPlayer::SetupBags(const Json& playerObj) {
    int slots, storageSlots;
    if (!JsonHelper::GetIntField(playerObj, "inven_slot_count", slots) || !IsSlotCount(slots)) return false;
    // The class name is needed, because the SetupBags of this class hides that of Player.
    Player::SetupBags(slots);
    // The storage is optional: without a valid count its bags aren't touched and the login goes
    // on.
    if (JsonHelper::GetIntField(playerObj, "storage_slot_count", storageSlots) && IsSlotCount(storageSlots))
        Storage().SetupBags(storageSlots);
    // Dates both sortings a full SORT_PAUSE back, so that the pause is already over at login.
    LastInvenSortingTime = LastStorageSortingTime = static_cast<float>(engine::Clock::Current().Now()) - SORT_PAUSE;
    return true;
}

bool EgoPlayer::SetupTown(const Json& playerObj) {
    const Json* field;
    if (!JsonHelper::GetArrayField(playerObj, "recipe_ids", field)) return false;
    _recipes.clear();
    for (const Json& id : *field) {
        // One bad recipe id fails the whole setup, whereas a bad portal id or shop level is logged
        // and left out.
        if (!IsInt(id, "rcpIdObj")) return false;
        _recipes.push_back(id.get<int>());
    }
    if (JsonHelper::GetArrayField(playerObj, "portal_ids", field)) {
        _portals.clear();
        for (const Json& id : *field)
            if (IsInt(id, "portalIdObj")) _portals.push_back(id.get<int>());
    }
    if (!JsonHelper::GetObjectField(playerObj, "shop_levels", field)) return false;
    _shopLevelDict.clear();
    // JSON keys are strings, so the shop's number has to be parsed: "3": 5 is stored as level 5
    // under 3.
    for (const auto& [shop, level] : field->items()) {
        int id;
        if (engine::ReadNumber(shop, id) && level.is_number_integer())
            _shopLevelDict[id] = level.get<int>();
        else
            engine::log::Error("no shop level: \"" + shop + "\": " + level.dump());
    }
    return true;
}

// Every server counts its players from the same number. Only a longer id is the account's alone.
std::string EgoPlayer::OwnKey(std::string_view key) const {
    // Up to 2147483647 the long id fits an int, and PlayerId() decides the key. With 5000000000,
    // "fighter" becomes "fighter_5000000000".
    if (std::in_range<int>(PlayerLongId())) return KeyByNumber(key, PlayerId());
    return std::string(key) + "_" + std::to_string(PlayerLongId());
}

void EgoPlayer::SetupQuestEvent() {
    const std::string stored = Preferences::Current().GetString(OwnKey(EventQuestTrigger::EVENT_SWITCH));
    // The false makes unreadable text give a discarded value instead of an exception. That is no
    // object, so the next check replaces it with an empty list of switches.
    Json switches = Json::parse(stored, nullptr, false);
    if (!switches.is_object()) switches = {{"event_switch", Json::array()}};  // never stored, or damaged
    Trigger().Setup(switches, Quest());
    EventTriggerSync();
}

void EgoPlayer::EventTriggerSync() {
    Preferences::Current().SetString(OwnKey(EventQuestTrigger::EVENT_SWITCH), Trigger().GetJsonObject().dump());
}
