#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/UseEngine.h"
#include "engine/shapes/Mesh.h"
#include "track/scenery/SceneryPart.h"

namespace vexa {

class Ground;
class TrackBuilder;  // a theme: its colours, and the steps that build a track

// A kind of thing that stands beside the road, such as a tree, a rock or a grandstand. A file in content/scenery
// describes its parts, and the track's theme gives the colours.
struct SceneryModel {
    std::vector<SceneryPart> Parts;
    float Solid = 0;       // metres from the middle within which it stops cars; 0 lets them through
    float Room = 0;        // metres around the middle that no other model with a Room may share
    bool IsSmall = false;  // left out from afar; casts no shadow, unless it IsUpright
    float FarFrom = 150;   // metres from the camera at which a SceneryPiece takes the far shape
    // Names of variants of this model, such as boards with another text. Wherever this model is to stand, the track
    // gets the model itself or one of its variants. They take turns, so that two equal boards don't stand close
    // together.
    std::vector<std::string> Kin;
    bool ShadesFeet = false;  // its legs or trunk throw too thin a shadow: the ground round them is dark instead
    bool IsBedded = false;    // so wide that on a slope it must be sunk, or its foot would hang in the air

    // The fields below aren't in the model's file. They are worked out when the model is made.
    std::shared_ptr<const Mesh> Shape, FarShape;
    bool IsUpright = false;     // so high that it casts a shadow even if it IsSmall
    std::vector<Vector3> Foot;  // of a bedded model: the corners that are meant to lie in the ground
    struct Leg {
        Vector3 Middle;
        float Radius;
    };
    std::vector<Leg> Legs;  // of a model that ShadesFeet: where legs meet the ground; a person's two count as one

    // Metres by which a bedded model that is put at `place` must be sunk, so that its Foot lies deep enough in the
    // ground.
    float GapBelow(const Matrix4& place, const Ground& ground) const;

    // Returns the model with this name, in the theme's colours. It is made on first use, and shared from then on. For
    // an unknown name, this logs an error and returns an empty model.
    static const SceneryModel& Get(const std::string& name, const TrackBuilder& theme);

    // Whether the theme has all colours that the model with this name needs.
    static bool FitsInto(const std::string& name, const TrackBuilder& theme);

    static void Describe(auto& type) {
        type.Field("Parts", &SceneryModel::Parts);
        type.Field("Solid", &SceneryModel::Solid);
        type.Field("Room", &SceneryModel::Room);
        type.Field("IsSmall", &SceneryModel::IsSmall);
        type.Field("FarFrom", &SceneryModel::FarFrom);
        type.Field("Kin", &SceneryModel::Kin);
        type.Field("ShadesFeet", &SceneryModel::ShadesFeet);
        type.Field("IsBedded", &SceneryModel::IsBedded);
    }
};

}  // namespace vexa
