/*
 * Holds what the result panels share: leaving, confetti and the exit of the finish panel. The
 * three button handlers all pass through Leave, which lets one action through per panel and shuts
 * the buttons before running it.
 */
#include "race/results/RaceResultPanelBase.h"

#include "core/sound/SoundManager.h"
#include "engine/base/Random.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Animator.h"
#include "engine/ui/motion/Tween.h"

namespace vexa {

static RegisterCall<&RaceResultPanelBase::OnMenuButtonClicked> menu("RaceResultPanel.OnMenuButtonClicked");
static RegisterCall<&RaceResultPanelBase::OnNextRaceButtonClicked> next("RaceResultPanel.OnNextRaceButtonClicked");
static RegisterCall<&RaceResultPanelBase::OnRestartButtonClicked> restart("RaceResultPanel.OnRestartButtonClicked");

void RaceResultPanelBase::Leave(const Action& action, const char* logWhenMissing) {
    // Tested before `_isLeaving` is set, so a button without an action doesn't block the others.
    if (!action) return Log(logWhenMissing);
    // Sets the flag and reads its old value in one step: a second touch finds true and stops here.
    if (std::exchange(_isLeaving, true)) return;
    DisableButtons();
    action();
}

void RaceResultPanelBase::Celebrate() {
    static constexpr const char* Colors[] = {"#FFC933", "#F04A43", "#3FC45C", "#2F8CFF", "#FFF4E2", "#8F5DF2"};
    static constexpr int Pieces = 70;
    SoundManager::PlayUISound("UI_main_jngl_reward");
    const Vector2 half = Owner().Get<Rect>()->ActualSize() * 0.5f;
    Random& random = Random::Shared();
    // The confetti falls behind all texts, but in front of the glass, which is the first child.
    const int childIndex = Owner().Find("Glass") ? 1 : 0;
    for (int i = 0; i < Pieces; ++i) {
        Object& piece = Object::Create("Confetti", &Owner());
        piece.SetSiblingIndex(childIndex);
        auto& rect = piece.Add<Rect>();
        rect.Size = {random.Range(10.0f, 18.0f), random.Range(14.0f, 26.0f)};
        const float x = random.Range(-half.X, half.X), fallSeconds = random.Range(1.6f, 2.8f);
        // Pieces start at different heights above the top edge, so they don't all come into view
        // together.
        rect.Position = {x, half.Y + random.Range(30.0f, 500.0f)};
        auto& paper = piece.Add<Image>();
        // The colours repeat after six: piece 6 is tinted like piece 0.
        paper.Tint = Color::Hex(Colors[i % std::size(Colors)]);
        // Otherwise the falling paper could catch touches meant for the buttons.
        paper.TouchTarget = false;
        Move(rect, {x + random.Range(-140.0f, 140.0f), -half.Y - 60}, fallSeconds)
            .SetEase(Ease::InQuad)
            .OnComplete([&piece] { piece.Destroy(); });
        // Lasts as long as the fall, at whose end the piece is destroyed.
        Rotate(piece, {0, 0, random.Range(-700.0f, 700.0f)}, fallSeconds).SetEase(Ease::Linear);
    }
}

Routine RaceResultPanelBase::TakeAway(Object& finishPanel) {
    if (auto* animator = finishPanel.Get<Animator>()) animator->Play("Leave");
    // A fixed wait, also without an animator. A "Leave" animation longer than this would be cut
    // off.
    co_await Seconds(0.5f);
    finishPanel.SetActive(false);
}

void RaceResultPanelBase::OnMenuButtonClicked() { Leave(BackToMenuAction, "Menu Action not assigned"); }
void RaceResultPanelBase::OnNextRaceButtonClicked() { Leave(NextRaceAction, "Next Race not assigned"); }
void RaceResultPanelBase::OnRestartButtonClicked() { Leave(RestartAction, "Restart not assigned"); }

}  // namespace vexa
