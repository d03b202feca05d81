/*
 * Holds the one shared record of the signed-in player and works out what depends on several of its
 * parts, such as the cards of the car he drives. Profile edits change the record and are then
 * announced by an event. The device values bypass the record and go straight to Preferences.
 */
#include "player/record/PlayerData.h"

#include "core/flow/MainController.h"
#include "engine/base/Preferences.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerEditedEvent.h"
#include "player/record/Statistics.h"

namespace vexa {

// Stored values are found by these texts, so changing one loses what devices have saved under it.
static constexpr const char* LAST_RECEIVED_NEWS_FEED_ITEM_TIME_STAMP = "LAST_RECEIVED_NEWS_FEED_ITEM_TIME_STAMP";
static constexpr const char* MATCHMAKING_DIFFICULTY_MULTIPLIER = "MATCHMAKING_DIFFICULTY_MULTIPLIER";
static constexpr const char* WIN_STREAK = "WIN_STREAK";

std::shared_ptr<PlayerData> PlayerData::Self;
std::vector<MailboxMessageDTO> PlayerData::NewsFeedDatas;
Signal<PlayerData&, bool> PlayerData::OnLoaded;
std::string PlayerData::HomeCountry;

// PlayerStatistics exists from the start, because the migration steps use it without a check.
PlayerData::PlayerData() : PlayerStatistics(std::make_shared<Statistics>()) {}

std::shared_ptr<InventoryCarData> PlayerData::ActiveCarCards() const {
    // This may be the default build of a league, whose car the player needn't have.
    const auto build = PlayerBuilds.ActiveBuild();
    // The cast also gives null for a card that isn't a car.
    return build->Car ? std::dynamic_pointer_cast<InventoryCarData>(Inventory.GetCardIfItExists(build->Car->Id))
                      : nullptr;
}

int PlayerData::ActiveCarTrophies() const {
    const auto car = ActiveCarCards();
    // So 0 can also mean that he doesn't own the car.
    return car ? car->Trophies : 0;
}

void PlayerData::UpdatePlayerInformation(const std::string& name, const std::string& avatarCode,
                                         const std::string& countryCode) {
    if (!name.empty()) Profile.Name = name;
    if (!avatarCode.empty()) Profile.Avatar = avatarCode;
    if (!countryCode.empty()) Profile.CountryCode = countryCode;
    // Queued after the changes, so the event also carries fields that stayed the same: with only a
    // new name, it still has the old country code. Without a controller the record changes
    // silently.
    if (MainController* controller = MainController::Instance())
        controller->GlobalEventManager().QueueEvent(
            PlayerEditedEvent(MasterCatalog::SpriteCatalog().CurrentAvatar(), Profile.Name, Profile.CountryCode));
}

int PlayerData::LastReceivedNewsFeedItemTimeStamp() {
    return Preferences::GetInt(LAST_RECEIVED_NEWS_FEED_ITEM_TIME_STAMP);
}
void PlayerData::SetLastReceivedNewsFeedItemTimeStamp(int time) {
    Preferences::Set(LAST_RECEIVED_NEWS_FEED_ITEM_TIME_STAMP, time);
}
float PlayerData::MatchmakingDifficultyMultiplier() {
    // Until a value is stored, 1 leaves the difficulty as it is.
    return Preferences::GetFloat(MATCHMAKING_DIFFICULTY_MULTIPLIER, 1);
}
void PlayerData::SetMatchmakingDifficultyMultiplier(float multiplier) {
    Preferences::Set(MATCHMAKING_DIFFICULTY_MULTIPLIER, multiplier);
}
int PlayerData::WinStreak() { return Preferences::GetInt(WIN_STREAK); }
void PlayerData::SetWinStreak(int streak) { Preferences::Set(WIN_STREAK, streak); }

}  // namespace vexa
