#include "spare/track/CombineBackgroundMeshes.h"

#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Physics.h"

namespace vexa {

Object& CombineBackgroundMeshes::CreateMeshStore() {
    Object* parent = Owner().Parent();
    Object& store = Object::Create("MeshStore", parent);
    // Doesn't turn what is seen: the meshes are brought into the store's own axes.
    if (parent) store.SetLocalRotation(parent->LocalRotation());
    store.SetLayer(Physics::Layer("Track"));
    store.Add<MeshRenderer>();
    return store;
}

void CombineBackgroundMeshes::OnCreated() {
    const auto sources = Owner().GetAllInChildren<MeshRenderer>(InactiveToo);
    if (sources.empty() || NumberOfItemsPerNewMesh < 1) return;
    if (!MeshStore) MeshStore = &CreateMeshStore();
    itemMaterial = sources.front()->GetMaterial();

    const auto perStore = static_cast<std::size_t>(NumberOfItemsPerNewMesh);
    // When the last store is full, an empty one follows.
    for (std::size_t first = 0; first <= sources.size(); first += perStore) {
        Object& store = first == 0 ? *MeshStore : CreateMeshStore();
        ChildMeshes.push_back(&store);
        const Matrix4 toStore = store.World().Inverse();
        auto mesh = std::make_shared<Mesh>();
        for (std::size_t i = first; i < std::min(first + perStore, sources.size()); ++i) {
            MeshRenderer& source = *sources[i];
            if (source.Owner().Tag == IgnoreTag || !source.GetMesh()) continue;
            mesh->Append(*source.GetMesh(), toStore * source.Owner().World());
            source.SetEnabled(false);
        }
        mesh->MergeParts();
        auto& renderer = store.GetOrAdd<MeshRenderer>();
        renderer.SetMesh(mesh);
        renderer.SetMaterial(itemMaterial);
        store.SetActive(true);
    }
}

static RegisterComponent<CombineBackgroundMeshes> registered("CombineBackgroundMeshes");

}  // namespace vexa
