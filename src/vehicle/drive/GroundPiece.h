#pragma once

#include "core/UseEngine.h"
#include "engine/shapes/Mesh.h"

namespace vexa {

// A piece of ground for test drives. The piece begins at its object and goes forward along z. A bend turns to the
// right, or to the left when its angle is negative.
class GroundPiece : public Component {
public:
    enum class Form {
        Slab,   // level, with its top at the object's height
        Ramp,   // up to its height, then a drop
        Table,  // up, along and down again
        Waves,  // bumps across the way
        Bend,   // round a corner, rising to its outer side
    };
    friend std::span<const std::string_view> NamesOf(Form) {
        static constexpr std::string_view names[] = {"Slab", "Ramp", "Table", "Waves", "Bend"};
        return names;
    }

    Form Kind = Form::Slab;
    // Metres: width, height, length. A slab needs no height. A bend needs no length, as it has a Radius and an Angle.
    Vector3 Size{10, 0, 10};
    float Radius = 40;     // metres, from a bend's centre to the middle of its road
    float Angle = 180;     // degrees, of a bend
    float WaveLength = 4;  // metres
    std::string Surface = "Tarmac";
    engine::Color Color{0.3f, 0.31f, 0.34f, 1};
    // Stripes of this colour and white make a kerb along both edges. When the colour is transparent, there is no kerb.
    engine::Color KerbColor{0, 0, 0, 0};
    std::string Material = "scenery";  // by name

    Mesh MakeMesh() const;

    void OnCreated() override;

    static void Describe(auto& type) {
        using G = GroundPiece;
        type.Field("Kind", &G::Kind);
        type.Field("Size", &G::Size);
        type.Field("Radius", &G::Radius);
        type.Field("Angle", &G::Angle);
        type.Field("WaveLength", &G::WaveLength);
        type.Field("Surface", &G::Surface);
        type.Field("Color", &G::Color);
        type.Field("KerbColor", &G::KerbColor);
        type.Field("Material", &G::Material);
    }

private:
    bool HasKerb() const { return KerbColor.A > 0; }
    // The mesh is a grid. Its rows follow each other along the piece, and its columns lie side by side.
    float RowLength() const;                 // metres that one row takes along the piece
    std::vector<float> ColumnEdges() const;  // from -1 at the left edge to 1
    // A point on top of the piece: `across` goes from -1 to 1, `along` from 0 to 1.
    Vector3 TopAt(float across, float along) const;
};

}  // namespace vexa
