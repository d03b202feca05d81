#include "spare/track/CombineBackgroundMeshes.h"

#include <algorithm>

#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Physics.h"

namespace vexa {

// The small meshes below this object become few large ones. Each large mesh has an object of its own, a "store".

Object& CombineBackgroundMeshes::CreateMeshStore() {
    Object* parent = Owner().Parent();
    Object& store = Object::Create("MeshStore", parent);
    // The rotation changes nothing that is seen: Combine allows for it.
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

    const std::span<MeshRenderer* const> all(sources);
    const auto perStore = static_cast<std::size_t>(NumberOfItemsPerNewMesh);
    const std::size_t fullStores = all.size() / perStore;
    // One more store takes what is left over, which may be nothing.
    for (std::size_t i = 0; i <= fullStores; ++i) {
        Object& store = i == 0 ? *MeshStore : CreateMeshStore();
        ChildMeshes.push_back(&store);
        const std::size_t first = i * perStore;
        Combine(all.subspan(first, std::min(perStore, all.size() - first)), store);
    }
}

void CombineBackgroundMeshes::Combine(std::span<MeshRenderer* const> sources, Object& store) const {
    const Matrix4 toStore = store.World().Inverse();
    auto mesh = std::make_shared<Mesh>();
    for (MeshRenderer* source : sources) {
        if (source->Owner().Tag == IgnoreTag || !source->GetMesh()) continue;
        mesh->Append(*source->GetMesh(), toStore * source->Owner().World());
        source->SetEnabled(false);
    }
    mesh->MergeParts();
    auto& renderer = store.GetOrAdd<MeshRenderer>();
    renderer.SetMesh(mesh);
    renderer.SetMaterial(itemMaterial);
    store.SetActive(true);
}

static RegisterComponent<CombineBackgroundMeshes> registered("CombineBackgroundMeshes");

}  // namespace vexa
