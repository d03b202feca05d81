/*
 * Shows one task of the team's board and lets the player take its reward. OnCreation derives the
 * state from the model, switches on the view that belongs to it and fills the widgets.
 * OnItemClicked relies on that state: for a claimable task it asks TeamBoardManager for the reward
 * and hands it to ShowRewards.
 */
#include "social/board/UITaskPanelItem.h"

#include <algorithm>

#include "core/values/Constants.h"
#include "core/values/FormattingExtensions.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/motion/Tween.h"
#include "gamedata/MasterCatalog.h"
#include "social/board/TeamBoardManager.h"
#include "store/crates/ShowRewards.h"

namespace vexa {

static const RegisterComponent<UITaskPanelItem> registered("UITaskPanelItem");
static const RegisterCall<&UITaskPanelItem::OnItemClicked> clicks("UITaskPanelItem.OnItemClicked");

void UITaskPanelItem::OnCreation(const TeamBoardTaskItemModel& model) {
    UICollectionItem::OnCreation();
    _taskId = model.TaskId;
    // Completed is tested first, so an unfinished task is Default whatever Claimed says.
    ItemState = !model.Completed ? TaskItemState::Default
                : !model.Claimed ? TaskItemState::Claimable
                                 : TaskItemState::Claimed;
    inspTaskView->SetActive(ItemState == TaskItemState::Default);
    inspRewardView->SetActive(ItemState == TaskItemState::Claimable);
    inspClaimedView->SetActive(ItemState == TaskItemState::Claimed);
    inspTaskIcon->Sprite = model.Asset->TaskIcon;
    const std::string target = model.Target();
    inspDescription->Value = "<b>" + model.Description() + "</b>" + (target.empty() ? "" : "<br><size=80%>" + target);
    // The casts cut off fractions: 2.9 of 5 counts as 2 and fills 0.4 of the bar. For 7 of 5 the
    // bar stops at 1, though 7 is still passed on. A requirement of 0 leaves the bar empty instead
    // of dividing by zero.
    const int amount = static_cast<int>(model.Amount), requirement = static_cast<int>(model.Requirement);
    inspProgressBar->SetProgressionInstant(
        requirement > 0 ? std::min(1.0f, static_cast<float>(amount) / static_cast<float>(requirement)) : 0, amount,
        requirement);
    inspCompletedBar->SetMaxedProgression(Localization::Translate("Teams/Team Board/Complete"));
    // `Promise` shows the reward while the task isn't done, `inspRewardAmount` when the reward can be claimed.
    Promise->Value = ToMoneyFormat(model.RewardData.Amount, model.RewardData.Id);
    inspRewardAmount->Value = "+" + Promise->Value;
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    inspContributorName->Value = Text::EscapeLine(model.TopContributorName);
    inspContributorAvatar->Sprite = sprites.GetPlayerAvatar(model.TopContributorAvatar);
    inspContributorFlag->Sprite = sprites.GetPlayerFlag(model.TopContributorCountryCode);
}

void UITaskPanelItem::OnItemClicked() {
    if (ItemState == TaskItemState::Claimable) {
        // The manager can still refuse, for example when the player isn't in the current board.
        // Then the item stays claimable.
        if (const auto reward = TeamBoardManager::Instance().TakeTaskReward(_taskId)) {
            // Set at once, so that a second touch doesn't ask for the reward again. The views
            // change only when the board is shown anew.
            ItemState = TaskItemState::Claimed;
            const auto refreshBoard = [] { TeamBoardManager::Instance().Changed(); };
            ShowRewards({*reward}, /*source=*/Constants::RESOURCE_ITEM_TYPE_TEAMSTATE, refreshBoard);
        }
        return;
    }
    // Any other task only swells for a moment.
    Tween::KillAll(this, Tween::ToTheEnd);
    const Vector3 larger{0.03f, 0.03f, 0};
    constexpr float Seconds = 0.3f, Elasticity = 0.5f;
    constexpr int Swings = 5;
    // The target lets KillAll find this tween on the next touch, so that quick touches don't
    // overlap.
    PunchScale(Owner(), larger, Seconds, Swings, Elasticity).SetTarget(this);
}

}  // namespace vexa
