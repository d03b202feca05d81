#include "social/team/TeamUpdateFee.h"

#include <algorithm>

#include "backend/GameConfig.h"
#include "core/values/Gval.h"
#include "engine/base/text/Codec.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/saving/ServicesController.h"

namespace vexa {

// The leader pays when the server answers that the team has changed. But the game may end before that answer comes. So
// a mark in his record promises the fee before the server is asked. When the game sees the changed team, even after
// another start, it takes the fee and removes the mark.
static std::string UpdateMarkOf(const TeamDTO& changed) {
    const std::string change = changed._id + "\n" + changed.TeamName + "\n" + changed.TeamEmblem;
    const std::string hash = HexText(Sha256(change)).substr(0, 16);  // a mark stays short, whatever the name
    return "TeamUpdate " + hash;
}

int TeamUpdateFee::Price() { return GameConfig::Economy.TeamUpdatePrice; }

void TeamUpdateFee::Promise(const TeamDTO& changed) {
    PlayerProgression& progression = PlayerData::Self->Progression;
    const std::string mark = UpdateMarkOf(changed);
    constexpr double noValue = 0;
    if (!progression.HasModifier(mark)) progression.AddModifier(mark, noValue);
    ServicesController::PlayerDataService().UpdateProgression();
}

void TeamUpdateFee::Take(const TeamDTO& team) {
    PlayerProgression& progression = PlayerData::Self->Progression;
    const std::string mark = UpdateMarkOf(team);
    if (!progression.HasModifier(mark)) return;
    progression.RemoveModifier(mark);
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
