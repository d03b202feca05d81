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
    int Turn = 0;  // while newcomers are led, only the first of those that have one shows

    void Initialize(int amount);
    void Initialize(std::string_view text);

    // Whether one badge at a time leads on, or all show at once.
    static void LeadNewcomers(bool on);

    static void Describe(auto& type) {
        type.Field("inspNotificationAmount", &NotificationIndicator::inspNotificationAmount);
        type.Field("Turn", &NotificationIndicator::Turn);
    }

private:
    static void ShowThoseInTurn();

    bool _hasNews = false;
};

}  // namespace vexa
