#include "core/values/EnvironmentSettings.h"
#include "multiplayer/CustomRaceHelper.h"
#include "protocol/relay/RoomWords.h"
#include "tests/relay/TwoPlayers.h"

using namespace vexa;
using relay::GameHelper;

// This game's player, who leads a room, and a friend in it: First.
struct FriendsRoom : relay::TwoPlayers {
    FriendsRoom() : TwoPlayers(true) {
        EnvironmentSettings::Active().MatchmakingPort = Relay.Port() + 1;
        EnvironmentSettings::Active().ChatPort = Relay.Port() + 2;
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
        constexpr double Time = 1e-5;
        GameHelper::Session().UpdateClientData(MemberWords::TotalTime, Time);
        First->UpdateClientData(MemberWords::TotalTime, Time);
    }
};

// Here he never comes back to the menu.
TEST_F(FriendsRoom, EachRaceHasAnotherTrackAlthoughTheLeaderStaysWithHisResults) {
    for (int race = 0; race < 3; ++race) {
        const std::string before = Track();
        BothWantToRace(true);
        ASSERT_TRUE(Until([] { return CustomRaceHelper::IsRacing(); }));
        BothWantToRace(false);
        BothFinish();
        ASSERT_TRUE(Until([] { return !CustomRaceHelper::IsRacing(); }));
        EXPECT_TRUE(Until([&] { return Track() != before; }));
        First->Me->ClientData.Remove(MemberWords::TotalTime);
    }
}
