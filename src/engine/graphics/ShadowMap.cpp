#include "engine/graphics/ShadowMap.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <climits>
#include <cmath>
#include <functional>
#include <numeric>

#include "engine/graphics/Camera.h"
#include "engine/graphics/DrawAhead.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Shader.h"
#include "engine/scene/Object.h"

namespace engine {

// Three maps: `_still` holds what stands still, `_shown` is a copy of it with the moving things, and `_next` is drawn
// bit by bit to replace `_still` when the camera has gone on.

// Metres along the light, to both sides of the map's middle, in which things cast shadows.
static constexpr float depthReach = 260;
// Metres: a thing that rises higher above the camera's ground may lose its shadow far away.
static constexpr float tallest = 14;
// Triangles that go into the next map in each frame, while the current map still serves.
static constexpr int trianglesPerFrame = 12000;

// The new texture stays bound at `unit`, and has no size yet.
static unsigned MakeTexture(unsigned unit) {
    unsigned texture = 0;
    glGenTextures(1, &texture);
    glActiveTexture(unit);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return texture;
}

ShadowMap::Map ShadowMap::MakeMap(int size) {
    Map map{.Texture = MakeTexture(GL_TEXTURE15)};
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT16, size, size, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT, nullptr);
    glGenFramebuffers(1, &map.Framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, map.Framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, map.Texture, 0);
    const unsigned none = GL_NONE;
    glDrawBuffers(1, &none);
    glReadBuffer(GL_NONE);
    glDepthMask(GL_TRUE);
    Renderer::SetClip(nullptr);
    glClear(GL_DEPTH_BUFFER_BIT);
    return map;
}

// The cover is a smaller map of moving things alone, for the soft edges of their shadows.
ShadowMap::Cover ShadowMap::MakeCover() {
    Cover cover{.Texture = MakeTexture(GL_TEXTURE13)};
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RG8, CoverSize, CoverSize, 0, GL_RG, GL_UNSIGNED_BYTE, nullptr);
    glGenFramebuffers(1, &cover.Framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, cover.Framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, cover.Texture, 0);
    unsigned samples = 0;
    glGenRenderbuffers(1, &samples);
    glBindRenderbuffer(GL_RENDERBUFFER, samples);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, 4, GL_RG8, CoverSize, CoverSize);
    glGenFramebuffers(1, &cover.Samples);
    glBindFramebuffer(GL_FRAMEBUFFER, cover.Samples);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, samples);
    return cover;
}

void ShadowMap::Bind(bool isWanted) {
    if (!_empty.Texture) _empty = MakeMap(1);
    const unsigned textures[] = {isWanted ? _cover.Texture : 0, isWanted ? _still.Texture : _empty.Texture,
                                 isWanted ? _shown.Texture : _empty.Texture};
    // Shader::SetUnits names these units: MovingShadows, StillShadows and ShadowMap.
    for (unsigned i = 0; i < std::size(textures); ++i) {
        glActiveTexture(GL_TEXTURE13 + i);
        glBindTexture(GL_TEXTURE_2D, textures[i]);
    }
}

ShadowMap::Place ShadowMap::PlaceAt(Vector3 center, Vector3 direction, Vector2 halfSize) {
    Place place{center, direction, halfSize, {}, {}};
    const Matrix4 view = Matrix4::Transform({}, Quaternion::LookRotation(direction), Vector3::One).Inverse();
    // The map moves by whole points only, so that the edges of shadows stay where they are.
    const Vector2 step = halfSize * (2.0f / Size);
    Vector3 seen = view.Point(center);
    seen.X = std::floor(seen.X / step.X) * step.X;
    seen.Y = std::floor(seen.Y / step.Y) * step.Y;
    Matrix4 projection;
    projection.M[0].X = 1 / halfSize.X;
    projection.M[1].Y = 1 / halfSize.Y;
    projection.M[2].Z = 1 / depthReach;
    projection.M[3] = {-seen.X / halfSize.X, -seen.Y / halfSize.Y, -seen.Z / depthReach, 1};
    place.ViewProjection = projection * view;
    Matrix4 toMap;
    toMap.M[0].X = toMap.M[1].Y = toMap.M[2].Z = 0.5f;
    toMap.M[3] = {0.5f, 0.5f, 0.5f, 1};
    place.FromWorld = toMap * place.ViewProjection;
    return place;
}

// Half the width of the ground to be covered.
static float HalfWidth(const Light& sun, const Camera& camera) {
    // The map's middle lies half the distance ahead of the camera: it reaches a little behind the camera, too.
    const float reach = sun.ShadowDistance * 0.72f;
    if (!camera.Orthographic) return reach;
    // An orthographic camera sees the same ground from near and far, so its size gives the width. The width changes in
    // steps, as each new one draws the whole map anew.
    constexpr float ToCorners = 2.5f;  // from the size to the width that takes in the picture's corners
    constexpr float StepsToDouble = 3;
    const float size = std::exp2(std::ceil(std::log2(camera.OrthographicSize) * StepsToDouble) / StepsToDouble);
    return std::min(reach, size * ToCorners);
}

