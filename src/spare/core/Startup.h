#pragma once

#include <string>

#include "core/UseEngine.h"

namespace vexa {

// Asks for a high frame rate, and loads the main menu's scene after a while.
class Startup : public Component {
public:
    std::string Scene = "MainMenu";  // unused: kept for templates that name it
    float Delay = 1;                 // seconds

    void OnStart() override;

    static void Describe(auto& type) {
        type.Field("Scene", &Startup::Scene);
        type.Field("Delay", &Startup::Delay);
    }
};

// Marks a simple game scene. Nothing looks for it yet.
class SimpleGameController : public Component {};

}  // namespace vexa
