#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/base/Math.h"
#include "engine/graphics/VertexBuffer.h"
#include "engine/scene/Listed.h"

namespace engine {

// Dark marks that tyres leave. One component holds the marks of all wheels, in a ring: the oldest fade and vanish.
class SkidStrips : public Listed<SkidStrips> {
public:
    int MaximumCount = 1024;        // points of all strips together
    float Width = 0.28f;            // metres
    float GroundOffset = 0.02f;     // metres above the road, against flicker
    float MinimumDistance = 0.25f;  // metres between two points of a strip
    float FadeLength = 2.5f;        // metres over which a strip fades in at its start, and fades out at its end

    // Adds a point to the strip whose last point had the number `last`. With -1, or when that point has vanished, it
    // begins a new strip. `intensity` says how dark the mark is, up to 1. Returns the number for the next call: `last`
    // itself while the wheel has hardly moved, and -1 for an intensity of 0 or less.
    int Add(Vector3 position, Vector3 normal, float intensity, int last);
    // To be called when the wheel has left the ground. Fades out the end of its strip, whose last point is `last`.
    void End(int last);

    static void Describe(auto& type) {
        type.Field("MaximumCount", &SkidStrips::MaximumCount);
        type.Field("Width", &SkidStrips::Width);
        type.Field("GroundOffset", &SkidStrips::GroundOffset);
        type.Field("MinimumDistance", &SkidStrips::MinimumDistance);
        type.Field("FadeLength", &SkidStrips::FadeLength);
    }

    // Called by the renderer.
    void Draw();

private:
    struct Point {
        Vector3 Position, Normal;
        Vector3 Left, Right;  // on the strip's two edges
        float Intensity = 0;
        int Last = -1;    // number of the previous point of the strip; -1 for the first point
        float Along = 0;  // metres since the strip began
    };
    bool IsKept(int number) const;
    void Upload();

    std::vector<Point> _points;
    std::int64_t _count = 0;     // points ever added
    std::int64_t _uploaded = 0;  // points that the graphics card has
    std::unique_ptr<VertexBuffer> _corners;
};

}  // namespace engine
