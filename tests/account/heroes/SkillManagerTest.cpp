/*
 * Checks how the current hero learns skills from books and raises them. A book is taken from the
 * bag when the request is sent, while the skill appears only with an answer that names it.
 * Requests that can't succeed, such as for a known or unknown skill, must not be sent at all.
 */
#include "account/heroes/SkillManager.h"

#include "account/AccountWorld.h"
#include "account/heroes/SkillItem.h"

namespace skill_manager_test {

class Books : public AccountWorld {
protected:
    static constexpr int BOOK = 21003, RUSH = 12301011, BELL = 12102011;

    Books() { player.SelectCharacter(ActorClass::FIGHTER); }
    // The skills of the fighter, each with its level.
    std::string Skills() {
        // Slots without a skill fail the cast and are passed over, so a hero without skills gives
        // an empty text.
        std::string skills;
        for (const auto& slot : player.Current()->SkillBag().Slots())
            if (const auto* skill = dynamic_cast<const SkillItem*>(slot->Item().get()))
                skills += std::to_string(skill->Desc()->_id) + "/" + std::to_string(skill->Level()) + " ";
        return skills;
    }
    SkillManager& skills = player.Skill();
};

TEST_F(Books, ANewSkillUsesTheBookUpAndIsLearnedWhenTheServerHasConfirmedIt) {
    ItemSlot& slot = Put(Item(Type::SKILL, BOOK, 500), 2);
    reply["skill_id"] = RUSH;
    skills.AddSkill(*slot.Item(), RUSH, Note("learned"));
    EXPECT_EQ(slot.Count(), 1);
    EXPECT_EQ(Skills(), "");
    const Json sent = Settle();
    EXPECT_EQ(Sent()[0]["name"], "userlog_sync");
    EXPECT_EQ(sent["name"], "skill_add");
    EXPECT_EQ(sent["character_id"], 71);
    EXPECT_EQ(sent["skill_id"], RUSH);
    EXPECT_EQ(Skills(), "12301011/1 ");

    // An answer without "skill_id" confirms nothing: no skill is learned and the callback stays
    // silent, though the second book has left the bag.
    reply.erase("skill_id");
    skills.AddSkill(*slot.Item(), BELL, Note("refused"));
    EXPECT_TRUE(slot.IsEmpty());
    Settle();
    EXPECT_EQ(Skills(), "12301011/1 ");
    EXPECT_EQ(heard, "learned ");
}

TEST_F(Books, AKnownSkillKeepsTheBook) {
    ItemSlot& slot = Put(Item(Type::SKILL, BOOK, 500));
    // The hero has the skill at level 3 under the id 12301013, while the book offers 12301011. It
    // must still be recognized as the same one.
    player.Current()->SkillBag().AddItem(std::make_shared<SkillItem>(RUSH, 3), 1, false);
    skills.AddSkill(*slot.Item(), RUSH, Note("known"));
    skills.AddSkill(*slot.Item(), 0, Note("none"));
    skills.AddSkill(*slot.Item(), 99, Note("unknown"));
    EXPECT_EQ(slot.Count(), 1);
    EXPECT_EQ(Skills(), "12301013/3 ");
    // Only the known skill is reported to its callback; 0 and 99 end without a word.
    EXPECT_EQ(heard, "known! ");
    EXPECT_TRUE(Sent().empty());
}

TEST_F(Books, TheNextLevelCostsWhatTheRowOfThePresentOneSays) {
    const auto skill = std::make_shared<SkillItem>(RUSH, 1);
    Put(Item(Type::MATERIAL, 60041, 500));
    // The costs are those in the row of level 1, the level the skill has now, while the new id is
    // that of level 2.
    skills.SendToUpgradeSkill(skill, Note("raised"));
    const Json sent = Settle();
    EXPECT_EQ(sent["old_skill_level"], 1);
    EXPECT_EQ(sent["new_skill_id"], 12301012);
    EXPECT_EQ(sent["need_rp"], 16);
    EXPECT_EQ(sent["need_gold"], 160);
    EXPECT_EQ(sent["need_items"], Json::parse(R"([{"id": 60041, "t": "MA", "c": 1}])"));
    // A skill with no further level and a missing skill send nothing, so one request remains.
    skills.SendToUpgradeSkill(std::make_shared<SkillItem>(RUSH, 9), Note("beyond"));
    skills.SendToUpgradeSkill(nullptr, Note("none"));
    Settle();
    EXPECT_EQ(Sent().size(), 1);
    EXPECT_EQ(heard, "raised ");
    // The skill object that was passed in is itself raised, and the gold is paid from the player's
    // 1000.
    EXPECT_EQ(skill->Level(), 2);
    EXPECT_EQ(player.Gold(), 1000 - 160);
}

}  // namespace skill_manager_test
