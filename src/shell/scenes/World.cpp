/*
 * Runs the world map: places spots for towns and dungeons, opens what is tapped, remembers the
 * scroll position and lets the player swap heroes. Enter connects the handlers, builds the spots
 * and shows the heroes; LayOut places scroll and portraits anew for the screen. A town is entered
 * by a state event, a dungeon through a popup. _changeAnimation guards the swap: while it is set
 * further taps on the portraits are ignored, and the end of the animation, a new layout or a new
 * entry clears it.
 */
#include "shell/scenes/World.h"

#include "account/EgoPlayer.h"
#include "account/heroes/Character.h"
#include "account/mail/Mailbox.h"
#include "account/quests/EventQuestTrigger.h"
#include "account/quests/QuestManager.h"
#include "core/SoundManager.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/WorldDescriptor.h"
#include "engine/Input.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Tween.h"
#include "screens/dungeon/run/EnterLevelPopup.h"
#include "screens/dungeon/run/EnterPopup.h"
#include "screens/dungeon/social/NoticePopup.h"
#include "screens/dungeon/social/OptionPopup.h"
#include "shell/SceneManagerBase.h"
#include "shell/net/GameServer.h"
#include "stage/StageInstance.h"

using engine::Bind;
using engine::Object;

namespace {

REGISTER_COMPONENT(World);

constexpr const char *SCROLL_X = "WORLD_SCROLL_X", *SCROLL_Y = "WORLD_SCROLL_Y";
constexpr float FIRST_SCROLL = 700, UPRIGHT_FIRST_SCROLL = 600;  // on an upright screen, quests stand above the spots
constexpr float UPRIGHT_HIGHEST_SPOT = 395;                      // then
constexpr int FIRST_QUEST = 1001;  // until it is done, mails and notices leave the player alone
constexpr int TEST_SCENE = 90100;
constexpr float FRONT_HERO_X = 98, BACK_HERO_X = 220, HEROES_Y = 168;

// One level within the player's reach is enough to unlock. With levels that open at 10 and 20, a
// player at 15 finds the dungeon open and one at 9 finds it locked; a dungeon without levels
// counts as locked.
bool IsLocked(const DungeonDescriptor& dungeon) {
    for (const auto& [id, level] : dungeon._levelDict)
        if (level._openLevel <= EgoPlayer::Instance().Level()) return false;
    return true;
}

void Shade(Object& heroButton, bool front) {
    const auto shade = [front](ui::Widget& part, int depth) {
        part.SetColor(front ? Color{1, 1, 1} : Color{0.5f, 0.5f, 0.5f});
        part.SetDepth(depth);
    };
    // The depths keep each rim just under its own portrait, and the whole back hero (1 and 0)
    // under the front one (4 and 3).
    shade(*heroButton.Get<ui::Widget>(), front ? 4 : 1);
    shade(heroButton.Part<ui::Widget>("Rim"), front ? 3 : 0);
}

}  // namespace

void World::OnCreate() { engine::log::Info("<*> World <*>"); }

void World::Setup(SceneManagerBase& manager, std::string setupJson) {
    engine::log::Info("World.Setup() called. setupJson=" + setupJson);
    Hub::Setup(manager, std::move(setupJson));
}

void World::Cleanup() {
    engine::Input::Current().RemoveAllGestures();
    Hub::Cleanup();
}

void World::Enter() {
    OnClick("MainHud/OptionButton", &OptionPopup::Open);
    OnClick("TestButton", [] { EventQuestTrigger::ExecuteEventScene(TEST_SCENE); });
    for (const char* hero : {"FighterSelectButton", "ArcherSelectButton"})
        OnClick(hero, Bind(this, &World::OnClickSelectCharacter));
    // Both portraits start moving together, so the archer's tween alone reports the end for the
    // two.
    Control("ArcherSelectButton").Get<ui::Tween>()->finished.Set(Bind(this, &World::CharacterAnimationFinish));

    Listen(SceneManagerBase::SCENE_FADE_FINISHED, [] { EgoPlayer::Instance().Trigger().UpdateEnterWorld(); });
    Listen(Player::EGO_CHARACTER_CHANGED, Bind(this, &World::ShowHeroes));
    // A new quest can open a dungeon through CanEnterSpot, so the spots are built again. The marks
    // must follow, because the new spots don't have them yet.
    Listen(Character::NEW_QUEST_ADDED, [this] {
        BuildSpots();
        ShowQuests();
    });

    // The scene may have been left in the middle of a swap; a flag still set would make the
    // portraits ignore every tap.
    _changeAnimation = false;
    BuildSpots();
    ShowHeroes();
    if (Object* pub = _manager->GameServerObj()) pub->Get<GameServer>()->Disconnect(true);
    CheckNewMails();
}

