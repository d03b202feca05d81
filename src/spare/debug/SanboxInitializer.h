#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Replaces a scene's own test ground by the one that was chosen in the menu.
class SanboxInitializer : public Component {
public:
    Ref<Object> Sandbox;  // the scene's own ground, until OnStart replaces it

    void OnStart() override;

    static void Describe(auto& type) { type.Field("Sandbox", &SanboxInitializer::Sandbox); }
};

}  // namespace vexa
