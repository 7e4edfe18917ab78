#include "account/EquippableItem.h"
#include "core/Well512.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "engine/files/Preferences.h"
#include "shell/net/NetworkManager.h"
#include "support/PlayedStage.h"
#include "support/RestServer.h"
#include "support/ScriptedPlayer.h"

namespace {

using End = ScriptedPlayer::End;

// A server that is content with everything, and a hero who has seen some fights.
class WholeLevels : public PlayedStage {
protected:
    WholeLevels() {
        NetworkManager::Instance()->SetApiServerUrl(server.Url());
        engine::Preferences::Current().SetInt("ControlType", 1);
        account.UpdatePrefs();
        for (const char* scene : {"World", "Town"}) {
            engine::Object& object = manager->GameRoot()->Part(scene);
            if (!object.Get<SceneBase>()) object.Add<SceneBase>();
        }
        Arm();
    }

    // As somebody who has played for some days.
    void Arm() {
        account.SetLevel(8);
        account.SetGold(100000);
        account.SetCrystal(1000);
        Character& hero = *account.Current();
        hero.ResetSkillWithSkillSet({12101011, 12301011, 12102011, 12201011}, 2);
        for (int slot = 0; slot < Character::SKILL_EQUIP_SIZE; ++slot) hero.EquipSkill(slot, slot);
        for (const int id : {1122, 1822, 1922, 2022, 2122, 2222, 2322}) {
            const auto item = std::dynamic_pointer_cast<EquippableItem>(
                ItemBase::CreateItem(id, ItemDescriptor::ItemType::EQUIPPABLE, id));
            item->ConvertUnique();
            hero.EquipBag().SetItem(static_cast<int>(item->EquipDesc()->_part), item, 1);
        }
    }

    RestServer server{[](const Json&) { return RestServer::Reply{}; }};
};

struct Level {
    const char* name;
    StageInstance::SetupTarget target;
};

TEST_F(WholeLevels, ComeToAnEnd) {
    constexpr Level levels[] = {{"Priory", {1101, 10}}, {"Cellar", {1301, 1}}, {"Hall", {2001, 1}},
                                {"Ring", {3001, 1}},    {"Pub", {8001, 10}}};
    const char* only = std::getenv("LEVEL");
    const int first = std::getenv("SEED") ? std::atoi(std::getenv("SEED")) : 1;
    const int last = std::getenv("LAST") ? std::atoi(std::getenv("LAST")) : first;
    for (int seed = first; seed <= last; ++seed)
        for (const auto& [name, target] : levels) {
            if (only && std::string_view(only) != name) continue;
            Well512::Seed(static_cast<std::uint32_t>(seed));
            ASSERT_TRUE(Enter(target)) << name;
            ScriptedPlayer player;
            std::string picture;
            player.onTurn = [&](const StageInstance&) { if (std::getenv("STORY")) picture = player.Picture(); };
            const End end = player.Play();
            std::printf("%s %d: %s, %d floors, %d turns\n", name, seed, EnumName(end).c_str(), player.Floors(),
                        player.Turns());
            EXPECT_NE(end, End::STUCK) << name << " " << seed << "\n" << player.Story();
            if (std::getenv("STORY")) std::printf("%s\n%s\n", player.Story().c_str(), picture.c_str());
            Pass(3);
        }
}

}  // namespace
