/*
 * Builds a dialog with a tile for each reward and reveals the tiles in turn. ShowPopupRewards
 * packs the rewards and a callback into a content object for the PopUpManager. Initialize makes
 * hidden tiles from it, and OnOpenPopup starts the routine that reveals them and then the OK
 * button. Deactivate closes the dialog before it runs the callback.
 */
#include "progression/rewards/PopupRewards.h"

#include "core/widgets/UICollection.h"
#include "engine/scene/Make.h"
#include "engine/scene/Show.h"
#include "engine/ui/motion/Tween.h"
#include "progression/rewards/UIRewardItem.h"

namespace vexa {

static const RegisterPopup<PopupRewards> registered("PopupRewards", "popups/rewards");

static constexpr float BetweenRewards = 0.3f;  // seconds

void PopupRewards::Initialize(PopupBaseContent& content) {
    const auto& own = ContentAs<PopupRewardsContent>(content);
    ClearUI();
    _onClosed = own.OnClosed;
    for (const RewardDataDTO& reward : Summed(own.Rewards)) {
        auto& tile = Make<UIRewardItem>(inspUIRewardItem, &inspUIRewardItemCollection->Owner());
        tile.Fill(reward);
        constexpr float AtOnce = 0;
        // Tiles begin hidden, because DisplayRewards reveals them only after the dialog has
        // opened.
        tile.Hide(AtOnce);
        inspUIRewardItemCollection->AddItem(tile);
    }
}

void PopupRewards::OnOpenPopup(PopUpManager& manager) {
    PopupBase::OnOpenPopup(manager);
    Start(DisplayRewards());
}

Routine PopupRewards::DisplayRewards() {
    co_await Seconds(0.2f);
    inspUIRewardItemCollection->ShowItems(BetweenRewards);
    // Waits one interval per tile: with 4 tiles the button comes 1.2 seconds after ShowItems.
    co_await Seconds(BetweenRewards * static_cast<float>(inspUIRewardItemCollection->Items.size()));
    inspOkButton->SetActive(true);
    Scale(*inspOkButton, 1, 0.25f).From(Vector3{}).SetEase(Ease::OutBack);
}

void PopupRewards::ClearUI() {
    inspOkButton->SetActive(false);
    inspUIRewardItemCollection->ClearAndDestroyCollectionItems();
}

void PopupRewards::Deactivate() {
    // The member is emptied before the callback runs, so a second Deactivate finds nothing to
    // call.
    const auto closed = std::exchange(_onClosed, {});
    PopupBase::Deactivate();
    if (closed) closed();
}

bool ShowPopupRewards(std::vector<RewardDataDTO> rewards, std::function<void()> onClosed, PopupPriority priority) {
    auto content = std::make_shared<PopupRewardsContent>();
    content->Rewards = std::move(rewards);
    content->OnClosed = std::move(onClosed);
    PopUpManager* manager = PopUpManager::Instance();
    // Without a manager the result is false, and onClosed is dropped without being called.
    return manager && manager->Show<PopupRewards>(std::move(content), priority);
}

static const RegisterShow shown("rewards", [](std::string_view) {
    Object::Create("Popups").Add<PopUpManager>();
    return ShowPopupRewards(
        {{"SC", RewardType::Currency, 1200}, {"HC", RewardType::Currency, 25}, {"ET", RewardType::Currency, 3}});
});

}  // namespace vexa
