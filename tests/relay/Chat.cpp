#include "relay/session/Chat.h"

#include "core/ports/Relays.h"
#include "core/values/EnvironmentSettings.h"
#include "tests/relay/TwoPlayers.h"

using namespace vexa;
using namespace vexa::relay;

// What stands in the chat, line by line; "?" for a message that isn't the record of a line.
static std::vector<std::string> Lines(const Chat& chat) {
    std::vector<std::string> lines;
    for (const Message& message : chat.messages.Items())
        lines.push_back(ChatMessage::Read(message).value_or(ChatMessage{.Content = "?"}).Content);
    return lines;
}

TEST_F(TwoPlayers, TalkToEachOther) {
    EnvironmentSettings::Active().ChatPort = Relay.ChatPort();
    auto& chat = Object::Create("Chat").Add<MenuChatHelper>();
    chat.Join("global_chat", /*keepOfflineLog=*/true);
    chat.SendMessage("early", ChatMessageType::MESSAGE);  // is sent once the link is there
    ASSERT_TRUE(Until([&] { return Lines(chat).size() == 2; }));
    EXPECT_EQ(Lines(chat), (std::vector<std::string>{"Connected.", "early"}));

    Second->Me->ClientData.Set("User", Json::Object({{"PublicUsername", "Ada"}}));
    std::string heard;
    const int listener = NetClient::OnDataReceived.Add([&](NetClient& client, Protocol, Message& message) {
        if (&client == Second.get() && message.IsRelay()) heard = ChatMessage::Read(message)->Content;
    });
    Second->Connect({"127.0.0.1", Relay.ChatPort(), "global_chat", {}});
    ASSERT_TRUE(Until([&] { return Lines(chat).size() == 3; }));  // "Ada is online"
    // The room keeps a log, so a latecomer hears what was said before.
    EXPECT_TRUE(Until([&] { return heard == "early"; }));
    chat.SendMessage("hello", ChatMessageType::MESSAGE);
    EXPECT_TRUE(Until([&] { return heard == "hello"; }));
    NetClient::OnDataReceived.Remove(listener);
    Second->Send({std::string("no record"), Message::RelayPacket});
    EXPECT_TRUE(Until([&] { return Lines(chat).back() == "?"; }));

    // Only the newest 100 lines stay.
    for (int i = 0; i < 120; ++i) chat.NewMessage(Chat::CreateChatMessage(std::to_string(i), ChatMessageType::INFO));
    EXPECT_EQ(Lines(chat).size(), 100u);
    EXPECT_EQ(Lines(chat).front(), "20");
}

TEST_F(TwoPlayers, AChatConnectsAgainWhenItsLinkIsLost) {
    struct Starter : Relays {
        int Asked = 0;
        Starter() { Bind(*this); }
        void Serve(const std::string&, int) override { ++Asked; }
    } starter;
    EnvironmentSettings::Active().ChatPort = Relay.ChatPort();
    auto& chat = Object::Create("Chat").Add<MenuChatHelper>();
    chat.Join("global_chat");
    const auto isThere = [&] { return !Lines(chat).empty() && Lines(chat).back() == "Connected."; };
    ASSERT_TRUE(Until(isThere));
    chat.netClient->DebugDropConnection();
    EXPECT_EQ(Lines(chat).back(), "Disconnected.");
    EXPECT_TRUE(Until(isThere));
    EXPECT_EQ(starter.Asked, 2);  // once for each link: the relay may have to be started first

    chat.Pause();
    chat.SendMessage("meanwhile", ChatMessageType::MESSAGE);
    chat.Join("global_chat");  // also removes the old lines
    EXPECT_TRUE(Until([&] { return Lines(chat) == std::vector<std::string>{"Connected.", "meanwhile"}; }));

    EnvironmentSettings::Active().ChatPort = 1;  // no relay listens there
    const int before = starter.Asked;
    chat.Join("global_chat");
    EXPECT_TRUE(Until([&] { return starter.Asked == before + 4; }));  // the chat goes on trying
    EXPECT_EQ(Lines(chat), std::vector<std::string>{"Disconnected."})
        << "one line, however often the chat tries to connect";
    chat.Leave();
    EXPECT_FALSE(chat.netClient->Tcp);
}
