/*
 * Checks that a claim made on two devices is had and paid for once. Begin builds a record from
 * which much can be claimed. For each claim, Load turns that record into PlayerData::Self, the
 * claim changes this shared state, and Save turns it back into a record. One result plays the
 * server's newest record, the other the one that this device has kept. KeptRecord::TakeInto then
 * merges the two, and GoodsOf reduces records to maps that can be compared.
 */
#include <functional>

#include "backend/ContentVersionConstants.h"
#include "career/events/RaceEventController.h"
#include "engine/base/Preferences.h"
#include "garage/CardUpgrade.h"
#include "player/MailRewards.h"
#include "player/record/PlayerDataParser.h"
#include "player/saving/KeptRecord.h"
#include "player/saving/PlayerReader.h"
#include "progression/PlayerProgressionManager.h"
#include "progression/RewardClaims.h"
#include "progression/days/LoginDays.h"
#include "progression/days/MedalRewards.h"
#include "protocol/CompactText.h"
#include "protocol/IsoDate.h"
#include "store/LootGrants.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

// The claims take no record, as they act on PlayerData::Self and the managers. So Load must come
// before a claim, and Save before the next Load, which replaces the player.
class ClaimedOnTwoDevices : public SignedIn {
protected:
    // The managers are set up again together with the player. Otherwise they would still be set up
    // from the player whom the first line has just replaced.
    static void Load(const PlayerDTO& record) {
        PlayerData::Self = PlayerReader("catalog/new-player.json").Read({.Record = record});
        PlayerWalletManager::Instance().Initialize(PlayerData::Self->Wallet);
        PlayerProgressionManager::Instance().Initialize(PlayerData::Self->Progression, PlayerData::Self->RewardTracks);
    }
    // `runs`: the runs of the game that have saved the record, each with the number of its last save.
    static PlayerDTO Save(const SavedRuns& runs) {
        PlayerDTO record = PlayerDataParser().CompressPlayerData(*PlayerData::Self);
        record.Runs = runs;
        record.ContentVersion = ContentVersionConstants::PlayerDataContentVersion;
        return record;
    }