void World::LayOut(bool landscape) {
    Hub::LayOut(landscape);
    RestoreScroll();
    // The label stands below the portraits on a wide screen, at 168 - 88 = 80, and above them on
    // an upright one, at 168 + 88 = 256.
    Control("CharacterLabel").SetLocalPosition(FromCorner(FRONT_HERO_X, HEROES_Y + (landscape ? -88 : 88)));
    // Those who are changing places are there at once: their way was that of the other layout.
    _changeAnimation = false;
    // The tweens are switched off before ShowHeroes sets the places, or they would go on moving
    // the portraits away from there.
    for (const bool front : {true, false}) HeroButton(front).Get<ui::Tween>()->SetEnabled(false);
    ShowHeroes();
}

void World::ShowTexts() {
    Hub::ShowTexts();
    ShowHeroes();
}

// Where the player has left it, or as near as the map reaches on this screen. That isn't stored: a narrower one shows
// the old place again.
void World::RestoreScroll() {
    const engine::Preferences& stored = engine::Preferences::Current();
    const float firstY = _manager->IsLandscape() ? FIRST_SCROLL : UPRIGHT_FIRST_SCROLL;
    const vec2 left(stored.GetFloat(SCROLL_X, FIRST_SCROLL), stored.GetFloat(SCROLL_Y, firstY));
    ScrollView().SetLocalPosition(vec3(left, 0));
    // The clip moves against the content, so the visible window stays where it is on the screen
    // while the map shifts beneath it.
    ScrollView().Get<ui::Panel>()->clipOffset = -left;
    ScrollView().Get<ui::ScrollView>()->MoveBy(vec2(0));
    // Read back after the move, so that OnFrame sees no change and stores nothing. If 700 is
    // stored and the map reaches only to 500 here, _scrollX becomes 500 and the stored 700 stays
    // until the player scrolls.
    _scrollX = ScrollView().LocalPosition().x;
    _scrollY = ScrollView().LocalPosition().y;
}

void World::OnFrame() {
    const vec3 scrolled = ScrollView().LocalPosition();
    // Preferences are written only in frames where the map has moved; the assignments inside the
    // calls also set what the next frame compares with.
    if (scrolled.x != _scrollX || scrolled.y != _scrollY) {
        engine::Preferences::Current().SetFloat(SCROLL_X, _scrollX = scrolled.x);
        engine::Preferences::Current().SetFloat(SCROLL_Y, _scrollY = scrolled.y);
    }
    Hub::OnFrame();
}

void World::CheckNewMails() {
    if (!EgoPlayer::Instance().Quest().IsCompleteQuest(FIRST_QUEST)) return;
    Mailbox& mailbox = Mailbox::Instance();
    mailbox.SendToCheckNewMails(Bind(this, [this, &mailbox] {
        if (!_screen) return;  // the player has gone on meanwhile
        if (mailbox.CheckPopupNotices()) NoticePopup::Open();
        ShowNewMarks();
    }));
}

// The spots

void World::BuildSpots() {
    // The old spots go together with the lists that refer to them, since both are filled again
    // below. This lets the method run repeatedly, as it does on each new quest.
    Map().Part("Spots").DestroyChildren();
    _towns.clear();
    _dungeons.clear();
    const WorldDescriptor& world = TableManager::Instance().World();
    for (const auto& [id, town] : world._towns) {
        SpotUI& spot = AddSpot("Prefab/UI/WorldSpot", Bind(this, &World::OnEnterTown));
        spot.Setup(town);
        _towns.emplace_back(&spot);
    }
    for (const auto& [id, dungeon] : world._dungeons) {
        // A dungeon without a size gets no spot at all. One that is merely disabled gets a hidden
        // spot, which a quest can bring to light.
        if (dungeon._width <= 0 || dungeon._height <= 0) continue;
        SpotUI& spot = AddSpot("Prefab/UI/WorldSpot", Bind(this, &World::OnEnterDungeon));
        spot.Setup(dungeon);
        // Lock and visibility are independent: a dungeon above the player's level is still shown,
        // with its lock.
        spot.Part("Lock").SetActive(IsLocked(dungeon));
        spot.Host().SetActive(dungeon._enable || EgoPlayer::Instance().Quest().CanEnterSpot(id));
        _dungeons.emplace_back(&spot);
    }
}

