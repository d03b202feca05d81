#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Shows the way to VIP to everybody who isn't one.
class GetVIPButton : public Component {
public:
    Ref<Object> Button;

    void OnEnabled() override { CheckButtonVisibility(); }
    void OnFrame() override { CheckButtonVisibility(); }
    void OnButtonClicked();

    static void Describe(auto& type) { type.Field("Button", &GetVIPButton::Button); }

private:
    void CheckButtonVisibility();
};

}  // namespace vexa
