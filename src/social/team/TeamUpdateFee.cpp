#include "social/team/TeamUpdateFee.h"

#include <algorithm>

#include "backend/GameConfig.h"
#include "core/values/Gval.h"
#include "engine/base/text/Codec.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/saving/ServicesController.h"

namespace vexa {

// The marks of changes that aren't paid yet begin with this. A mark is put into the player's record before the server
// is asked for the change, so that he pays also when the game ends before the answer.
static constexpr std::string_view PromisedUpdate = "TeamUpdate ";

static std::string UpdateMarkOf(const TeamDTO& team) {
    const std::string paid = team._id + "\n" + team.TeamName + "\n" + team.TeamEmblem;
    return std::string(PromisedUpdate) + HexText(Sha256(paid)).substr(0, 16);  // short, whatever the name
}

int TeamUpdateFee::Price() { return GameConfig::Economy.TeamUpdatePrice; }

void TeamUpdateFee::Promise(const TeamDTO& changed) {
    PlayerProgression& progression = PlayerData::Self->Progression;
    if (!progression.HasModifier(UpdateMarkOf(changed))) progression.AddModifier(UpdateMarkOf(changed), 0);
    ServicesController::PlayerDataService().UpdateProgression();
}

void TeamUpdateFee::Take(const TeamDTO& team) {
    if (!PlayerData::Self->Progression.HasModifier(UpdateMarkOf(team))) return;
    PlayerData::Self->Progression.RemoveModifier(UpdateMarkOf(team));
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    // He may have spent gems since the promise.
    const int fee = std::min(Price(), wallet.GetCurrencyById(Gval::CURRENCY_HARD).Amount);
    if (fee > 0) wallet.DecrementBy(Gval::CURRENCY_HARD, fee, SaveLater);
    ServicesController::PlayerDataService().UpdateWallet();  // also saves that the mark is gone
}

void TeamUpdateFee::Forget(const TeamDTO& changed) {
    PlayerData::Self->Progression.RemoveModifier(UpdateMarkOf(changed));
    ServicesController::PlayerDataService().UpdateProgression();
}

}  // namespace vexa
