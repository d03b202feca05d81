#include "engine/graphics/DrawList.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <span>
#include <tuple>

#include "engine/graphics/DrawAhead.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Renderer.h"
#include "engine/scene/Object.h"

namespace engine {

int DrawList::Triangles = 0;
int DrawList::DrawCalls = 0;

namespace {

using Detail = DrawList::Detail;

// Metres at which the ground's fine pattern has faded: see content/shaders/ground.glsl.
constexpr float farFrom = 80;

float DistanceToBox(Vector3 eye, Vector3 center, Vector3 extent) {
    const Vector3 way = eye - center;
    const auto outside = [](float along, float half) { return std::max(std::abs(along) - half, 0.0f); };
    return Length(Vector3{outside(way.X, extent.X), outside(way.Y, extent.Y), outside(way.Z, extent.Z)});
}

Detail DetailOf(const DrawList::View& view, Vector3 center, Vector3 extent) {
    if (DistanceToBox(view.BeamFrom, center, extent) < view.BeamReach) return Detail::InBeam;
    if (DistanceToBox(view.Eye, center, extent) < farFrom) return Detail::Near;
    // The far variant shows no shadows.
    const bool mayLieInShadow = view.Shadows && view.Shadows->Touches(center, extent);
    return mayLieInShadow ? Detail::Near : Detail::Far;
}

std::string_view VariantWord(Detail detail) {
    constexpr std::string_view words[] = {"FAR", "", "BEAM"};  // in the order of Detail
    return words[static_cast<int>(detail)];
}

// Returns `detail`, or Near when the thing's shader has no variant for `detail`. Such a thing is drawn like a near one
// anyway, and with Near it can share a batch with near things. `look` is null for a thing that only casts a shadow.
Detail VariantFor(const Material* look, Detail detail) {
    if (detail == Detail::Near || !look) return Detail::Near;
    return look->HasVariant(VariantWord(detail)) ? detail : Detail::Near;
}

int TrianglesOf(const DrawList::Batch& batch) { return static_cast<int>(batch.Count) / 3 * batch.InstanceCount; }

// The order in which solid things are drawn. Close ones hide much, so they come first. Roads and land follow, which
// cover much of the picture with few triangles. Without a graphics card, the other cores fill these large triangles
// while this core prepares the many small triangles of the rest.
enum class Turn { Close, Land, Rest, Far };
constexpr float closeTo = 60;  // metres

Turn TurnOf(const DrawList::Batch& batch) {
    if (batch.Needs == Detail::Far) return Turn::Far;
    if (batch.Item->Queue < Material::SolidQueue) return Turn::Land;
    return batch.Distance < closeTo ? Turn::Close : Turn::Rest;
}

// True when both need the same variant of the shader, and are drawn in the same turn. Then two copies of one item, or
// two neighbouring pieces of one mesh, can share a batch.
bool NeedTheSame(const DrawList::Batch& a, const DrawList::Batch& b) {
    return a.Needs == b.Needs && TurnOf(a) == TurnOf(b);
}

bool ShowTheSame(const RenderList::Item& a, const RenderList::Item& b) {
    return a.Mesh == b.Mesh && a.First == b.First && a.Look == b.Look;
}

const RenderList::Entry& EntryOf(const RenderList::Item& item) {
    return RenderList::Instance().Entries()[static_cast<std::size_t>(item.Entry)];
}

}  // namespace

void DrawList::Begin(const View& view) {
    _view = view;
    _seen.assign(RenderList::Instance().Entries().size(), {});  // nothing is seen yet
}

int DrawList::LevelAt(float distance, const MeshRenderer& shown) {
    const auto& levels = shown._levels;
    std::size_t level = 0;
    while (level + 1 < levels.size() && levels[level + 1].From <= distance) ++level;
    return static_cast<int>(level);
}

void DrawList::GatherSeen(const View& view, std::vector<MeshInstance>& instances) {
    const RenderList& list = RenderList::Instance();
    Begin(view);
    _seenObjects = 0;
    for (std::size_t i = 0; i < _seen.size(); ++i) {
        const RenderList::Entry& entry = list.Entries()[i];
        const bool isShown = (entry.Layer & view.Layers) && entry.Shown->Opacity > 0;
        if (!isShown || !view.Sees.Touches(entry.Center, entry.Extent)) continue;
        const float distance = Distance(entry.Center, view.Eye);
        _seen[i] = {.Level = LevelAt(distance, *entry.Shown),
                    .Distance = distance,
                    .Needs = DetailOf(view, entry.Center, entry.Extent),
                    .Opacity = entry.Shown->OpacityAt(distance)};
        ++_seenObjects;
    }
    Gather(list.Items(), instances);
    // Within a turn, things are sorted by their material. Of each material the nearest things come first: they save the
    // card the work on what they hide.
    std::ranges::sort(_solid, {}, [](const Batch& batch) {
        return std::tuple(TurnOf(batch), batch.Item->Queue, batch.Item->Look->_id, batch.Distance, batch.FirstInstance,
                          batch.First);
    });
}

void DrawList::GatherCasters(const Frustum& sun, Casters which, std::int64_t frame,
                             std::vector<MeshInstance>& instances) {
    const RenderList& list = RenderList::Instance();
    Begin({.Sees = sun});
    for (std::size_t i = 0; i < _seen.size(); ++i) {
        const RenderList::Entry& entry = list.Entries()[i];
        const Casters kind = RenderList::IsMoving(entry, frame) ? Casters::Moving : Casters::Still;
        if (!entry.CastsShadow || kind != which) continue;
        if (sun.Touches(entry.Center, entry.Extent)) _seen[i].Level = 0;  // all items in Casters() have level 0
    }
    Gather(list.Casters(), instances);
}

void DrawList::Gather(const std::vector<RenderList::Item>& items, std::vector<MeshInstance>& instances) {
    _solid.clear();
    _fading.clear();
    _fadingWindows.clear();
    _blended.clear();
    for (const RenderList::Item& item : items) {
        const Sight sight = _seen[static_cast<std::size_t>(item.Entry)];
        if (sight.Level != item.Level) continue;  // not seen, or shown at another level
        if (item.IsBlended || sight.Opacity < 1) {
            AddAlone(item, sight, instances);
        } else if (!item.Mesh->Pieces(item.First, item.Count).empty()) {
            AddPieces(item, instances);
        } else {
            // Items that look the same follow each other in the list.
            if (!_copies.empty() && !ShowTheSame(*_copies[0], item)) AddCopies(instances);
            _copies.push_back(&item);
        }
    }
    AddCopies(instances);
}

void DrawList::AddAlone(const RenderList::Item& item, const Sight& sight, std::vector<MeshInstance>& instances) {
    const Batch alone{.Item = &item,
                      .First = item.First,
                      .Count = item.Count,
                      .FirstInstance = static_cast<int>(instances.size()),
                      .InstanceCount = 1,
                      .Distance = sight.Distance,
                      .Needs = sight.Needs,
                      .Opacity = sight.Opacity};
    instances.push_back(EntryOf(item).Instance);
    if (!item.IsBlended) {
        _fading.push_back(alone);
        // The tint of an instance is already multiplied by the opacity. DrawFading applies the opacity itself, so this
        // instance gets the plain tint.
        instances.back().Tint.A = EntryOf(item).Shown->Tint.A;
        return;
    }
    const bool isWindow = item.Look->Blending() == Blend::Premultiplied;  // nothing else blends this way
    const bool isFading = sight.Opacity < 1;
    (isWindow && isFading ? _fadingWindows : _blended).push_back(alone);
}

void DrawList::AddPieces(const RenderList::Item& item, std::vector<MeshInstance>& instances) {
    const int instance = static_cast<int>(instances.size());
    instances.push_back(EntryOf(item).Instance);
    const Matrix4& place = EntryOf(item).Shown->Owner().World();
    for (const auto& [first, count, ownBox] : item.Mesh->Pieces(item.First, item.Count)) {
        const Bounds box = ownBox.Transformed(place);
        const Vector3 center = box.Center(), extent = box.Size() * 0.5f;
        if (!_view.Sees.Touches(center, extent)) continue;
        const Batch piece{.Item = &item,
                          .First = first,
                          .Count = count,
                          .FirstInstance = instance,
                          .InstanceCount = 1,
                          .Distance = DistanceToBox(_view.Eye, center, extent),
                          .Needs = VariantFor(item.Look.get(), DetailOf(_view, center, extent))};
        Batch* last = _solid.empty() ? nullptr : &_solid.back();
        const bool followsLast = last && last->Item == &item && last->First + last->Count == first;
        if (followsLast && NeedTheSame(*last, piece)) {
            last->Count += count;
            last->Distance = std::min(last->Distance, piece.Distance);
        } else {
            _solid.push_back(piece);
        }
    }
}

void DrawList::AddCopies(std::vector<MeshInstance>& instances) {
    const auto sightOf = [&](const RenderList::Item* item) { return _seen[static_cast<std::size_t>(item->Entry)]; };
    // The nearest come first, and those that need the far variant last.
    std::ranges::sort(_copies, {}, [&](const RenderList::Item* item) {
        return std::tuple(sightOf(item).Needs == Detail::Far, sightOf(item).Distance, item->Entry);
    });
    for (const RenderList::Item* item : _copies) {
        const Batch copy{.Item = item,
                         .First = item->First,
                         .Count = item->Count,
                         .FirstInstance = static_cast<int>(instances.size()),
                         .InstanceCount = 1,
                         .Distance = sightOf(item).Distance,
                         .Needs = VariantFor(item->Look.get(), sightOf(item).Needs)};
        instances.push_back(EntryOf(*item).Instance);
        // Before the first copy is added, the last batch in _solid belongs to some other item.
        const bool isFirst = item == _copies[0];
        if (!isFirst && NeedTheSame(_solid.back(), copy))
            ++_solid.back().InstanceCount;
        else
            _solid.push_back(copy);
    }
    _copies.clear();
}

std::size_t DrawList::FrontSize() const {
    const auto isInFront = [](const Batch& batch) { return TurnOf(batch) <= Turn::Land; };
    return static_cast<std::size_t>(std::ranges::partition_point(_solid, isInFront) - _solid.begin());
}

// Without a graphics card, this core prepares the triangles, and the other cores fill them. The other cores don't begin
// before glFlush. So glFlush is called as soon as there are enough triangles for them to fill.
static void DrawSolid(std::span<const DrawList::Batch> batches) {
    constexpr int enoughToStart = 20000;  // triangles
    int flushed = DrawList::Triangles;
    for (const DrawList::Batch& batch : batches) {
        if (DrawList::Triangles - flushed >= enoughToStart) {
            glFlush();
            flushed = DrawList::Triangles;
        }
        // A scene that is still hidden is drawn piece by piece, over several frames.
        if (DrawAhead::Instance().TakePiece()) DrawList::Draw(batch);
    }
}

void DrawList::DrawFront() { DrawSolid(std::span(_solid).first(FrontSize())); }

void DrawList::DrawBack() {
    if (FrontSize() == _solid.size()) return;
    glFlush();
    DrawSolid(std::span(_solid).subspan(FrontSize()));
}

static void DrawMesh(const DrawList::Batch& batch) {
    batch.Item->Mesh->Draw(batch.First, batch.Count, batch.FirstInstance, batch.InstanceCount);
    DrawList::Triangles += TrianglesOf(batch);
    ++DrawList::DrawCalls;
}

// Each copy in a batch is a shape. The shapes are numbered from 0 on, through all batches. This function visits the
// shapes from number `from` on, until they have `triangles` triangles together. It returns the number of the next
// shape, or -1 when no shape is left. So a shadow map can be drawn over several frames, some shapes in each.
template <class Visit>
int DrawList::VisitShapes(int from, int triangles, Visit visit) const {
    int trianglesLeft = triangles;
    int next = 0;  // the number of the shape that the loop has reached
    for (const Batch& batch : _solid) {
        const int skipped = std::clamp(from - next, 0, batch.InstanceCount);
        const int wanted = batch.InstanceCount - skipped;
        next += skipped;
        if (wanted == 0) continue;
        if (trianglesLeft <= 0) return next;
        const int trianglesOfShape = std::max(static_cast<int>(batch.Count) / 3, 1);
        const int shapesThatFit = trianglesLeft / trianglesOfShape;
        // When not all shapes fit, one more is visited than fits. Otherwise a shape that has more triangles than
        // `triangles` would never be visited.
        const int visited = wanted <= shapesThatFit ? wanted : shapesThatFit + 1;
        visit(Batch{.Item = batch.Item,
                    .First = batch.First,
                    .Count = batch.Count,
                    .FirstInstance = batch.FirstInstance + skipped,
                    .InstanceCount = visited});
        next += visited;
        trianglesLeft -= visited * trianglesOfShape;
        if (visited < wanted) return next;
    }
    return -1;  // no shape is left
}

int DrawList::DrawShapes(int from, int triangles) { return VisitShapes(from, triangles, DrawMesh); }
int DrawList::ShapesAfter(int from, int triangles) const {
    return VisitShapes(from, triangles, [](const Batch&) {});
}

// The depth of fading things is drawn first, so that each shows only its nearest surface. The windows of fading cars
// come last, because the seats and the driver behind the glass must be drawn before them.
void DrawList::DrawFading() {
    Renderer::SetBlend(Blend::DepthOnly);
    for (const Batch& batch : _fading) Draw(batch);
    for (const Batch& batch : _fading) {
        Renderer::SetBlend(batch.Opacity);
        Draw(batch);
    }
    Renderer::SetBlend(Blend::Premultiplied);
    for (const Batch& window : _fadingWindows) Draw(window);
}

void DrawList::Draw(const Batch& batch) {
    Material& look = *batch.Item->Look;
    look.Bind(VariantWord(batch.Needs));
    Renderer::SetTwoSided(look.IsTwoSided);
    DrawMesh(batch);
}

}  // namespace engine
