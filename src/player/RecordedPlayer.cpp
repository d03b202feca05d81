#include "player/RecordedPlayer.h"

#include "engine/base/Application.h"
#include "engine/base/Localization.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"

namespace vexa {

static const PlayerData& Record() {
    static const PlayerData nobody;
    return PlayerData::Self ? *PlayerData::Self : nobody;
}

std::string RecordedPlayer::Id() { return Record().Profile.Id; }

// Other people see a name even while the player hasn't chosen one.
std::string RecordedPlayer::Name() {
    const std::string& name = Record().Profile.Name;
    return name.empty() ? Localization::Translate("Menu/New Driver") : name;
}

std::string RecordedPlayer::Avatar() { return Record().Profile.Avatar; }

std::string RecordedPlayer::CountryCode() { return Record().Profile.CountryCode; }

int RecordedPlayer::Rank() { return Record().Progression.Rank; }

int RecordedPlayer::CareerTrophies() { return Record().Progression.CareerTrophies; }

int RecordedPlayer::CarTrophies() {
    int trophies = 0;
    for (const auto& car : Record().Inventory.CarDatas) trophies += car->Trophies;
    return trophies;
}

User RecordedPlayer::AsUser() {
    User user;
    user.Region = "EU";  // the only one: all players meet
    user.Version = Application::Version();
    user.UserData = Json::Object();
    user.UserName = Id();
    user.PublicUsername = Name();
    user.CountryCode = CountryCode();
    user.VeterancyRating = CarTrophies();  // the trophies of all his cars; SkillRating counts only the active car
    if (!PlayerData::Self) return user;
    user.UserData.Set("CarBuild", ToJson(PlayerData::Self->PlayerBuilds.ActiveBuild()));
    user.UserData.Set("Avatar", Avatar());
    user.UserData.Set("Team", PlayerData::Self->TeamInfo.TeamName);
    user.SkillRating = PlayerData::Self->ActiveCarTrophies();
    return user;
}

// All leagues share one entry of LeaguesProgression, so the answer is the same for each league.
std::optional<int> RecordedPlayer::LeagueTrophies(const std::string&) {
    const auto& leagues = Record().Progression.LeaguesProgression;
    return leagues.empty() ? std::nullopt : std::optional(leagues.front().Trophies);
}

bool RecordedPlayer::Owns(const std::string& cardId) { return Record().Inventory.HasCard(cardId); }

bool RecordedPlayer::CanAfford(const std::string& currency, int amount) {
    return PlayerWalletManager::Instance().CanAfford(currency, amount);
}

}  // namespace vexa
