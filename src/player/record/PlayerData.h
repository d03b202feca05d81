#pragma once

#include <memory>

#include "core/values/DataProperty.h"
#include "engine/scene/Signal.h"
#include "player/record/PlayerBuilds.h"
#include "player/record/PlayerInventory.h"
#include "player/record/PlayerProfile.h"
#include "player/record/PlayerProgression.h"
#include "player/record/Wallet.h"

namespace vexa {

struct Statistics;
class Vexa2RewardTracks;

// Everything that the game knows of a player. Features change it in place and then ask the player-data service to save
// the part that changed. Each login makes it anew, from the newest copy that server and device have.
class PlayerData : public IHasDataProperties {
public:
    PlayerProfile Profile;
    PlayerInventory Inventory;
    vexa::PlayerBuilds PlayerBuilds;
    PlayerTeamInformation TeamInfo;
    std::shared_ptr<Vexa2RewardTracks> RewardTracks;  // none before the record is parsed
    PlayerProgression Progression;
    vexa::Wallet Wallet;
    std::vector<LootChestData> LootChests;  // unused: the chests are counted in the Wallet
    std::shared_ptr<Statistics> PlayerStatistics;
    OrvelAccountDTO Account;
    MailboxWrapperDTO Mailbox;
    std::vector<DataProperty> PlayerProperties;  // named values without a field of their own

    PlayerData();

    // The signed-in player; null before the first login.
    static std::shared_ptr<PlayerData> Self;
    // Sent at each login, when the player's record is complete and before it becomes Self. Managers in higher folders
    // then take the parts of the record that they look after. The flag is true for a new player.
    static Signal<PlayerData&, bool> OnLoaded;
    // The desktop's country, as in "DE": the player flies its flag. Empty when it isn't known.
    static std::string HomeCountry;
    // News that came in this run of the game.
    static std::vector<MailboxMessageDTO> NewsFeedDatas;

    // What the player has of the car that he drives: its cards, level and trophies. Null while he drives a car that
    // isn't his.
    std::shared_ptr<InventoryCarData> ActiveCarCards() const;
    int ActiveCarTrophies() const;

    std::vector<DataProperty>& Data() override { return PlayerProperties; }
    // Empty texts change nothing. Tells the screens, but saves nothing.
    void UpdatePlayerInformation(const std::string& name, const std::string& avatarCode,
                                 const std::string& countryCode);

    // The next three values are kept on this device, and not in the player's record.

    // The time stamp of the newest news item that the player has seen.
    static int LastReceivedNewsFeedItemTimeStamp();
    static void SetLastReceivedNewsFeedItemTimeStamp(int time);
    static float MatchmakingDifficultyMultiplier();
    static void SetMatchmakingDifficultyMultiplier(float multiplier);
    static int WinStreak();
    static void SetWinStreak(int streak);

    // The fields that a template for new players can set. Reward tracks and statistics start afresh.
    static void Describe(auto& type) {
        type.Field("Profile", &PlayerData::Profile);
        type.Field("Inventory", &PlayerData::Inventory);
        type.Field("PlayerBuilds", &PlayerData::PlayerBuilds);
        type.Field("TeamInfo", &PlayerData::TeamInfo);
        type.Field("Progression", &PlayerData::Progression);
        type.Field("Wallet", &PlayerData::Wallet);
        type.Field("LootChests", &PlayerData::LootChests);
        type.Field("Account", &PlayerData::Account);
        type.Field("Mailbox", &PlayerData::Mailbox);
        type.Field("PlayerProperties", &PlayerData::PlayerProperties);
    }
};

}  // namespace vexa
