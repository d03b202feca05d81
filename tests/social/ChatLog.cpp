/*
 * Checks how a chat log takes in events from the server, and how the same kind of events shows
 * that the stored list of a team's members is out of date.
 */
#include <gtest/gtest.h>

#include "social/chat/ChatMessageData.h"
#include "social/list/TeamRules.h"

namespace vexa {

TEST(ChatLog, LeavesOutEventsOfUnknownKinds) {
    TeamChatDTO news;
    news.ChatEvents.resize(1);
    news.ChatEvents[0].Type = static_cast<ChatEventType>(99);
    news.ChatEvents[0].TimeStamp = 7;
    ChatLog log;
    EXPECT_FALSE(log.Merge(news, TeamData(), "me"));
    EXPECT_TRUE(log.Lines().empty());
    EXPECT_EQ(log.NewestServerTime(), 7) << "Otherwise the server would send this event again and again.";
    // The time stamp is still 7, the newest time the log knows, and yet the event is taken in now
    // that its kind is known.
    news.ChatEvents[0].Type = ChatEventType::JOIN;
    EXPECT_TRUE(log.Merge(news, TeamData(), "me"));
    EXPECT_EQ(log.Lines().size(), 1u);
}

TEST(ChatLog, ShowsWhetherTheTeamsRecordIsOutOfDate) {
    TeamData team;
    team.TeamMembers = {{.MemberId = "ada"}, {.MemberId = "ben"}};
    std::vector<ChatEventDTO> events;
    const auto isOutOfDateAfter = [&](const char* who, ChatEventType type) {
        events.emplace_back().Type = type;
        events.back().Sender.SenderId = who;
        // The events pile up from call to call, so each answer judges the whole list against the
        // record. For Ben, LEAVE and then JOIN cancel out, as do JOIN and KICK for Cat.
        return HaveMembersChanged(team, events);
    };
    EXPECT_FALSE(isOutOfDateAfter("ada", ChatEventType::JOIN));
    EXPECT_TRUE(isOutOfDateAfter("ben", ChatEventType::LEAVE));
    EXPECT_FALSE(isOutOfDateAfter("ben", ChatEventType::JOIN)) << "Ben has come back, so the record is right again.";
    EXPECT_TRUE(isOutOfDateAfter("cat", ChatEventType::JOIN));
    EXPECT_FALSE(isOutOfDateAfter("cat", ChatEventType::KICK));
}

}  // namespace vexa
