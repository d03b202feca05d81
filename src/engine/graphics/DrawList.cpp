#include "engine/graphics/DrawList.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <array>
#include <tuple>

#include "engine/graphics/DrawAhead.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Renderer.h"

namespace engine {

int DrawList::Triangles = 0;
int DrawList::DrawCalls = 0;

namespace {

// The six sides of what a view shows.
class Frustum {
public:
    explicit Frustum(const Matrix4& viewProjection) {
        const auto& m = viewProjection.M;
        const Vector4 x{m[0].X, m[1].X, m[2].X, m[3].X}, y{m[0].Y, m[1].Y, m[2].Y, m[3].Y};
        const Vector4 z{m[0].Z, m[1].Z, m[2].Z, m[3].Z}, w{m[0].W, m[1].W, m[2].W, m[3].W};
        int i = 0;
        for (const Vector4& axis : {x, y, z}) {
            _planes[i++] = {w.X + axis.X, w.Y + axis.Y, w.Z + axis.Z, w.W + axis.W};
            _planes[i++] = {w.X - axis.X, w.Y - axis.Y, w.Z - axis.Z, w.W - axis.W};
        }
    }

    bool Touches(Vector3 center, Vector3 extent) const {
        for (const Vector4& plane : _planes) {
            const float reach =
                std::abs(plane.X) * extent.X + std::abs(plane.Y) * extent.Y + std::abs(plane.Z) * extent.Z;
            if (plane.X * center.X + plane.Y * center.Y + plane.Z * center.Z + plane.W < -reach) return false;
        }
        return true;
    }

private:
    std::array<Vector4, 6> _planes;
};

}  // namespace

void DrawList::GatherSeen(const View& view, std::vector<MeshInstance>& instances) {
    const RenderList& list = RenderList::Instance();
    const Frustum frustum(view.ViewProjection);
    _seen.resize(list.Entries().size());
    _seenObjects = 0;
    for (std::size_t i = 0; i < _seen.size(); ++i) {
        const RenderList::Entry& entry = list.Entries()[i];
        _seen[i].Level = -1;
        if (!(entry.Layer & view.Layers) || entry.Shown->Opacity <= 0 || !frustum.Touches(entry.Center, entry.Extent))
            continue;
        const float distance = Distance(entry.Center, view.Eye);
        const auto& levels = entry.Shown->_levels;
        int level = 0;
        while (level + 1 < static_cast<int>(levels.size()) &&
               levels[static_cast<std::size_t>(level + 1)].From <= distance)
            ++level;
        _seen[i] = {distance, level, entry.Shown->Opacity};
        ++_seenObjects;
    }
    Gather(list.Items(), instances);
    // Near things first: they save the card the work on what they hide.
    std::sort(_solid.begin(), _solid.end(), [](const Batch& a, const Batch& b) {
        return std::tuple(a.Item->Queue, a.Distance, a.FirstInstance) <
               std::tuple(b.Item->Queue, b.Distance, b.FirstInstance);
    });
}

void DrawList::GatherCasters(const View& sun, Casters which, std::int64_t frame, std::vector<MeshInstance>& instances) {
    const RenderList& list = RenderList::Instance();
    const Frustum frustum(sun.ViewProjection);
    _seen.resize(list.Entries().size());
    for (std::size_t i = 0; i < _seen.size(); ++i) {
        const RenderList::Entry& entry = list.Entries()[i];
        const bool isWanted = entry.CastsShadow && RenderList::IsMoving(entry, frame) == (which == Casters::Moving);
        _seen[i] = {0, isWanted && frustum.Touches(entry.Center, entry.Extent) ? 0 : -1};
    }
    Gather(list.Casters(), instances);
}

void DrawList::Gather(const std::vector<RenderList::Item>& items, std::vector<MeshInstance>& instances) {
    _solid.clear();
    _fading.clear();
    _blended.clear();
    const RenderList::Item* last = nullptr;  // of the batch that is open
    for (const RenderList::Item& item : items) {
        const Sight sight = _seen[static_cast<std::size_t>(item.Entry)];
        if (sight.Level != item.Level) continue;
        const int instance = static_cast<int>(instances.size());
        instances.push_back(RenderList::Instance().Entries()[static_cast<std::size_t>(item.Entry)].Instance);
        if (item.IsBlended || sight.Opacity < 1) {
            (item.IsBlended ? _blended : _fading).push_back({&item, instance, 1, sight.Distance, sight.Opacity});
            last = nullptr;
            continue;
        }
        const bool continues = last && last->Mesh == item.Mesh && last->First == item.First && last->Look == item.Look;
        if (continues) {
            ++_solid.back().InstanceCount;
            _solid.back().Distance = std::min(_solid.back().Distance, sight.Distance);
        } else {
            _solid.push_back({&item, instance, 1, sight.Distance});
            last = &item;
        }
    }
}

void DrawList::DrawSolid(int fromQueue, int belowQueue) {
    // Software renderers prepare triangles on this core and fill them on the others, but only what was flushed.
    constexpr int enoughToStart = 12000;
    int waiting = Triangles;
    for (const Batch& batch : _solid) {
        if (batch.Item->Queue < fromQueue || batch.Item->Queue >= belowQueue) continue;
        if (!DrawAhead::Instance().Takes()) continue;
        Draw(batch);
        if (Triangles - waiting < enoughToStart) continue;
        glFlush();
        waiting = Triangles;
    }
}

static void DrawMesh(const DrawList::Batch& batch) {
    const RenderList::Item& item = *batch.Item;
    item.Mesh->Draw(item.First, item.Count, batch.FirstInstance, batch.InstanceCount);
    DrawList::Triangles += static_cast<int>(item.Count) / 3 * batch.InstanceCount;
    ++DrawList::DrawCalls;
}

template <class Visit>
int DrawList::VisitShapes(int from, int triangles, Visit visit) const {
    int index = 0;
    for (Batch batch : _solid) {
        const int skipped = std::clamp(from - index, 0, batch.InstanceCount);
        index += batch.InstanceCount;
        if (skipped == batch.InstanceCount) continue;
        if (triangles <= 0) return index - batch.InstanceCount + skipped;
        const int each = std::max(static_cast<int>(batch.Item->Count) / 3, 1);
        const int count = std::min(batch.InstanceCount - skipped, triangles / each + 1);
        batch.FirstInstance += skipped;
        visit(Batch{batch.Item, batch.FirstInstance, count, 0});
        triangles -= count * each;
        if (skipped + count < batch.InstanceCount) return index - batch.InstanceCount + skipped + count;
    }
    return -1;
}

int DrawList::DrawShapes(int from, int triangles) { return VisitShapes(from, triangles, DrawMesh); }
int DrawList::ShapesAfter(int from, int triangles) const {
    return VisitShapes(from, triangles, [](const Batch&) {});
}

// Their depth comes first, so that each shows its nearest surface alone.
void DrawList::DrawFading() {
    Renderer::SetBlend(Blend::DepthOnly);
    for (const Batch& batch : _fading) Draw(batch);
    for (const Batch& batch : _fading) {
        Renderer::SetBlend(batch.Opacity);
        Draw(batch);
    }
}

void DrawList::Draw(const Batch& batch) {
    Material& look = *batch.Item->Look;
    look.Bind();
    Renderer::SetTwoSided(look.IsTwoSided);
    DrawMesh(batch);
}

}  // namespace engine
