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
    int Turn = 0;  // of those that have one and are on an open page, only the first few show

    void Initialize(int amount);
    void Initialize(std::string_view text);
    // The player has seen all that it counts: it stands there quietly and lets the others go first.
    void SetKnown(bool isKnown);

    // How many of those with a turn show at once: where everything calls, nothing is heard.
    static void ShowAtMost(int count);
    // Called when another page has opened.
    static void ShowThoseInTurn();

    static void Describe(auto& type) {
        type.Field("inspNotificationAmount", &NotificationIndicator::inspNotificationAmount);
        type.Field("Turn", &NotificationIndicator::Turn);
    }

private:
    bool IsOnOpenPage() const;

    bool _hasNews = false, _isKnown = false;
};

}  // namespace vexa
