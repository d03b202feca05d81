#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "core/UseEngine.h"
#include "engine/graphics/Material.h"

namespace engine {
class MeshRenderer;
}

namespace vexa {

// When a background object is created, this merges the many small meshes below it into a few large ones.
class CombineBackgroundMeshes : public Component {
public:
    std::vector<Ref<Object>> ChildMeshes;  // the objects that got the large meshes
    int NumberOfItemsPerNewMesh = 200;
    std::shared_ptr<Material> itemMaterial;  // of the first small mesh; the new ones take it
    Ref<Object> MeshStore;                   // the object that gets the first new mesh; made when none is set
    std::string IgnoreTag = "destructible";  // objects with this tag keep their own meshes

    Object& CreateMeshStore();
    void OnCreated() override;

    static void Describe(auto& type) {
        type.Field("NumberOfItemsPerNewMesh", &CombineBackgroundMeshes::NumberOfItemsPerNewMesh);
        type.Field("MeshStore", &CombineBackgroundMeshes::MeshStore);
        type.Field("IgnoreTag", &CombineBackgroundMeshes::IgnoreTag);
    }

private:
    // Joins the meshes into one for the store, and switches off their own renderers.
    void Combine(std::span<MeshRenderer* const> sources, Object& store) const;
};

}  // namespace vexa
