#include "engine/graphics/ShadowMap.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <climits>
#include <cmath>

#include "engine/graphics/Camera.h"
#include "engine/graphics/DrawAhead.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Shader.h"
#include "engine/scene/Object.h"

namespace engine {

// A map is a picture of the world as the sun sees it. Each of its points says how far the light gets there.
//
// The map `_still` shows what stands still. When this has changed, or the camera has gone on, the map `_next` is drawn
// anew, a part in each frame. Once complete, it takes the place of `_still`.
//
// What moves is drawn in each frame, and twice. `_shown` is a copy of `_still` with the moving things in it; most
// things take their shade from it. `_cover` is a smaller picture of the moving things alone, and gives their shadows on
// the ground soft edges.

// Metres from the map's middle, towards the sun and away from it. Only things within this reach cast shadows.
static constexpr float depthReach = 260;
// Metres above the ground: what rises higher may lose its shadow far from the camera.
static constexpr float tallest = 14;
// Triangles that go into the next map in each frame, while the current map still serves.
static constexpr int trianglesPerFrame = 12000;

void ShadowMap::Prepare(const Light& sun, const Camera& camera, std::int64_t frame,
                        std::vector<MeshInstance>& instances) {
    const Place wanted = PlaceFor(sun, camera);
    const std::uint32_t version = RenderList::Instance().StillVersion();
    // How far the camera has gone from the middle of a map, as a share of half the map's width.
    constexpr float Far = 0.1f;     // from here on the next map is begun
    constexpr float TooFar = 0.3f;  // from here on the next map must be complete at once
    const float away = wanted.AwayFrom(_shownPlace);
    const bool shownIsUseless = away > TooFar || !wanted.HasSameView(_shownPlace);
    const bool nextIsElsewhere = wanted.AwayFrom(_nextPlace) > Far || !wanted.HasSameView(_nextPlace);
    // While a curtain hides the change to another scene, nobody sees the shadows, so the next map needn't hurry.
    const bool isUnseen = DrawAhead::Instance().IsOn();
    _isHurried = shownIsUseless && !isUnseen;
    const bool hasWorldChanged = version != _stillVersion;
    // Without a curtain, a next map that lies elsewhere is completed: it still serves better than the shown map.
    const bool nextIsWasted = isUnseen && nextIsElsewhere;
    const bool nextIsDue = !_isGrowing && away > Far;
    if (_isHurried || hasWorldChanged || nextIsWasted || nextIsDue) {
        _stillVersion = version;
        _nextPlace = wanted;
        _isGrowing = true;
        _grown = 0;
    }
    if (_isGrowing) {
        _stillCasters.GatherCasters(Frustum(_nextPlace.ViewProjection), DrawList::Casters::Still, frame, instances);
        const int nextAfterThisFrame = _stillCasters.ShapesAfter(_grown, trianglesPerFrame);  // -1: no shape is left
        const bool restFitsIn = nextAfterThisFrame < 0;
        _isFinishing = _isHurried || restFitsIn;
        // Later in this frame, Draw completes the next map and shows it.
        if (_isFinishing) _shownPlace = _nextPlace;
        DrawAhead::Instance().Postpone();  // a curtain stays closed meanwhile
    }
    _movingCasters.GatherCasters(Frustum(_shownPlace.ViewProjection), DrawList::Casters::Moving, frame, instances);
    FindMovingAreas(frame);
}

// Shares of the light's ShadowDistance. ReachAside is the larger one, so the map also covers some ground behind the
// camera.
static constexpr float MiddleAhead = 0.5f, ReachAside = 0.72f;

// Half the width of the ground to be covered, in metres.
static float HalfWidth(const Light& sun, const Camera& camera) {
    const float reach = sun.ShadowDistance * ReachAside;
    if (!camera.Orthographic) return reach;
    // An orthographic camera's size says how much ground it sees. The width changes only in steps, because each new
    // width has the whole map drawn anew.
    constexpr float ToCorners = 2.5f;  // from the size to the width that takes in the picture's corners
    constexpr float StepsToDouble = 3;
    const float size = std::exp2(std::ceil(std::log2(camera.OrthographicSize) * StepsToDouble) / StepsToDouble);
    return std::min(reach, size * ToCorners);
}

ShadowMap::Place ShadowMap::PlaceFor(const Light& sun, const Camera& camera) {
    const Vector3 direction = sun.Owner().Forward();
    const float halfWidth = HalfWidth(sun, camera);
    // A low sun sees the ground from the side: the map needs less height, which makes the shadows finer.
    const float halfHeight = std::min(halfWidth, halfWidth * std::abs(direction.Y) + tallest);
    const Vector3 center = camera.Owner().Position() + camera.Owner().Forward() * (sun.ShadowDistance * MiddleAhead);
    return PlaceAt(center, direction, {halfWidth, halfHeight});
}

ShadowMap::Place ShadowMap::PlaceAt(Vector3 center, Vector3 direction, Vector2 halfSize) {
    Place place{center, direction, halfSize, {}, {}};
    const Matrix4 view = Matrix4::Transform({}, Quaternion::LookRotation(direction), Vector3::One).Inverse();
    // The map moves by whole points only, so that the edges of shadows stay where they are.
    const Vector2 point = halfSize * (2.0f / Size);
    Vector3 middle = view.Point(center);
    middle.X = std::floor(middle.X / point.X) * point.X;
    middle.Y = std::floor(middle.Y / point.Y) * point.Y;
    Matrix4 projection;
    projection.M[0].X = 1 / halfSize.X;
    projection.M[1].Y = 1 / halfSize.Y;
    projection.M[2].Z = 1 / depthReach;
    projection.M[3] = {-middle.X / halfSize.X, -middle.Y / halfSize.Y, -middle.Z / depthReach, 1};
    place.ViewProjection = projection * view;
    Matrix4 toMap;  // from -1..1 to 0..1
    toMap.M[0].X = toMap.M[1].Y = toMap.M[2].Z = 0.5f;
    toMap.M[3] = {0.5f, 0.5f, 0.5f, 1};
    place.FromWorld = toMap * place.ViewProjection;
    return place;
}

ShadowMap::Area ShadowMap::Area::With(const Area& other) const {
    return {std::min(Left, other.Left), std::min(Bottom, other.Bottom), std::max(Right, other.Right),
            std::max(Top, other.Top)};
}

// The cover's points are larger than those of a map. The area gets a rim of one point, because shadows have soft edges
// in the cover. On the right and at the top one more point is added, for the division rounds down.
ShadowMap::Area ShadowMap::Area::InCover() const {
    constexpr int Step = Size / CoverSize;
    return {std::max(Left / Step - 1, 0), std::max(Bottom / Step - 1, 0), std::min(Right / Step + 2, CoverSize),
            std::min(Top / Step + 2, CoverSize)};
}

void ShadowMap::FindMovingAreas(std::int64_t frame) {
    _areas.clear();
    for (const RenderList::Entry& entry : RenderList::Instance().Entries()) {
        if (!entry.CastsShadow || !RenderList::IsMoving(entry, frame)) continue;
        Area area = AreaOf(entry);
        if (area.Left >= area.Right || area.Bottom >= area.Top) continue;
        // Areas that touch become one, as those of a car and its wheels: then one copy of `_still` wipes them all off.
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
            i = 0;  // the greater area may touch those that were apart
        }
        _areas.push_back(area);
    }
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

void ShadowMap::Draw() {
    for (Map* map : {&_still, &_next, &_shown}) {
        if (map->Texture) continue;
        *map = MakeMap(Size);
        // It takes long to make a map. So while a curtain hides the picture, each frame makes only one, and no shadows
        // are drawn until all maps are made.
        if (DrawAhead::Instance().IsOn()) return DrawAhead::Instance().Postpone();
    }
    if (!_cover.Texture) {
        _cover = MakeCover();
        _covered = {Whole};  // DrawCover clears all of it
    }
    if (!_isGrowing && _areas.empty() && _staleAreas.empty() && _covered.empty()) return;
    Shader::Named("shadow").Use();
    glEnable(GL_DEPTH_TEST);
    glDepthMask(GL_TRUE);
    glDisable(GL_BLEND);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(1.5f, 2);  // else surfaces would throw specks of shadow on themselves
    glEnable(GL_SCISSOR_TEST);
    // Without a graphics card, ResolveCover waits for all that was drawn before it, and the picture waits for the rest.
    // In this order, each wait is for about half of the drawing.
    DrawCover();
    if (_isGrowing) GrowNext();
    ResolveCover();
    ShowMoving();
    glDisable(GL_POLYGON_OFFSET_FILL);
    glDisable(GL_SCISSOR_TEST);
}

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

void ShadowMap::DrawCover() {
    glBindFramebuffer(GL_FRAMEBUFFER, _cover.Samples);
    glClearColor(0, 0, 0, 0);
    for (const Area& old : _covered) {  // wipes off the moving things that were drawn last
        const Area a = old.InCover();
        glScissor(a.Left, a.Bottom, a.Right - a.Left, a.Top - a.Bottom);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    DrawMoving(CoverSize);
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
    _staleAreas = {Whole};  // so ShowMoving copies all of `_still` to `_shown`
    // To swap the two maps would be slower: software renderers wait whenever they read a map with triangles drawn into
    // it.
    Copy(_next, _still, _staleAreas);
    _isGrowing = _isFinishing = false;
}

// Copies to the texture what DrawCover has changed. One copy takes in all changes and what lies between them: several
// small ones would cost a software renderer more.
void ShadowMap::ResolveCover() {
    // The cover has changed where the moving things were in the last frame, and where they are now. Both lists stay in
    // `_covered`, because a new list would need memory in each frame.
    _covered.insert(_covered.end(), _areas.begin(), _areas.end());
    if (_covered.empty()) return;
    Area around = _covered[0];
    for (const Area& change : _covered) around = around.With(change);
    const Area a = around.InCover();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _cover.Samples);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _cover.Framebuffer);
    glScissor(0, 0, CoverSize, CoverSize);
    glBlitFramebuffer(a.Left, a.Bottom, a.Right, a.Top, a.Left, a.Bottom, a.Right, a.Top, GL_COLOR_BUFFER_BIT,
                      GL_NEAREST);
    _covered = _areas;
}

