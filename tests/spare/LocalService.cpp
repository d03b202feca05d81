/*
 * Tests the services that keep a player's data on the local disk instead of a server. They answer
 * through a pair of callbacks, one for success and one for failure, and the tests rely on getting
 * the answer before the call returns. The first tests save and load records directly through
 * PlayerDataServiceLocal. The last one hands that service to ServicesControllerLocal, whose
 * Initialize loads the player and makes him the global PlayerData::Self.
 */
#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "player/record/RewardTracks.h"
#include "spare/career/RaceServices.h"
#include "spare/player/PlayerDataServiceLocal.h"
#include "spare/player/ServicesControllerLocal.h"
#include "spare/track/StateExtensions.h"
#include "tests/player/SignedIn.h"

namespace vexa {

class LocalService : public SignedIn {
protected:
    void SetUp() override {
        SignedIn::SetUp();
        service = &Object::Create("Service").Add<PlayerDataServiceLocal>();
    }

    // Returns the failure's message, or "" when the player was loaded. Then `Loaded` is his record.
    std::string Load(const std::string& id) {
        // Stays in place if neither callback is called, so a silent service can't pass for a
        // success, which is "".
        std::string answer = "no answer";
        service->LoadPlayerData(
            id,
            [&](auto loaded) {
                // Only a success sets `Loaded`; after a failure it still holds the record of an
                // earlier call.
                answer = "";
                Loaded = loaded;
            },
            [&](const std::exception& failure) { answer = failure.what(); });
        return answer;
    }

    PlayerDataService::Record Loaded;
    PlayerDataServiceLocal* service = nullptr;
};

// Changes one value in many separate parts of the record, so that a part left out of the saved
// data shows up as a difference after loading.
TEST_F(LocalService, KeepsTheWholeRecord) {
    Player->Profile.Id = "ann";
    Player->Account.FacebookId = "f";
    Player->Wallet.FreeLootBox.ReadyTime = 5;
    Player->Progression.ChestListProgression = {3, 2};
    Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
    Player->RewardTracks->CareerTrack.ProgressData.ClaimedRewardIndex = 4;
    // Goes through the manager rather than the wallet's field, because the manager also counts
    // what was earned. That is where the 9 in CoinsEarned comes from.
    PlayerWalletManager::Instance().IncrementBy("SC", 9, SaveLater);
    std::string failure;
    service->SavePlayerData(Player, {}, [&](const std::exception& why) { failure = why.what(); });
    EXPECT_EQ(failure, "");

    ASSERT_EQ(Load("ann"), "");
    EXPECT_EQ(ToJson(*Loaded).Text(), ToJson(*Player).Text());
    // That JSON lacks the reward tracks and the statistics.
    EXPECT_EQ(Loaded->RewardTracks->CareerTrack.ProgressData.ClaimedRewardIndex, 4);
    EXPECT_EQ(Loaded->PlayerStatistics->CoinsEarned.Amount, 9);
}

TEST_F(LocalService, AnswersEachFailure) {
    EXPECT_EQ(Load(""), "Id is empty");
    // The id becomes part of the file name "playerData-<id>", so one that contains folders is
    // refused.
    EXPECT_EQ(Load("../../etc/passwd"), "Id is no file name");
    Files::Write(Files::Data() / "playerData-empty", "");
    EXPECT_EQ(Load("empty"), "Data is empty");
    Files::Write(Files::Data() / "playerData-half", "{\"Player\":");
    // The text breaks off in the middle of an object. Only the presence of a message is checked,
    // not its wording.
    EXPECT_NE(Load("half"), "");

    EXPECT_EQ(Load("new"), "") << "an unknown id makes a new player";
    // 32 digits and 4 hyphens. The new player gets an id of his own and not the "new" that was
    // asked for.
    EXPECT_EQ(Loaded->Profile.Id.size(), 36u) << "a new player's id is a GUID";
}

TEST_F(LocalService, StartsAGameWithoutServer) {
    auto& controller = Object::Create("Services").Add<ServicesControllerLocal>();
    // Both services have to be in place before Initialize, which works through them.
    controller.PlayerServiceLocal = service;
    controller.RaceDataServiceLocal = &controller.Owner().Add<RaceDataServiceLocal>();
    // A counter rather than a flag, so that a second call of the success callback would be
    // noticed, too.
    int started = 0;
    controller.Initialize([&] { ++started; }, [](const std::exception& why) { ADD_FAILURE() << why.what(); });
    EXPECT_EQ(started, 1);
    EXPECT_EQ(PlayerData::Self, controller.Player());
    EXPECT_EQ(GetPlayerData(Object::Create("Page").Add<StateBase>()), controller.Player());
    // The id is also written to a file, from which a later start can find the same player again.
    EXPECT_EQ(controller.GetActivePlayerId(), controller.LoadLastUserIdFromFile());

    // No races are kept.
    auto& races = dynamic_cast<RaceDataServiceLocal&>(*controller.RaceDataService);
    bool isEmpty = false;
    std::string failure;
    // Loading succeeds with an empty list, while saving reports a failure, so a caller learns that
    // its race is not kept.
    races.LoadRaceData({}, [&](const auto& loaded) { isEmpty = loaded.empty(); }, {});
    races.SaveRaceData({}, {}, [&](const std::exception& why) { failure = why.what(); });
    EXPECT_TRUE(isEmpty);
    EXPECT_NE(failure, "");

    // The controller starts only once.
    controller.Initialize([&] { ++started; }, [&](const std::exception& why) { failure = why.what(); });
    EXPECT_EQ(started, 1);
    EXPECT_TRUE(failure.starts_with("ServicesController already instantiated: ")) << failure;
}

}  // namespace vexa
