#pragma once

#include <string_view>

#include "core/UseEngine.h"

namespace engine {
class Graphic;
class Image;
class Text;
}  // namespace engine

namespace vexa {

// A badge on a button: hidden while there is nothing to tell.
class NotificationIndicator : public Component {
public:
    Ref<Text> inspNotificationAmount;
    int Turn = 0;  // order among the badges of the open page, of which only the first few show; 0: shows in any case

    void Initialize(int amount);
    void Initialize(std::string_view text);
    // True when the player has seen all that the badge counts: it looks quieter and lets other badges go first. Call it
    // before Initialize.
    void SetKnown(bool isKnown);

    // How many badges with a Turn show at once: where everything calls, nothing is heard.
    static void ShowAtMost(int count);
    // Called when another page has opened.
    static void ShowThoseInTurn();

    static void Describe(auto& type) {
        type.Field("inspNotificationAmount", &NotificationIndicator::inspNotificationAmount);
        type.Field("Turn", &NotificationIndicator::Turn);
    }

private:
    bool IsOnOpenPage() const;

    bool _hasNews = false;
    bool _isKnown = false;  // the player has seen the news
};

}  // namespace vexa
