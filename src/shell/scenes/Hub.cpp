/*
 * Runs the part of a scene that the world map and a town share: buttons, layout, the quest note
 * and the arrows to distant quests. OnEnable fetches the screen, wires buttons and events, lets
 * the subclass fill it through Enter, and then sends a quest event that brings up the texts for
 * the first time. From there, events redraw the note and marks, while OnFrame keeps the arrows up
 * to date. OnDisable takes the listeners back and lets go of the screen, without which Control and
 * Map can't be used.
 */
#include "shell/scenes/Hub.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/mail/Mailbox.h"
#include "account/quests/QuestManager.h"
#include "core/GlobalConfiguration.h"
#include "core/SoundManager.h"
#include "engine/files/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Sprite.h"
#include "screens/character/hud/CharacterPopup.h"
#include "screens/character/shop/CashShopPopup.h"
#include "screens/dungeon/social/MailPopup.h"
#include "screens/dungeon/social/NoticePopup.h"
#include "screens/dungeon/social/RankingPopup.h"
#include "screens/items/bag/InventoryPopup.h"
#include "shell/GlobalPopups.h"
#include "shell/OpenPopup.h"
#include "shell/ResourceUI.h"
#include "shell/native/PlatformLogin.h"

using engine::Bind;
using engine::Object;

namespace {

// The buttons at the right edge, from the top of a wide screen. On an upright one they stand below the player's money.
constexpr std::pair<const char*, float> SIDE_BUTTONS[] = {{"NoticeButton", -4},
                                                          {"NaverPlugButton", -4},
                                                          {"LeaderBoardButton", -94},
                                                          {"AchieveButton", -184},
                                                          {"ShopButton", -265}};
// An upright screen moves the side buttons down by 70, so LeaderBoardButton goes from -94 to -164.
// The shop button gets its own height instead.
constexpr float BELOW_MONEY = -70, UPRIGHT_SHOP_TOP = -160;
constexpr float FIRST_COLUMN = -10, SECOND_COLUMN = -104;  // from the right edge
constexpr float MENU_FROM_RIGHT = 313, MENU_FROM_BOTTOM = 66;
// The quests' note stays beside the spots and above the heroes on a wide screen, and above the spots on an upright one.
constexpr float NOTE_TOP = 76, NOTE_EDGE = 8, NOTE_BESIDE = 239, NOTE_ABOVE = 460, HEROES_TOP = 240;
constexpr float NOTE_LETTERS = 18, SMALLEST_LETTERS = 13;
constexpr float LEFT_ARROW = 48, LEFT_ARROW_BESIDE_NOTE = 323;

// Those of the service that the player has signed in with; the others have none.
NativeGroup::PlatformLogin* Achievements() {
    const LoginType type = EgoPlayer::Instance().LoginType();
    if (type == LoginType::GOOGLEPLAY) return &NativeGroup::AndroidGooglePlay::Instance();
    return type == LoginType::GAMECENTER ? &NativeGroup::iOSGameCenter::Instance() : nullptr;
}

const char* CommunitySprite() {
    // Both must hold: a player who reads Korean on another server gets the community sprite. As
    // the language counts, ShowTexts sets the sprite anew when it changes.
    const bool korea = GlobalConfiguration::GetServerLocation() == GlobalConfiguration::ServerLocation::ASIA_PACIFIC &&
                       GlobalConfiguration::GetLocalization() == "Korean";
    return korea ? "btn_social_naver" : "btn_social_community";
}

void OpenLeaderboard() {
    constexpr auto type = EgoPlayer::RankingType::NEWADVLEVEL_RANKING;
    const auto show = [](const Json& reply) {
        OpenPopup<RankingPopup>("RankingPopup", RankingPopup::Board{.type = type, .reply = reply});
    };
    // The popup opens only when the reply arrives, since it is built from it.
    EgoPlayer::Instance().SendToGetRanking(type, show, {});
}

const char* ArrowTowards(vec2 way) {
    // The longer axis wins: (300, -200) points right. On a tie the vertical one does, so (100,
    // 100) points up.
    if (std::abs(way.x) > std::abs(way.y)) return way.x > 0 ? "Quest_nav_right" : "Quest_nav_left";
    return way.y > 0 ? "Quest_nav_up" : "Quest_nav_down";
}

}  // namespace

