#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Gives a scene of its own the test ground that was chosen in the menu.
class SanboxInitializer : public Component {
public:
    Ref<Object> Sandbox;  // the ground that it has until then

    void OnStart() override;

    static void Describe(auto& type) { type.Field("Sandbox", &SanboxInitializer::Sandbox); }
};

}  // namespace vexa
