#pragma once

#include "backend/ConfigDTO.h"
#include "core/UseEngine.h"

namespace vexa {

// Values of the balance that a developer tries out in the running game, without shipping them. The "Orvel" in the
// name means nothing.
class OrvelConfigOverride : public Component {
public:
    bool AllowOverride = false;  // whether the game uses the values as soon as they are fetched
    ConfigDTO Override;          // the values fetched last

    void ProcessOverrides();  // fetches the values from the server

    static void Describe(auto& type) { type.Field("AllowOverride", &OrvelConfigOverride::AllowOverride); }
};

}  // namespace vexa