void ShadowMap::Prepare(const Light& sun, const Camera& camera, std::int64_t frame,
                        std::vector<MeshInstance>& instances) {
    const Vector3 direction = sun.Owner().Forward();
    // A low sun sees the ground from the side: the map needs less height, which makes the shadows finer.
    const float halfWidth = HalfWidth(sun, camera);
    const Vector2 halfSize{halfWidth, std::min(halfWidth, halfWidth * std::abs(direction.Y) + tallest)};
    const Vector3 center = camera.Owner().Position() + camera.Owner().Forward() * (sun.ShadowDistance * 0.5f);
    const std::uint32_t version = RenderList::Instance().StillVersion();

    // How far the camera has gone since a map was begun, as a share of half the map's width: from Leaves on the next
    // one is begun, from TooFar on it must be complete at once.
    constexpr float Leaves = 0.1f, TooFar = 0.3f;
    const float away = Distance(center, _shownPlace.Center) / halfWidth;
    // Behind a curtain no map has to hurry: the next one just begins anew wherever the camera has gone.
    const bool isUnseen = DrawAhead::Instance().IsOn();
    _isHurried =
        !isUnseen && (away > TooFar || direction != _shownPlace.Direction || !(halfSize == _shownPlace.HalfSize));
    const bool nextIsElsewhere = Distance(center, _nextPlace.Center) > Leaves * halfWidth ||
                                 direction != _nextPlace.Direction || !(halfSize == _nextPlace.HalfSize);
    const bool nextIsOutdated = version != _stillVersion || (isUnseen && nextIsElsewhere);
    if (_isHurried || nextIsOutdated || (!_isGrowing && away > Leaves)) {
        _stillVersion = version;
        _nextPlace = PlaceAt(center, direction, halfSize);
        _isGrowing = true;
        _grown = 0;
    }
    if (_isGrowing) {
        _stillCasters.GatherCasters(Frustum(_nextPlace.ViewProjection), DrawList::Casters::Still, frame, instances);
        _isFinishing = _isHurried || _stillCasters.ShapesAfter(_grown, trianglesPerFrame) < 0;  // no shape is left
        if (_isFinishing) _shownPlace = _nextPlace;
        DrawAhead::Instance().Postpone();  // a curtain stays closed meanwhile
    }
    _movingCasters.GatherCasters(Frustum(_shownPlace.ViewProjection), DrawList::Casters::Moving, frame, instances);
    FindMovingAreas(frame);
}

ShadowMap::Area ShadowMap::Area::With(const Area& other) const {
    return {std::min(Left, other.Left), std::min(Bottom, other.Bottom), std::max(Right, other.Right),
            std::max(Top, other.Top)};
}

ShadowMap::Area ShadowMap::AreaOf(const RenderList::Entry& entry) const {
    const Vector3 middle = _shownPlace.FromWorld.Point(entry.Center) * Size;
    const auto& m = _shownPlace.FromWorld.M;
    const Vector3 e = entry.Extent;
    constexpr float Rim = 2;  // points
    // Each axis of the thing's box widens its shadow by what the sun sees of that axis.
    const float halfWidth = (std::abs(m[0].X) * e.X + std::abs(m[1].X) * e.Y + std::abs(m[2].X) * e.Z) * Size + Rim;
    const float halfHeight = (std::abs(m[0].Y) * e.X + std::abs(m[1].Y) * e.Y + std::abs(m[2].Y) * e.Z) * Size + Rim;
    // The outermost points stay clear: beyond the map everything is lit.
    const auto inside = [](float at) { return std::clamp(static_cast<int>(at), 1, Size - 1); };
    return {inside(middle.X - halfWidth), inside(middle.Y - halfHeight), inside(middle.X + halfWidth),
            inside(middle.Y + halfHeight)};
}

void ShadowMap::FindMovingAreas(std::int64_t frame) {
    _areas.clear();
    for (const RenderList::Entry& entry : RenderList::Instance().Entries()) {
        if (!entry.CastsShadow || !RenderList::IsMoving(entry, frame)) continue;
        Area area = AreaOf(entry);
        if (area.Left >= area.Right || area.Bottom >= area.Top) continue;
        // Areas that touch become one, as those of a car and its wheels: one copy serves them all.
        for (std::size_t i = 0; i < _areas.size();) {
            const Area& other = _areas[i];
            const bool isApart = other.Left > area.Right || area.Left > other.Right || other.Bottom > area.Top ||
                                 area.Bottom > other.Top;
            if (isApart) {
                ++i;
                continue;
            }
            area = area.With(other);
            _areas[i] = _areas.back();
            _areas.pop_back();
            i = 0;
        }
        _areas.push_back(area);
    }
}

