/*
 * Connects the chat widgets of a scene with the game server's queue of lines. Setup looks for the
 * server first and binds nothing without one; otherwise it hooks up the button, the input field
 * and the events, connects, and draws what the queue already holds. New lines come in as an event
 * that redraws both panels, while _chatMode decides in ShowMode which of them is seen. A written
 * text goes from the field through ProcessChatMessage and Say to the server.
 */
#include "shell/Chatting.h"

#include "account/EgoPlayer.h"
#include "core/EventManager.h"
#include "core/GlobalConfiguration.h"
#include "core/PlayerSettings.h"
#include "core/ResourceManager.h"
#include "core/StringHelper.h"
#include "core/TimeHelper.h"
#include "data/store/TableManager.h"
#include "engine/base/Utf.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "shell/ChatAdmission.h"
#include "shell/OptionType.h"
#include "shell/SceneManagerBase.h"
#include "shell/net/GameServer.h"

using engine::Bind;
using engine::Localized;

namespace {

constexpr std::size_t SHORT_LINES = 4;
constexpr int MAX_LENGTH = 200;
constexpr float REPETITION = 0.8f;   // of the last text: from here on the new one is the same
constexpr float SHORT_HEIGHT = 148;  // what the panel of the last lines has room for
constexpr float HUD_MARGIN = 20, HUD_ABOVE_BUTTON = 50;

std::string LastOf(const std::deque<std::string>& lines, std::size_t count) {
    std::string text;
    // With 6 lines and a count of 4 this starts at index 2. The min keeps the unsigned subtraction
    // from wrapping around when fewer lines exist than were asked for.
    for (std::size_t i = lines.size() - std::min(count, lines.size()); i < lines.size(); ++i)
        text.append(text.empty() ? "" : "\n").append(lines[i]);
    return text;
}

}  // namespace

void Chatting::Setup(SceneManagerBase& manager, engine::Object& hud, engine::Object& hudExt,
                     engine::Object& chatButton) {
    if (engine::Object* server = manager.GameServerObj()) _gameServer = server->Get<GameServer>();
    if (!_gameServer) return;  // nobody to talk to
    _manager = &manager;
    _chatHUD = &hud;
    _chatHUDExt = &hudExt;
    _chatButton = &chatButton;
    chatButton.Get<ui::Button>()->clicked.Set(Bind(this, &Chatting::OnClickChatButton));
    _chatInput = chatButton.Find("InputField")->Get<ui::InputField>();
    _chatInput->submitted.Set(Bind(this, &Chatting::ProcessChatMessage));

    EventManager& events = EventManager::Instance();
    events.AddEventListener(SceneManagerBase::DEVICE_ORIENTATION_CHANGED,
                            Bind(this, &Chatting::OnDeviceOrientationChanged));
    events.AddEventListener(RECEIVE_CHAT_MESSAGE, Bind(this, &Chatting::InvalidateChatUI));
    events.AddEventListener(OPTION_CHANGED, Bind(this, &Chatting::ShowMode));
    events.AddEventListener(EgoPlayer::PLAYER_NAME_ALREADY_EXIST, Bind(this, &Chatting::AskForName));
    _gameServer->Connect();
    InvalidateChatUI();
}

// Each removal repeats the event and method registered in Setup, so a listener added there needs
// its counterpart here.
void Chatting::Cleanup(bool disconnect) {
    EventManager& events = EventManager::Instance();
    events.RemoveEventListener(SceneManagerBase::DEVICE_ORIENTATION_CHANGED,
                               Bind(this, &Chatting::OnDeviceOrientationChanged));
    events.RemoveEventListener(RECEIVE_CHAT_MESSAGE, Bind(this, &Chatting::InvalidateChatUI));
    events.RemoveEventListener(OPTION_CHANGED, Bind(this, &Chatting::ShowMode));
    events.RemoveEventListener(EgoPlayer::PLAYER_NAME_ALREADY_EXIST, Bind(this, &Chatting::AskForName));
    if (disconnect && _gameServer) _gameServer->Disconnect(true);
}

// The lines

void Chatting::InvalidateChatUI() {
    ShowLastLines();

    const auto& lines = _gameServer->ChatQueue();
    auto* scroll = _chatHUDExt->Find("Panel")->Get<ui::ScrollView>();
    // Has to be worked out before the new text is set, which changes the scroll range. Someone who
    // has scrolled up in an open chat that overflows its panel keeps the place; otherwise the view
    // jumps to the newest line.
    const bool readsOldOnes = _chatMode && scroll->VisiblePart().y < 1 && scroll->Progress().y < 0.99f;
    _chatHUDExt->Find("Panel/Label")->Get<ui::Label>()->SetText(LastOf(lines, lines.size()));
    if (!readsOldOnes) scroll->SetProgress(vec2(1));
    ShowMode();
}

