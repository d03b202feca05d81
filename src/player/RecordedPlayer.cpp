#include "player/RecordedPlayer.h"

#include "player/PlayerWalletManager.h"
#include "player/record/PlayerData.h"

namespace vexa {

static const PlayerData& Record() {
    static const PlayerData nobody;
    return PlayerData::Self ? *PlayerData::Self : nobody;
}

std::string RecordedPlayer::Id() { return Record().Profile.Id; }

std::string RecordedPlayer::Avatar() { return Record().Profile.Avatar; }

std::string RecordedPlayer::CountryCode() { return Record().Profile.CountryCode; }

int RecordedPlayer::Rank() { return Record().Progression.Rank; }

int RecordedPlayer::CareerTrophies() { return Record().Progression.CareerTrophies; }

std::optional<int> RecordedPlayer::LeagueTrophies(const std::string&) {
    const auto& leagues = Record().Progression.LeaguesProgression;
    return leagues.empty() ? std::nullopt : std::optional(leagues.front().Trophies);
}

bool RecordedPlayer::Owns(const std::string& cardId) { return Record().Inventory.HasCard(cardId); }

bool RecordedPlayer::CanAfford(const std::string& currency, int amount) {
    return PlayerWalletManager::Instance().CanAfford(currency, amount);
}

}  // namespace vexa