void ShadowMap::Copy(const Map& from, const Map& to, const std::vector<Area>& areas) {
    glScissor(0, 0, Size, Size);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from.Framebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to.Framebuffer);
    for (const Area& a : areas)
        glBlitFramebuffer(a.Left, a.Bottom, a.Right, a.Top, a.Left, a.Bottom, a.Right, a.Top, GL_DEPTH_BUFFER_BIT,
                          GL_NEAREST);
}

void ShadowMap::GrowNext() {
    glBindFramebuffer(GL_FRAMEBUFFER, _next.Framebuffer);
    glViewport(0, 0, Size, Size);
    Renderer::SetTwoSided(true);
    if (_grown == 0) {
        glScissor(0, 0, Size, Size);
        glClear(GL_DEPTH_BUFFER_BIT);
    }
    glScissor(1, 1, Size - 2, Size - 2);
    Shader::Named("shadow").Set("ViewProjection", _nextPlace.ViewProjection);
    _grown = _stillCasters.DrawShapes(_grown, _isHurried ? INT_MAX : trianglesPerFrame);
    if (!_isFinishing) return;
    // The map is copied, not swapped: software renderers wait, frame after frame, whenever they read a map that was
    // once drawn to.
    _staleAreas.assign(1, {0, 0, Size, Size});  // ShowMoving copies all of it
    Copy(_next, _still, _staleAreas);
    _isGrowing = _isFinishing = false;
}

// Cars are closed all round: the side that the sun sees is enough.
void ShadowMap::DrawMoving(int size) {
    glViewport(0, 0, size, size);
    glScissor(1, 1, size - 2, size - 2);
    Renderer::SetTwoSided(false);
    Shader::Named("shadow").Set("ViewProjection", _shownPlace.ViewProjection);
    _movingCasters.DrawShapes(0, INT_MAX);
}

void ShadowMap::ShowMoving() {
    Copy(_still, _shown, _staleAreas);  // wipes off the moving shadows that were drawn last
    glBindFramebuffer(GL_FRAMEBUFFER, _shown.Framebuffer);
    DrawMoving(Size);
    _staleAreas = _areas;
}

ShadowMap::Area ShadowMap::ToCover(const Area& a) {
    constexpr int Step = Size / CoverSize;
    return {std::max(a.Left / Step - 1, 0), std::max(a.Bottom / Step - 1, 0), std::min(a.Right / Step + 2, CoverSize),
            std::min(a.Top / Step + 2, CoverSize)};
}

void ShadowMap::DrawCover() {
    glBindFramebuffer(GL_FRAMEBUFFER, _cover.Samples);
    glClearColor(0, 0, 0, 0);
    for (const Area& old : _covered) {
        const Area a = ToCover(old);
        glScissor(a.Left, a.Bottom, a.Right - a.Left, a.Top - a.Bottom);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    DrawMoving(CoverSize);
}

// Copies one area around all changes: each further copy costs a software renderer more than the points between the
// cars.
void ShadowMap::ResolveCover() {
    _covered.insert(_covered.end(), _areas.begin(), _areas.end());
    if (_covered.empty()) return;
    const Area a = ToCover(std::accumulate(_covered.begin(), _covered.end(), _covered[0], std::mem_fn(&Area::With)));
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _cover.Samples);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _cover.Framebuffer);
    glScissor(0, 0, CoverSize, CoverSize);
    glBlitFramebuffer(a.Left, a.Bottom, a.Right, a.Top, a.Left, a.Bottom, a.Right, a.Top, GL_COLOR_BUFFER_BIT,
                      GL_NEAREST);
    _covered = _areas;
}

void ShadowMap::Draw() {
    for (Map* map : {&_still, &_next, &_shown}) {
        if (map->Texture) continue;
        *map = MakeMap(Size);
        // Behind a curtain, each frame makes only one.
        if (DrawAhead::Instance().IsOn()) return DrawAhead::Instance().Postpone();
    }
    if (!_cover.Texture) {
        _cover = MakeCover();
        _covered.assign(1, {0, 0, Size, Size});  // DrawCover clears all of it
    }
    if (!_isGrowing && _areas.empty() && _staleAreas.empty() && _covered.empty()) return;
    Shader::Named("shadow").Use();
    glEnable(GL_DEPTH_TEST);
    glDepthMask(GL_TRUE);
    glDisable(GL_BLEND);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(1.5f, 2);  // else surfaces would throw specks of shadow on themselves
    glEnable(GL_SCISSOR_TEST);
    // Software renderers finish all drawing before the cover is resolved, and again before the picture is drawn. In
    // this order each wait is for half of the work.
    DrawCover();
    if (_isGrowing) GrowNext();
    ResolveCover();
    ShowMoving();
    glDisable(GL_POLYGON_OFFSET_FILL);
    glDisable(GL_SCISSOR_TEST);
}

}  // namespace engine
