#include "core/values/EnvironmentSettings.h"
#include "multiplayer/CustomRaceHelper.h"
#include "protocol/relay/RoomWords.h"
#include "tests/relay/TwoPlayers.h"

using namespace vexa;
using relay::GameHelper;

// This game's player, who leads a room, and a friend in it: First.
struct FriendsRoom : relay::TwoPlayers {
    // On a developer's relay, cars can finish a race without driving it.
    FriendsRoom() : TwoPlayers(/*isDevelopers=*/true) {
        // The game looks for the relay for races on the port before MatchmakingPort.
        EnvironmentSettings::Active().MatchmakingPort = Relay.Port() + 1;
        EnvironmentSettings::Active().ChatPort = Relay.ChatPort();
        CustomRaceHelper::Meeting().Enter("zebra");
        EXPECT_TRUE(Until([] { return !Track().empty(); }));
        First->Connect({"127.0.0.1", Relay.Port(), "friends/zebra", {}});
        EXPECT_TRUE(Until([this] { return First->Room->HasJoinedRoom; }));
    }
    ~FriendsRoom() override { CustomRaceHelper::Meeting().Leave(); }

    static std::string Track() {
        return GameHelper::Session().netClient->Room->RoomData[RoomWords::TrackId].AsString();
    }
    void BothWantToRace(bool want) {
        CustomRaceHelper::SetReady(want);
        First->UpdateClientData(MemberWords::WantsToRace, want);
    }
    void BothFinish() {
        constexpr double Time = 1e-5;  // seconds; the relay takes no time that is longer than the race has run
        GameHelper::Session().UpdateClientData(MemberWords::TotalTime, Time);
        First->UpdateClientData(MemberWords::TotalTime, Time);
    }
};

// The leader never comes back to the menu here.
TEST_F(FriendsRoom, EachRaceHasAnotherTrackAlthoughTheLeaderStaysWithHisResults) {
    for (int race = 0; race < 3; ++race) {
        const std::string before = Track();
        BothWantToRace(true);
        ASSERT_TRUE(Until([] { return CustomRaceHelper::IsRacing(); }));
        BothWantToRace(false);
        BothFinish();
        ASSERT_TRUE(Until([] { return !CustomRaceHelper::IsRacing(); }));
        EXPECT_TRUE(Until([&] { return Track() != before; }));
        First->Me->ClientData.Remove(MemberWords::TotalTime);  // as a friend's game does before the next race
    }
}
