#include "menu/team/StateTeamBoard.h"

#include <algorithm>

#include "core/popups/PopupNotification.h"
#include "core/values/Constants.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/RecyclingList.h"
#include "gamedata/MasterCatalog.h"
#include "menu/team/StateTeamView.h"
#include "player/TeamRewards.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"
#include "social/board/TeamBoardManager.h"
#include "social/board/UITaskPanelItem.h"
#include "social/team/TeamMembership.h"
#include "store/crates/ShowRewards.h"

namespace vexa {

static const RegisterComponent<StateTeamBoard> registered("StateTeamBoard");
static const RegisterCall<&StateTeamBoard::ClaimBoardReward> claims("StateTeamBoard.Claim");
static const RegisterCall<&StateTeamBoard::OnInfoButtonClick> informs("StateTeamBoard.Info");

static constexpr int BoardCount = 3, SecondsBetweenFetches = 30;
static constexpr const char* InfoSeen = StatIds::TEAMBOARD_INFO_COMPLETED;

void StateTeamBoard::OnCreated() {
    StateTeamViewBase::OnCreated();
    Tasks->Bind = [](Object& row, int index) {
        row.Get<UITaskPanelItem>()->OnCreation(
            TeamBoardManager::Instance().ActiveTasks()[static_cast<std::size_t>(index)]);
    };
    TeamBoardManager::Instance().Changed.Add(this, [this] {
        if (State == StateActive) UpdateUI();
    });
}

void StateTeamBoard::OnStateActivated() {
    StateTeamViewBase::OnStateActivated();
    UpdateUI();
    Start(KeepUpToDate());
    if (TeamMembership::HasTeam() && !StatsManager::Instance().IsCompleted(InfoSeen)) OnInfoButtonClick();
}

void StateTeamBoard::OnChildStateEnded(StateBase& childState) {
    StateTeamViewBase::OnChildStateEnded(childState);
    UpdateUI();
    Start(KeepUpToDate());  // it was stopped when the child state hid this page
}

void StateTeamBoard::UpdateUI() {
    const TeamBoardManager& boards = TeamBoardManager::Instance();
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    const auto& tasks = boards.ActiveTasks();
    DefaultView->SetActive(TeamMembership::HasTeam());
    LockedView->SetActive(!TeamMembership::HasTeam());
    // A member who has left another team this week waits for the next boards.
    const bool waits = !boards.InCurrentBoard(), isDone = !waits && boards.AllBoardsClaimed();
    const bool takesPart = !waits && !isDone;
    const bool hasBoards = !tasks.empty();  // a team without boards has none to wait for
    WaitNextPanel->SetActive(waits && hasBoards);
    CompletedPanel->SetActive(isDone);
    Tasks->Owner().SetActive(takesPart);
    constexpr bool keepPosition = true;
    Tasks->Reset(static_cast<int>(tasks.size()), keepPosition);

    // Each task has a reward of its own. When the player has taken all of these, he can claim the reward of the board.
    const int claimedTasks = static_cast<int>(std::ranges::count_if(tasks, &TeamBoardTaskItemModel::Claimed));
    const int total = static_cast<int>(tasks.size());
    const bool canClaimBoard = takesPart && total > 0 && claimedTasks == total;
    BoardProgress->SetProgressionInstant(total > 0 ? static_cast<float>(claimedTasks) / static_cast<float>(total) : 0,
                                         claimedTasks, total);
    BoardProgress->Owner().SetActive(takesPart && !canClaimBoard);
    ClaimButton->Owner().SetActive(canClaimBoard);
    // The title tells which of the week's boards is open. The icons show the tier, which is the same for all of them.
    TierTitle->Value = Localization::Translate("Teams/Team Board/Challenge Set Title") + " " +
                       std::to_string(boards.ActiveBoardNumber()) + "/" + std::to_string(BoardCount);
    TierIcon->Sprite = CompletedTierIcon->Sprite = sprites.GetBoardTierIcon(boards.Tier());
    NextTierIcon->Sprite = sprites.GetBoardTierIcon(boards.Tier() + 1);
    const RewardDataDTO crate = TeamRewards::OfBoard(boards.Tier());
    ChestIcon->Sprite = MasterCatalog::GetRewardIcon(crate.Id, crate.RewardType);
}

Routine StateTeamBoard::KeepUpToDate() {
    for (int second = 0; State == StateActive; ++second) {
        // The other members work on the same boards. What they have done comes with the team's record.
        if (second % SecondsBetweenFetches == 0 && TeamMembership::HasTeam()) TeamView().FetchMyTeam();
        const double left = TimeUtils::RemainingTime(TeamBoardManager::Instance().ResetDate());
        TimerLabel->Value =
            left > 0 ? Localization::Translate("Teams/Team Board/New Boards In") + " " + TimeUtils::GetDuration(left)
                     : "";
        co_await Seconds(1);
    }
}

void StateTeamBoard::ClaimBoardReward() {
    if (const auto reward = TeamBoardManager::Instance().TakeBoardReward())
        ShowRewards({*reward}, /*source=*/Constants::RESOURCE_ITEM_TYPE_TEAMSTATE);
}

void StateTeamBoard::OnInfoButtonClick() {
    const auto text = [](const char* name) {
        return Localization::Translate("Teams/Popup/Team Board Info/" + std::string(name));
    };
    if (!StatsManager::Instance().IsCompleted(InfoSeen)) {
        StatsManager::Instance().Complete(InfoSeen);
        ServicesController::PlayerDataService().UpdateProgression();
    }
    PopupNotificationContent info;
    info.BackCloses = true;
    info.Title = text("Header");
    info.Message = "<align=left><size=95%><b>" + text("Header Tasks") + "</b><br><size=75%>" +
                   text("Description Tasks") + "<br><br><size=95%><b>" + text("Header Tiers") + "</b><br><size=75%>" +
                   text("Description Tiers");
    ShowPopupNotification(std::move(info));
}

}  // namespace vexa
