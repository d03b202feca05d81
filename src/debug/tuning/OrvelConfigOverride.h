#pragma once

#include "backend/ConfigDTO.h"
#include "core/UseEngine.h"

namespace vexa {

// Values of the balance that a developer tries out in the running game, without shipping them.
class OrvelConfigOverride : public Component {
public:
    bool AllowOverride = false;  // the game takes over the fetched values
    ConfigDTO Override;          // the values fetched last

    void ProcessOverrides();  // fetches them from the server

    static void Describe(auto& type) { type.Field("AllowOverride", &OrvelConfigOverride::AllowOverride); }
};

}  // namespace vexa
