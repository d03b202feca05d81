#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/text/Describe.h"
#include "protocol/SavedRuns.h"

// The record of a player, PlayerDTO, stands at the end, after all that it is made of. Times are unix seconds.
//
// Each field has two names: files in content/ use the long one, and what is sent or saved has the short one.
namespace vexa {

// The token that the server gives a player with its answer to each login.
struct PlayerAuthenticationDTO {
    std::string Token;
    // True when the player has an old record on the server, but his game no longer knows the password for it. Then he
    // begins with a new record.
    bool IsLockedOut = false;

    static void Describe(auto& type) {
        type.Field("Token", "T", &PlayerAuthenticationDTO::Token);
        type.Field("IsLockedOut", "LO", &PlayerAuthenticationDTO::IsLockedOut);
    }
};

enum class MailboxMessageType { NEWSFEED, PLAYERMAILBOX, EVENTREWARDMESSAGE, PENDINGREWARDMESSAGE };

struct SenderDTO {
    std::string SenderName;
    std::string SenderId;

    static void Describe(auto& type) {
        type.Field("SenderName", "SN", &SenderDTO::SenderName);
        type.Field("SenderId", "SID", &SenderDTO::SenderId);
    }
};

// A letter to a player, or a piece of news for everybody.
struct MailboxMessageDTO {
    std::string MessageId;
    MailboxMessageType Type{};
    std::string ImageUrl;
    std::string Header;
    std::string Message;
    std::int64_t TimeStamp = 0;
    SenderDTO Sender;

    static void Describe(auto& type) {
        type.Field("MessageId", "_id", &MailboxMessageDTO::MessageId);
        type.Field("Type", "T", &MailboxMessageDTO::Type);
        type.Field("ImageUrl", "I", &MailboxMessageDTO::ImageUrl);
        type.Field("Header", "H", &MailboxMessageDTO::Header);
        type.Field("Message", "M", &MailboxMessageDTO::Message);
        type.Field("TimeStamp", "TS", &MailboxMessageDTO::TimeStamp);
        type.Field("Sender", "S", &MailboxMessageDTO::Sender);
    }
};

// A gift that lies in a letter.
struct PlayerPendingRewardDTO {
    int Type = 0;  // a RewardType
    int Amount = 0;
    std::string ID;  // of the currency, card or chest

    static void Describe(auto& type) {
        type.Field("Type", "T", &PlayerPendingRewardDTO::Type);
        type.Field("Amount", "A", &PlayerPendingRewardDTO::Amount);
        type.Field("ID", "ID", &PlayerPendingRewardDTO::ID);
    }
};

// The place that a player has reached in an event, for which he is paid.
struct EventPlacementDTO {
    std::string UniqueId;  // the same as EventId
    std::string EventId;
    std::string EventName;
    int Placement = 0;  // from 1
    int PoolSize = 0;   // how many drivers took part
    bool VipEvent = false;

    static void Describe(auto& type) {
        type.Field("UniqueId", "UI", &EventPlacementDTO::UniqueId);
        type.Field("EventId", "EI", &EventPlacementDTO::EventId);
        type.Field("EventName", "EN", &EventPlacementDTO::EventName);
        type.Field("Placement", "P", &EventPlacementDTO::Placement);
        type.Field("PoolSize", "PS", &EventPlacementDTO::PoolSize);
        type.Field("VipEvent", "VIP", &EventPlacementDTO::VipEvent);
    }
};

// The rewards that a player has earned on his team's boards in one week, but hasn't taken from there.
struct TeamRewardsDTO {
    std::int64_t ResetDate = 0;  // when the week ended
    int Tier = 0;                // of the boards
    // What the player can still claim. The reward for a task is named by the task's id. The reward for a whole board is
    // named by ClaimOfBoard.
    std::vector<std::string> Claims;

    static std::string ClaimOfBoard(std::size_t board) { return "board " + std::to_string(board); }
    static bool IsOfBoard(const std::string& claim) { return claim.starts_with("board "); }

