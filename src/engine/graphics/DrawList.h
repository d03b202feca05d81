#pragma once

#include <cstdint>
#include <vector>

#include "engine/graphics/RenderList.h"

namespace engine {

// What one camera, or the sun, sees: gathered from the render list, then drawn in batches of equal things.
class DrawList {
public:
    struct View {
        Matrix4 ViewProjection;
        Vector3 Eye;  // distances count from here
        std::uint32_t Layers = 0xffffffff;
    };
    struct Batch {
        const RenderList::Item* Item;
        int FirstInstance, InstanceCount;
        float Distance;  // of the nearest instance
        float Opacity = 1;
    };

    // Places go to the end of `instances`, which all passes of a frame share.
    void GatherSeen(const View& view, std::vector<MeshInstance>& instances);
    enum class Casters { Still, Moving };
    void GatherCasters(const View& sun, Casters which, std::int64_t frame, std::vector<MeshInstance>& instances);

    // Of the solid ones, those whose queue lies in the range.
    void DrawSolid(int fromQueue, int belowQueue);
    // Only their shapes, with the current shader: those after the first `from`, until so many triangles are drawn.
    // Gives where to go on, and -1 after the last.
    int DrawShapes(int from, int triangles);
    // The same without drawing.
    int ShapesAfter(int from, int triangles) const;
    static void Draw(const Batch& batch);
    // The solid ones that are fading, over all that was drawn before.
    void DrawFading();

    // Each by itself, as they have to be mixed with other things by distance.
    const std::vector<Batch>& Blended() const { return _blended; }
    int SeenObjects() const { return _seenObjects; }
    static int Triangles, DrawCalls;  // since the renderer set them to 0

private:
    template <class Visit>
    int VisitShapes(int from, int triangles, Visit visit) const;
    void Gather(const std::vector<RenderList::Item>& items, std::vector<MeshInstance>& instances);

    struct Sight {
        float Distance;
        int Level;  // -1: not seen
        float Opacity = 1;
    };
    std::vector<Sight> _seen;  // for each entry
    std::vector<Batch> _solid, _fading, _blended;
    int _seenObjects = 0;
};

}  // namespace engine
