#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/UseEngine.h"
#include "engine/base/Random.h"
#include "engine/shapes/Mesh.h"

namespace vexa {

class TrackBuilder;

// One piece of a scenery model: a shape with its sizes, which may be repeated in a row or a ring.
struct SceneryPart {
    // The comment on each form names the fields that give its shape.
    enum class Form {
        Box,    // Size, Bevel
        Lathe,  // Profile of radius and height, turned round the upright axis with Sides corners
        Blob,   // a rough ball: Size, Jitter; plainer with fewer than 6 Sides
        Slab,   // Profile as an outline seen from the front, Size.Z deep
        Flag,   // Size.Y high at its pole; Profile is its free end, from bottom to top
        Model,  // another scenery model by name
        Text,   // Name in block letters, seen from the front: Size.Y is their height, Size.X stretches them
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
    std::string Top;    // colour of the faces that look up; empty: Color
    std::string Material = "scenery";
    Vector3 At, Turn;
    Vector3 Offset;  // added before the part is turned: with StepTurn, repetitions stand in a ring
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

// The mesh of one part, in the theme's colours; a plainer one for afar. Not for parts that are models themselves.
Mesh MakePart(SceneryPart part, const TrackBuilder& theme, bool far, Random& random);

}  // namespace vexa