// Fewer where they are long; and of one that is too long by itself, its beginning.
void Chatting::ShowLastLines() {
    ui::Label& label = *_chatHUD->Find("Panel/Label")->Get<ui::Label>();
    // An earlier call may have left the label clamped at a fixed height; it must grow again, or
    // the loop below would not measure the whole text.
    label.SetOverflow(ui::Overflow::GrowDown);
    std::size_t count = SHORT_LINES;
    // Tries 4, 3, 2 and then 1 line until the text fits. If even the last one is taller than
    // SHORT_HEIGHT, count ends at 0 and the label is clamped instead.
    do label.SetText(LastOf(_gameServer->ChatQueue(), count));
    while (label.Height() > SHORT_HEIGHT && --count > 0);
    if (count > 0) return;
    label.SetOverflow(ui::Overflow::Clamp);
    label.SetHeight(SHORT_HEIGHT);
    label.SetText(LastOf(_gameServer->ChatQueue(), 1));
}

void Chatting::ShowMode() {
    const bool shown = PlayerSettings::Instance().ShowChatting();
    // Switching the chat off in the options also ends writing, and switching it on again doesn't
    // reopen the large panel.
    _chatMode = _chatMode && shown;
    _chatButton->SetActive(shown);
    _chatInput->Host().SetActive(_chatMode);
    _chatHUDExt->SetActive(_chatMode);
    _chatHUD->SetActive(!_chatMode && shown && !_gameServer->ChatQueue().empty());
    _chatButton->Get<ui::Button>()->SetNormalSprite(_chatMode ? "btn_chat_pressed" : "btn_chat");
}

void Chatting::OnDeviceOrientationChanged(CustomEvent& event) {
    if (!_chatButton) return;
    const auto orientation = event.Get<engine::Orientation>("orientation");
    const bool landscape =
        orientation == engine::Orientation::LandscapeLeft || orientation == engine::Orientation::LandscapeRight;
    // Positions count from the screen's centre, so this is the lower left corner. At 1280 x 720 in
    // landscape it is (-640, -360), which puts the button at (-583, -317) and both panels at
    // (-620, -267).
    const vec3 corner(-(_manager->AdjustWidth() / 2), -(_manager->AdjustHeight() / 2), 0);
    const vec3 button = landscape ? vec3(57, 43, 0) : vec3(110, 162, 0);
    _chatButton->SetLocalPosition(corner + button);
    for (engine::Object* hud : {_chatHUD.Get(), _chatHUDExt.Get()})
        hud->SetLocalPosition(corner + vec3(HUD_MARGIN, button.y + HUD_ABOVE_BUTTON, 0));
}

// The button

// Whoever had to agree to something or to give a name first presses the button again.
void Chatting::OnClickChatButton() {
    const engine::Handler<void()> askForName = Bind(this, &Chatting::AskForName);
    const bool hasName = EgoPlayer::Instance().HasName();
    // The policy comes before the name. A player without a name is led from the consent straight
    // on to the name dialog; one who has a name gets no follow-up.
    if (!PlayerSettings::Instance().IsAgreeChatPolicy())
        return AskForChatPolicy(*_manager, hasName ? nullptr : askForName);
    if (!hasName) return AskForName();
    _chatMode = !_chatMode;
    ShowMode();
}

void Chatting::AskForName() { AskForNickName(*_manager); }

// What the player writes

void Chatting::ProcessChatMessage() {
    const std::string text = _chatInput->Text();
    if (text.empty() || !Say(text)) return;  // it stays in the field
    _lastChat = text;
    _chatInput->SetText("");
}

// Returns false only if Send fails, which keeps the text in the field for another try. Commands
// and refused texts count as dealt with: the caller clears the field and remembers them as the
// last text. The text must not be empty, because its first character is read; ProcessChatMessage
// sees to that. Commands branch off first, so the ban, length, word and repetition checks apply to
// chat alone.
bool Chatting::Say(const std::string& text) {
    if (text.front() == '/') {
        if (engine::Object* console = _manager->ConsolePopup()) console->Send("ExecuteConsoleCommand", text);
    } else if (IsBanned()) {
        _manager->ShowMessage(Localized("CHATTING_BANNED"), 1.2f);
    } else if (engine::Length16(text) > MAX_LENGTH || !TableManager::Instance().CheckWordFilter(text)) {
        _manager->ShowMessage(Localized("INVALID_CHAT_MESSAGE"), 2);
    } else if (IsRepetition(text)) {
        _manager->ShowMessage(Localized("DUPLICATED_CHAT_MESSAGE"), 2);
    } else if (!_gameServer->Send(LocalizedChatRequest{._name = EgoPlayer::Instance().Name(),
                                                       ._chat = text,
                                                       ._localization = GlobalConfiguration::GetLocalizationIndex()})) {
        _manager->ShowMessage(Localized("CHATTING_UNHEARD"), 2);
        return false;
    }
    return true;
}

bool Chatting::IsBanned() const {
    // Strictly later than now: at the very moment the ban ends, the player may write again.
    return TimeHelper::MakeTimeWithMsFromEpoch(EgoPlayer::Instance().ChatbanEndTime()) > TimeHelper::GetServerTickNow();
}

bool Chatting::IsRepetition(const std::string& text) const {
    const auto length = static_cast<float>(engine::Length16(_lastChat));
    const auto distance = static_cast<float>(StringHelper::DamerauLevenshteinDistance(text, _lastChat));
    // After "good morning", "good morning!" is one edit away: 11 / 12 is about 0.92, a repetition.
    // After "hi", "ho" gives 1 / 2 and passes. The length test avoids a division by zero before
    // anything has been written, and a much longer text makes the ratio negative, so it counts as
    // new.
    return length > 0 && (length - distance) / length > REPETITION;
}
