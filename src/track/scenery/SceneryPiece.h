#pragma once

#include <string>

#include "core/UseEngine.h"
#include "track/build/ITrackInitialize.h"

namespace vexa {

struct SceneryModel;

// Shows a scenery model in the colours of the track's theme.
class SceneryPiece : public Component, public ITrackInitialize {
public:
    std::string Model;
    bool StandsOnGround = false;  // is put onto the land, whatever its own height
    bool CastsShadow = true;      // false for things so thin that their shadow would be a hairline

    void Initialize(Track& track) override;

    static void Describe(auto& type) {
        type.Field("Model", &SceneryPiece::Model);
        type.Field("StandsOnGround", &SceneryPiece::StandsOnGround);
        type.Field("CastsShadow", &SceneryPiece::CastsShadow);
    }

private:
    // Shows the model as the board of the track editor needs it: larger, and without smoke.
    void ShowOnBoard(const SceneryModel& model);
};

}  // namespace vexa
