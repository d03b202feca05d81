#pragma once

#include "core/UseEngine.h"

namespace engine {
class Canvas;
class Text;
}  // namespace engine

namespace vexa {

// A short message that slides in at the top, stays a while and slides out.
class InGameNotificationPanel : public Component {
public:
    Ref<Text> inspNotificationDisplay;
    int PanelCloseTime = 3;  // seconds

    static InGameNotificationPanel* Instance();
    // 0 seconds or fewer: the panel's own time.
    void ShowTranslatedNotification(std::string_view translationKey, int panelCloseTime = 0);
    void ShowNonTranslatedNotification(std::string_view message, int panelCloseTime = 0);

    static void Describe(auto& type) {
        type.Field("inspNotificationDisplay", &InGameNotificationPanel::inspNotificationDisplay);
        type.Field("PanelCloseTime", &InGameNotificationPanel::PanelCloseTime);
    }

private:
    void PlayEffects(int panelCloseTime);
    Routine Close(float seconds);

    RoutineHandle _closing;
};

}  // namespace vexa
