#pragma once

#include "core/UseEngine.h"
#include "engine/shapes/Mesh.h"

namespace vexa {

// A piece of test ground: seen, driven on, and of a surface that the tyres know. Starts at its object and
// goes forward along z; a bend turns right, or left with a negative angle.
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
    Vector3 Size{10, 0, 10};  // metres: width, height, length
    float Radius = 40;        // metres, from a bend's centre to the middle of its road
    float Angle = 180;        // degrees, of a bend
    float WaveLength = 4;     // metres
    std::string Surface = "Tarmac";
    engine::Color Color{0.3f, 0.31f, 0.34f, 1};
    engine::Color KerbColor{0, 0, 0, 0};  // painted along both edges, in turn with white; none when see-through
    std::string Material = "scenery";     // by name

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
    // The mesh has rows, one after the other along the piece, which columns divide.
    float RowLength() const;                 // metres
    std::vector<float> ColumnEdges() const;  // from -1 at the left edge to 1
    // A point on top of the piece: `across` goes from -1 to 1, `along` from 0 to 1.
    Vector3 TopAt(float across, float along) const;
};

}  // namespace vexa
