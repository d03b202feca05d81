#include "engine/ui/Veil.h"

#include <algorithm>

#include "engine/scene/Object.h"
#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"

namespace engine {

static RegisterComponent<Veil> registered("Veil");

// A page may be hidden by its canvas alone: then its veil is still active, but not shown.
bool Veil::IsAnyShown() {
    return std::ranges::any_of(Active(), [](const Veil* veil) {
        const Canvas* canvas = veil->Owner().GetInParents<Canvas>();
        return canvas && canvas->Enabled();
    });
}

}  // namespace engine
