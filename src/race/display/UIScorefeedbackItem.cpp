/*
 * Runs one reusable score bubble. Enabling its object resets the look and makes it grow,
 * UpdateScore and SetIcon fill it, and EndAnimation shrinks it and then disables the object for
 * its next use.
 */
#include "race/display/UIScorefeedbackItem.h"

#include <cmath>

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/motion/Tween.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

static RegisterComponent<UIScorefeedbackItem> registered("UIScorefeedbackItem");

void UIScorefeedbackItem::OnEnabled() {
    Tween::KillAll(&Owner());
    Owner().Get<CanvasGroup>()->Alpha = 1;
    Owner().SetLocalScale({0, 0, 1});
    Showing = true;
    StartAnimation();
}

void UIScorefeedbackItem::SetIcon(int choice) {
    static constexpr const char* Bases[] = {"#EA139D", "#85DD12"};
    // Any other choice leaves the earlier icon in place.
    if (choice != DriftIcon && choice != JumpIcon) return;
    inspIconBase->Tint = Color::Hex(Bases[choice]);
    inspIconSprite->Sprite = MasterCatalog::SpriteCatalog().ScoreFeedbackIcons[static_cast<std::size_t>(choice)];
}

void UIScorefeedbackItem::UpdateScore(float points) {
    const int score = static_cast<int>(std::floor(points));
    // 12.7 and then 12.9 both give 12, so the second call writes nothing. An empty text is filled
    // even if the score is the same.
    if (score == currentScore && !ScoreText->Value.empty()) return;
    currentScore = score;
    staticStringScore.Set(score);  // writes the number as text
    ScoreText->Value = staticStringScore.Value();
}

void UIScorefeedbackItem::StartAnimation() { Scale(Owner(), 1, 0.1f); }

void UIScorefeedbackItem::EndAnimation() {
    Fade(*Owner().Get<CanvasGroup>(), 0, 0.2f).SetDelay(0.3f);
    // Showing stays true until this ends after 0.5 seconds, so the bubble keeps its place in the
    // column while it shrinks.
    Scale(Owner(), 0, 0.2f).SetDelay(0.3f).OnComplete([this] { DisableObject(); });
}

// Makes room for a newer bubble; nothing calls it yet.
void UIScorefeedbackItem::EndPushedAnimation() {
    Rect& rect = *Owner().Get<Rect>();
    MoveY(rect, rect.Position.Y + 20, 0.4f).SetEase(Ease::OutExpo);
}

void UIScorefeedbackItem::DisableObject() {
    Showing = false;
    Owner().SetActive(false);
}

}  // namespace vexa
