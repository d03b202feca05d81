#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/scene/Component.h"
#include "engine/shapes/Mesh.h"

namespace engine {

// Plain shapes whose middle lies at the origin. Lengths in metres; `bevel` is cut off along each edge.
Mesh MakeBox(Vector3 size, float bevel = 0, Color color = {});
Mesh MakeSphere(float radius, int segments = 16, Color color = {});
// An upright cylinder. With a top radius of 0 it is a cone. With a `waist` below 1, every other corner of its outline
// lies nearer to the middle, so that the outline is a star.
Mesh MakeCylinder(float bottomRadius, float topRadius, float height, int segments = 12, Color color = {},
                  float waist = 1);
// Rises along z from nothing to its full height.
Mesh MakeRamp(Vector3 size, Color color = {});
// Level, facing up, and cut into cells so that haze and light vary over it.
Mesh MakePlane(float width, float length, int cells = 1, Color color = {});

// Lets a template show one of the shapes above: gives its object a MeshRenderer. Equal shapes share their mesh.
class Shape : public Component {
public:
    enum class Form { Box, Sphere, Cylinder, Ramp, Plane };
    friend std::span<const std::string_view> NamesOf(Form) {
        static constexpr std::string_view names[] = {"Box", "Sphere", "Cylinder", "Ramp", "Plane"};
        return names;
    }
    Form Kind = Form::Box;
    Vector3 Size{1, 1, 1};  // metres; X is the width of a round shape
    float Bevel = 0.05f;    // of a box
    float Taper = 1;        // a cylinder's top radius, as a share of the bottom one
    float Waist = 1;        // of a cylinder: see MakeCylinder
    int Segments = 12;      // around a round shape; for a plane, its cells
    engine::Color Color;
    std::string Material;  // by name; the plain one when empty

    void OnCreated() override;

    static void Describe(auto& type) {
        type.Field("Kind", &Shape::Kind);
        type.Field("Size", &Shape::Size);
        type.Field("Bevel", &Shape::Bevel);
        type.Field("Taper", &Shape::Taper);
        type.Field("Waist", &Shape::Waist);
        type.Field("Segments", &Shape::Segments);
        type.Field("Color", &Shape::Color);
        type.Field("Material", &Shape::Material);
    }
};

}  // namespace engine
