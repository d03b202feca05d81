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

// There are two kinds of messages: answers to what the player has just done, and news, which he hasn't asked for. News
// wait until he isn't busy.
namespace vexa {

static RegisterComponent<InGameNotificationPanel> registered("InGameNotificationPanel");
static RegisterComponent<NoticePlace> registeredPlace("NoticePlace");
static constexpr float SlideSeconds = 0.5f;
static constexpr int NewsSeconds = 2;  // how long news stay
static constexpr float SlideWay = 28;  // units; short, so that a message crosses nothing that the player reads

void NoticePlace::OnDisabled() {
    constexpr float quickly = 0.2f;  // seconds; the page has closed, and its message mustn't stay over the next page
    if (auto* notices = InGameNotificationPanel::Instance()) notices->SlideOut(quickly);
}

InGameNotificationPanel* InGameNotificationPanel::Instance() { return FindTheOne<InGameNotificationPanel>(); }

void InGameNotificationPanel::ShowTranslatedNotification(std::string_view translationKey, int panelCloseTime) {
    ShowNonTranslatedNotification(Localization::Translate(translationKey), panelCloseTime);
}

void InGameNotificationPanel::ShowNonTranslatedNotification(std::string_view message, int panelCloseTime) {
    inspNotificationDisplay->Value = message;
    SlideIn(panelCloseTime, /*isNews=*/false);
}

static bool IsPlayerBusy() {
    const PopUpManager* popups = PopUpManager::Instance();
    if ((popups && popups->PopupsActive) || !Ask<Tutorial>().MayLeave()) return true;
    return std::ranges::any_of(World::Instance().FindAll<QuietScreen>(),
                               [](const QuietScreen* screen) { return screen->WantsQuiet(); });
}

Routine InGameNotificationPanel::TellNews(std::string message, std::function<bool()> isPageOpen) {
    // Waits a little first: a page that has just opened may still ask something.
    do {
        co_await RealSeconds(0.7f);
    } while (Time::UnscaledNow() < _readUntil || IsPlayerBusy() || !isPageOpen());
    inspNotificationDisplay->Value = message;
    constexpr bool isNews = true;
    SlideIn(NewsSeconds, isNews);
    static constexpr float Glance = 0.1f;  // seconds from one look at the page to the next
    for (float shown = 0; shown < SlideSeconds + NewsSeconds; shown += Glance) {
        co_await RealSeconds(Glance);
        if (inspNotificationDisplay->Value != message) co_return;  // another message has taken its place
        if (!IsPlayerBusy() && isPageOpen()) continue;
        SlideOut(SlideSeconds);
        co_return;
    }
}

// Where messages belong on the open page, counted from the middle of the screen's upper edge.
Vector2 InGameNotificationPanel::PlaceOnPage() const {
    const Rect& rect = *Owner().Get<Rect>();
    const auto* place = World::Instance().FindFirst<NoticePlace>();
    if (!place || !rect.ParentRect()) return {0, -Top - rect.Height() / 2};
    const Rectangle screen = rect.ParentRect()->LocalRectangle();
    const Vector2 middle = place->Owner().Get<Rect>()->ScreenRectangle().Center();
    return rect.ParentRect()->FromScreen(middle) - Vector2{screen.Center().X, screen.Y + screen.Height};
}

void InGameNotificationPanel::SlideIn(int seconds, bool isNews) {
    auto& group = Owner().GetOrAdd<CanvasGroup>();
    Rect& rect = *Owner().Get<Rect>();
    Tween::KillAll(&group);
    Tween::KillAll(&rect);
    Stop(_closing);  // each message gets its full time
    auto* canvas = Owner().GetInParents<Canvas>();
    if (canvas) canvas->SetEnabled(true);
    const bool isAtBottom = canvas && isNews && NewsBottom > 0;
    // A message at the top takes the place of MakesWay, which is hidden meanwhile. News at the bottom leave it visible.
    if (MakesWay) MakesWay->Alpha = isAtBottom ? 1 : 0;
    const Vector2 bottom{0, canvas ? NewsBottom + rect.Height() / 2 - canvas->UnitSize().Y : 0};
    const Vector2 placeBefore = _place;
    _place = isAtBottom ? bottom : PlaceOnPage();
    // A new message begins a little above its place, and slides down. If an earlier message is still seen in the same
    // place, the panel doesn't jump: only its text changes.
    const bool isSeenThere = group.Alpha > 0 && _place == placeBefore;
    if (!isSeenThere) rect.Position = _place + Vector2{0, SlideWay};
    MoveY(rect, _place.Y, SlideSeconds);
    const int secondsShown = seconds > 0 ? seconds : PanelCloseTime;
    _readUntil = Time::UnscaledNow() + SlideSeconds + secondsShown;
    Fade(group, 1, SlideSeconds).OnComplete([this, secondsShown] {
        _closing = Start(SlideOutAfter(static_cast<float>(secondsShown)));
    });
}

Routine InGameNotificationPanel::SlideOutAfter(float seconds) {
    co_await RealSeconds(seconds);
    _closing = {};  // SlideOut would stop this routine
    SlideOut(SlideSeconds);
}

void InGameNotificationPanel::SlideOut(float seconds) {
    Stop(_closing);
    _readUntil = 0;
    auto& group = Owner().GetOrAdd<CanvasGroup>();
    Rect& rect = *Owner().Get<Rect>();
    Tween::KillAll(&group);
    Tween::KillAll(&rect);
    MoveY(rect, _place.Y + SlideWay, seconds);
    Fade(group, 0, seconds).OnComplete([this] {
        if (auto* canvas = Owner().GetInParents<Canvas>()) canvas->SetEnabled(false);
        if (MakesWay) MakesWay->Alpha = 1;
    });
}

}  // namespace vexa
