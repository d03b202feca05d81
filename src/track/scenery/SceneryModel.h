#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/UseEngine.h"
#include "engine/shapes/Mesh.h"

namespace vexa {

class Ground;
class TrackBuilder;

// One piece of a scenery model: a shape with its sizes, which may be repeated in a row or a ring.
struct SceneryPart {
    enum class Form {
        Box,    // Size, Bevel
        Lathe,  // Profile of radius and height, turned round the upright axis with Sides corners
        Blob,   // a rough ball: Size, Jitter
        Slab,   // Profile as an outline seen from the front, Size.Z deep
        Flag,   // Size.Y high at its pole; Profile is its free end, from below
        Model,  // another scenery model by name
        Text,   // Name in block letters, Size.Y high and as much wider or narrower as Size.X says; seen from the front
    };
    friend std::span<const std::string_view> NamesOf(Form) {
        static constexpr std::string_view names[] = {"Box", "Lathe", "Blob", "Slab", "Flag", "Model", "Text"};
        return names;
    }
    Form Kind = Form::Box;
    std::string Name;   // of the other model, or the text
    int Sponsor = 0;    // 1 for the name of the theme's first sponsor as text, and so on; 0 for Name
    float Widest = 0;   // metres that a text may take; 0 for as many as it needs
    std::string Color;  // from the theme's palette
    std::string Top;    // of faces that look up; as Color when empty
    std::string Material = "scenery";
    Vector3 At, Turn;
    Vector3 Offset;  // before the turn: lets repetitions stand in a ring
    Vector3 Size{1, 1, 1};
    float Bevel = 0.08f;
    float Jitter = 0;  // metres by which corners stray
    int Sides = 7;
    std::vector<Vector2> Profile;
    int Repeat = 1;
    Vector3 Step, StepTurn;  // from one repetition to the next
    bool IsDetail = false;   // left out from afar

    static void Describe(auto& type) {
        type.Field("Kind", &SceneryPart::Kind);
        type.Field("Name", &SceneryPart::Name);
        type.Field("Sponsor", &SceneryPart::Sponsor);
        type.Field("Widest", &SceneryPart::Widest);
        type.Field("Color", &SceneryPart::Color);
        type.Field("Top", &SceneryPart::Top);
        type.Field("Material", &SceneryPart::Material);
        type.Field("At", &SceneryPart::At);
        type.Field("Turn", &SceneryPart::Turn);
        type.Field("Offset", &SceneryPart::Offset);
        type.Field("Size", &SceneryPart::Size);
        type.Field("Bevel", &SceneryPart::Bevel);
        type.Field("Jitter", &SceneryPart::Jitter);
        type.Field("Sides", &SceneryPart::Sides);
        type.Field("Profile", &SceneryPart::Profile);
        type.Field("Repeat", &SceneryPart::Repeat);
        type.Field("Step", &SceneryPart::Step);
        type.Field("StepTurn", &SceneryPart::StepTurn);
        type.Field("IsDetail", &SceneryPart::IsDetail);
    }
};

// A tree, a rock, a grandstand: parameters in content/scenery, meshed in a theme's colours.
struct SceneryModel {
    std::vector<SceneryPart> Parts;
    float Solid = 0;       // metres from the middle within which it stops cars; 0 lets them through
    float Room = 0;        // metres around the middle that no other model with a Room may share
    bool IsSmall = false;  // left out from afar
    float FarFrom = 150;   // metres from the camera at which a SceneryPiece takes the far shape
    // Other models: one of them takes this one's place when the same model stands close by.
    std::vector<std::string> Kin;
    bool ShadesFeet = false;  // its legs or trunk throw too thin a shadow: the ground round them is dark instead
    bool IsBedded = false;    // so wide that on a slope it must be sunk, or its foot would hang in the air
    std::shared_ptr<const Mesh> Shape, FarShape;
    bool IsUpright = false;     // so high that its shadow would be missed, even if IsSmall
    std::vector<Vector3> Foot;  // of a bedded model: the corners that are meant to lie in the ground
    struct Leg {
        Vector3 Middle;
        float Radius;
    };
    std::vector<Leg> Legs;  // of a model that ShadesFeet: where legs meet the ground; both of a person are one

    // Metres by which the highest corner of Foot would stand out of the ground there; 0 when none does.
    float GapBelow(const Matrix4& place, const Ground& ground) const;

    // Made on first use and shared. For an unknown name: an empty model, after a message.
    static const SceneryModel& Get(const std::string& name, const TrackBuilder& theme);

    // Whether the theme has all colours of that model.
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