    static void Describe(auto& type) {
        type.Field("ResetDate", "RD", &TeamRewardsDTO::ResetDate);
        type.Field("Tier", "TBT", &TeamRewardsDTO::Tier);
        type.Field("Claims", "C", &TeamRewardsDTO::Claims);
    }
};

// A letter to a player, with what lies in it. At most one of the three members is set.
struct PlayerMailboxMessageDTO : MailboxMessageDTO {
    std::optional<PlayerPendingRewardDTO> PendingReward;
    std::optional<EventPlacementDTO> EventPlacement;
    std::optional<TeamRewardsDTO> TeamRewards;

    static void Describe(auto& type) {
        MailboxMessageDTO::Describe(type);
        type.Field("PendingReward", "R", &PlayerMailboxMessageDTO::PendingReward);
        type.Field("EventPlacement", "ER", &PlayerMailboxMessageDTO::EventPlacement);
        type.Field("TeamRewards", "TR", &PlayerMailboxMessageDTO::TeamRewards);
    }
};

struct MailboxWrapperDTO {
    int LastMessageReceived = 0;  // unused
    std::vector<PlayerMailboxMessageDTO> PlayerMessages;

    static void Describe(auto& type) {
        type.Field("LastMessageReceived", "LMR", &MailboxWrapperDTO::LastMessageReceived);
        type.Field("PlayerMessages", "ML", &MailboxWrapperDTO::PlayerMessages);
    }
};

struct PlayerProfileDTO {
    std::string Name;
    std::string CountryCode;
    std::string Avatar;
    bool IsCheater = false;
    bool IsVIP = false;
    int ShortId = 0;  // the number by which friends find him

    static void Describe(auto& type) {
        type.Field("Name", "N", &PlayerProfileDTO::Name);
        type.Field("CountryCode", "CC", &PlayerProfileDTO::CountryCode);
        type.Field("Avatar", "A", &PlayerProfileDTO::Avatar);
        type.Field("IsCheater", "IC", &PlayerProfileDTO::IsCheater);
        type.Field("IsVIP", "VIP", &PlayerProfileDTO::IsVIP);
        type.Field("ShortId", "I", &PlayerProfileDTO::ShortId);
    }
};

struct PlayerInventoryPartDTO {
    std::string PartId;
    int Amount = 0;

    static void Describe(auto& type) {
        type.Field("PartId", "PI", &PlayerInventoryPartDTO::PartId);
        type.Field("Amount", "PA", &PlayerInventoryPartDTO::Amount);
    }
};

// Owned cards as compact texts (see PlayerDataParser). The game doesn't use the last three lists.
struct PlayerInventoryDTO {
    std::vector<std::string> CarParts;
    std::vector<std::string> Cars;
    std::vector<std::string> CarCustomizations;
    std::optional<std::vector<std::string>> DriverCustomizations;
    std::optional<std::vector<std::string>> Crew;
    std::optional<std::vector<PlayerInventoryPartDTO>> Dump;

    static void Describe(auto& type) {
        type.Field("CarParts", "CP", &PlayerInventoryDTO::CarParts);
        type.Field("Cars", "C", &PlayerInventoryDTO::Cars);
        type.Field("CarCustomizations", "CC", &PlayerInventoryDTO::CarCustomizations);
        type.Field("DriverCustomizations", "DC", &PlayerInventoryDTO::DriverCustomizations);
        type.Field("Crew", "CR", &PlayerInventoryDTO::Crew);
        type.Field("Dump", "D", &PlayerInventoryDTO::Dump);
    }
};

// CarBuilds are cars with the parts that are in them, as compact texts. The game doesn't use the other lists.
struct PlayerSetupDTO {
    std::optional<std::vector<std::string>> CharacterSetup;
    std::vector<std::string> CarBuilds;
    std::optional<std::vector<std::string>> CarCustomizations;
    std::optional<std::vector<std::string>> Crew;

