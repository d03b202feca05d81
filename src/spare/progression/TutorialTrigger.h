#pragma once

#include "progression/tutorial/TutorialStage.h"

namespace vexa {

enum class TutorialTriggerType { OnEnable, OnDisable, OnButtonClick };
inline constexpr std::string_view TutorialTriggerTypeNames[] = {"OnEnable", "OnDisable", "OnButtonClick"};
constexpr std::span<const std::string_view> NamesOf(TutorialTriggerType) { return TutorialTriggerTypeNames; }

// Asks the TutorialManager to start `StageToTrigger`. `TriggerType` says when: as this component is enabled, as it is
// disabled, or as a button is clicked.
class TutorialTrigger : public Component {
public:
    TutorialTriggerType TriggerType = TutorialTriggerType::OnEnable;
    Ref<TutorialStage> StageToTrigger;

    void TriggerStage();
    void OnButtonClick() { TriggerOn(TutorialTriggerType::OnButtonClick); }
    void OnEnabled() override { TriggerOn(TutorialTriggerType::OnEnable); }
    void OnDisabled() override { TriggerOn(TutorialTriggerType::OnDisable); }

    static void Describe(auto& type) {
        type.Field("TriggerType", &TutorialTrigger::TriggerType);
        type.Field("StageToTrigger", &TutorialTrigger::StageToTrigger);
    }

private:
    void TriggerOn(TutorialTriggerType type) {
        if (TriggerType == type) TriggerStage();
    }
};

}  // namespace vexa
