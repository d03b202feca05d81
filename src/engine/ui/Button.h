#pragma once

#include <string>
#include <vector>

#include "engine/scene/Signal.h"
#include "engine/ui/Selectable.h"

namespace engine {

class Button : public Selectable {
public:
    Signal<> Clicked;
    // Registered functions to call when clicked, as in "MenuPage.Open" (see Call.h).
    std::vector<std::string> Calls;

    // Acts as if it had been touched: does nothing unless it is active and interactable.
    void Click();

    void OnPointerClick(const PointerEvent&) override;

    static void Describe(auto& type) {
        Selectable::Describe(type);
        type.Field("Calls", &Button::Calls);
    }
};

}  // namespace engine
