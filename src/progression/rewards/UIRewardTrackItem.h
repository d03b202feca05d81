#pragma once

#include "backend/Rewards.h"
#include "core/UseEngine.h"

namespace engine {
class Button;
class Image;
class Text;
}  // namespace engine

namespace vexa {

class MultipleRewardTrack;
class ProgressBar;

enum class ClaimStatus { None, Claimable, Claimed };

// A reward that waits for progress: a step of a reward track, or an objective of the day. A touch claims it.
class UIRewardTrackItem : public Component {
public:
    Ref<Text> Label;
    Ref<Image> Reward;
    Ref<Text> Amount;
    Ref<ProgressBar> Progress;  // optional
    Ref<Object> Done;           // shows that the reward is claimed
    Ref<Object> Glow;           // shows that it can be claimed now
    // Optional. Shown in place of the progress when the player has reached this step, but must claim earlier ones
    // first.
    Ref<Object> Waits;
    // Optional. Shown in place of Label while the reward can be claimed, and says that a touch claims it.
    Ref<Object> Claim;
    Ref<Button> DoubleWithAd;  // optional: claims twice as much after an advertisement
    std::function<void()> OnClaim;
    // Called after the advertisement of DoubleWithAd. Set it before Show, which hides DoubleWithAd when this is empty.
    // VIP players never see that button, because their track pays more anyway.
    std::function<void()> OnClaimDoubled;

    void OnCreated() override;
    void Show(const std::string& label, const RewardDataDTO& reward, ClaimStatus status);
    // Shows how far the player has come from the step before, which needed `neededBefore`, to this one.
    void ShowProgress(float progress, float neededBefore, float needed);
    // Shows one step of a reward track and the player's progress towards it. The first step is number 0. `label`
    // becomes the text of Label.
    void ShowStep(const MultipleRewardTrack& track, int step, const std::string& label = "");

    static ClaimStatus StatusOf(const MultipleRewardTrack& track, int step);

    static void Describe(auto& type) {
        type.Field("Label", &UIRewardTrackItem::Label);
        type.Field("Reward", &UIRewardTrackItem::Reward);
        type.Field("Amount", &UIRewardTrackItem::Amount);
        type.Field("Progress", &UIRewardTrackItem::Progress);
        type.Field("Done", &UIRewardTrackItem::Done);
        type.Field("Glow", &UIRewardTrackItem::Glow);
        type.Field("Waits", &UIRewardTrackItem::Waits);
        type.Field("Claim", &UIRewardTrackItem::Claim);
        type.Field("DoubleWithAd", &UIRewardTrackItem::DoubleWithAd);
    }

private:
    void ClaimDoubled();

    ClaimStatus _status = ClaimStatus::None;
};

}  // namespace vexa
