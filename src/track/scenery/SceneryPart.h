#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/UseEngine.h"
#include "engine/base/Random.h"
#include "engine/shapes/Mesh.h"

namespace vexa {

class TrackBuilder;  // a theme, such as the desert

// One piece of a scenery model: a shape with its sizes, which may be repeated in a row or a ring.
struct SceneryPart {
    // The comment on each form names the fields that give its shape.
    enum class Form {
        Box,    // Size, Bevel
        Lathe,  // Profile, turned round the upright axis with Sides corners. Its points are radius and height
        Blob,   // a rough ball: Size, Jitter; plainer with fewer than 6 Sides
        Slab,   // Profile as an outline seen from the front, Size.Z deep
        Flag,   // Size.Y is its height at the pole, and Profile the line of its free end, from bottom to top
        Model,  // the scenery model that is called Name
        Text,   // Name in block letters, seen from the front: Size.Y is their height, Size.X stretches them
    };
    friend std::span<const std::string_view> NamesOf(Form) {
        static constexpr std::string_view names[] = {"Box", "Lathe", "Blob", "Slab", "Flag", "Model", "Text"};
        return names;
    }
    Form Kind = Form::Box;
    std::string Name;   // for Model and Text
    int Sponsor = 0;    // for Text: 1 writes the theme's first sponsor, 2 the second; 0 writes Name
    float Widest = 0;   // for Text: the most metres that it may take; 0 for as many as it needs
    std::string Color;  // from the theme's palette
    std::string Top;    // colour of the faces that look up; empty: Color
    std::string Material = "scenery";
    Vector3 At, Turn;  // metres and degrees
    // Metres from At to the part, in a direction that turns with the part. So repetitions with a StepTurn stand in a
    // ring around At.
    Vector3 Offset;
    Vector3 Size{1, 1, 1};
    float Bevel = 0.08f;
    float Jitter = 0;  // how far corners may stray, as a share of Size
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

// Returns the mesh of one part, in the theme's colours. With `far`, it is a plainer one, to be seen from afar. Only a
// part of the form Model has no mesh here: SceneryModel adds the other model.
Mesh MakePart(const SceneryPart& part, const TrackBuilder& theme, bool far, Random& random);

}  // namespace vexa
