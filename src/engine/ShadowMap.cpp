/*
 * Draws the sun's shadows into depth maps. Prepare must run before Draw: it places the map,
 * gathers the casters and finds the areas that moving things cover. Draw renews the still map when
 * Prepare asked for it, copies from it into the shown map wherever moving things were last time,
 * and draws the moving casters on top. Bind then offers the shown map, or an empty one, on texture
 * unit 15.
 */
#include "engine/ShadowMap.h"

#include <epoxy/gl.h>

#include <algorithm>

#include "engine/Camera.h"
#include "engine/Light.h"
#include "engine/Object.h"
#include "engine/Shader.h"

namespace engine {

// How far along the light things may stand from the middle and still count.
static constexpr float depthReach = 260;
// What rises higher above the camera's ground may lose its shadow far away.
static constexpr float tallest = 14;

ShadowMap::Map ShadowMap::MakeMap(int size) {
    Map map;
    glGenTextures(1, &map.Texture);
    glActiveTexture(GL_TEXTURE15);
    glBindTexture(GL_TEXTURE_2D, map.Texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT16, size, size, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT, nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    // Sampling compares a given depth with the stored one and gives 1 where it is not greater; the
    // linear filter softens the results of that comparison.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    glGenFramebuffers(1, &map.Framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, map.Framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, map.Texture, 0);
    const unsigned none = GL_NONE;
    // Only depth is attached, so drawing and reading of colour are turned off; older OpenGL takes
    // the framebuffer for incomplete otherwise.
    glDrawBuffers(1, &none);
    glReadBuffer(GL_NONE);
    glClear(GL_DEPTH_BUFFER_BIT);
    return map;
}

void ShadowMap::Bind(bool isWanted) {
    // A single cleared point holds the farthest depth, so the comparison finds everything lit.
    if (!_empty.Texture) _empty = MakeMap(1);
    glActiveTexture(GL_TEXTURE15);
    glBindTexture(GL_TEXTURE_2D, isWanted ? _shown.Texture : _empty.Texture);
}

// Steps of whole map points keep the edges of shadows where they are.
void ShadowMap::Place(Vector3 center) {
    // The size of one map point in metres: a reach of 72 gives 144 / 2048, about 0.07.
    const Vector2 step = _reach * (2.0f / Size);
    // The view only turns and has no place, so the grid stays fixed in the world as long as
    // direction and reach stay the same.
    Vector3 seen = _view.Point(center);
    seen.X = std::floor(seen.X / step.X) * step.X;
    seen.Y = std::floor(seen.Y / step.Y) * step.Y;
    Matrix4 projection;
    projection.M[0].X = 1 / _reach.X;
    projection.M[1].Y = 1 / _reach.Y;
    projection.M[2].Z = 1 / depthReach;
    projection.M[3] = {-seen.X / _reach.X, -seen.Y / _reach.Y, -seen.Z / depthReach, 1};
    _viewProjection = projection * _view;
    Matrix4 toMap;
    // Takes -1..1 to 0..1, as texture coordinates and stored depths need it.
    toMap.M[0].X = toMap.M[1].Y = toMap.M[2].Z = 0.5f;
    toMap.M[3] = {0.5f, 0.5f, 0.5f, 1};
    _fromWorld = toMap * _viewProjection;
    // The place before rounding, since Prepare measures the camera's distance from it.
    _center = center;
}

void ShadowMap::Prepare(const Light& sun, const Camera& camera, std::int64_t frame,
                        std::vector<MeshInstance>& instances) {
    const Vector3 direction = sun.Owner().Forward();
    // A low sun sees the ground from the side: it needs less height, which makes the shadows finer.
    const float width = sun.ShadowDistance * 0.72f;
    // With a ShadowDistance of 100 the width is 72; a direction with Y = -0.5 then gives a height
    // of 36 + 14 = 50.
    const Vector2 reach{width, std::min(width, width * std::abs(direction.Y) + tallest)};
    const Vector3 wanted = camera.Owner().Position() + camera.Owner().Forward() * (sun.ShadowDistance * 0.5f);
    const std::uint32_t version = RenderList::Instance().StillVersion();
    // At a ShadowDistance of 100 the middle may be about 11.5 metres off before the still map is
    // drawn anew.
    const bool isElsewhere = Distance(wanted, _center) > width * 0.16f;
    _drawsStill = isElsewhere || version != _stillVersion || direction != _direction || !(reach == _reach);
    if (_drawsStill) {
        _stillVersion = version;
        _direction = direction;
        _reach = reach;
        _view = Matrix4::Transform({}, Quaternion::LookRotation(direction), Vector3::One).Inverse();
        Place(wanted);
        // Comes after Place, because the casters are chosen by the new _viewProjection.
        _stillCasters.GatherCasters({_viewProjection, {}}, DrawList::Casters::Still, frame, instances);
    }
    _movingCasters.GatherCasters({_viewProjection, {}}, DrawList::Casters::Moving, frame, instances);
    FindMovingAreas(frame);
}

ShadowMap::Area ShadowMap::Covered(const RenderList::Entry& entry) const {
    const Vector3 middle = _fromWorld.Point(entry.Center) * Size;
    const auto& m = _fromWorld.M;
    const Vector3 e = entry.Extent;
    // The absolute values add up the box's reach along each axis of the map, whichever way it is
    // turned; 2 points are added as a margin.
    const float x = (std::abs(m[0].X) * e.X + std::abs(m[1].X) * e.Y + std::abs(m[2].X) * e.Z) * Size + 2;
    const float y = (std::abs(m[0].Y) * e.X + std::abs(m[1].Y) * e.Y + std::abs(m[2].Y) * e.Z) * Size + 2;
    // The outermost points stay clear: beyond the map everything is lit.
    const auto inside = [](float at) { return std::clamp(static_cast<int>(at), 1, Size - 1); };
    // A box wholly beside the map shrinks to nothing here, as both its sides are clamped to the
    // same point; FindMovingAreas skips it.
    return {inside(middle.X - x), inside(middle.Y - y), inside(middle.X + x), inside(middle.Y + y)};
}

void ShadowMap::FindMovingAreas(std::int64_t frame) {
    _lastAreas = std::move(_areas);
    // A vector that was moved from may hold anything, so it is emptied explicitly.
    _areas.clear();
    for (const RenderList::Entry& entry : RenderList::Instance().Entries()) {
        if (!entry.CastsShadow || !RenderList::IsMoving(entry, frame)) continue;
        Area area = Covered(entry);
        if (area.Left >= area.Right || area.Bottom >= area.Top) continue;
        // The wheels of a car lie within the car's area: one copy does for all that touch.
        for (std::size_t i = 0; i < _areas.size();) {
            const Area& other = _areas[i];
            const bool isApart = other.Left > area.Right || area.Left > other.Right || other.Bottom > area.Top ||
                                 area.Bottom > other.Top;
            if (isApart) {
                ++i;
                continue;
            }
            area = {std::min(area.Left, other.Left), std::min(area.Bottom, other.Bottom),
                    std::max(area.Right, other.Right), std::max(area.Top, other.Top)};
            // Overwrites what `other` refers to, so the union has to be finished before.
            _areas[i] = _areas.back();
            _areas.pop_back();
            // The grown area may now touch one that was apart before. Areas 10..20 and 30..40 both
            // merge with a new 18..32 into 10..40.
            i = 0;
        }
        _areas.push_back(area);
    }
}

void ShadowMap::Draw() {
    if (!_still.Texture) {
        _still = MakeMap(Size);
        _shown = MakeMap(Size);
    }
    // Nothing moves now or did last time, so the shown map is still right.
    if (!_drawsStill && _areas.empty() && _lastAreas.empty()) return;
    Shader& shader = Shader::Named("shadow");
    shader.Use();
    shader.Set("ViewProjection", _viewProjection);
    glViewport(0, 0, Size, Size);
    glEnable(GL_DEPTH_TEST);
    glDepthMask(GL_TRUE);
    glDisable(GL_BLEND);
    glEnable(GL_POLYGON_OFFSET_FILL);
    // Pushes the stored depths a little away from the sun, so that lit surfaces don't shadow
    // themselves.
    glPolygonOffset(1.5f, 2);
    glEnable(GL_SCISSOR_TEST);
    glDisable(GL_CULL_FACE);
    if (_drawsStill) {
        glBindFramebuffer(GL_FRAMEBUFFER, _still.Framebuffer);
        glScissor(0, 0, Size, Size);
        glClear(GL_DEPTH_BUFFER_BIT);
        // The clear above covers the whole map, but shapes leave out the outermost points:
        // clamping repeats these beyond the map, where everything must be lit.
        glScissor(1, 1, Size - 2, Size - 2);
        _stillCasters.DrawShapes();
        // The still map is new, so all of the shown one is replaced.
        _lastAreas = {{0, 0, Size, Size}};
    }
    // The scissor limits copies too, so it is opened to the full size for them.
    glScissor(0, 0, Size, Size);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _still.Framebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _shown.Framebuffer);
    const auto restore = [](const Area& a) {
        glBlitFramebuffer(a.Left, a.Bottom, a.Right, a.Top, a.Left, a.Bottom, a.Right, a.Top, GL_DEPTH_BUFFER_BIT,
                          GL_NEAREST);
    };
    // Wipes out the moving shadows of the last time. The new areas need no copy yet; they are
    // restored in the next frame.
    for (const Area& area : _lastAreas) restore(area);
    glBindFramebuffer(GL_FRAMEBUFFER, _shown.Framebuffer);
    glScissor(1, 1, Size - 2, Size - 2);
    _movingCasters.DrawShapes();
    // Viewport and framebuffer stay set to the map, so whatever draws next must set its own.
    glDisable(GL_POLYGON_OFFSET_FILL);
    glDisable(GL_SCISSOR_TEST);
    glEnable(GL_CULL_FACE);
}

}  // namespace engine
