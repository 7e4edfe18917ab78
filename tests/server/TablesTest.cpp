/*
 * Fits accounts to tables that lack some records, and checks that a player is told nothing of what
 * is gone and has it again once the full tables are back. LogIn plays a login without a server: it
 * loads the saved state into a new account and fits that to the given tables. State is compared
 * for what is kept, Everything for what the game is told. The tests start from the account that
 * Rich builds and differ in what happens between the logins. The last two use a real server, whose
 * tables change while the player stays logged in.
 */
#include <random>

#include "data/battle/PlayerDescriptor.h"
#include "data/battle/SkillDescriptor.h"
#include "data/economy/CraftDescriptor.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/QuestDescriptor.h"
#include "data/economy/SpinelItemDescriptor.h"
#include "server/Account.h"
#include "server/ServerAccount.h"
#include "support/Tables.h"

namespace tables_test {

using server::Account, server::Bag, server::Item, server::Place;
using Type = Item::Type;
using Others = std::map<std::string, engine::TextAsset>;

// Authors change the tables, and players keep their accounts.
class OldAccounts : public FreshWorld {
protected:
    // The ids from WELCOME to WELCOME + 4 are the five levels of one skill, so level 5 is WELCOME
    // + 4.
    static constexpr int WELCOME = 12101011, BASH = 12102011, RUSH = 12301011, SWORD = 1153, SHIELD = 1811,
                         SMITH = 1001011;
    static constexpr int RIGHT = AvatarItemDescriptor::WornSlot(AvatarItemDescriptor::EquipPart::R_HAND),
                         LEFT = AvatarItemDescriptor::WornSlot(AvatarItemDescriptor::EquipPart::L_HAND);

    // Reads each listed table from its file unless others has one of that name. A name in others
    // that isn't in the list has no effect, so a test that replaces a further table has to add it
    // here.
    static std::unique_ptr<TableManager> Tables(const Others& others = {}) {
        auto tables = std::make_unique<TableManager>();
        for (const std::string name :
             {"initData", "pcData", "skillData", "pcSkillLvSetData", "consumableItem", "avatarItem", "usableItem",
              "spinelItem", "equippableItem", "questData", "shopLevelData", "World"}) {
            engine::TextAsset asset;
            asset.bytes = ReadTable(name);
            const auto other = others.find(name);
            EXPECT_TRUE(tables->LoadTable(name, other == others.end() ? asset : other->second));
        }
        return tables;
    }
    // Works on a copy made from the state, so the account passed in stays as it was and can be
    // compared afterwards.
    static Account LogIn(const Account& account, const TableManager& tables) {
        Account loaded;
        loaded.Load(account.State(), tables);
        loaded.FitTo(tables);
        return loaded;
    }
    static Json Skill(int id, int level) { return {{"level", level}, {"skill_id", id}, {"slot_id", -1}}; }
    // A worn shield and a sword with two gems, at the smith's highest level.
    Account Rich() const {
        Account al;
        al.Start(*all);
        al.heroes[0]["skills"] = {Skill(WELCOME + 4, 5), Skill(BASH, 1), Skill(RUSH, 1)};
        // The sets hold positions in the list of skills, not ids, with -1 for an empty place.
        // Without BASH at position 1, RUSH moves from 2 to 1, and {0, 1, 2, -1} has to become {0,
        // -1, 1, -1}.
        al.heroes[0]["skill_sets"] = {{0, 1, 2, -1}, {1, -1, 0, 2}};
        // The sword names its gems by id only; the gems themselves are in al.gems, and both sides
        // have to agree.
        al.bags.all[{.bag = Bag::EB, .slot = 3}] = {
            .id = 70, .type = Type::EQUIPPABLE, .kind = SWORD, .more = {{"sp", {90, 91}}}};
        al.bags.all[{Bag::ES, 1, LEFT}] = {.id = 71, .type = Type::EQUIPPABLE, .kind = SHIELD};
        al.gems = {{.id = 90, .type = Type::SPINEL, .kind = 1000001},
                   {.id = 91, .type = Type::SPINEL, .kind = 1000002}};
        al.info["shop_levels"][std::to_string(SMITH)] = 5;
        // The run belongs to hero 1, so it has to go when he does.
        al.info.update({{"bossrun_start_floor_id", 2}, {"bossrun_saved_char_id", 1}, {"bossrun_saved_score", 500}});
        al.quests["ongoing_quests"] = {{{"id", 1060}}, {{"id", 2001}}};
        return al;
    }

