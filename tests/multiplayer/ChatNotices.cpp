#include <gtest/gtest.h>

#include "core/values/TheOne.h"
#include "engine/base/Application.h"
#include "engine/base/Localization.h"
#include "multiplayer/ChatController.h"

using namespace vexa;
using relay::Chat, relay::ChatMessageType;

TEST(ChatNotices, SpeakThePlayersLanguage) {
    Application::SetHeadless(true);
    ASSERT_TRUE(Localization::SetLanguage("de"));
    Object& page = Object::Create("Page");
    page.SetActive(false);
    auto& shown = *Instantiate("widgets/friends/chat", &page)->Get<ChatController>();
    shown.ChatType = ChatType::FRIENDS;
    page.SetActive(true);
    EXPECT_NE(shown.Chat->Value.find("Verbinde..."), std::string::npos);

    auto& chatOfFriends = TheOne<relay::CustomRaceChatHelper>("Custom Race Chat");
    for (const char* notice : {"Connected.", "Ada is online", "Ada waves"})
        chatOfFriends.NewMessage(Chat::CreateChatMessage(notice, ChatMessageType::INFO));
    chatOfFriends.NewMessage(Chat::CreateChatMessage("Connected.", ChatMessageType::MESSAGE));
    // Known notices are translated. Other notices and what players write stay as they are. In the chat's text, a notice
    // stands between tags, and a player's words come after a space at the end of a line.
    for (const char* text : {">Verbunden.<", ">Ada ist da<", ">Ada waves<", " Connected.\n"})
        EXPECT_NE(shown.Chat->Value.find(text), std::string::npos) << text;
    World::Instance().Clear();
    Localization::SetLanguage("en");
}
