#include "social/team/FoundingFee.h"

#include <algorithm>

#include "core/values/Constants.h"
#include "core/values/Gval.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/saving/ServicesController.h"

namespace vexa {

static constexpr std::string_view Promised = "Founding ";  // begins the mark of a promised fee; the team's id follows

static std::string MarkOf(const std::string& teamId) { return std::string(Promised) + teamId; }

void FoundingFee::Promise(const std::string& teamId) {
    PlayerData::Self->Progression.AddModifier(MarkOf(teamId), 0);  // its value isn't used
    ServicesController::PlayerDataService().UpdateProgression();
}

bool FoundingFee::IsDue(const std::string& teamId) { return PlayerData::Self->Progression.HasModifier(MarkOf(teamId)); }

bool FoundingFee::Take(const std::string& teamId) {
    const bool isDue = IsDue(teamId);
    // The player is a member of this team now. So the fees for other teams will never be due, and all marks go.
    std::erase_if(PlayerData::Self->Progression.Modifiers,
                  [](const PlayerModifier& mark) { return mark.Id.starts_with(Promised); });
    if (!isDue) return false;  // TeamMembership::Join then saves the record
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    // He may have spent coins since the promise.
    const int fee = std::min(Gval::teamCreationCost, wallet.GetCurrencyById(Gval::CURRENCY_SOFT).Amount);
    if (fee > 0)
        wallet.DecrementBy(Gval::CURRENCY_SOFT, fee, SaveLater, Constants::RESOURCE_ITEM_TYPE_TEAMSTATE, "foundingFee");
    ServicesController::PlayerDataService().UpdateWallet();  // saves the marks, too
    return true;
}

void FoundingFee::Forget(const std::string& teamId) {
    PlayerData::Self->Progression.RemoveModifier(MarkOf(teamId));
    ServicesController::PlayerDataService().UpdateProgression();
}

}  // namespace vexa
