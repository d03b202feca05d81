#include "race/display/UIRaceFeedbackContainer.h"

#include <algorithm>

#include "engine/base/Localization.h"
#include "engine/scene/Make.h"
#include "engine/ui/motion/Tween.h"

namespace vexa {

static RegisterComponent<UIRaceFeedbackContainer> registered("UIRaceFeedbackContainer");

static constexpr float BubbleDistance = 80;  // canvas units from one bubble down to the next

void UIRaceFeedbackContainer::OnEnabled() {
    if (!ItemFeedbackParent->Children().empty()) return;
    static constexpr const char* Numbers[] = {"First", "Second", "Third", "Fourth", "Fifth"};
    const std::string path = "Race/HUD/LapNotifications/";
    for (std::size_t i = 0; i < LapTexts.size(); ++i) LapTexts[i] = Localization::Translate(path + Numbers[i]);
    FinalLapText = Localization::Translate(path + "Final");
    for (int i = 0; i < ItemPoolCount; ++i) {
        auto& item = Make<UIScorefeedbackItem>(FeedbackItemPrefab, ItemFeedbackParent);
        item.Owner().Get<Rect>()->Position = {0, -BubbleDistance * static_cast<float>(i)};
        item.DisableObject();
        FeedbackItems.push_back(&item);
    }
}

// When a bubble disappears, the bubbles below it move up into the gap. If they stayed lower down, they would cover the
// road and the rivals' places.
void UIRaceFeedbackContainer::OnFrame() {
    constexpr float Speed = 320;  // canvas units a second
    for (const auto& item : FeedbackItems) {
        float& height = item->Owner().Get<Rect>()->Position.Y;
        const auto isAbove = [&](const auto& other) {
            const float othersHeight = other->Owner().template Get<Rect>()->Position.Y;
            const bool isEarlier = &other < &item;  // in the list
            return othersHeight > height || (othersHeight == height && isEarlier);
        };
        // A bubble that shows nothing waits below all those that do.
        const auto above = std::ranges::count_if(
            FeedbackItems, [&](const auto& other) { return other->Showing && (!item->Showing || isAbove(other)); });
        const float wanted = -BubbleDistance * static_cast<float>(above);
        height = item->Showing ? std::min(wanted, height + Speed * Time::Delta()) : wanted;
    }
}

UIScorefeedbackItem& UIRaceFeedbackContainer::GetNextItemInPool() {
    const bool isAnyShowing =
        std::any_of(FeedbackItems.begin(), FeedbackItems.end(), [](const auto& item) { return item->Showing; });
    LastItemInUse = isAnyShowing ? (LastItemInUse + 1) % static_cast<int>(FeedbackItems.size()) : 0;
    return *FeedbackItems[static_cast<std::size_t>(LastItemInUse)];
}

void UIRaceFeedbackContainer::ShowLapFinishAnimation(int lapIndex, int totalLaps) {
    // `lapIndex` is the lap that begins, counted from 1. The text for lap 1 is LapTexts[0].
    const auto text = static_cast<std::size_t>(std::clamp(lapIndex, 1, static_cast<int>(LapTexts.size()))) - 1;
    ShowLapFinishAnimation(lapIndex < totalLaps ? LapTexts[text] : FinalLapText);
}

void UIRaceFeedbackContainer::ShowLapFinishAnimation(const std::string& text) {
    Text& notice = *FinishLapfeedbackText;
    Rect& rect = notice.GetRect();
    notice.Value = text;
    notice.Owner().SetLocalScale(Vector3::One);
    notice.Tint.A = 0;
    const float outside = rect.Width() * 1.5f + Owner().Get<Rect>()->Width() / 2;
    rect.Position.X = -outside;
    notice.Owner().SetActive(true);
    Tween::KillAll(this);
    Sequence slide;
    slide.SetTarget(this);
    slide.Append(MoveX(rect, -50, 0.3f).SetEase(Ease::OutQuad));
    slide.Join(Fade(notice, 1, 0.15f));
    slide.Append(MoveX(rect, 50, 1.2f).SetEase(Ease::Linear));
    slide.Append(MoveX(rect, outside, 0.3f).SetEase(Ease::InQuad));
    slide.Insert(1.45f, Fade(notice, 0, 0.2f));
    slide.OnComplete([&notice] { notice.Owner().SetActive(false); });
}

}  // namespace vexa
