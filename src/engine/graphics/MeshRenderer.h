#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/Material.h"
#include "engine/scene/Component.h"
#include "engine/shapes/Mesh.h"

namespace engine {

// Shows a mesh at its object's place. Renderers with the same mesh and materials are drawn together.
class MeshRenderer : public Component {
public:
    bool CastsShadow = true;
    // Multiplies the colours of the whole mesh: lets equal trees differ without materials of their own.
    Color Tint;
    // When this is below 1, the things behind the mesh shine through, and the mesh's shadow gets lighter. At 0 nothing
    // is drawn. Changing the opacity costs nothing.
    float Opacity = 1;
    // Only used when AddLevel hides the object far away from the camera: over how many metres the object fades out
    // before it is hidden. At 0 it disappears at once.
    float FadesOver = 0;

    // Give equal things the same mesh: renderers whose pointers are equal are drawn together. A mesh that has been set
    // here must not change any more.
    void SetMesh(std::shared_ptr<const Mesh> mesh);
    const std::shared_ptr<const Mesh>& GetMesh() const { return _levels[0].Shape; }
    // When the camera is `fromDistance` metres away or farther, `mesh` is shown instead: a coarser one, or null to hide
    // the object. Add the levels in the order of their distances, the nearest first.
    void AddLevel(float fromDistance, std::shared_ptr<const Mesh> mesh);
    // Takes over the other renderer's meshes and their distances.
    void TakeShape(const MeshRenderer& other);

    // Sets the material of one part of the mesh. `part` is the part's name.
    void SetMaterial(std::string_view part, std::shared_ptr<Material> material);
    // Sets the material of all parts that have none of their own.
    void SetMaterial(std::shared_ptr<Material> material) { SetMaterial("", std::move(material)); }
    // The material of a part of the mesh; never null. When none was set for this part or for all parts, it is the
    // material in content/materials that has the part's name, or a plain one when there is no such material.
    std::shared_ptr<Material> GetMaterial(std::string_view part = "") const;

    // The box around the mesh, in coordinates of the world; empty without a mesh.
    Bounds GetBounds() const;

    void OnEnabled() override;
    void OnDisabled() override;

    static void Describe(auto& type) {
        type.Field("CastsShadow", &MeshRenderer::CastsShadow);
        type.Field("Tint", &MeshRenderer::Tint);
    }

private:
    friend class RenderList;
    friend class DrawList;
    struct Level {
        float From = 0;
        std::shared_ptr<const Mesh> Shape;
    };
    struct Slot {
        std::string Part;  // empty: `Look` is for all parts that have no slot of their own
        std::shared_ptr<Material> Look;
    };
    float OpacityAt(float distance) const;

    std::vector<Level> _levels{Level{}};
    std::vector<Slot> _slots;
    int _entry = -1;  // this renderer's index in the render list; -1 while the list doesn't have it
    // The mesh that GetBounds has measured last. SetMesh sets it to null. Comparing pointers alone isn't enough: a new
    // mesh may lie at the address of a deleted one.
    mutable const Mesh* _boundedMesh = nullptr;
    mutable Bounds _meshBounds;  // the bounds of `_boundedMesh`
};

}  // namespace engine