void Hub::OnEnable() {
    EgoPlayer::Instance().SetDungeon();
    // This has to come before BindButtons and Enter, which find their controls through _screen.
    _screen = &_manager->UIRoot()->Part(_screenName);
    if (ResourceUI* money = SceneManagerGame::Instance()->ResourceOverlay()) money->Host().SetActive(true);
    if (engine::Camera* camera = _manager->UX3DCamera()) camera->Host().SetActive(true);
    SoundManager::Instance()->PlayBGM(_music);

    BindButtons();
    Listen(SceneManagerBase::DEVICE_ORIENTATION_CHANGED, [this] { LayOut(_manager->IsLandscape()); });
    Listen(QuestManager::QUEST_OBJECTIVE_UPDATED, Bind(this, &Hub::ShowTexts));  // a reward may bring a level
    Listen(Player::EGO_CHARACTER_CHANGED, Bind(this, &Hub::ShowQuests));
    Listen(NoticePopup::CLOSED,
           [this] { Control("NoticeButton/New").SetActive(Mailbox::Instance().CheckNewNotices()); });
    // Unlike the notices' mark, this one goes out without asking the mailbox; ShowNewMarks would
    // ask it again.
    Listen(MailPopup::CLOSED, [this] { Control("MainHud/MailButton/NewMark").SetActive(false); });
    engine::Localization::Current().languageChanged.Add(Bind(this, &Hub::ShowTexts));
    Enter();
    // Comes after Enter, because the listener above runs ShowTexts, which ends in ShowQuestMarks
    // and needs the spots to be there.
    EventManager::Instance().DispatchEvent({QuestManager::QUEST_OBJECTIVE_UPDATED});
}

void Hub::OnFrame() {
    ShowQuestArrows();
    // No service means a null pointer, which hides the button.
    Control("AchieveButton").SetActive(Achievements());
    if (_manager->PopupCount() == 0) SoundManager::Instance()->PlayBGM(_music);  // a popup may have played its own
}

void Hub::OnDisable() {
    // Emptying the list here lets the next OnEnable register everything anew without keeping old
    // entries.
    for (const auto& [event, handler] : std::exchange(_listeners, {}))
        EventManager::Instance().RemoveEventListener(event, handler);
    // This one isn't an EventManager event, so Listen doesn't cover it: it is removed by hand,
    // with the same object and method that OnEnable added.
    engine::Localization::Current().languageChanged.Remove(Bind(this, &Hub::ShowTexts));
    _screen = nullptr;
}

// The name is kept as a pointer, not copied, so it must stay valid until OnDisable, as the event
// constants do.
void Hub::Listen(const char* event, EventManager::EventHandler handler) {
    EventManager::Instance().AddEventListener(event, handler);
    _listeners.emplace_back(event, std::move(handler));
}

// The buttons

void Hub::OnClick(std::string_view control, engine::Handler<void()> handler) {
    Control(control).Get<ui::Button>()->clicked.Set(std::move(handler));
}

void Hub::BindButtons() {
    OnClick("MainHud/InventoryButton", [] { InventoryPopup::Open(); });
    OnClick("MainHud/CharacterButton", [] { CharacterPopup::Open(); });
    OnClick("MainHud/SkillButton",
            [this] { _manager->PushModal(SceneManagerGame::Instance()->SkillPopup(), {.fade = true}); });
    OnClick("MainHud/MailButton", &MailPopup::Open);
    OnClick("NoticeButton", &NoticePopup::Open);
    OnClick("LeaderBoardButton", &OpenLeaderboard);
    OnClick("AchieveButton", [] {
        if (NativeGroup::PlatformLogin* service = Achievements()) service->ShowAchievements();
    });
    OnClick("ShopButton", [] { OpenPopup<CashShopPopup>("CashShopPopup"); });
    OnClick("NaverPlugButton", [] { GlobalPopups::OpenCustomerServiceUrl(); });
}

void Hub::ShowTexts() {
    Control("NaverPlugButton").Part<ui::Sprite>("Face").SetName(CommunitySprite());
    ShowQuests();
}

void Hub::ShowNewMarks() {
    const Mailbox& mailbox = Mailbox::Instance();
    Control("NoticeButton/New").SetActive(mailbox.CheckNewNotices());
    Control("MainHud/MailButton/NewMark").SetActive(!mailbox.GetNewMails().empty());
}

// Positions count from the middle of the screen, so half its size is taken off. At 1280 x 720, the
// wide menu's (967, 66) becomes (327, -294).
vec3 Hub::FromCorner(float x, float y) const {
    return vec3(x, y, 0) - vec3(_manager->AdjustWidth() / 2, _manager->AdjustHeight() / 2, 0);
}

