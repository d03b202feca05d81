#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/ui/Rect.h"
#include "progression/tutorial/TutorialBase.h"

namespace vexa {

class TutorialStage;

enum class TutorialStepUIType {
    MaskAndHighlightTargetInput,  // points at a control: the player goes on by a tap on it, and only there
    MaskAndHighlight,             // a shade with a hole over each target
    MaskOnly,                     // a shade, and the request to tap
    EmptyMask,                    // a shade alone
    Dialog,                       // a text that appears letter by letter
    CustomAnimation               // a template with an animation
};
inline constexpr std::string_view TutorialStepUITypeNames[] = {
    "MaskAndHighlightTargetInput", "MaskAndHighlight", "MaskOnly", "EmptyMask", "Dialog", "CustomAnimation"};
constexpr std::span<const std::string_view> NamesOf(TutorialStepUIType) { return TutorialStepUITypeNames; }

// One screen of a stage: what it says or points at, and what the game does when the player goes on.
class TutorialStep : public TutorialBase {
public:
    std::string Id;                // for CustomAnimation, also the trigger that starts the animation
    std::string LocalizationTerm;  // below "Tutorial/"
    TutorialStepUIType StepUIType = TutorialStepUIType::Dialog;
    float CooldownInSeconds = 0;  // seconds until the player may go on; meanwhile a dialog's text appears
    bool ActivelyUpdateHighlightPosition = false;  // for a target that moves
    float StepVisualsDelay = 0;                    // seconds until the step is shown
    std::vector<Ref<Rect>> inspHighlightTargets;
    std::string inspCustomStepAnimation;     // a template
    std::function<void()> CompletionAction;  // what OnCompletion calls; classes derived from this one set it

    std::string Message() const;
    // The step has become the current one.
    virtual void OnTrigger(TutorialStage& stage) {}
    // The player goes on.
    virtual void OnCompletion();
    // True while the player presses a key that leads to the next step, as a tap does.
    virtual bool IsAnswered() const { return false; }

    static void Describe(auto& type) {
        using S = TutorialStep;
        TutorialBase::Describe(type);
        type.Field("Id", &S::Id);
        type.Field("LocalizationTerm", &S::LocalizationTerm);
        type.Field("StepUIType", &S::StepUIType);
        type.Field("CooldownInSeconds", &S::CooldownInSeconds);
        type.Field("ActivelyUpdateHighlightPosition", &S::ActivelyUpdateHighlightPosition);
        type.Field("StepVisualsDelay", &S::StepVisualsDelay);
        type.Field("inspHighlightTargets", &S::inspHighlightTargets);
        type.Field("inspCustomStepAnimation", &S::inspCustomStepAnimation);
    }
};

}  // namespace vexa
