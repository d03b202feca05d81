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
    // Below 1 what lies behind shines through and the shadow on the ground gets lighter; at 0 nothing is drawn. Costs
    // nothing to change.
    float Opacity = 1;
    // For an object that AddLevel hides far away: it fades over so many metres before it is gone.
    float FadesOver = 0;

    // Give equal things the same mesh: equal pointers are drawn together. From now on the mesh must stay as it is.
    void SetMesh(std::shared_ptr<const Mesh> mesh);
    const std::shared_ptr<const Mesh>& GetMesh() const { return _levels[0].Shape; }
    // Shows a coarser mesh when the camera is at least so far away; null hides the object then. Add near levels first.
    void AddLevel(float fromDistance, std::shared_ptr<const Mesh> mesh);
    // Takes over the other renderer's meshes and their distances.
    void TakeShape(const MeshRenderer& other);

    // Sets the material of the mesh part of that name.
    void SetMaterial(std::string_view part, std::shared_ptr<Material> material);
    // Sets the material of all parts that have none of their own.
    void SetMaterial(std::shared_ptr<Material> material) { SetMaterial("", std::move(material)); }
    // Never null. Where no material was set, it is the one in content/ that is named like the part, else a plain one.
    std::shared_ptr<Material> GetMaterial(std::string_view part = "") const;

    // In the world; empty without a mesh.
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
        std::string Part;
        std::shared_ptr<Material> Look;
    };
    float OpacityAt(float distance) const;

    std::vector<Level> _levels{Level{}};
    std::vector<Slot> _slots;
    int _entry = -1;             // its index in the render list; -1 while not in there
    mutable Bounds _meshBounds;  // of _boundedMesh
    // Null after each change: a new mesh may have an old one's address.
    mutable const Mesh* _boundedMesh = nullptr;
};

}  // namespace engine