void ShadowMap::ShowMoving() {
    Copy(_still, _shown, _staleAreas);  // wipes off the moving shadows that were drawn last
    glBindFramebuffer(GL_FRAMEBUFFER, _shown.Framebuffer);
    DrawMoving(Size);
    _staleAreas = _areas;
}

void ShadowMap::DrawMoving(int size) {
    glViewport(0, 0, size, size);
    glScissor(1, 1, size - 2, size - 2);
    Renderer::SetTwoSided(false);  // cars are closed all round: the side that the sun sees is enough
    Shader::Named("shadow").Set("ViewProjection", _shownPlace.ViewProjection);
    _movingCasters.DrawShapes(0, INT_MAX);
}

void ShadowMap::Copy(const Map& from, const Map& to, const std::vector<Area>& areas) {
    glScissor(0, 0, Size, Size);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from.Framebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to.Framebuffer);
    for (const Area& a : areas)
        glBlitFramebuffer(a.Left, a.Bottom, a.Right, a.Top, a.Left, a.Bottom, a.Right, a.Top, GL_DEPTH_BUFFER_BIT,
                          GL_NEAREST);
}

void ShadowMap::Bind(bool isWanted) {
    if (!_empty.Texture) _empty = MakeMap(1);
    constexpr unsigned NoTexture = 0;  // shaders read it as black: no moving thing casts a shadow
    const unsigned textures[] = {isWanted ? _cover.Texture : NoTexture, isWanted ? _still.Texture : _empty.Texture,
                                 isWanted ? _shown.Texture : _empty.Texture};
    // Shader::SetUnits names these units: MovingShadows, StillShadows and ShadowMap.
    for (unsigned i = 0; i < std::size(textures); ++i) {
        glActiveTexture(GL_TEXTURE13 + i);
        glBindTexture(GL_TEXTURE_2D, textures[i]);
    }
}

}  // namespace engine