void World::ShowQuestMarks() {
    const QuestManager& quests = EgoPlayer::Instance().Quest();
    for (const auto& town : _towns) {
        const int id = town->Id();
        // A town bears the main icon whatever quest leads there, so HasMainQuestOutOfSight counts
        // every marked town. Dungeons below show the icon of their own quest.
        town->ShowQuest(quests.HasQuestOnTown(QuestType::NONE, id) ? SpotUI::MAIN_QUEST_ICON : "");
    }
    for (const auto& dungeon : _dungeons) {
        const int id = dungeon->Id();
        dungeon->ShowQuest(quests.HasQuestOnDungeon(QuestType::NONE, id) ? quests.GetQuestIcon(id, 0) : "");
    }
}

float World::HighestSpot() const { return UPRIGHT_HIGHEST_SPOT; }

void World::OnEnterTown(int townId) {
    engine::log::Info("ENTER_TOWN : SpotId=" + std::to_string(townId));
    // The setup must be in place before the event that leads to the town, as Town finds out from
    // its spotId which one it is.
    _manager->SetSetupJson(StageInstance::MakeSetupJson({.spotId = townId}));
    _manager->State().SendEvent("ENTER_TOWN");
    SoundManager::Instance()->PlaySound("Sound/UI/town_enter");
}

void World::OnEnterDungeon(int dungeonId) {
    const DungeonDescriptor& dungeon = *TableManager::Instance().World()._dungeons.Find(dungeonId);
    const auto& levels = dungeon._levelDict;
    // Only with several levels is there something to choose. A single level goes straight to its
    // own popup, and a dungeon without levels passes a null levelDesc.
    if (levels.size() > 1) return EnterPopup::Open(dungeon);
    EnterLevelPopup::Open({.desc = &dungeon, .levelDesc = levels.empty() ? nullptr : &levels.begin()->second});
}

// The heroes

Object& World::HeroButton(bool current) const {
    // Comparing with current turns the answer round for the other hero: with the archer playing,
    // true gives the archer's button and false the fighter's; with the fighter playing, it is the
    // reverse.
    const bool archer = (EgoPlayer::Instance().CurrentClass() == ActorClass::ARCHER) == current;
    return Control(archer ? "ArcherSelectButton" : "FighterSelectButton");
}

vec3 World::HeroPlace(bool front) const { return FromCorner(front ? FRONT_HERO_X : BACK_HERO_X, HEROES_Y); }

// Puts the portraits straight into their final state, without animation, so it can be called after
// any change of hero, text or layout.
void World::ShowHeroes() {
    const EgoPlayer& player = EgoPlayer::Instance();
    const bool canChange = player.CanSelectArcher();
    Control("ArcherSelectButton").SetActive(canChange);
    ui::Button& fighter = *Control("FighterSelectButton").Get<ui::Button>();
    fighter.SetEnabled(canChange);
    fighter.Part("Rim").SetActive(canChange);
    if (!canChange) fighter.SetState(ui::ButtonState::Normal, true);  // a picture, not a button that is off
    for (const bool front : {true, false}) {
        HeroButton(front).SetLocalPosition(HeroPlace(front));
        Shade(HeroButton(front), front);
    }
    Control("CharacterLabel")
        .Get<ui::Label>()
        ->SetText("LV " + std::to_string(player.Level()) + " " + engine::Localized(player.Current()->Desc()->_name));
}

// The hero changes at once and the portraits follow: a screen may be opened before they have arrived.
void World::OnClickSelectCharacter() {
    // Reads the old flag and sets it in one step, so a second tap during the animation ends here.
    // Either portrait swaps the heroes, whichever was tapped.
    if (std::exchange(_changeAnimation, true)) return;
    EgoPlayer& player = EgoPlayer::Instance();
    player.SelectCharacter(player.CurrentClass() == ActorClass::FIGHTER ? ActorClass::ARCHER : ActorClass::FIGHTER);
    // The new hero is already current, so HeroButton(true) is the one who comes forward: he starts
    // from the back place at 220 and moves to 98, while the other goes the opposite way.
    for (const bool front : {true, false}) {
        ui::Tween& move = *HeroButton(front).Get<ui::Tween>();
        move.from = vec4(HeroPlace(!front), 0);
        move.to = vec4(HeroPlace(front), 0);
        move.ResetToBeginning();
        move.PlayForward();
    }
    SoundManager::Instance()->PlaySound("Sound/UI/back");
}

void World::CharacterAnimationFinish() {
    // If LayOut has cleared the flag meanwhile, the heroes are in place already and nothing is
    // left to do.
    if (std::exchange(_changeAnimation, false)) ShowHeroes();
}
