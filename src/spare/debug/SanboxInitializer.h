#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Lays the test ground that was chosen in the menu into a scene.
class SanboxInitializer : public Component {
public:
    Ref<Object> Sandbox;  // the ground that lies there; at the start the chosen one takes its place

    void OnStart() override;

    static void Describe(auto& type) { type.Field("Sandbox", &SanboxInitializer::Sandbox); }
};

}  // namespace vexa