    // Makes a player who can claim one of everything, and returns his record.
    static PlayerDTO Begin() {
        PlayerDTO record;
        record.Id = "ada";
        record.NewPlayer = true;
        record.Account.emplace();
        Load(record);
        PlayerData& player = *PlayerData::Self;
        player.Profile.Name = "Ada";
        player.Progression.CareerTrophies = 1000;
        player.Wallet.LootBoxData.SilverChestsUnlocked = player.Wallet.LootBoxData.GoldChestsUnlocked = 2;
        // Coins and cards in plenty, so the upgrade can be paid for.
        PlayerWalletManager::Instance().IncrementBy("SC", 100'000, SaveLater);
        Car().Amount += 1000;
        Vexa2RewardTracks& tracks = *player.RewardTracks;
        LoginDays::CountToday();
        tracks.GetDailyRewardTrack("street").AddProgress(1000);
        DailyObjectiveRewardTrack& objective = *tracks.DailyObjectives->Tracks.front();
        // Exactly the required amount, so the objective counts as reached but not yet as claimed.
        objective.ProgressData.ProgressAmount = objective.Asset->UnlockRequirement;
        return Save({{"before", 1}});
    }
    static InventoryCarData& Car() { return *PlayerData::Self->Inventory.CarDatas.front(); }
    static void Give(const std::vector<RewardDataDTO>& rewards) { GiveRewards(rewards, "claim"); }

    // The letter isn't in the record that Begin returns: each device puts the same one into its
    // mailbox. Its id is what shows that both rewards of 70 HC are the same reward.
    static void TakeLetter() {
        PlayerMailboxMessageDTO letter;
        letter.MessageId = "letter";
        letter.PendingReward = {static_cast<int>(RewardType::Currency), 70, "HC"};
        PlayerData::Self->Mailbox.PlayerMessages = {letter};
        Give(MailRewards::Take("letter"));
    }
    static void TakeMilestone() {
        // The event ends an hour from now, so it is still running while the reward is claimed.
        RaceEventInfo event{.Points = 1000, .Player = PlayerData::Self->Profile.Id};
        event.Data = {.EndBefore = IsoDate::Of(TimeUtils::CurrentTime() + 3600), .Car = "v_str#1", .Id = "challenge"};
        Preferences::Set(RaceEventController::Stored, ToJson(event).Text());
        RaceEventController& challenge = RaceEventController::Instance();
        challenge.Initialize();
        Give({challenge.ClaimReward()->Reward});
        // The controller and the preferences aren't part of the record, so Load wouldn't reset
        // them. Without this, the event would still be there for the claims that follow.
        challenge.ActiveRaceEvent.reset();
        Preferences::Delete(RaceEventController::Stored);
    }

    // How much a player has of each thing that a claim may bring or cost.
    static std::map<std::string, int> GoodsOf(const PlayerDTO& record) {
        std::map<std::string, int> goods;
        for (const auto& currency : *record.Wallet->Currencies) goods[currency.Type] = currency.Amount;
        // The text begins with the points for silver crates, the silver crates, and the same two for golden ones.
        const auto crates = CompactText::Split(*record.Wallet->LootBoxData);
        // value() throws when the field holds no number, so a broken record fails the test instead
        // of counting as 0 crates.
        goods["silver crates"] = CompactText::ToInt(crates[1]).value();
        goods["golden crates"] = CompactText::ToInt(crates[3]).value();
        const PlayerInventoryDTO& inventory = *record.Inventory;
        for (const auto* cards : {&inventory.Cars, &inventory.CarParts, &inventory.CarCustomizations})
            for (const std::string& card : *cards) {
                const auto fields = CompactText::Split(card);
                // The level is part of the key. An upgrade therefore moves the card to another
                // key, and a level gained twice would show even if the amounts agreed.
                goods[fields[0] + " of level " + fields[2]] = CompactText::ToInt(fields[1]).value();
            }
        // The reward tracks are JSON text inside a field of the record, so they need parsing of
        // their own.
        const auto tracks = FromJson<TrackProgressions>(ParseJson(*record.JSONData->RewardTracks).Value);
        for (const RewardTrackProgressData& track : tracks.Progressions)
            if (track.Id == "street") goods["medals"] = static_cast<int>(track.ProgressAmount);
        return goods;
    }
};

TEST_F(ClaimedOnTwoDevices, EverythingIsHadAndPaidOnce) {
    const std::pair<const char*, std::function<void()>> claims[] = {
        {"career step", [] { Give({*TakeCareerStep()}); }},
        {"objective", [] { ClaimObjective(*PlayerData::Self->RewardTracks->DailyObjectives->Tracks.front()); }},
        {"letter", TakeLetter},
        {"milestone of a challenge", TakeMilestone},
        {"silver crate", [] { OpenOwnedChest(LootBoxType::Silver); }},
        {"golden crate", [] { OpenOwnedChest(LootBoxType::Gold); }},
        {"free crate", [] { OpenOwnedChest(LootBoxType::Free); }},
        {"welcome crate", [] { OpenWelcomeChest(); }},
        {"medals", [] { Give({*TakeMedalReward("street")}); }},
        {"medals of an earlier day",
         [] {
             // However long the player stays away, his medals wait for him.
             TimeUtils::SaveServerTime(TimeUtils::CurrentTime() + 3 * 86400);
             while (const auto reward = TakeMedalReward("street")) Give({*reward});
         }},
        {"day of the calendar", [] { Give({*LoginDays::Take(/*isVip=*/false, /*isDoubled=*/false)}); }},
        {"upgrade", [] { CardUpgrade::LevelUp(Car()); }},
    };
    const PlayerDTO before = Begin();
    for (const auto& [name, claim] : claims) {
        SCOPED_TRACE(name);
        // Both devices start from the same record, whose run "before" has saved once. The results
        // have the runs {before 1, there 2} and {before 1, here 2}: each holds a run that the
        // other lacks, so neither simply continues the other.
        const auto claimOn = [&](const char* device) {
            Load(before);
            claim();
            return Save({{"before", 1}, {device, 2}});
        };

        // Another device makes the claim, and saves at the server.
        const PlayerDTO there = claimOn("there");
        // A claim that changed nothing would pass the comparison after the merge without proving
        // anything.
        EXPECT_NE(GoodsOf(there), GoodsOf(before));

        // This device has logged in before that, and makes the same claim. At its next login, the records are merged.
        Mending mending;
        KeptRecord kept;
        PlayerDTO firstAnswer = before, nextAnswer = there;  // what the server sends at the two logins
        const auto logIn = [&](PlayerDTO& answer) {
            return kept.TakeInto(answer, /*answerJson=*/ToJson(answer, JsonStyle::Wire), mending);
        };
        // The claim before this one left its file for the same player. It must go before the first
        // login, which would otherwise find that older record.
        std::filesystem::remove(KeptRecord::FileOf("ada"));
        // This login must precede Keep: the device has to know the common beginning before it
        // keeps a claim of its own.
        logIn(firstAnswer);
        kept.Keep(claimOn("here"));
        EXPECT_TRUE(logIn(nextAnswer)) << "the records are merged";
        // For the letter, both sides have 70 HC more than before. The merged record must also have
        // 70 more, not 140, and what an upgrade costs must likewise be taken once.
        EXPECT_EQ(GoodsOf(nextAnswer), GoodsOf(there));
        EXPECT_FALSE(mending.IsNeeded()) << "nothing was damaged";
    }
}

}  // namespace
}  // namespace vexa
