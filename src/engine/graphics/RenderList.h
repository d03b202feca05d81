#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/base/Math.h"
#include "engine/graphics/GpuMesh.h"
#include "engine/graphics/Material.h"

namespace engine {

class MeshRenderer;

// What every MeshRenderer shows, sorted for drawing. The entries of things that stand still stay as they are from frame
// to frame.
class RenderList {
public:
    // One MeshRenderer.
    struct Entry {
        MeshRenderer* Shown;
        Vector3 Center, Extent;  // the middle of its box in the world, and half the box's size
        MeshInstance Instance;
        std::uint32_t PlaceVersion = 0;  // the object's PlaceVersion when its box was measured; 0 to measure it anew
        std::uint32_t Layer = 1;         // the object's layer, as one bit of a mask
        std::int64_t MovedAt = -1000;    // the frame in which it moved last; at first long ago
        bool CastsShadow = true;
    };
    // One part of the mesh that a MeshRenderer shows at one level of detail. In Casters() an item has only an entry, a
    // mesh and the number of its indices.
    struct Item {
        int Entry = 0;  // the index in Entries()
        int Level = 0;  // of detail; 0 is the finest
        std::shared_ptr<GpuMesh> Mesh = nullptr;
        std::shared_ptr<Material> Look = nullptr;
        std::uint32_t First = 0;  // the first index of this part in the mesh
        std::uint32_t Count = 0;  // how many indices the part has
        int Queue = 0;            // lower ones are drawn first
        bool IsBlended = false;
    };

    static RenderList& Instance();

    void Add(MeshRenderer& renderer);
    void Remove(MeshRenderer& renderer);
    // To be called when a MeshRenderer shows another mesh or material: the items are found and sorted anew.
    void Invalidate() { _isStale = true; }

    // Called once in each frame: takes over what moved or changed.
    void Refresh(std::int64_t frame);

    const std::vector<Entry>& Entries() const { return _entries; }
    const std::vector<Item>& Items() const { return _items; }
    // What may cast a shadow: of each solid thing the coarsest mesh, as a whole. Sorted by mesh.
    const std::vector<Item>& Casters() const { return _casters; }
    // Grows when a thing begins to move or comes to rest, when the shadow of a still thing appears or vanishes, and
    // when the list is rebuilt. Then the ShadowMap draws the shadows of all still things anew.
    std::uint32_t StillVersion() const { return _stillVersion; }
    // A thing counts as moving until it has stood still for FramesToRest.
    static bool IsMoving(const Entry& entry, std::int64_t frame) { return frame - entry.MovedAt < FramesToRest; }

private:
    static constexpr int FramesToRest = 120;
    void TakePlace(Entry& entry, std::int64_t frame);
    void Rebuild();
    void AddItems(int index);

    std::vector<Entry> _entries;
    std::vector<Item> _items, _casters;
    // The last items, while the list is rebuilt. Without them, meshes that are still shown would be freed and uploaded
    // again.
    std::vector<Item> _oldItems, _oldCasters;
    bool _isStale = false;
    std::uint32_t _materialVersion = 0;  // of the materials' drawing order, when the list was built
    std::uint32_t _stillVersion = 1;
};

}  // namespace engine
