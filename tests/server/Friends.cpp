/*
 * Tests the limit on a player's open invitations and the date from which news are shown, on a
 * database in the test data folder.
 */
#include "server/Friends.h"

#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "server/Mail.h"

namespace server {
namespace {

TEST(Friends, APlayerInvitesAHundredAtMost) {
    Database database(engine::Files::Data() / "players.sqlite");
    Friends friends(database);
    for (int i = 0; i < 100; ++i) ASSERT_TRUE(friends.Invite("ada", "friend" + std::to_string(i)));
    EXPECT_FALSE(friends.Invite("ada", "ben"));
    EXPECT_TRUE(friends.Inviting("ben").empty());
    // The loop has used up all hundred invitations, so one of them must go before Ben's is taken.
    friends.Remove("ada", "friend7");
    EXPECT_TRUE(friends.Invite("ada", "ben"));
    EXPECT_EQ(friends.Inviting("ben"), std::vector<std::string>{"ada"});
}

TEST(Mail, ShowsNewsFromTheirDateOn) {
    Database database(engine::Files::Data() / "players.sqlite");
    const Mail mail(database);
    constexpr std::int64_t InThousandsOfYears = std::int64_t{1} << 40;
    const Json::List all = mail.News(InThousandsOfYears);  // from content/catalog/news.json, the newest first
    ASSERT_GT(all.size(), 1u);
    const auto newest = all.front()["TS"].AsInt();
    EXPECT_EQ(mail.News(newest).size(), all.size());
    // At its own TS the newest entry already counts. One less, and it drops out.
    EXPECT_LT(mail.News(newest - 1).size(), all.size());
}

}  // namespace
}  // namespace server
