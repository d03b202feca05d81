#include "engine/ui/Button.h"

#include "engine/scene/Call.h"
#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<Button> registered("Button");

void Button::OnPointerClick(const PointerEvent&) { Click(); }

void Button::Click() {
    if (!IsActive() || !IsInteractable()) return;
    const Ref<Object> owner = &Owner();
    const std::vector<std::string> calls = Calls;  // a copy, as what is called may destroy the button
    Clicked();
    for (const std::string& call : calls)
        if (owner) Call(*owner, call);
}

}  // namespace engine
