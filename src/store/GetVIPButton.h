#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Shows a button that opens the VIP offer, as long as the player isn't a VIP.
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
