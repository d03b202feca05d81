#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/Math.h"
#include "engine/graphics/DrawList.h"

namespace engine {

class Camera;
class Light;

// The sun's shadows around the camera. A shadow map holds how far the sun's light gets before something stops it.
// What stands still has a map of its own. When the camera leaves the middle of that map, the next one grows: each frame
// draws a part of it. What moves is drawn into a copy of the map; only the surroundings of moving things are copied
// anew in each frame. On the ground, their shadows come from `Cover`, a picture with smooth edges.
class ShadowMap {
public:
    // Decides what to draw, and adds the places of these things to `instances`.
    void Prepare(const Light& sun, const Camera& camera, std::int64_t frame, std::vector<MeshInstance>& instances);
    void Draw();
    // Leads from the world to the map: x and y in 0..1, z the depth to compare with.
    const Matrix4& FromWorld() const { return _shownPlace.FromWorld; }
    // The part of the world that the map covers; beyond it everything is lit.
    Frustum Reach() const { return Frustum(_shownPlace.ViewProjection); }
    // Makes the maps current for the shaders. When they aren't wanted, as without a sun that casts shadows, everything
    // is lit.
    void Bind(bool isWanted);

private:
    // Where a map lies in the world.
    struct Place {
        Vector3 Center, Direction;
        Vector2 HalfSize;  // metres from the middle to the sides
        Matrix4 ViewProjection, FromWorld;
    };
    struct Area {
        int Left, Bottom, Right, Top;  // in points of the map

        Area With(const Area& other) const;
    };
    struct Map {
        unsigned Texture = 0, Framebuffer = 0;
    };
    // At each of its points: the share that moving things cover, and this share times their depth.
    struct Cover {
        unsigned Texture = 0, Framebuffer = 0;
        unsigned Samples = 0;  // the framebuffer that is drawn to; its mean goes into the texture
    };
    static constexpr int Size = 2048, CoverSize = 1024;  // points along each side of a map and of the cover

    static Map MakeMap(int size);
    static Cover MakeCover();
    static Place PlaceAt(Vector3 center, Vector3 direction, Vector2 halfSize);
    // The part of the map that the thing's shadow may change.
    Area AreaOf(const RenderList::Entry& entry) const;
    void FindMovingAreas(std::int64_t frame);
    static void Copy(const Map& from, const Map& to, const std::vector<Area>& areas);
    void GrowNext();
    // Draws the moving things into the current framebuffer, which has so many points along each side.
    void DrawMoving(int size);
    // Brings _shown up to date.
    void ShowMoving();
    void DrawCover();
    void ResolveCover();
    // The same area in points of the cover, with a rim around it.
    static Area ToCover(const Area& area);

    Map _still;  // what stands still
    Map _next;   // the same round the camera's new place, while it grows
    Map _shown;  // _still with the moving things
    Map _empty;  // a single point in the light
    Cover _cover;
    Place _shownPlace, _nextPlace;
    std::uint32_t _stillVersion = 0;  // of the render list, when the next map was begun
    bool _isGrowing = false;          // the next map isn't complete
    bool _isHurried = false;          // it must be complete in this frame, as the shown map no longer serves
    bool _isFinishing = false;        // it will be complete in this frame
    int _grown = 0;                   // things already in the next map
    DrawList _stillCasters, _movingCasters;
    std::vector<Area> _areas;       // round the moving things of this frame
    std::vector<Area> _staleAreas;  // round those that were drawn last: a frame behind a curtain may draw none
    std::vector<Area> _covered;     // round the moving things that the cover shows
};

}  // namespace engine