    static void Describe(auto& type) {
        type.Field("CharacterSetup", "CS", &PlayerSetupDTO::CharacterSetup);
        type.Field("CarBuilds", "CB", &PlayerSetupDTO::CarBuilds);
        type.Field("CarCustomizations", "CC", &PlayerSetupDTO::CarCustomizations);
        type.Field("Crew", "CR", &PlayerSetupDTO::Crew);
    }
};

// Linked accounts, and the password with which the game logs in next time.
struct OrvelAccountDTO {
    std::int64_t RegisterDate = 0;
    std::int64_t LastLogin = 0;
    std::string FacebookId;
    std::string AppleId;
    std::string GoogleId;
    std::string Password;

    static void Describe(auto& type) {
        type.Field("RegisterDate", "RD", &OrvelAccountDTO::RegisterDate);
        type.Field("LastLogin", "LL", &OrvelAccountDTO::LastLogin);
        type.Field("FacebookId", "FI", &OrvelAccountDTO::FacebookId);
        type.Field("AppleId", "AI", &OrvelAccountDTO::AppleId);
        type.Field("GoogleId", "GI", &OrvelAccountDTO::GoogleId);
        type.Field("Password", "PW", &OrvelAccountDTO::Password);
    }
};

struct LeagueProgressDTO {
    std::string Id;
    int Trophies = 0;
    float DifficultyMultiplier = 0;  // kept, but nothing reads it
    int CurrentStreak = 0;           // 1 more with each won cup, 1 less with each lost one

    static void Describe(auto& type) {
        type.Field("Id", "T", &LeagueProgressDTO::Id);
        type.Field("Trophies", "A", &LeagueProgressDTO::Trophies);
        type.Field("DifficultyMultiplier", "D", &LeagueProgressDTO::DifficultyMultiplier);
        type.Field("CurrentStreak", "S", &LeagueProgressDTO::CurrentStreak);
    }
};

// The player's place in a list of chests. He goes through the whole list once, and may begin in its middle: then the
// first chest follows after the last one. Both numbers are 0 until he begins.
struct ChestListProgressionDTO {
    int Current = 0;  // index of the chest that he gets next
    int Last = 0;     // index of the chest with which he ends

    static void Describe(auto& type) {
        type.Field("Current", "C", &ChestListProgressionDTO::Current);
        type.Field("Last", "L", &ChestListProgressionDTO::Last);
    }
};

struct PlayerProgressionDTO {
    int CareerTrophies = 0;
    int Experience = 0;
    int Level = 0;
    int Rank = 0;                        // in the career
    std::vector<std::string> Modifiers;  // named numbers that features keep, as compact texts
    std::vector<LeagueProgressDTO> LeaguesProgression;
    ChestListProgressionDTO ChestListProgression;

    static void Describe(auto& type) {
        type.Field("CareerTrophies", "T", &PlayerProgressionDTO::CareerTrophies);
        type.Field("Experience", "E", &PlayerProgressionDTO::Experience);
        type.Field("Level", "L", &PlayerProgressionDTO::Level);
        type.Field("Rank", "R", &PlayerProgressionDTO::Rank);
        type.Field("Modifiers", "M", &PlayerProgressionDTO::Modifiers);
        type.Field("LeaguesProgression", "LT", &PlayerProgressionDTO::LeaguesProgression);
        type.Field("ChestListProgression", "CLP", &PlayerProgressionDTO::ChestListProgression);
    }
};

struct PlayerWalletCurrencyDTO {
    std::string Type;  // for example "SC" for coins
    int Amount = 0;

    static void Describe(auto& type) {
        type.Field("Type", "T", &PlayerWalletCurrencyDTO::Type);
        type.Field("Amount", "A", &PlayerWalletCurrencyDTO::Amount);
    }
};

struct PlayerWalletDTO {
    std::optional<std::vector<PlayerWalletCurrencyDTO>> Currencies;
    std::optional<std::vector<std::string>> Boxes;  // the free chest, as a compact text
    std::optional<std::string> LootBoxData;         // collected crate points and the leagues' chests, as a compact text

