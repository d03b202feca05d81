#include "progression/tutorial/ViewTutorial.h"

#include "core/widgets/NotificationIndicator.h"
#include "engine/scene/Make.h"
#include "engine/ui/motion/Animator.h"
#include "engine/ui/motion/Tween.h"
#include "progression/tutorial/TutorialManager.h"

namespace vexa {

static RegisterComponent<ViewTutorial> registered("ViewTutorial");

// How much wider and higher the button and a hole are than the target below them, in canvas units.
static constexpr Vector2 AroundButton{15, 15}, AroundHole{10, 7};

// Lays `rect` over `target`, and makes it larger than the target by `margin`. The two may be on different canvases.
static void Cover(Rect& rect, const Rect& target, Vector2 margin) {
    const Rect& parent = *rect.ParentRect();
    const Rectangle seen = target.ScreenRectangle();
    const Vector2 from = parent.FromScreen({seen.X, seen.Y});
    const Vector2 to = parent.FromScreen({seen.X + seen.Width, seen.Y + seen.Height});
    rect.Anchor = Anchor::Center;
    rect.Pivot = {{0.5f, 0.5f}};
    rect.Size = to - from + margin;
    rect.Position = (from + to) * 0.5f - parent.LocalRectangle().Center();
}

void ViewTutorial::Initialize(TutorialManager& manager) {
    _manager = &manager;
    inspContinueButton->Clicked.Add(this, [this] { OnContinueButtonClick(); });
    Close();
}

void ViewTutorial::ResetView() {
    inspView->SetActive(false);
    inspDialogContainer->SetActive(false);
}

void ViewTutorial::ResetDynamicViews() {
    _followsTarget = false;
    Tween::KillAll(inspMessageText.Get());
    inspMessageText->Value.clear();
    inspContinueLabel->SetActive(false);
    inspContinueButton->Interactable = false;
    inspPointer->SetActive(false);
    for (const Ref<Object>& hole : _holes)
        if (hole) hole->Destroy();
    _holes.clear();
    for (Object* graphic : inspCustomGraphicsContainer->Children()) graphic->Destroy();
}

void ViewTutorial::UpdateView(TutorialStep& step) {
    const TutorialStage* stage = _manager ? _manager->CurrentStage() : nullptr;
    const bool mayTouchScreenBelow = stage && stage->MayBeLeft;
    inspInputMask->Owner().SetActive(!mayTouchScreenBelow);
    StopAllRoutines();
    ResetDynamicViews();
    // Between two steps of one kind the view stays open.
    if (_currentStep && _currentStep->StepUIType != step.StepUIType) ResetView();
    _currentStep = &step;
    HideOtherBadges(step);
    Start(ShowStep());
}

Routine ViewTutorial::ShowStep() {
    TutorialStep& step = *_currentStep;
    if (step.StepVisualsDelay > 0) co_await Seconds(step.StepVisualsDelay);
    inspView->SetActive(true);
    const bool pointsAtButton = step.StepUIType == TutorialStepUIType::MaskAndHighlightTargetInput;
    Shade->SetActive(!pointsAtButton);
    // The continue button fills the screen, so that a tap anywhere leads on. But when the step points at a button of
    // the screen below, PointAtTarget makes the continue button cover only that button.
    auto& continueArea = *inspContinueButton->Owner().Get<Rect>();
    continueArea.Anchor = Anchor::Fill;
    continueArea.Position = continueArea.Size = {};
    switch (step.StepUIType) {
        case TutorialStepUIType::MaskAndHighlightTargetInput:
            PointAtTarget(step);
            if (!step.LocalizationTerm.empty()) TypeMessage(step);
            break;
        case TutorialStepUIType::MaskAndHighlight:
            MakeHoles(step);
            break;
        case TutorialStepUIType::Dialog:
            TypeMessage(step);
            break;
        case TutorialStepUIType::CustomAnimation:
            AnimateStep(step);
            break;
        default:
            break;
    }
    if (step.CooldownInSeconds > 0) co_await Seconds(step.CooldownInSeconds);
    inspContinueButton->Interactable = true;
    inspContinueLabel->SetActive(!pointsAtButton && step.StepUIType != TutorialStepUIType::EmptyMask);
}

void ViewTutorial::PointAtTarget(const TutorialStep& step) {
    if (step.inspHighlightTargets.empty()) return;
    const Rect& target = *step.inspHighlightTargets.back();  // a step that points at a button has one target
    Cover(*inspContinueButton->Owner().Get<Rect>(), target, AroundButton);
    Cover(*inspPointer->Get<Rect>(), target, AroundButton);
    inspPointer->SetActive(true);
    _followsTarget = step.ActivelyUpdateHighlightPosition;
}

void ViewTutorial::HideOtherBadges(const TutorialStep& step) {
    ShowBadges();  // those that the last step has hidden
    // True for an object that is one of the step's targets, or lies inside of one.
    const auto isOnTarget = [&step](const Object* object) {
        for (; object; object = object->Parent())
            for (const Ref<Rect>& target : step.inspHighlightTargets)
                if (target && &target->Owner() == object) return true;
        return false;
    };
    for (NotificationIndicator* badge : World::Instance().FindAll<NotificationIndicator>(InactiveToo)) {
        if (isOnTarget(&badge->Owner())) continue;
        auto& group = badge->Owner().GetOrAdd<CanvasGroup>();
        group.Alpha = 0;
        _hiddenBadges.push_back(&group);
    }
}

void ViewTutorial::ShowBadges() {
    for (const Ref<CanvasGroup>& badge : _hiddenBadges)
        if (badge) badge->Alpha = 1;
    _hiddenBadges.clear();
}

void ViewTutorial::MakeHoles(TutorialStep& step) {
    for (const Ref<Rect>& target : step.inspHighlightTargets) {
        Object& hole = Make(inspHighlightHole, &inspInputMask->Owner());
        Cover(*hole.Get<Rect>(), *target, AroundHole);
        _holes.push_back(&hole);
    }
    _followsTarget = step.ActivelyUpdateHighlightPosition;
}

void ViewTutorial::TypeMessage(const TutorialStep& step) {
    inspDialogContainer->SetActive(true);
    Text& text = *inspMessageText;
    text.Value = step.LocalizationTerm.empty() ? "NOT FOUND" : step.Message();
    // The letters appear one by one during the cooldown. Some have several bytes: a text with such letters is complete
    // a little before the cooldown is over.
    const auto bytes = static_cast<double>(text.Value.size());
    text.VisibleCharacters = 0;
    Tween::Count(0, bytes, step.CooldownInSeconds, [&text](std::int64_t shown) {
        text.VisibleCharacters = static_cast<int>(shown);
    }).SetTarget(&text);
}

void ViewTutorial::AnimateStep(const TutorialStep& step) {
    Object& graphic = Make(step.inspCustomStepAnimation, inspCustomGraphicsContainer);
    if (auto* animator = graphic.GetInChildren<Animator>()) animator->SetTrigger(step.Id);
}

void ViewTutorial::OnFrame() {
    // Some steps can be answered by a key, too.
    if (inspContinueButton->Interactable && _currentStep && _currentStep->IsAnswered()) return OnContinueButtonClick();
    if (!_followsTarget || !_currentStep) return;
    if (_currentStep->StepUIType == TutorialStepUIType::MaskAndHighlightTargetInput)
        PointAtTarget(*_currentStep);
    else if (!_holes.empty())  // only the last target may move
        Cover(*_holes.back()->Get<Rect>(), *_currentStep->inspHighlightTargets.back(), AroundHole);
}

void ViewTutorial::OnContinueButtonClick() {
    inspContinueButton->Interactable = false;
    if (_manager && _currentStep) _manager->OnStepContinued(*_currentStep);
}

void ViewTutorial::Close() {
    ShowBadges();
    StopAllRoutines();
    ResetDynamicViews();
    ResetView();
    inspInputMask->Owner().SetActive(false);
}

}  // namespace vexa
