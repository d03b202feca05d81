#pragma once

#include "gamedata/DailyObjectiveCatalog.h"
#include "menu/main/StateMainScreenViewBase.h"

namespace engine {
class Image;
class RecyclingList;
class Text;
}  // namespace engine

namespace vexa {

class DailyObjectiveRewardTrack;
class LocalizedButton;
class ProgressBar;
class UICollection;

// A row in the list of today's objectives.
class UIDailyObjectiveTrackItem : public Component {
public:
    Ref<Text> inspObjLabel;
    Ref<ProgressBar> inspProgressBar;
    Ref<Object> Done;    // shown when the reward was claimed
    Ref<Object> Glow;    // shown while it can be claimed
    Ref<Object> Chosen;  // marks the chosen row

    void OnCreation(const DailyObjectiveRewardTrack& track, bool isChosen);

    static void Describe(auto& type) {
        using T = UIDailyObjectiveTrackItem;
        type.Field("inspObjLabel", &T::inspObjLabel);
        type.Field("inspProgressBar", &T::inspProgressBar);
        type.Field("Done", &T::Done);
        type.Field("Glow", &T::Glow);
        type.Field("Chosen", &T::Chosen);
    }
};

// The page of today's objectives. It shows them in a list, and beside the list the reward of the chosen objective. A
// button claims this reward, or leads to the page where the player can work on the objective.
class DailyObjectivesController : public StateMainScreenViewBase {
public:
    Ref<RecyclingList> inspObjectivesScroller;
    Ref<UICollection> inspUIRewardItemCollection;
    std::string inspUIRewardItem = "widgets/rewards/reward-item";
    Ref<Text> inspResetTimer, inspSelectedObjectiveName;
    Ref<LocalizedButton> inspClaimButton;

    void OnCreated() override;
    void OnStateActivated() override;
    void OnChildStateEnded(StateBase& childState) override;
    void UpdateState() override;
    void Refresh() override;
    void OnRewardClaimButtonClicked();

    static void Describe(auto& type) {
        using T = DailyObjectivesController;
        StateMainScreenViewBase::Describe(type);
        type.Field("inspObjectivesScroller", &T::inspObjectivesScroller);
        type.Field("inspUIRewardItemCollection", &T::inspUIRewardItemCollection);
        type.Field("inspUIRewardItem", &T::inspUIRewardItem);
        type.Field("inspResetTimer", &T::inspResetTimer);
        type.Field("inspSelectedObjectiveName", &T::inspSelectedObjectiveName);
        type.Field("inspClaimButton", &T::inspClaimButton);
    }

private:
    using Track = std::shared_ptr<DailyObjectiveRewardTrack>;  // the player's progress on one objective
    void ChooseNext();  // chooses an objective that can be claimed, or else one that is still to do
    void ScrollToSelection(float seconds);
    void ShowSelection();
    void ShowButton();
    void RedirectToTaskStartingPoint(RedirectToState target);

    Track _currentSelection;
    std::int64_t _dayEnds = 0;  // the end of the day whose objectives the page shows
};

}  // namespace vexa
