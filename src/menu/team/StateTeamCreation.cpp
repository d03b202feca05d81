#include "menu/team/StateTeamCreation.h"

#include <utility>

#include "backend/ServerAPI.h"
#include "core/ports/Shop.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/values/RichTextStringBuilder.h"
#include "engine/base/Random.h"
#include "engine/base/text/Utf8.h"
#include "engine/scene/Call.h"
#include "engine/ui/text/Text.h"
#include "menu/team/StateTeamView.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/saving/ServicesController.h"
#include "social/team/FoundingFee.h"
#include "social/team/TeamForm.h"
#include "social/team/TeamMembership.h"
#include "social/team/TellTeamNews.h"

namespace vexa {

static const RegisterComponent<StateTeamCreation> registered("StateTeamCreation");
static const RegisterCall<&StateTeamCreation::OnCreateButtonClicked> creates("StateTeamCreation.Create");
static const RegisterCall<&StateTeamCreation::Back> goesBack("StateTeamCreation.Back");

void StateTeamCreation::OnCreated() {
    StateTeamViewBase::OnCreated();
    Form->Changed.Add([this] { ShowWhetherComplete(); });
}

void StateTeamCreation::InitializeState(StateBase& mainView) {
    StateTeamViewBase::InitializeState(mainView);
    const std::string noName, noDescription, noEmblem;  // without an emblem's name, the form shows the first emblem
    const int sameTrophies = Form->RequiredTrophies();
    Form->Set(noName, noDescription, noEmblem, sameTrophies);
}

void StateTeamCreation::OnStateActivated() {
    StateTeamViewBase::OnStateActivated();
    const bool canPay = PlayerWalletManager::Instance().CanAfford(Gval::CURRENCY_SOFT, Gval::teamCreationCost);
    // The price has two looks: 1 is for a player who can't pay it.
    inspBuyCoinPrice->ModifyRichText(canPay ? 0 : 1, ToMoneyFormat(Gval::teamCreationCost, Gval::CURRENCY_SOFT));
    ShowWhetherComplete();
}

void StateTeamCreation::ShowWhetherComplete() {
    inspCreateButton->Interactable =
        !_isFounding && CountCharacters(Form->inspTeamNameInputField->Value) >= TeamForm::ShortestName;
}

void StateTeamCreation::OnCreateButtonClicked() {
    if (_isFounding) return;
    const std::string name = Form->CheckedName();
    if (name.empty()) return;
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    if (!wallet.CanAfford(Gval::CURRENCY_SOFT, Gval::teamCreationCost)) {
        const int missing = Gval::teamCreationCost - wallet.GetCurrencyById(Gval::CURRENCY_SOFT).Amount;
        const std::function<void()> nothing;  // once he has the coins, the player presses the button again
        Ask<Shop>().OfferMissing(MissingResourceType::Coin, missing, Gval::teamCreationCost, nothing);
        return;
    }
    _isFounding = true;
    ShowWhetherComplete();
    // The routine runs on the team view, so that it goes on when the player leaves this page.
    StateTeamView& view = TeamView();
    view.Start(Found(this, &view, MakeTeam(name)));
}

TeamDTO StateTeamCreation::MakeTeam(const std::string& name) const {
    TeamDTO team;
    team._id = NewGuid();
    team.TeamName = name;
    team.TeamDescription = Form->inspTeamDescField->Value;
    team.TeamEmblem = Form->Emblem();
    const Toggle* chosen = AccessLevels->Current();
    const TeamAccess access = chosen ? static_cast<TeamAccess>(std::atoi(chosen->Id.c_str())) : TeamAccess::Open;
    team.TeamSetup = {access, Form->RequiredTrophies()};
    team.CountryCode = PlayerData::Self->Profile.CountryCode;
    team.TeamMembers = {{PlayerData::Self->Profile.Id, TeamRoles::Leader}};
    return team;
}

Routine StateTeamCreation::Found(Ref<StateTeamCreation> self, Ref<StateTeamView> view, TeamDTO team) {
    // The game may be closed before the server answers. So the player's record first gets a mark that he owes the fee
    // for this team: he then pays at the next start, if the team exists.
    FoundingFee::Promise(team._id);
    co_await Until([] { return ServicesController::PlayerDataService().IsSaved(); });
    const auto onAnswer = [self, view, id = team._id](const Result<TeamDTO>& result) {
        if (self) {
            self->_isFounding = false;
            self->ShowWhetherComplete();
        }
        const bool isDeclined = result.Data._id.empty();  // a lost connection gives no answer: the call waits
        if (isDeclined) {
            FoundingFee::Forget(id);
            TellTeamNews("Teams/Notices/Declined");
            if (view) view->FetchMyTeam();  // another team may have taken him in
            return;
        }
        TeamMembership::Join(result.Data);  // takes the fee, too
        if (view) view->OnTeamChanged();
    };
    ServerAPI::TeamAPI::CreateTeam(onAnswer, team);
}

}  // namespace vexa