    // Made anew for each test, and Rich needs it to start an account.
    const std::unique_ptr<TableManager> all = Tables();
};

TEST_F(OldAccounts, AreToldNothingThatIsGoneAndHaveItAgainWhenItIsBack) {
    const auto twoLevels = TableAsset(R"(
        <sets>
          <set id="12101011"> <row level="1" skillId="12101011"/> <row level="2" skillId="12101012"/> </set>
        </sets>)");
    // Each case has the tables to replace and, by JSON pointer, what the game must then be told. A
    // level that is gone falls to the next lower one that is left: the shop keeps levels 1 and 3,
    // so 5 is told as 3. Items move up in the list too: without the sword, its first entry is
    // something worn.
    const struct {
        const char* gone;
        Others others;
        std::map<std::string, Json> told;
    } cases[] = {
        {"one skill, and the upper levels of another",
         {{"skillData", Without<SkillDescriptor>("skillData", {WELCOME + 2, WELCOME + 3, WELCOME + 4, BASH})},
          {"pcSkillLvSetData", twoLevels}},
         {{"/characters_info/0/skills", {Skill(WELCOME + 1, 2), Skill(RUSH, 1)}},
          {"/characters_info/0/skill_sets", {{0, -1, 1, -1}, {-1, -1, 0, 1}}}}},
        {"the upper levels, but not what they are",
         {{"pcSkillLvSetData", twoLevels}},
         {{"/characters_info/0/skills", {Skill(WELCOME + 1, 2), Skill(BASH, 1), Skill(RUSH, 1)}}}},
        {"one kind of gem",
         {{"spinelItem", Without<SpinelItemDescriptor>("spinelItem", {1000001})}},
         {{"/inventory_info/0/sp", {91}}, {"/tessaron_info/0/ud", 91}}},
        {"a sword, and its gems with it",
         {{"equippableItem", Without<EquippableItemDescriptor>("equippableItem", {SWORD})}},
         {{"/inventory_info/0/lo", "ES"}, {"/tessaron_info", Json::array()}}},
        {"the upper levels of a shop",
         {{"shopLevelData", TableAsset(R"(<shops><shop id="1001011"><level id="1"/><level id="3"/></shop></shops>)")}},
         {{"/player_info/shop_levels/1001011", 3}}},
        {"a hero, with what he wears and his run",
         {{"pcData", Without<PlayerDescriptor>("pcData", {10010})}},
         {{"/characters_info/0/character_id", 2},
          {"/inventory_info/1/cd", 2},
          {"/player_info/bossrun_start_floor_id", 0}}},
        {"a quest",
         {{"questData", Without<QuestDescriptor>("questData", {1060})}},
         {{"/quest_info/ongoing_quests", Json::array({{{"id", 2001}}})}}},
    };
    const Account before = Rich();
    // With nothing missing, a login mustn't change the state at all; otherwise the comparisons
    // below would prove nothing.
    EXPECT_EQ(LogIn(before, *all).State(), before.State());
    for (const auto& [gone, others, told] : cases) {
        const auto less = Tables(others);
        // Begins after the tables are loaded, so that only warnings of the logins are counted.
        const engine::log::Capture log;
        // Two logins in a row, as the second finds things already set aside: it must neither lose
        // them nor warn of them again.
        const Account now = LogIn(LogIn(before, *less), *less);
        for (const auto& [where, value] : told)
            EXPECT_EQ(now.Everything().at(Json::json_pointer(where)), value) << gone << " " << where;
        EXPECT_EQ(log.Count(engine::log::Level::Warning), 1) << gone << ": named once";
        EXPECT_EQ(LogIn(now, *all).State(), before.State()) << gone;
    }
}

TEST_F(OldAccounts, FindAnotherPlaceForWhatComesBackTooLate) {
    const auto noSword = Tables({{"equippableItem", Without<EquippableItemDescriptor>("equippableItem", {SWORD})}}),
               noShield = Tables({{"equippableItem", Without<EquippableItemDescriptor>("equippableItem", {SHIELD})}}),
               noGems = Tables({{"spinelItem", PackedAsset<SpinelItemDescriptor>("<items/>")}});
    // Takes things away, lets the account change, brings them back, and returns the place of the
    // item as bag and slot, such as "EB0", or "nowhere" if no bag has it.
    const auto comesBack = [&](const TableManager& less, std::int64_t id,
                               const std::function<void(Account&)>& meanwhile) {
        Account now = LogIn(Rich(), less);
        meanwhile(now);
        now = LogIn(now, *all);
        now.bags.BringForward();
        const auto item = now.bags.Find(id);
        return item == now.bags.all.end() ? "nowhere" : EnumName(item->first.bag) + std::to_string(item->first.slot);
    };
    const Item other{.id = 80, .type = Type::EQUIPPABLE, .kind = 1111};
    // The sword was in slot 3, which is taken now, so it goes to the first free one, 0.
    EXPECT_EQ(comesBack(*noSword, 70, [&](Account& al) { al.bags.all[{.bag = Bag::EB, .slot = 3}] = other; }), "EB0");
    const Item forBothHands{.id = 81, .type = Type::EQUIPPABLE, .kind = 1511};
    // The left hand itself is empty, but what the right one holds needs both, so the shield has to
    // go to the bag.
    EXPECT_EQ(comesBack(*noShield, 71, [&](Account& al) { al.bags.all[{Bag::ES, 1, RIGHT}] = forBothHands; }), "EB0");
    // Both gems are without a socket when they come back, and 90 is expected in the second slot.
    EXPECT_EQ(comesBack(*noGems, 90, [](Account& al) { al.Reduce(al.bags.Find(70), 1); }), "NB1")
        << "its sword is sold";
    // Puts another gem where the old ones were. It needs the id in the sword and the gem in the
    // list.
    const auto fillSocket = [](Account& al) {
        al.bags.Find(70)->second.more["sp"] = {92};
        al.gems.push_back({.id = 92, .type = Type::SPINEL, .kind = 1000003});
    };
    EXPECT_EQ(comesBack(*noGems, 90, fillSocket), "NB1");
}

TEST_F(OldAccounts, HaveTheirGemsBackInTheirSocketsHoweverTheseCameAndWent) {
    constexpr int GEMS[] = {1000001, 1000002, 1000003};
    std::vector<std::unique_ptr<TableManager>> tables;  // by the gems that they lack, as bits
    for (int lacking = 0; lacking < 8; ++lacking) {
        // Loaded afresh in each round, as Remove changes the records. For lacking = 5, bits 0 and
        // 2 are set, so the first and third kind go and 1000002 stays.
        auto gems = SpinelItemDescriptor::Load(ReadTable("spinelItem"));
        for (int i = 0; i < 3; ++i)
            if (lacking >> i & 1) gems.Remove(GEMS[i]);
        tables.push_back(Tables({{"spinelItem", TableAsset(SaveRecords(gems))}}));
    }
    Account now = Rich();
    // A third gem, so that each of the three kinds is in the sword and any of the eight tables but
    // the full one takes something out.
    now.bags.Find(70)->second.more["sp"].push_back(92);
    now.gems.push_back({.id = 92, .type = Type::SPINEL, .kind = GEMS[2]});
    const Json before = now.Everything()["inventory_info"];
    // A fixed seed, so that a failure comes again with the same sequence of tables.
    std::mt19937 dice(1);
    for (int i = 0; i < 50; ++i) {
        // Four logins without the full tables between them, so that gems go while others come
        // back. The account is carried on from round to round, so an error can't be wiped out by a
        // fresh start, and the order in the sockets is compared too.
        for (int login = 0; login < 4; ++login) now = LogIn(now, *tables[dice() % 8]);
        now = LogIn(now, *all);
        ASSERT_EQ(now.Everything()["inventory_info"], before);
    }
}

TEST_F(OldAccounts, GoOnWithAQuestThatAGameHasBegunAnew) {
    Account now = LogIn(Rich(), *Tables({{"questData", Without<QuestDescriptor>("questData", {1060})}}));
    now.quests["ongoing_quests"].push_back({{"id", 1060}, {"objectives", "none yet"}});
    // The quest is there once and without the "objectives" of the new one: what was set aside has
    // replaced it, at its place in the list.
    EXPECT_EQ(LogIn(now, *all).quests["ongoing_quests"], Json::array({{{"id", 2001}}, {{"id", 1060}}}));
}

TEST_F(OldAccounts, KnowASkillOnceThatWasLearnedAnew) {
    Account now = LogIn(
        Rich(), *Tables({{"skillData", Without<SkillDescriptor>(
                                           "skillData", {WELCOME, WELCOME + 1, WELCOME + 2, WELCOME + 3, WELCOME + 4})},
                         {"pcSkillLvSetData", TableAsset("<sets/>")}}));
    now.heroes[0]["skills"].push_back(Skill(WELCOME, 1));
    // The level that was reached before wins over the new level 1, and the skill stays last, where
    // it was learned anew.
    EXPECT_EQ(LogIn(now, *all).heroes[0]["skills"], Json({Skill(BASH, 1), Skill(RUSH, 1), Skill(WELCOME + 4, 5)}));
}

TEST_F(OldAccounts, ForgetTheRunOfNobody) {
    Account al = Rich();
    // No hero has the id 0, so the run is dropped although no table lacks anything.
    al.info["bossrun_saved_char_id"] = 0;
    EXPECT_EQ(LogIn(LogIn(al, *all), *all).info["bossrun_start_floor_id"], 0);
}

TEST_F(OldAccounts, AreJoinedByNewHeroes) {
    Account al = Rich();
    // Positions count from 0 and hero ids from 1, so this is hero 2.
    al.heroes.erase(1);
    // What he wore has to go as well, or the bow found below could be the old one.
    std::erase_if(al.bags.all, [](const auto& one) { return one.first.hero == 2; });
    al = LogIn(al, *all);
    EXPECT_EQ(al.Hero(2)["class_type"], "ARCHER");
    EXPECT_TRUE(al.bags.all.contains({Bag::ES, 2, RIGHT})) << "with a bow";
}

// The server has got other tables, and a game goes on with those that it has.
class RunningGame : public ServerAccount {};

TEST_F(RunningGame, IsRefusedWhatIsGoneAndLosesNothing) {
    const Json quests = {
        {"complete_quest_ids", {1001}},
        {"ongoing_quests", {{{"id", 2001}, {"objectives", {{"complete_ids", {1}}, {"progresses", Json::array()}}}}}}};
    Done("quest_sync", {{"quest_info", quests}});
    Done("blackmarket_open", {{"item_indices", {0, 0, 0, 0, 0}}, {"refresh", false}});
    WinMoney(1000);
    // Quest 2001 is gone, and of the five offers that the player has open only the first still has
    // a slot in the market.
    server.ChangeTables(
        {{"questData", Without<QuestDescriptor>("questData", {2001})}, {"blackMarketData", TableAsset(R"(
                      <markets><market id="1001"><slot id="1">
                        <good itemType="KEY" itemId="22001" itemCount="1" sellPrice="60" prob="1"/>
                      </slot></market></markets>)")}});
    const Json key = {{"t", "KE"}, {"id", 22001}, {"c", 1}};
    // Counts down so that the one purchase that succeeds comes last; the refusals before it can't
    // be due to something already bought.
    for (int slot = 4; slot >= 0; --slot)
        EXPECT_EQ(
            Do("blackmarket_purchase", {{"gold", 60}, {"crystal", 0}, {"index", slot}, {"item", key}})["is_success"],
            slot == 0);
    // The game still has quest 2001 and sends it again. This must succeed, and the quest must be
    // read back whole although the tables lack it.
    Done("quest_sync", {{"quest_info", quests}});
    EXPECT_EQ(All()["quest_info"], quests);
}

TEST_F(RunningGame, CraftsByTheRecipeWhoseMaterialsAndPriceItNames) {
    constexpr int KNIFE = 1112, DUST = 50001, GOLD = 60, POINTS = 5;
    auto recipes = CraftDescriptor::Load(ReadTable("craftData"));
    // Copies the knife's recipe and cuts it to a single material, so that the two added recipes
    // differ only in their id and in whether they cost 60 gold or 5 points. A request names no
    // recipe, so materials and price have to tell them apart.
    CraftDescriptor other = *recipes.Find(KNIFE);
    other._needItems.resize(1);
    other._needItems[0]._itemId = DUST;
    for (const auto& [id, gold, points] : {std::tuple(9112, GOLD, 0), std::tuple(9113, 0, POINTS)}) {
        other._id = id, other._needGold = gold, other._needRp = points;
        recipes.Add(id, other);
    }
    server.ChangeTables({{"craftData", TableAsset(SaveRecords(recipes))}});
    WinMoney(1000);
    // Exactly enough for two crafts of 4 each, so none may be left at the end.
    Win("MA", DUST, 8, "NB", 0);
    const auto craft = [&](const char* money, int price) {
        return Done("item_craft", {{"craft_item", {{"t", "EQ"}, {"id", KNIFE}, {"c", 1}}},
                                   {money, price},
                                   {"material_items", {{{"t", "MA"}, {"id", DUST}, {"c", 4}}}}});
    };
    const Json knife = craft("need_gold", GOLD)["new_items"][0]["ud"];
    // Taking the first knife apart earns the 5 points that the second craft costs, so this has to
    // come between the two.
    Done("items_decompose", {{"blacksmith", true},
                             {"src_items", {{{"ud", knife}, {"c", 1}}}},
                             {"result_items", Json::array()},
                             {"need_gold", 6},
                             {"reward_rp", POINTS}});
    craft("need_rp", POINTS);
    // Points and dust are both used up, which shows that the second craft was paid for by the
    // recipe with points.
    EXPECT_EQ(Info("rp"), 0);
    EXPECT_EQ(Lies().find("NB"), std::string::npos) << Lies();
}

}  // namespace tables_test
