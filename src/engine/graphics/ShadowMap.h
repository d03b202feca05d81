#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/Math.h"
#include "engine/graphics/DrawList.h"

namespace engine {

class Camera;
class Light;

// The sun's shadows around the camera. A map is a picture of the world as the sun sees it. Each of its points says how
// far the light gets there before something stops it.
class ShadowMap {
public:
    // Decides what to draw in this frame, and adds the places of these things to `instances`.
    void Prepare(const Light& sun, const Camera& camera, std::int64_t frame, std::vector<MeshInstance>& instances);
    void Draw();
    // Leads from the world to the map: x and y in 0..1, z the depth to compare with.
    const Matrix4& FromWorld() const { return _shownPlace.FromWorld; }
    // The part of the world that the map covers; beyond it everything is lit.
    Frustum Reach() const { return Frustum(_shownPlace.ViewProjection); }
    // Gives the maps to the shaders. `isWanted` is false when no shadows are to be seen, for example when the sun casts
    // none. Then everything is lit.
    void Bind(bool isWanted);

private:
    static constexpr int Size = 2048;  // points along each side of a map
    // Points along each side of the cover, a smaller picture that holds only the moving things.
    static constexpr int CoverSize = 1024;

    // The part of the world that a map shows.
    struct Place {
        Vector3 Center, Direction;  // its middle, and where the sun shines to
        Vector2 HalfSize;           // metres from the middle to the sides
        Matrix4 ViewProjection, FromWorld;

        // How far apart the middles of the two maps are, as a share of half this map's width.
        float AwayFrom(const Place& other) const { return Distance(Center, other.Center) / HalfSize.X; }
        bool HasSameView(const Place& other) const {
            return Direction == other.Direction && HalfSize == other.HalfSize;
        }
    };
    // A rectangle, in points of a map.
    struct Area {
        int Left, Bottom, Right, Top;

        Area With(const Area& other) const;
        // This area in points of the cover, with a rim around it.
        Area InCover() const;
    };
    static constexpr Area Whole{0, 0, Size, Size};
    struct Map {
        unsigned Texture = 0, Framebuffer = 0;
    };
    // The cover gives the shadows of moving things soft edges on the ground and on walls. On everything else, these
    // shadows come from _shown.
    struct Cover {
        unsigned Texture = 0, Framebuffer = 0;
        unsigned Samples = 0;  // a framebuffer with several samples for each point; their mean goes into the texture
    };

    static Place PlaceFor(const Light& sun, const Camera& camera);
    static Place PlaceAt(Vector3 center, Vector3 direction, Vector2 halfSize);
    void FindMovingAreas(std::int64_t frame);
    // The part of the map that the thing's shadow may change.
    Area AreaOf(const RenderList::Entry& entry) const;

    static Map MakeMap(int size);
    static Cover MakeCover();
    void DrawCover();
    // Fills the cover's texture with the mean of the samples that DrawCover has drawn.
    void ResolveCover();
    // Draws some more of what stands still into the next map.
    void GrowNext();
    // Wipes the last frame's moving things off _shown, and draws those of this frame into it.
    void ShowMoving();
    // Draws the moving things into the current framebuffer, which has `size` points along each side.
    void DrawMoving(int size);
    static void Copy(const Map& from, const Map& to, const std::vector<Area>& areas);

    Map _still;  // what stands still
    Map _next;   // drawn over several frames; when it is complete, it is copied to _still
    Map _shown;  // _still with the moving things
    Map _empty;  // has a single point, which is lit: for the shaders when no shadows are wanted
    // Holds two values for each point: the share of the point that moving things cover, and this share times their
    // depth.
    Cover _cover;
    // _still and _shown both show _shownPlace. _next shows _nextPlace.
    Place _shownPlace, _nextPlace;

    std::uint32_t _stillVersion = 0;  // the render list's StillVersion when _next was begun
    bool _isGrowing = false;          // _next was begun and isn't complete yet
    bool _isHurried = false;          // _next must be complete in this frame, as _shown no longer serves
    bool _isFinishing = false;        // _next will be complete in this frame, hurried or not
    int _grown = 0;                   // how many shapes of _stillCasters are already in _next

    DrawList _stillCasters, _movingCasters;  // what throws shadows
    std::vector<Area> _areas;                // round the moving things of this frame
    // Where _shown must be copied from _still anew: where the moving things of the last frame were, or everywhere.
    std::vector<Area> _staleAreas;
    std::vector<Area> _covered;  // where the cover still holds the moving things of the last frame
};

}  // namespace engine
