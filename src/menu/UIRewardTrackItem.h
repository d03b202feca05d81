#pragma once

#include "core/UseEngine.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

class ProgressBar;

// A reward that waits for progress: a step of the career, or an objective of the day. A touch claims it.
class UIRewardTrackItem : public Component {
public:
    enum class Status { InProgress, Claimable, Claimed };

    Ref<Text> Label;
    Ref<Image> Reward;
    Ref<Text> Amount;
    Ref<ProgressBar> Progress;
    Ref<Object> Done;
    Ref<Object> Glow;
    std::function<void()> OnClaim;

    void OnCreated() override;
    void Show(const std::string& label, const std::string& picture, int amount, Status status);
    void ShowProgress(float progress, float needed);

    static void Describe(auto& type) {
        type.Field("Label", &UIRewardTrackItem::Label);
        type.Field("Reward", &UIRewardTrackItem::Reward);
        type.Field("Amount", &UIRewardTrackItem::Amount);
        type.Field("Progress", &UIRewardTrackItem::Progress);
        type.Field("Done", &UIRewardTrackItem::Done);
        type.Field("Glow", &UIRewardTrackItem::Glow);
    }

private:
    Status _status = Status::InProgress;
};

}  // namespace vexa
