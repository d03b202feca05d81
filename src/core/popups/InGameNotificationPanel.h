#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "core/UseEngine.h"

namespace engine {
class Canvas;
class CanvasGroup;
class Text;
}  // namespace engine

namespace vexa {

// A page's own place for messages, where they cover nothing that is used. When the page closes, they disappear.
class NoticePlace : public Component {
public:
    void OnDisabled() override;
};

// A short message that slides in below the top bar, stays a while and slides out. Some messages are news: the player
// hasn't asked for them, and they may appear at the bottom of the screen instead.
class InGameNotificationPanel : public Component {
public:
    Ref<Text> inspNotificationDisplay;
    int PanelCloseTime = 3;  // seconds
    float Top = 92;          // units from the screen's upper edge to messages, unless the page has a NoticePlace
    // Units from the screen's lower edge to news. With 0, news appear where other messages do. No template sets it yet.
    float NewsBottom = 0;
    // Something of the page that stands where messages appear. It is hidden while a message is there.
    Ref<CanvasGroup> MakesWay;

    // Null when no loaded scene has one.
    static InGameNotificationPanel* Instance();
    // With 0 seconds or fewer, the message stays for PanelCloseTime.
    void ShowTranslatedNotification(std::string_view translationKey, int panelCloseTime = 0);
    void ShowNonTranslatedNotification(std::string_view message, int panelCloseTime = 0);
    // Takes the message away before its time is over, for example because its page closes. `seconds` is how long the
    // message takes to slide out.
    void SlideOut(float seconds);

    // Shows news. They wait until no dialog is open, no lesson holds the player and he sees the page that they belong
    // to. If a dialog or a lesson begins meanwhile, or he leaves the page, they disappear early.
    void ShowNews(std::string message, std::function<bool()> isPageOpen = [] { return true; }) {
        Start(TellNews(std::move(message), std::move(isPageOpen)));
    }

    static void Describe(auto& type) {
        type.Field("inspNotificationDisplay", &InGameNotificationPanel::inspNotificationDisplay);
        type.Field("PanelCloseTime", &InGameNotificationPanel::PanelCloseTime);
        type.Field("Top", &InGameNotificationPanel::Top);
        type.Field("NewsBottom", &InGameNotificationPanel::NewsBottom);
        type.Field("MakesWay", &InGameNotificationPanel::MakesWay);
    }

private:
    Vector2 PlaceOnPage() const;  // where messages appear on the open page
    // Slides the message in, and out again when `seconds` are over; with 0 or fewer, after PanelCloseTime.
    void SlideIn(int seconds, bool isNews);
    Routine TellNews(std::string message, std::function<bool()> isPageOpen);
    Routine SlideOutAfter(float seconds);

    RoutineHandle _closing;
    double _readUntil = 0;  // when the present message may go, by Time::UnscaledNow; news wait until then
    Vector2 _place;         // the middle of the message that is there
};

}  // namespace vexa
