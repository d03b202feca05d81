/*
 * Sets up the answers that SignedInPlayer gives. Each lambda looks up PlayerData::Self or the
 * wallet manager only when it is called, so it follows a new login without being set again. The
 * assignments run once, while static objects are initialized.
 */
#include "gamedata/SignedInPlayer.h"

#include "player/PlayerWalletManager.h"
#include "player/record/PlayerData.h"

namespace vexa {

// Answers what the catalog's records ask about the player.
[[maybe_unused]] static const bool answers = [] {
    SignedInPlayer::Owns = [](const std::string& id) {
        return PlayerData::Self && PlayerData::Self->Inventory.HasCard(id);
    };
    SignedInPlayer::CanAfford = [](const std::string& currency, int amount) {
        return PlayerWalletManager::Instance().CanAfford(currency, amount);
    };
    SignedInPlayer::CareerTrophies = [] { return PlayerData::Self ? PlayerData::Self->Progression.CareerTrophies : 0; };
    // The league id is ignored, since all leagues share the first entry. Without an entry the
    // result is empty, not 0.
    SignedInPlayer::LeagueTrophies = [](const std::string&) -> std::optional<int> {
        if (!PlayerData::Self || PlayerData::Self->Progression.LeaguesProgression.empty()) return {};
        return PlayerData::Self->Progression.LeaguesProgression.front().Trophies;
    };
    SignedInPlayer::Avatar = [] { return PlayerData::Self ? PlayerData::Self->Profile.Avatar : ""; };
    SignedInPlayer::CountryCode = [] { return PlayerData::Self ? PlayerData::Self->Profile.CountryCode : ""; };
    return true;
}();

}  // namespace vexa
