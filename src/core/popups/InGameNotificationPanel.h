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

// A short message that slides in below the top bar, stays a while and slides out.
class InGameNotificationPanel : public Component {
public:
    Ref<Text> inspNotificationDisplay;
    int PanelCloseTime = 3;     // seconds
    float Top = 92;             // units from the screen's upper edge to messages, unless the page has a NoticePlace
    float NewsBottom = 0;       // units from the lower edge to news; 0: news appear where messages do
    Ref<CanvasGroup> MakesWay;  // what stands in the same place, hidden as long as a message is there

    // Null when no loaded scene has one.
    static InGameNotificationPanel* Instance();
    // With 0 seconds or fewer, the message stays for PanelCloseTime.
    void ShowTranslatedNotification(std::string_view translationKey, int panelCloseTime = 0);
    void ShowNonTranslatedNotification(std::string_view message, int panelCloseTime = 0);
    // Takes the message away before its time is over, for example because its page closes. `seconds` is how long the
    // message takes to slide out.
    void SlideOut(float seconds);

    // News: messages that the player hasn't asked for. They wait until no dialog is open, no lesson holds him and he
    // sees the page that they belong to. When that changes, they disappear early.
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
    Vector2 PlaceOnPage() const;
    // Slides in the message, and out again after `panelCloseTime` seconds; with 0 or fewer, after PanelCloseTime.
    void SlideIn(int panelCloseTime, bool isNews);
    Routine TellNews(std::string message, std::function<bool()> isPageOpen);
    Routine SlideOutAfter(float seconds);

    RoutineHandle _closing;
    double _readUntil = 0;  // until then the present message stays, and news wait
    Vector2 _place;         // the middle of the message that is there
};

}  // namespace vexa
