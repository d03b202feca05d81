#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "progression/tutorial/TutorialStep.h"

namespace vexa {

class TutorialManager;

// Draws a step of the tutorial over the real screen. When the step points at a button of that screen, this view's own
// button lies over it and takes the tap. The step then does what the covered button would have done.
class ViewTutorial : public Component {
public:
    Ref<Button> inspContinueButton;
    Ref<Object> inspPointer, inspContinueLabel, inspDialogContainer;
    Ref<Text> inspMessageText;
    Ref<Object> inspView;     // all that this view shows
    Ref<Object> Shade;        // darkens the screen, except while the step points at a button
    Ref<Rect> inspInputMask;  // keeps touches off the screen below, except in a stage with TutorialStage::MayBeLeft
    std::string inspHighlightHole;  // template of the bright spot over a target that the player only looks at
    Ref<Object> inspCustomGraphicsContainer;

    virtual void Initialize(TutorialManager& manager);
    virtual void UpdateView(TutorialStep& step);
    virtual void Close();
    virtual void OnContinueButtonClick();
    // Nothing calls these two yet.
    virtual void Hide() {}
    virtual void Show() {}

    void OnFrame() override;

    static void Describe(auto& type) {
        using V = ViewTutorial;
        type.Field("inspContinueButton", &V::inspContinueButton);
        type.Field("inspPointer", &V::inspPointer);
        type.Field("inspContinueLabel", &V::inspContinueLabel);
        type.Field("inspDialogContainer", &V::inspDialogContainer);
        type.Field("inspMessageText", &V::inspMessageText);
        type.Field("inspView", &V::inspView);
        type.Field("Shade", &V::Shade);
        type.Field("inspInputMask", &V::inspInputMask);
        type.Field("inspHighlightHole", &V::inspHighlightHole);
        type.Field("inspCustomGraphicsContainer", &V::inspCustomGraphicsContainer);
    }

private:
    void ResetView();          // hides this view
    void ResetDynamicViews();  // takes away what the last step has added
    Routine ShowStep();
    void PointAtTarget(const TutorialStep& step);
    // Hides all badges except those on the step's targets, so that nothing else draws the player's attention.
    void HideOtherBadges(const TutorialStep& step);
    void ShowBadges();
    void MakeHoles(TutorialStep& step);
    void TypeMessage(const TutorialStep& step);
    void AnimateStep(const TutorialStep& step);

    Ref<TutorialManager> _manager;
    Ref<TutorialStep> _currentStep;
    std::vector<Ref<Object>> _holes;  // the bright spots over the step's targets
    std::vector<Ref<CanvasGroup>> _hiddenBadges;
    bool _followsTarget = false;  // the step's target may move, and what points at it moves along
};

}  // namespace vexa
