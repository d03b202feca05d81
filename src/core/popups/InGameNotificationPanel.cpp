#include "core/popups/InGameNotificationPanel.h"

#include <algorithm>

#include "core/popups/PopUpManager.h"
#include "core/popups/QuietScreen.h"
#include "core/ports/Tutorial.h"
#include "core/values/TheOne.h"
#include "engine/base/Localization.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Rect.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"

namespace vexa {

static RegisterComponent<InGameNotificationPanel> registered("InGameNotificationPanel");
static constexpr float SlideSeconds = 0.5f;
static constexpr float HiddenHeight = 100;  // above the screen

InGameNotificationPanel* InGameNotificationPanel::Instance() { return FindTheOne<InGameNotificationPanel>(); }

void InGameNotificationPanel::ShowTranslatedNotification(std::string_view translationKey, int panelCloseTime) {
    ShowNonTranslatedNotification(Localization::Translate(translationKey), panelCloseTime);
}

void InGameNotificationPanel::ShowNonTranslatedNotification(std::string_view message, int panelCloseTime) {
    inspNotificationDisplay->Value = message;
    PlayEffects(panelCloseTime);
}

static bool IsQuietWanted() {
    return std::ranges::any_of(World::Instance().FindAll<QuietScreen>(),
                               [](const QuietScreen* screen) { return screen->WantsQuiet(); });
}

Routine InGameNotificationPanel::AwaitDialogs(std::string message) {
    // A page that has just opened may still ask something.
    for (bool isBusy = true; isBusy;) {
        co_await RealSeconds(0.7f);
        const PopUpManager* popups = PopUpManager::Instance();
        isBusy = (popups && popups->PopupsActive) || !Ask<Tutorial>().MayLeave() || IsQuietWanted();
    }
    ShowNonTranslatedNotification(message);
}

void InGameNotificationPanel::PlayEffects(int panelCloseTime) {
    auto& group = Owner().GetOrAdd<CanvasGroup>();
    Rect& rect = *Owner().Get<Rect>();
    Tween::KillAll(&group);
    Tween::KillAll(&rect);
    Stop(_closing);  // each message gets its full time
    if (auto* canvas = Owner().GetInParents<Canvas>()) canvas->SetEnabled(true);
    MoveY(rect, -Top - rect.Height() / 2, SlideSeconds);
    const int seconds = panelCloseTime > 0 ? panelCloseTime : PanelCloseTime;
    Fade(group, 1, SlideSeconds).OnComplete([this, seconds] { _closing = Start(Close(static_cast<float>(seconds))); });
}

Routine InGameNotificationPanel::Close(float seconds) {
    co_await RealSeconds(seconds);
    MoveY(*Owner().Get<Rect>(), HiddenHeight, SlideSeconds);
    Fade(*Owner().Get<CanvasGroup>(), 0, SlideSeconds).OnComplete([this] {
        if (auto* canvas = Owner().GetInParents<Canvas>()) canvas->SetEnabled(false);
    });
}

}  // namespace vexa
