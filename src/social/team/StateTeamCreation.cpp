/*
 * Founds a team from the form and takes its price from the wallet. A click checks the name and the
 * coins, then sends the server a team with the player as its leader. Only an answer with a team id
 * leads to the payment, the membership and the change of page, in that order. `_isFounding` is set
 * from the request to its answer and keeps a second team from being requested meanwhile.
 */
#include "social/team/StateTeamCreation.h"

#include <algorithm>

#include "backend/ServerAPI.h"
#include "core/ports/Shop.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "engine/scene/Call.h"
#include "engine/ui/text/Text.h"
#include "player/PlayerWalletManager.h"
#include "player/record/PlayerData.h"
#include "social/team/StateTeamView.h"
#include "social/team/TeamForm.h"
#include "social/team/TeamMembership.h"

namespace vexa {

static const RegisterComponent<StateTeamCreation> registered("StateTeamCreation");
static const RegisterCall<&StateTeamCreation::OnCreateButtonClicked> creates("StateTeamCreation.Create");
static const RegisterCall<&StateTeamCreation::Back> goesBack("StateTeamCreation.Back");

void StateTeamCreation::OnCreated() {
    StateTeamViewBase::OnCreated();
    Form->Changed.Add([this] { CheckCreateButtonState(); });
}

void StateTeamCreation::InitializeState(StateBase& mainView) {
    StateTeamViewBase::InitializeState(mainView);
    // StateTeamView::Open calls this before it activates the page, so the texts of an earlier
    // attempt are gone, while the required trophies are carried over.
    Form->Set("", "", "", Form->RequiredTrophies());
}

void StateTeamCreation::OnStateActivated() {
    StateTeamViewBase::OnStateActivated();
    const bool canPay = PlayerWalletManager::Instance().CanAfford(Gval::CURRENCY_SOFT, Gval::teamCreationCost);
    inspBuyCoinPrice->Value =
        (canPay ? "" : "<color=#FF7A6B>") + ToMoneyFormat(Gval::teamCreationCost, Gval::CURRENCY_SOFT);
    CheckCreateButtonState();
}

void StateTeamCreation::CheckCreateButtonState() {
    // Depends on the form and on `_isFounding`, so this must run again after either changes.
    inspCreateButton->Interactable =
        !_isFounding && Form->inspTeamNameInputField->Value.size() >= TeamForm::ShortestName;
}

// The fee is for a team that exists: nobody pays for a refused name or a lost connection.
static void PayFee() {
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    // Coins may have been spent while the server was answering. With a price of 500 and 300 coins
    // left, the fee is 300; with none left, nothing is taken.
    const int fee = std::min(Gval::teamCreationCost, wallet.GetMoneyById(Gval::CURRENCY_SOFT).Amount);
    if (fee > 0) wallet.DecrementBy(Gval::CURRENCY_SOFT, fee, true, "teamState", "foundingFee");
}

void StateTeamCreation::OnCreateButtonClicked() {
    if (_isFounding) return;
    const std::string name = Form->CheckedName();
    if (name.empty()) return;
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    if (!wallet.CanAfford(Gval::CURRENCY_SOFT, Gval::teamCreationCost)) {
        // With a price of 500 and 300 coins in the wallet, the shop is asked to offer the missing
        // 200.
        const int missing = Gval::teamCreationCost - wallet.GetMoneyById(Gval::CURRENCY_SOFT).Amount;
        Ask<Shop>().OfferMissing(MissingResourceType::Coin, missing, Gval::teamCreationCost, {});
        return;
    }
    TeamDTO team;
    team.TeamName = name;
    team.TeamDescription = Form->inspTeamDescField->Value;
    team.TeamEmblem = Form->Emblem();
    const Toggle* access = AccessLevels->Current();
    // The id of each toggle is read as the number of a TeamAccess. Without a chosen toggle the
    // team is open.
    team.TeamSetup = {access ? static_cast<TeamAccess>(std::atoi(access->Id.c_str())) : TeamAccess::Open,
                      Form->RequiredTrophies()};
    team.CountryCode = PlayerData::Self->Profile.CountryCode;
    team.TeamMembers = {{PlayerData::Self->Profile.Id, TeamRoles::Leader}};
    _isFounding = true;
    CheckCreateButtonState();
    ServerAPI::TeamAPI::CreateTeam(
        [self = Ref<StateTeamCreation>(this), view = Ref<StateTeamView>(&TeamView())](const Result<TeamDTO>& result) {
            // The page may be gone by now, but the team exists on the server all the same. So only
            // the button depends on `self`, and the steps below run without it.
            if (self) {
                self->_isFounding = false;
                self->CheckCreateButtonState();
            }
            if (result.Data._id.empty()) return TellTeamNews("Teams/Notices/Declined");
            PayFee();
            TeamMembership::Join(result.Data, true);
            if (view) view->OnTeamChanged();
        },
        team);
}

}  // namespace vexa