void Hub::LayOut(bool landscape) {
    const vec2 size(_manager->AdjustWidth(), _manager->AdjustHeight());
    ScrollView().Get<ui::ScrollView>()->SetSize(size);
    Control("MainHud").SetLocalPosition(
        FromCorner(landscape ? size.x - MENU_FROM_RIGHT : size.x / 2, MENU_FROM_BOTTOM));
    for (const auto& [button, top] : SIDE_BUTTONS)
        Control(button).Get<ui::Widget>()->SetAnchor(ui::Widget::Side::Top, 1, top + (landscape ? 0 : BELOW_MONEY));

    _screen->Part<ui::Widget>("NavigationPanel/Quest_nav_left")
        .SetAnchor(ui::Widget::Side::Left, 0, landscape ? LEFT_ARROW_BESIDE_NOTE : LEFT_ARROW);

    // At the foot of the column it would lie on a house of an upright town.
    ui::Widget& shop = *Control("ShopButton").Get<ui::Widget>();
    shop.SetAnchor(ui::Widget::Side::Right, 1, landscape ? FIRST_COLUMN : SECOND_COLUMN);
    // Replaces the height that the loop above has just given the shop button, so it must follow
    // the loop.
    if (!landscape) shop.SetAnchor(ui::Widget::Side::Top, 1, UPRIGHT_SHOP_TOP);
    // The note's width and the room below it depend on the orientation, so it is measured again.
    ShowQuests();
}

// Spots and quests

SpotUI& Hub::AddSpot(std::string_view spotRes, engine::Handler<void(int id)> tapped) {
    Object& object = *ResourceManager::Create(spotRes, &Map().Part("Spots"));
    SpotUI& spot = *object.Get<SpotUI>();
    // The id is read at the tap, not here, so the caller may still set it on the returned spot.
    // The reference holds because button and spot belong to the same object.
    object.Get<ui::Button>()->clicked.Set([&spot, tapped] { tapped(spot.Id()); });
    return spot;
}

// Fits the note into its room by shrinking the letters first and cutting the text only if that
// isn't enough.
void Hub::ShowQuests() {
    std::string text = EgoPlayer::Instance().Quest().GetQuestText();
    while (text.ends_with('\n')) text.pop_back();  // its ground is as high as it is
    ui::Label& note = Control("QuestInfo").Part<ui::Label>("QuestLabel");
    // An earlier call may have clamped the note to a fixed height; it must grow with its text
    // again before Height is measured.
    note.SetOverflow(ui::Overflow::GrowDown);
    note.SetWidth(_manager->IsLandscape() ? NOTE_BESIDE : NOTE_ABOVE);
    note.SetText(text);
    const float end = _manager->IsLandscape() ? _manager->AdjustHeight() - HEROES_TOP : HighestSpot();
    // On a wide screen 720 high, the note ends at 720 - 240 = 480, which leaves 480 - 76 - 8 =
    // 396.
    const float room = end - NOTE_TOP - NOTE_EDGE;
    float letters = NOTE_LETTERS;
    // Tries 18, 17 and so on down to 13. If 13 is still too high, the counter drops to 12 and ends
    // the loop, but the label keeps 13.
    do note.SetFontSize(letters);
    while (note.Height() > room && --letters >= SMALLEST_LETTERS);
    if (note.Height() > room) {
        note.SetOverflow(ui::Overflow::Clamp);
        note.SetHeight(room);
    }
    Control("QuestInfo").SetActive(!text.empty());
    ShowQuestMarks();
}

void Hub::ShowQuestArrows() {
    // The scroll offset is divided by the map's scale to match the spots' own coordinates: 100
    // scrolled at scale 2 moves a spot by 50.
    const vec2 scrolled = vec2(ScrollView().LocalPosition()) / vec2(Map().LocalScale());
    std::vector<std::string_view> lit;
    for (const SpotUI* spot : Map().GetAllInChildren<SpotUI>())
        if (spot->HasMainQuestOutOfSight()) lit.push_back(ArrowTowards(vec2(spot->Host().LocalPosition()) + scrolled));
    // Several spots may lie the same way, and one is enough to light an arrow. Arrows that no spot
    // asks for are hidden again.
    for (const auto& arrow : _screen->Part("NavigationPanel").Children())
        arrow->SetActive(std::ranges::count(lit, arrow->Name()) > 0);
}
