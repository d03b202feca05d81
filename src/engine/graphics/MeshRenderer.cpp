/*
 * Holds the meshes and materials with which an object is shown, and leaves the drawing to
 * RenderList. Enabling the component puts it into that list. Changes of mesh, level or material
 * must invalidate the list, because its items keep the meshes and materials they were built with.
 */
#include "engine/graphics/MeshRenderer.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <utility>

#include "engine/base/Files.h"
#include "engine/graphics/RenderList.h"
#include "engine/scene/Object.h"
#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<MeshRenderer> registered("MeshRenderer");

void MeshRenderer::SetMesh(std::shared_ptr<const Mesh> mesh) {
    // Replaces only the nearest level; those from AddLevel stay.
    _levels[0].Shape = std::move(mesh);
    _boundedMesh = nullptr;
    RenderList::Instance().Invalidate();
}

void MeshRenderer::AddLevel(float fromDistance, std::shared_ptr<const Mesh> mesh) {
    _levels.push_back({fromDistance, std::move(mesh)});
    RenderList::Instance().Invalidate();
}

void MeshRenderer::TakeShape(const MeshRenderer& other) {
    _levels = other._levels;
    _boundedMesh = nullptr;
    RenderList::Instance().Invalidate();
}

void MeshRenderer::SetMaterial(std::string_view part, std::shared_ptr<Material> material) {
    RenderList::Instance().Invalidate();
    for (Slot& slot : _slots) {
        // A slot whose material was set to null stays here, but GetMaterial passes over it.
        if (slot.Part != part) continue;
        slot.Look = std::move(material);
        return;
    }
    _slots.push_back({std::string(part), std::move(material)});
}

// A mesh part takes the material of its own name from content/materials, if there is one.
static const std::shared_ptr<Material>& MaterialOfPart(std::string_view part) {
    static const std::shared_ptr<Material> plain = Material::Create();
    // Remembers names without a file too, so the disk is asked only once for each name.
    static std::map<std::string, std::shared_ptr<Material>, std::less<>> found;
    const auto known = found.find(part);
    if (known != found.end()) return known->second;
    const std::string name(part);
    const bool exists = !name.empty() && std::filesystem::exists(Files::Content() / "materials" / (name + ".json"));
    return found[name] = exists ? Material::Named(name) : plain;
}

std::shared_ptr<Material> MeshRenderer::GetMaterial(std::string_view part) const {
    const Slot* general = nullptr;
    for (const Slot& slot : _slots) {
        if (!slot.Look) continue;
        if (slot.Part == part) return slot.Look;
        // Goes on searching, since a slot for the part itself may come later and wins.
        if (slot.Part.empty()) general = &slot;
    }
    return general ? general->Look : MaterialOfPart(part);
}

Bounds MeshRenderer::GetBounds() const {
    const Mesh* mesh = _levels[0].Shape.get();
    if (!mesh) return {};
    if (_boundedMesh != mesh) {
        // Kept in the mesh's own coordinates, so an object that moves needs only the
        // transformation below, not a new measuring.
        _meshBounds = mesh->GetBounds();
        _boundedMesh = mesh;
    }
    return _meshBounds.IsEmpty() ? _meshBounds : _meshBounds.Transformed(Owner().World());
}

float MeshRenderer::OpacityAt(float distance) const {
    const bool isHiddenFarAway = !_levels.back().Shape;
    if (FadesOver <= 0 || !isHiddenFarAway) return Opacity;
    // With a last level from 200 metres and FadesOver 50, the factor is 1 up to 150 metres, 0.4 at
    // 180 and 0 from 200 on.
    return Opacity * std::clamp((_levels.back().From - distance) / FadesOver, 0.0f, 1.0f);
}

void MeshRenderer::OnEnabled() { RenderList::Instance().Add(*this); }
void MeshRenderer::OnDisabled() { RenderList::Instance().Remove(*this); }

}  // namespace engine
