/*
 * Compares the form with the current team and lets the differences decide what is marked, what the
 * update costs and whether it can be sent. A press on the update button passes through checks for
 * a change, a usable name and enough gems, then a confirmation, and ends in SendUpdate, which
 * starts a routine on the team page. The team is looked up again through TeamMembership::Current()
 * at each of these steps, because the player may have lost it in between. An accepted update is
 * written into that shared record first, and then the team is fetched anew.
 */
#include "menu/team/StateTeamSettings.h"

#include "backend/ServerAPI.h"
#include "core/popups/PopupConfirmation.h"
#include "core/ports/Shop.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/values/TextIcons.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "menu/team/StateTeamView.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/saving/ServicesController.h"
#include "social/list/TeamRules.h"
#include "social/team/TeamForm.h"
#include "social/team/TeamMembership.h"
#include "social/team/TeamUpdateFee.h"
#include "social/team/TellTeamNews.h"

namespace vexa {

static const RegisterComponent<StateTeamSettings> registered("StateTeamSettings");
static const RegisterCall<&StateTeamSettings::OnUpdateButtonClick> updates("StateTeamSettings.Update");
static const RegisterCall<&StateTeamSettings::OnKickInactiveButtonClick> kicks("StateTeamSettings.KickInactive");

// The action runs later, after the caller has returned. So callers must capture copies, and Refs
// that are tested before use, but no references to their own locals.
static void AskFirst(std::string message, bool confirmIsRed, std::function<void()> then) {
    PopupConfirmationContent question;
    question.Message = std::move(message);
    question.ConfirmIsRed = confirmIsRed;
    question.ConfirmationAction = std::move(then);
    ShowPopupConfirmation(std::move(question));
}

void StateTeamSettings::OnCreated() {
    StateTeamViewBase::OnCreated();
    Form->Changed.Add([this] { ShowChanges(); });
}

void StateTeamSettings::OnStateActivated() {
    StateTeamViewBase::OnStateActivated();
    Refresh();
}

// After an accepted update, the record already holds the values that were sent. So an untouched
// form no longer differs from it, doesn't count as being written in, and is filled again.
void StateTeamSettings::OnTeamRenewed() {
    // What the leader has begun to write stays.
    const bool isWriting = TeamMembership::Current() && inspContainerTeamSettings->ActiveSelf() && FindChanges().Any();
    // FindChanges dereferences the current team, so the condition above must test for null first.
    if (!isWriting) Refresh();
}

void StateTeamSettings::Refresh() {
    const auto& team = TeamMembership::Current();
    inspDefaultView->SetActive(team != nullptr);
    inspLockedView->SetActive(team == nullptr);
    // Without a team only the locked view matters, and everything below needs the record.
    if (!team) return;
    const auto role = RoleIn(*team, PlayerData::Self->Profile.Id);
    const bool isLeader = role == TeamRoles::Leader;
    inspContainerTeamSettings->SetActive(isLeader);
    inspNothingToEdit->SetActive(!isLeader);
    // An admin gets this button too, although the form stays hidden from him.
    inspKickInactiveButton->Owner().SetActive(isLeader || role == TeamRoles::Admin);
    // Overwrites whatever the form holds, which is why OnTeamRenewed checks for unsaved input
    // before it calls Refresh.
    Form->Set(team->TeamName, team->TeamDescription, team->TeamEmblem, team->TeamSetup.TrophyRequirement);
}

// There must be a current team; each caller checks that first.
StateTeamSettings::Changes StateTeamSettings::FindChanges() const {
    const TeamData& team = *TeamMembership::Current();
    // The team may have an emblem that this version of the game doesn't know. Then the form shows the first emblem, and
    // GetTeamEmblem returns the first one, too. So the leader hasn't changed anything.
    const std::string& emblemBefore = MasterCatalog::SpriteCatalog().GetTeamEmblem(team.TeamEmblem);
    // If only the description differs, Any() is true and IsPaid() is false, so the update is free.
    // If the name differs as well, both are true and the fee is due. The initializers have to keep
    // the order in which Changes declares its fields.
    return {.Name = Form->inspTeamNameInputField->Value != team.TeamName,
            .Description = Form->inspTeamDescField->Value != team.TeamDescription,
            .Emblem = Form->Emblem() != emblemBefore,
            .Trophies = Form->RequiredTrophies() != team.TeamSetup.TrophyRequirement};
}

// Compares everything afresh instead of remembering edits, so a field that gets its old value back
// loses its mark, and the button is switched off when no difference is left.
void StateTeamSettings::ShowChanges() {
    if (!TeamMembership::Current()) return;
    const Changes changes = FindChanges();
    inspTeamNameIndicator->SetActive(changes.Name);
    inspTeamDescriptionIndicator->SetActive(changes.Description);
    inspTeamEmblemIndicator->SetActive(changes.Emblem);
    inspTeamTrophyIndicator->SetActive(changes.Trophies);
    inspUpdateButton->Interactable = changes.Any();
    inspUpdateCost->Value = changes.IsPaid() ? Localization::Translate("Teams/Team Settings/Update Cost") + " " +
                                                   std::to_string(TeamUpdateFee::Price()) + " " + TextIcons::Gem
                                             : "";
}

void StateTeamSettings::OnUpdateButtonClick() {
    if (!TeamMembership::Current()) return;
    const Changes changes = FindChanges();
    if (!changes.Any()) return;
    // Only a new name is checked. With an unchanged one the leader can edit the other fields,
    // whatever CheckedName would say about it.
    const std::string name = changes.Name ? Form->CheckedName() : TeamMembership::Current()->TeamName;
    if (name.empty()) return;  // the new name can't be used, and CheckedName has told the player why
    const bool paid = changes.IsPaid();
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    const int price = TeamUpdateFee::Price();
    if (paid && !wallet.CanAfford(Gval::CURRENCY_HARD, price)) {
        // With a price of 100 and 30 gems in the wallet, 70 are missing.
        const int missing = price - wallet.GetCurrencyById(Gval::CURRENCY_HARD).Amount;
        const std::function<void()> retry;  // none: once the player has gems, he presses the button again
        Ask<Shop>().OfferMissing(MissingResourceType::Gem, missing, price, retry);
        return;
    }
    constexpr bool confirmIsRed = false;
    // The name and the paid flag are captured by value, because this function has returned long
    // before the player answers.
    AskFirst(paid ? Localization::Translate("Teams/Team Settings/Update Team Popup") + " " + std::to_string(price) +
                        " " + TextIcons::Gem
                  : Localization::Translate("Teams/Team Settings/Update Team Popup Free"),
             confirmIsRed, [self = Ref<StateTeamSettings>(this), name, paid] {
                 if (self) self->SendUpdate(name, paid);
             });
}

// A paid change is noted in the player's record before the server is asked. So its fee is taken even if the game ends
// before the answer.
static Routine Updating(Ref<StateTeamView> view, TeamDTO changed, bool paid, std::function<void()> onRefused) {
    // A free change skips both the promise and the wait, and goes to the server at once.
    if (paid) {
        TeamUpdateFee::Promise(changed);
        // The request must not go out before the promise is saved; otherwise the fee could be lost
        // if the game ended in between.
        co_await Until([] { return ServicesController::PlayerDataService().IsSaved(); });
    }
    ServerAPI::TeamAPI::UpdateTeam(
        [view, changed, paid, onRefused](const auto& result) {
            if (!result.Data.IsDone()) {
                // The promise has to be withdrawn, or a refused change would still be charged.
                if (paid) TeamUpdateFee::Forget(changed);
                onRefused();
                return TellTeamNews("Teams/Notices/Declined");
            }
            TeamUpdateFee::Take(changed);  // takes nothing when no fee was promised
            const auto& team = TeamMembership::Current();
            // The player may have left or changed his team while the server was answering; then
            // the values belong to a team that isn't the current one.
            if (team && team->Id == changed._id) {
                team->TeamName = changed.TeamName;
                team->TeamDescription = changed.TeamDescription;
                team->TeamEmblem = changed.TeamEmblem;
                team->TeamSetup = changed.TeamSetup;
            }
            TellTeamNews("Teams/Notices/Updated");
            if (view && TeamMembership::HasTeam()) view->FetchMyTeam();
        },
        changed);
}

void StateTeamSettings::SendUpdate(const std::string& teamName, bool paid) {
    const auto& team = TeamMembership::Current();
    // The team may have gone while the question was open.
    if (!team) return;
    TeamDTO changed;
    changed._id = team->Id;
    changed.TeamName = teamName;
    changed.TeamDescription = Form->inspTeamDescField->Value;
    changed.TeamEmblem = Form->Emblem();
    // The access level stays as it was.
    changed.TeamSetup = {team->TeamSetup.AccessLevel, Form->RequiredTrophies()};
    // Keeps an untouched form from being sent twice. After a refusal, allowAgain lets ShowChanges
    // switch the button on again if the form still differs.
    inspUpdateButton->Interactable = false;
    StateTeamView& view = TeamView();
    const auto allowAgain = [self = Ref<StateTeamSettings>(this)] {
        if (self) self->ShowChanges();
    };
    view.Start(Updating(&view, std::move(changed), paid, allowAgain));  // goes on even if the player leaves this page
}

static constexpr int InactiveDays = 14;

void StateTeamSettings::OnKickInactiveButtonClick() {
    const auto& team = TeamMembership::Current();
    if (!team) return;
    // Members are measured against this moment. With 86,400 seconds to a day, it lies 1,209,600
    // seconds back.
    const std::int64_t since = TimeUtils::CurrentTime() - InactiveDays * TimeUtils::DAY_AS_SECONDS;
    const std::vector<std::string> members = InactiveMembers(*team, PlayerData::Self->Profile.Id, since);
    if (members.empty()) return TellTeamNews("Teams/Notices/All Active");
    constexpr bool confirmIsRed = true;
    // The team's id and the list are copied into the action. So the server is asked to remove
    // exactly the members counted in the question, even if a newer record arrives while it is
    // open.
    AskFirst(Localization::Translate("Teams/Kick/Kick multiple players") + "<br>" +
                 ToCountFormat(static_cast<int>(members.size()), "Teams/Kick/Kick multiple players amount"),
             confirmIsRed, [view = Ref<StateTeamView>(&TeamView()), id = team->Id, members] {
                 ServerAPI::TeamAPI::KickMembers(
                     [view](const auto& result) {
                         // The team is fetched after a refusal as well, so that the page shows
                         // what the server really has.
                         if (!result.Data.IsDone()) TellTeamNews("Teams/Notices/Declined");
                         if (view && TeamMembership::HasTeam()) view->FetchMyTeam();
                     },
                     id, members);
             });
}

}  // namespace vexa
