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
    // Of the badges on the open page, only a few show at once: those with the lowest Turn. A badge whose Turn is 0
    // isn't counted among them, and shows whenever it has something to tell.
    int Turn = 0;

    void Initialize(int amount);
    void Initialize(std::string_view text);
    // Call this before Initialize. `isKnown` says whether the player has already seen all that the badge counts. If he
    // has, the badge looks quieter and lets other badges go first.
    void SetKnown(bool isKnown);

    // Sets how many badges with a Turn show at once. If all of them showed, the player would heed none.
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
