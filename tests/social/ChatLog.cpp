#include <gtest/gtest.h>

#include "social/chat/ChatMessageData.h"

namespace vexa {

TEST(ChatLog, LeavesOutEventsOfUnknownKinds) {
    TeamChatDTO news;
    news.ChatEvents.resize(1);
    news.ChatEvents[0].Type = static_cast<ChatEventType>(99);
    news.ChatEvents[0].TimeStamp = 7;
    ChatLog log;
    EXPECT_FALSE(log.Merge(news, TeamData(), "me"));
    EXPECT_TRUE(log.Lines().empty());
    EXPECT_EQ(log.LastTold(), 7) << "the server would send it again";
    news.ChatEvents[0].Type = ChatEventType::JOIN;
    EXPECT_TRUE(log.Merge(news, TeamData(), "me"));
    EXPECT_EQ(log.Lines().size(), 1u);
}

}  // namespace vexa