    static void Describe(auto& type) {
        type.Field("Currencies", "C", &PlayerWalletDTO::Currencies);
        type.Field("Boxes", "B", &PlayerWalletDTO::Boxes);
        type.Field("LootBoxData", "BD", &PlayerWalletDTO::LootBoxData);
    }
};

struct PlayerTeamInvitationDTO {
    std::string InviterName;
    std::string InviterTeamName;
    int InviterTeamTrophies = 0;
    std::string InviterTeamId;
    std::string InvitedPlayerId;

    static void Describe(auto& type) {
        type.Field("InviterName", "IN", &PlayerTeamInvitationDTO::InviterName);
        type.Field("InviterTeamName", "ITN", &PlayerTeamInvitationDTO::InviterTeamName);
        type.Field("InviterTeamTrophies", "ITT", &PlayerTeamInvitationDTO::InviterTeamTrophies);
        type.Field("InviterTeamId", "ITI", &PlayerTeamInvitationDTO::InviterTeamId);
        type.Field("InvitedPlayerId", "IPI", &PlayerTeamInvitationDTO::InvitedPlayerId);
    }
};

// An empty team id means no team.
struct PlayerTeamInformation {
    std::string TeamId;
    std::string TeamName;
    std::optional<std::vector<PlayerTeamInvitationDTO>> TeamInvitations;

    static void Describe(auto& type) {
        type.Field("TeamId", "TID", &PlayerTeamInformation::TeamId);
        type.Field("TeamName", "TN", &PlayerTeamInformation::TeamName);
        type.Field("TeamInvitations", "TI", &PlayerTeamInformation::TeamInvitations);
    }
};

// Unused.
struct RivalChallengeDTO {
    bool Completed = false;
    std::string RivalId;
    std::string RivalTrack;
    std::string RivalGhost;

    static void Describe(auto& type) {
        type.Field("Completed", "C", &RivalChallengeDTO::Completed);
        type.Field("RivalId", "RI", &RivalChallengeDTO::RivalId);
        type.Field("RivalTrack", "RT", &RivalChallengeDTO::RivalTrack);
        type.Field("RivalGhost", "RG", &RivalChallengeDTO::RivalGhost);
    }
};

// Unused: the server keeps friends in a table of its own.
struct PlayerSocialDTO {
    bool OrvelLiked = false;
    std::vector<std::string> Friends;
    std::vector<std::string> Rivals;
    std::vector<RivalChallengeDTO> RivalChallenges;

    static void Describe(auto& type) {
        type.Field("OrvelLiked", "ML", &PlayerSocialDTO::OrvelLiked);
        type.Field("Friends", "F", &PlayerSocialDTO::Friends);
        type.Field("Rivals", "R", &PlayerSocialDTO::Rivals);
        type.Field("RivalChallenges", "RC", &PlayerSocialDTO::RivalChallenges);
    }
};

// Texts that hold JSON of their own. The game uses only the first and the last.
struct JSONData {
    std::optional<std::string> PlayerStats;  // compressed (see ReadStatistics)
    std::optional<std::string> PlayerTasks;
    std::optional<std::string> PlayerAchievements;
    std::optional<std::string> GiftingData;
    std::optional<std::string> RewardTracks;

    static void Describe(auto& type) {
        type.Field("PlayerStats", "PS", &JSONData::PlayerStats);
        type.Field("PlayerTasks", "PT", &JSONData::PlayerTasks);
        type.Field("PlayerAchievements", "PA", &JSONData::PlayerAchievements);
        type.Field("GiftingData", "GD", &JSONData::GiftingData);
        type.Field("RewardTracks", "RT", &JSONData::RewardTracks);
    }
};

// Unused.
struct PlayerBanInformationDTO {
    int Type = 0;
    std::int64_t EndTimeStamp = 0;
    bool IsBanned = false;
    int ReportAmount = 0;

    static void Describe(auto& type) {
        type.Field("Type", "T", &PlayerBanInformationDTO::Type);
        type.Field("EndTimeStamp", "ETS", &PlayerBanInformationDTO::EndTimeStamp);
        type.Field("IsBanned", "IB", &PlayerBanInformationDTO::IsBanned);
        type.Field("ReportAmount", "RA", &PlayerBanInformationDTO::ReportAmount);
    }
};

enum class IAPStore { GOOGLE, APPLE };

// A purchase with money. Unused: the server keeps receipts in a table of its own.
struct PlayerIAPDTO {
    IAPStore Store{};
    std::string ProductId;
    std::int64_t TimeStamp = 0;

