/*
 * Builds one item widget per reward in a popup, and clears them when it closes.
 * ShowLoginRewardPopUp moves the rewards into a content object and hands it to the popup manager.
 * Initialize reads them back from there, so the popup keeps no list of its own.
 */
#include "spare/progression/PopUpLoginReward.h"

#include "core/widgets/UICollection.h"
#include "engine/scene/Make.h"
#include "engine/ui/Image.h"
#include "progression/rewards/UIRewardItem.h"

namespace vexa {

// The popup's template lies beside this file.
static const RegisterPopup<PopUpLoginReward> registered("PopUpLoginReward", "../src/spare/progression/login-reward");

void PopUpLoginReward::Initialize(PopupBaseContent& content) {
    PopupBase::Initialize(content);
    // Without this, a second Initialize with no Deactivate in between would add the new items to
    // the old ones.
    ClearUI();
    for (const RewardDataDTO& reward : ContentAs<PopupLoginRewardContent>(content).Rewards) {
        auto& item = Make<UIRewardItem>(inspItemPrefab, &RewardContainer->Owner());
        item.Fill(reward);
        RewardContainer->AddItem(item);
    }
}

void PopUpLoginReward::ClearUI() { RewardContainer->ClearAndDestroyCollectionItems(); }

void PopUpLoginReward::Deactivate() {
    PopupBase::Deactivate();
    ClearUI();
}

void PopUpLoginReward::SetAllObjectChildsDark(Object& item) {
    // The search starts at the children, so an Image on `item` itself keeps its tint.
    for (Object* child : item.Children()) {
        for (Image* image : child->GetAllInChildren<Image>(InactiveToo)) image->Tint = {0, 0, 0, 1};
        for (Text* text : child->GetAllInChildren<Text>(InactiveToo)) text->SetEnabled(false);
    }
}

void ShowLoginRewardPopUp(std::vector<RewardDataDTO> rewards, PopupPriority priority, bool maskClosesPopup) {
    auto content = std::make_shared<PopupLoginRewardContent>();
    content->Rewards = std::move(rewards);
    content->MaskClosesPopup = maskClosesPopup;
    // Without a manager, nothing is shown and the caller isn't told.
    if (PopUpManager* manager = PopUpManager::Instance()) manager->Show<PopUpLoginReward>(content, priority);
}

}  // namespace vexa
