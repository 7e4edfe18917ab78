/*
 * Drives the town's chat from the input field to a server and back to the labels. The fixture
 * builds the chat's three parts, a toast and a small pub server; a line typed or sent goes over a
 * socket to the pub, comes back as a notification, lands in the ChatQueue and is shown. As this
 * takes real time, the tests wait with Until for what they expect. Open has to come before
 * anything is tapped, and after whatever a test changes in the player or the network.
 */
#include "shell/Chatting.h"

#include <mutex>

#include "account/EgoPlayer.h"
#include "core/EventManager.h"
#include "core/GlobalConfiguration.h"
#include "core/PlayerSettings.h"
#include "core/ResourceManager.h"
#include "core/TimeHelper.h"
#include "engine/Input.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "shell/OptionType.h"
#include "shell/SceneManagerGame.h"
#include "shell/net/GameServer.h"
#include "shell/net/NetworkManager.h"
#include "support/RestServer.h"
#include "support/Tables.h"
#include "support/UiWorld.h"

namespace chatting_test {

// A town with nothing but its chat, and a pub server that sends back what is said.
class Chats : public UiWorld {
protected:
    // The members are ready when this body runs, so pub already has its port, and SetupGameServer
    // reads the address just written above it. A name and the agreement to the rules are given
    // here so that the chat opens without questions; the last test takes both back.
    Chats() {
        SampleGame();
        const auto toast = ResourceManager::Load<engine::Template>("Prefab/UI/MessagePopup");
        // An instance is otherwise called after its template with (Clone) behind it, and Toast
        // looks for the plain name.
        engine::Scene::Current().Instantiate(toast.get(), &root)->SetName("MessagePopup");
        town = &Show(R"(
            <panel>
              <include path="Prefab/UI/ChatHud" name="ChatHud"/>
              <include path="Prefab/UI/ChatHudFull" name="ChatHudFull"/>
              <include path="Prefab/UI/ChatButton" name="ChatButton"/>
            </panel>)");
        manager.SetEnabled(false);  // no scene begins
        GlobalConfiguration::SetLocalization("English");
        GlobalConfiguration::Current().GAME_SERVER_URL = "127.0.0.1";
        GlobalConfiguration::Current().GAME_SERVER_PORT = pub.port;
        manager.SetupGameServer();
        player.SetName("Al");
        PlayerSettings::Instance().AgreeChatPolicy();
    }
    // This body runs before the members are destroyed. The loop in pub ends only when Read returns
    // nothing, so the connection has to go first, or pub would wait forever.
    ~Chats() override { server.Disconnect(true); }  // the pub waits for its guests
    // Kept out of the constructor so that a test can prepare things first. The connection is made
    // in the background, and nothing can be said until it stands.
    void Open() {
        chatting.Setup(manager, *Part("ChatHud"), *Part("ChatHudFull"), *Part("ChatButton"));
        manager.DispatchCurrentOrientation();
        ASSERT_TRUE(Until([&] { return server.IsConnected(); }));
    }
    engine::Object* Part(const char* path) { return town->Find(path); }
    std::string Text(const char* path) { return Part(path)->Get<ui::Label>()->Text(); }
    ui::Label& Toast() { return *root.Find("MessagePopup/Label")->Get<ui::Label>(); }

    // Types into the field that has the focus, so tap it first. With an empty text it just presses
    // Return, which sends what the field still holds.
    void Write(const std::string& text) {
        engine::Input& input = engine::Input::Current();
        input.Type(text);
        input.Press(engine::Key::Return, true);
        input.Press(engine::Key::Return, false);
        Pass(0.1f);
    }