    static void Describe(auto& type) {
        type.Field("Store", "S", &PlayerIAPDTO::Store);
        type.Field("ProductId", "PI", &PlayerIAPDTO::ProductId);
        type.Field("TimeStamp", "TS", &PlayerIAPDTO::TimeStamp);
    }
};

// The record of a player as the game server keeps it and as it travels. A partial update carries only some members:
// what can be left out is optional, and the server keeps its own value for it.
struct PlayerDTO {
    std::string Id;
    std::optional<PlayerAuthenticationDTO> AuthenticationData;
    bool NewPlayer = false;
    std::optional<MailboxWrapperDTO> Messages;
    std::optional<PlayerProfileDTO> Profile;
    std::optional<PlayerInventoryDTO> Inventory;
    std::optional<PlayerSetupDTO> Setups;
    std::optional<OrvelAccountDTO> Account;
    std::optional<PlayerProgressionDTO> Progression;
    std::optional<PlayerWalletDTO> Wallet;
    std::optional<PlayerTeamInformation> TeamInformation;
    std::optional<PlayerSocialDTO> Social;
    std::optional<vexa::JSONData> JSONData;
    std::optional<PlayerBanInformationDTO> BanInformation;
    std::optional<std::vector<PlayerIAPDTO>> IAPs;
    int ContentVersion = 0;
    // A run lasts from a start of the game until it is closed. These two members tell which runs have saved the record.
    std::optional<std::string> Writer;  // the run that saved last
    std::optional<SavedRuns> Runs;      // the latest runs; earlier versions of the game don't write this list

    // The runs that have saved the record, the last one at the end. An earlier version of the game names its run only
    // in Writer, and doesn't count its saves. If it has saved last, its run is added here, with 0 saves.
    SavedRuns History() const {
        SavedRuns runs = Runs.value_or(SavedRuns());
        const std::string last = Writer.value_or("");
        const bool isLastListed = !runs.empty() && runs.back().Writer == last;
        if (!last.empty() && !isLastListed) runs.push_back({last, 0});
        return runs;
    }

    static void Describe(auto& type) {
        type.Field("Id", "_id", &PlayerDTO::Id);
        type.Field("AuthenticationData", "AD", &PlayerDTO::AuthenticationData);
        type.Field("NewPlayer", "NP", &PlayerDTO::NewPlayer);
        type.Field("Messages", "M", &PlayerDTO::Messages);
        type.Field("Profile", "PD", &PlayerDTO::Profile);
        type.Field("Inventory", "I", &PlayerDTO::Inventory);
        type.Field("Setups", "S", &PlayerDTO::Setups);
        type.Field("Account", "A", &PlayerDTO::Account);
        type.Field("Progression", "P", &PlayerDTO::Progression);
        type.Field("Wallet", "W", &PlayerDTO::Wallet);
        type.Field("TeamInformation", "TI", &PlayerDTO::TeamInformation);
        type.Field("Social", "SD", &PlayerDTO::Social);
        type.Field("JSONData", "JD", &PlayerDTO::JSONData);
        type.Field("BanInformation", "BI", &PlayerDTO::BanInformation);
        type.Field("IAPs", "IAP", &PlayerDTO::IAPs);
        type.Field("ContentVersion", "CV", &PlayerDTO::ContentVersion);
        type.Field("Writer", "WR", &PlayerDTO::Writer);
        type.Field("Runs", "RN", &PlayerDTO::Runs);
    }
};

// One page of players.
struct PlayerWrapperDTO {
    bool ThereIsMore = false;
    std::vector<PlayerDTO> Players;

    static void Describe(auto& type) {
        type.Field("ThereIsMore", "TIM", &PlayerWrapperDTO::ThereIsMore);
        type.Field("Players", "P", &PlayerWrapperDTO::Players);
    }
};

}  // namespace vexa
