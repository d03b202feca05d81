#pragma once

#include <string>

#include "track/build/GeneratorBase.h"

namespace vexa {

// Puts pillars below bridges, but never on a road that passes under them, nor in that road's slopes.
class BridgeSupportGenerator : public GeneratorBase {
public:
    std::string Model = "pillar";  // stands at the height of the road and reaches down
    float Step = 26;               // metres from pillar to pillar
    float LowestBridge = 2.5f;     // metres; lower bridges need no pillars

    void Execute(Track& track) override;
    bool IsForEditor() const override { return false; }

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("Model", &BridgeSupportGenerator::Model);
        type.Field("Step", &BridgeSupportGenerator::Step);
        type.Field("LowestBridge", &BridgeSupportGenerator::LowestBridge);
    }
};

}  // namespace vexa