    engine::log::Capture log;
    // A read may bring half a packet or several at once, so the bytes are gathered and whole
    // packets taken from the front. If one and a half arrive, the first is answered and the half
    // stays until the next Read.
    Server pub{[](Server::Peer peer) {
        std::string bytes;
        for (std::string more = peer.Read(); !more.empty(); more = peer.Read()) {
            bytes += more;
            // The erase also runs after a continue, so packets of other types are dropped and
            // don't block the queue. The frame only points into bytes and is void once they are
            // erased.
            for (int length; (length = PacketBase::CheckPacketValid(bytes)) > 0; bytes.erase(0, length)) {
                const std::string_view frame(bytes.data(), length);
                if (PacketBase::PacketType(frame) != LocalizedChatRequest::Type) continue;
                const auto said = PacketBase::ReadPacket<LocalizedChatRequest>(frame);
                peer.Write(PacketBase::WritePacket(LocalizedChatNotify{said._name, said._chat, said._localization}));
            }
        }
    }};
    EgoPlayer& player = EgoPlayer::Instance();
    // Declared before the manager and chatting, as members are set up in this order and destroyed
    // in reverse.
    GameServer& server = Make("GameServer").Add<GameServer>();
    SceneManagerGame& manager = Make("SceneManager").Add<SceneManagerGame>();
    engine::Object* town;
    Chatting chatting;
};

TEST_F(Chats, SaysWhatMayBeSaid) {
    Open();
    Tap("ChatButton");
    struct Case {
        std::string text;
        // An empty answer means that the line is neither said nor complained about; any other is
        // the key of the toast's text.
        const char* answer;  // none: it is said
    };
    const std::string longest(200, 'x');
    // The order matters, since a line is compared with what was said before: the second hello is a
    // duplicate, while hallo differs enough. 200 letters are the most that is allowed, 201 are too
    // many.
    const Case cases[] = {
        {"hello", nullptr},
        {"hello", "DUPLICATED_CHAT_MESSAGE"},
        {"hallo", nullptr},  // one letter of five
        {longest, nullptr},
        {"/x", ""},
        {longest + "x", "INVALID_CHAT_MESSAGE"},
        {"I am a moderator", "INVALID_CHAT_MESSAGE"},
    };
    std::size_t said = 0;
    for (const Case& c : cases) {
        // Otherwise the complaint about the last case could pass for an answer to this one.
        Toast().SetText("");
        Tap("ChatButton/InputField");
        Write(c.text);
        // The field is emptied whether the line was said, refused or ignored.
        EXPECT_EQ(Part("ChatButton/InputField")->Get<ui::InputField>()->Text(), "");
        EXPECT_EQ(Toast().Text(), c.answer && *c.answer ? engine::Localized(c.answer) : "") << c.text;
        if (!c.answer) ++said;
        // Three of the seven are said, so the count ends at 3. It has to match exactly, so a
        // refused line that slipped out would upset the cases after it.
        EXPECT_TRUE(Until([&] { return server.ChatQueue().size() == said; })) << c.text;
    }
    // The ban is a point in time in milliseconds, here one minute ahead.
    player.SetChatbanEndTime(TimeHelper::CalcMsFromEpochToNow() + 60'000);
    Tap("ChatButton/InputField");
    Write("let me in");
    EXPECT_EQ(Toast().Text(), engine::Localized("CHATTING_BANNED"));
    // Leaves time for an echo that mustn't come, before the count is compared.
    Pass(0.2f);
    EXPECT_EQ(server.ChatQueue().size(), said);
}

TEST_F(Chats, KeepsALineInItsFieldUntilTheServerHearsIt) {
    Open();
    Tap("ChatButton");
    const auto& field = *Part("ChatButton/InputField")->Get<ui::InputField>();
    server.Pause();
    Tap("ChatButton/InputField");
    Write("hello");
    EXPECT_EQ(field.Text(), "hello");
    EXPECT_EQ(Toast().Text(), engine::Localized("CHATTING_UNHEARD"));

    server.Resume();
    ASSERT_TRUE(Until([&] { return server.IsConnected(); }));
    Tap("ChatButton/InputField");
    // Nothing new is typed: Return alone sends the hello that was left in the field, which is
    // emptied only now.
    Write("");
    EXPECT_EQ(field.Text(), "");
    EXPECT_TRUE(Until([&] { return server.ChatQueue().size() == 1; }));
}

TEST_F(Chats, ShowsTheLastLinesAndAll) {
    Open();
    EXPECT_FALSE(Part("ChatHud")->Active());
    // Sent past the input field, so the speaker needn't be the player and the rules for typed
    // lines don't apply.
    for (int i = 1; i <= 5; ++i) server.Send(LocalizedChatRequest{._name = "Bo", ._chat = std::to_string(i)});
    ASSERT_TRUE(Until([&] { return server.ChatQueue().size() == 5; }));
    const auto line = [](int i) { return "[1EFF00]Bo[FFFFFF] : " + std::to_string(i); };
    // The small panel keeps the last four of the five lines, the full one has them all.
    const std::string last = line(2) + "\n" + line(3) + "\n" + line(4) + "\n" + line(5);
    EXPECT_EQ(Text("ChatHud/Panel/Label"), last);
    EXPECT_EQ(Text("ChatHudFull/Panel/Label"), line(1) + "\n" + last);
    EXPECT_TRUE(Part("ChatHud")->Active());

    Tap("ChatButton");
    EXPECT_FALSE(Part("ChatHud")->Active());
    EXPECT_TRUE(Part("ChatHudFull")->Active() && Part("ChatButton/InputField")->Active());
    Tap("ChatButton");
    EXPECT_TRUE(Part("ChatHud")->Active());
    EXPECT_FALSE(Part("ChatHudFull")->Active() || Part("ChatButton/InputField")->Active());

    // Long texts wrap, so here it is the height that limits the panel and not the number of lines.
    // Older lines must go as a whole: the text still begins with a coloured name, and the newest
    // line is there to its end.
    for (const std::string& text : {std::string(140, 'x'), std::string(140, 'y'), std::string(200, 'W')}) {
        const std::size_t before = server.ChatQueue().size();
        server.Send(LocalizedChatRequest{._name = "Bo", ._chat = text});
        ASSERT_TRUE(Until([&] { return server.ChatQueue().size() > before; }));
        const ui::Label& lines = *Part("ChatHud/Panel/Label")->Get<ui::Label>();
        EXPECT_LE(lines.Height(), 148) << "what the panel shows";
        EXPECT_TRUE(lines.Text().starts_with("[1EFF00]Bo")) << lines.Text();
        EXPECT_TRUE(lines.Text().ends_with(text)) << lines.Text();
    }

    // The stored preference is written and read again before the event tells the chat of it. On
    // comes last, so that the chat is left switched on.
    for (const bool on : {false, true}) {
        engine::Preferences::Current().SetInt("ShowChatting", on);
        PlayerSettings::Instance().UpdatePrefs();
        EventManager::Instance().DispatchEvent({OPTION_CHANGED, {{"type", OptionType::CHAT}, {"value", on}}});
        EXPECT_EQ(Part("ChatHud")->Active(), on);
        EXPECT_EQ(Part("ChatButton")->Active(), on);
    }

    // The argument decides whether the connection goes too; without it only the display is cleaned
    // up.
    chatting.Cleanup(false);
    EXPECT_TRUE(server.IsConnected());
    chatting.Cleanup(true);
    EXPECT_FALSE(server.IsConnected());
}

TEST_F(Chats, AsksForTheRulesAndAName) {
    // Takes back the name and the agreement that the constructor gave, before Open sets up the
    // chat.
    player.SetName("");
    engine::Preferences::Current().Delete("CHAT_POLICY_AGREEMENT");
    NetworkManager& network = Make("NetworkManager").Add<NetworkManager>();
    // Only Bo is taken, every other name is free.
    RestServer rest([](const Json& request) {
        return RestServer::Reply{{{"is_success", request["player_name"] != "Bo"}}};
    });
    network.SetApiServerUrl(rest.Url());
    Open();

    Tap("ChatButton");
    Tap("RulePopup(Clone)/Background/CancelButton");
    EXPECT_FALSE(PlayerSettings::Instance().IsAgreeChatPolicy());
    Tap("ChatButton");
    Tap("RulePopup(Clone)/Background/ConfirmButton");
    EXPECT_TRUE(PlayerSettings::Instance().IsAgreeChatPolicy());

    // Enters a name in the popup that asks for it. The frame between typing and confirming lets
    // the field take in the letters.
    const auto choose = [&](const std::string& name) {
        Pass(0.3f);
        Tap("AlertPopup(Clone)/Background/InputField");
        engine::Input::Current().Type(name);
        runtime.Frame(0.02f);
        Tap("AlertPopup(Clone)/Background/ConfirmButton");
    };
    // The space is refused and the popup stays open for another try.
    choose("B o");
    EXPECT_EQ(Toast().Text(), engine::Localized("INVALID_PLAYER_NAME"));
    EXPECT_EQ(manager.PopupCount(), 1);
    Tap("AlertPopup(Clone)/Background/CancelButton");

    // The rules were accepted above, so this tap leads straight to the question for the name.
    Tap("ChatButton");
    choose("Bo");
    // Whether a name is taken is for the REST server to say, so the answer has to be awaited
    // before the popups are counted.
    ASSERT_TRUE(Until([&] { return !manager.IsWaiting(); }));
    ASSERT_EQ(manager.PopupCount(), 1) << "asked again: somebody else has the name";
    EXPECT_EQ(Toast().Text(), engine::Localized("PLAYER_NAME_ALREADY_EXIST"));
    choose("Maren");
    ASSERT_TRUE(Until([&] { return player.Name() == "Maren"; }));
    // A name alone doesn't open the chat; that takes another tap.
    EXPECT_FALSE(Part("ChatHudFull")->Active());
    // Changed after Setup and before the field is first shown, so the hint must be looked up when
    // the chat opens.
    GlobalConfiguration::SetLocalization("Korean");
    Tap("ChatButton");
    EXPECT_EQ(Text("ChatButton/InputField/Label"), engine::Localized("CHATTING_HINT"));
    EXPECT_TRUE(Part("ChatHudFull")->Active());
}

}  // namespace chatting_test
