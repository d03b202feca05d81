#pragma once

#include <string>

#include "core/UseEngine.h"

namespace vexa {

// Shows a tip in the notification panel.
class TooltipButtonScript : public Component {
public:
    std::string TooltipKey;  // a term of Localization
    int ShowTime = 0;        // seconds; with 0, the panel stays open for its usual time

    void OnTooltipButtonClick();

    static void Describe(auto& type) {
        type.Field("TooltipKey", &TooltipButtonScript::TooltipKey);
        type.Field("ShowTime", &TooltipButtonScript::ShowTime);
    }
};

}  // namespace vexa
