#pragma once

#include <cstdint>
#include <vector>

#include "engine/DrawList.h"
#include "engine/Math.h"

namespace engine {

class Camera;
class Light;

// How far the sun reaches around the camera. What stands still is drawn into a map of its own, only when the
// camera has left its middle; in each frame only the surroundings of moving things are copied and drawn anew.
class ShadowMap {
public:
    // Decides what to draw, and adds its places to those of the frame.
    void Prepare(const Light& sun, const Camera& camera, std::int64_t frame, std::vector<MeshInstance>& instances);
    void Draw();
    // From the world to the map: x and y in 0..1, z the depth to compare with.
    const Matrix4& FromWorld() const { return _fromWorld; }
    // Makes it current on its unit. Without a sun that casts shadows, everything is lit.
    void Bind(bool isWanted);

private:
    struct Area {
        int Left, Bottom, Right, Top;
    };
    struct Map {
        unsigned Texture = 0, Framebuffer = 0;
    };
    static constexpr int Size = 2048;

    static Map MakeMap(int size);
    void Place(Vector3 center);
    Area Covered(const RenderList::Entry& entry) const;
    void FindMovingAreas(std::int64_t frame);

    Map _still, _shown, _empty;
    Matrix4 _view;  // the sun's, without a place
    Matrix4 _viewProjection, _fromWorld;
    Vector3 _center;
    Vector3 _direction;
    Vector2 _reach;  // metres from the middle to the sides
    std::uint32_t _stillVersion = 0;
    bool _drawsStill = false;
    DrawList _stillCasters, _movingCasters;
    std::vector<Area> _areas, _lastAreas;
};

}  // namespace engine
