#pragma once

#include <string_view>

#include "core/UseEngine.h"

namespace engine {
class Text;
}  // namespace engine

namespace vexa {

// A badge on a button: hidden while there is nothing to tell.
class NotificationIndicator : public Component {
public:
    Ref<Text> inspNotificationAmount;

    void Initialize(int amount);
    void Initialize(std::string_view text);

    static void Describe(auto& type) {
        type.Field("inspNotificationAmount", &NotificationIndicator::inspNotificationAmount);
    }
};

}  // namespace vexa
