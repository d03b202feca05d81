#pragma once

#include "core/widgets/ProgressBar.h"
#include "core/widgets/UICollectionItem.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "social/board/TeamBoardTaskItemModel.h"

namespace vexa {

enum class TaskItemState { Default, Claimable, Claimed };  // Default: the task isn't done yet

// One task on the board. Touching a completed one takes its reward.
class UITaskPanelItem : public UICollectionItem {
public:
    Ref<Object> inspTaskView, inspRewardView, inspClaimedView;  // one of them shows, as ItemState says
    Ref<Image> inspTaskIcon;
    Ref<Image> inspContributorAvatar, inspContributorFlag;  // of the member who did most for the task
    Ref<Text> inspDescription, inspRewardAmount, inspContributorName;
    Ref<Text> Promise;  // the reward, while the task isn't done
    Ref<ProgressBar> inspProgressBar;
    Ref<ProgressBar> inspCompletedBar;  // a full one, in the reward view
    TaskItemState ItemState = TaskItemState::Default;

    using UICollectionItem::OnCreation;
    void OnCreation(const TeamBoardTaskItemModel& model);
    void OnItemClicked();

    static void Describe(auto& type) {
        using U = UITaskPanelItem;
        type.Field("inspTaskView", &U::inspTaskView);
        type.Field("inspRewardView", &U::inspRewardView);
        type.Field("inspClaimedView", &U::inspClaimedView);
        type.Field("inspTaskIcon", &U::inspTaskIcon);
        type.Field("inspContributorAvatar", &U::inspContributorAvatar);
        type.Field("inspContributorFlag", &U::inspContributorFlag);
        type.Field("inspDescription", &U::inspDescription);
        type.Field("inspCompletedBar", &U::inspCompletedBar);
        type.Field("inspRewardAmount", &U::inspRewardAmount);
        type.Field("Promise", &U::Promise);
        type.Field("inspContributorName", &U::inspContributorName);
        type.Field("inspProgressBar", &U::inspProgressBar);
    }

private:
    std::string _taskId;
};

}  // namespace vexa
