#include "engine/graphics/RenderList.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "engine/graphics/MeshRenderer.h"
#include "engine/scene/Object.h"

namespace engine {

// The PlaceVersion of an entry whose place and box must be taken by the next Refresh.
static constexpr std::uint32_t UnknownPlace = 0;

RenderList& RenderList::Instance() {
    static RenderList list;
    return list;
}

void RenderList::Add(MeshRenderer& renderer) {
    renderer._entry = static_cast<int>(_entries.size());
    _entries.push_back({&renderer, {}, {}, {}});
    _isStale = true;
}

void RenderList::Remove(MeshRenderer& renderer) {
    if (renderer._entry < 0) return;
    Entry& hole = _entries[static_cast<std::size_t>(renderer._entry)];
    hole = _entries.back();
    hole.Shown->_entry = renderer._entry;
    _entries.pop_back();
    renderer._entry = -1;
    _isStale = true;
}

// The shadows of things that stand still are drawn once and kept until `_stillVersion` grows. So it grows when such a
// thing begins to move or has come to rest, and when its shadow comes or goes.
void RenderList::Refresh(std::int64_t frame) {
    if (_isStale || _materialVersion != Material::_orderVersion) Rebuild();
    for (Entry& entry : _entries) {
        const MeshRenderer& shown = *entry.Shown;
        const Object& owner = shown.Owner();
        entry.Layer = 1u << (owner.Layer() & 31);
        entry.Instance.Tint = shown.Tint.WithAlpha(shown.Tint.A * shown.Opacity);
        const bool castsShadow = shown.CastsShadow && shown.Opacity > 0;
        if (entry.CastsShadow != castsShadow && !IsMoving(entry, frame)) ++_stillVersion;
        entry.CastsShadow = castsShadow;
        const bool hasComeToRest = frame - entry.MovedAt == FramesToRest;
        if (entry.PlaceVersion != owner.PlaceVersion())
            TakePlace(entry, frame);
        else if (hasComeToRest)
            ++_stillVersion;
    }
}

void RenderList::TakePlace(Entry& entry, std::int64_t frame) {
    const MeshRenderer& shown = *entry.Shown;
    const Object& owner = shown.Owner();
    // After a rebuild all places are taken anew, also those of things that stand still.
    const bool hasMoved = entry.PlaceVersion != UnknownPlace;
    if (hasMoved) {
        if (!IsMoving(entry, frame)) ++_stillVersion;
        entry.MovedAt = frame;
    }
    entry.PlaceVersion = owner.PlaceVersion();
    entry.Instance.SetPlace(owner.World());
    const Bounds box = shown.GetBounds();
    entry.Center = box.IsEmpty() ? owner.Position() : box.Center();
    entry.Extent = box.IsEmpty() ? Vector3{} : box.Size() * 0.5f;
}

void RenderList::Rebuild() {
    // The old items are kept until the new ones are made. If they were dropped first, meshes that are still shown would
    // be freed, and would have to be uploaded again.
    std::swap(_items, _oldItems);
    std::swap(_casters, _oldCasters);
    for (int i = 0; i < static_cast<int>(_entries.size()); ++i) AddItems(i);
    // Equal meshes with equal materials come to stand together, and are drawn by one call.
    const auto order = [](const Item& item) {
        return std::tuple(item.Queue, item.Look ? item.Look->_id : 0, item.Mesh->Id(), item.First, item.Entry);
    };
    const auto comesFirst = [&](const Item& a, const Item& b) { return order(a) < order(b); };
    std::sort(_items.begin(), _items.end(), comesFirst);
    std::sort(_casters.begin(), _casters.end(), comesFirst);
    _oldItems.clear();
    _oldCasters.clear();
    _isStale = false;
    _materialVersion = Material::_orderVersion;
    ++_stillVersion;
}

void RenderList::AddItems(int index) {
    Entry& entry = _entries[static_cast<std::size_t>(index)];
    entry.PlaceVersion = UnknownPlace;  // the thing may have got another mesh, and so another box
    const MeshRenderer& shown = *entry.Shown;
    std::shared_ptr<GpuMesh> coarsest;  // of the last level
    bool isSolid = false;
    for (int level = 0; level < static_cast<int>(shown._levels.size()); ++level) {
        const std::shared_ptr<const Mesh>& shape = shown._levels[static_cast<std::size_t>(level)].Shape;
        if (!shape || shape->Indices.empty()) continue;
        const std::shared_ptr<GpuMesh> mesh = GpuMesh::Of(shape);
        coarsest = mesh;
        for (const MeshPart& part : shape->Parts) {
            if (part.Count == 0) continue;
            const std::shared_ptr<Material> look = shown.GetMaterial(part.Material);
            const bool isBlended = look->Blending() != Blend::Opaque;
            isSolid |= !isBlended;
            _items.push_back({index, level, mesh, look, part.First, part.Count, look->Queue(), isBlended});
        }
    }
    if (!coarsest || !isSolid) return;  // a thing that is only blended, such as glass, casts no shadow
    // A shadow needs neither materials nor parts, so the coarsest mesh casts it as a whole.
    const auto count = static_cast<std::uint32_t>(coarsest->Source().Indices.size());
    _casters.push_back({.Entry = index, .Mesh = coarsest, .Count = count});
}

}  // namespace engine
