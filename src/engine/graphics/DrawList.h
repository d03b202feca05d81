#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/graphics/Frustum.h"
#include "engine/graphics/RenderList.h"

namespace engine {

// The things that one camera sees, or that throw shadows in the sun's light. A thing is one MeshRenderer: the
// RenderList has an entry for it, and an item for each part of its mesh that has a material of its own. The items are
// drawn in batches. A batch holds either copies of one item, which stand at several places, or neighbouring pieces of a
// wide mesh.
class DrawList {
public:
    struct View {
        Frustum Sees;
        Vector3 Eye;  // distances count from here
        std::uint32_t Layers = 0xffffffff;
        std::optional<Frustum> Shadows;  // the part of the world in which shadows are seen; empty without any shadows
        Vector3 BeamFrom;                // where the headlights stand
        float BeamReach = 0;             // metres that they light
    };
    // Which variant of its shader a thing needs.
    enum class Detail {
        Far,  // out of the reach of shadows and headlights, and too far for a fine pattern
        Near,
        InBeam,
    };
    struct Batch {
        const RenderList::Item* Item;
        std::uint32_t First, Count;        // indices of the mesh; three make a triangle
        int FirstInstance, InstanceCount;  // the places of its copies, among the instances of the frame
        float Distance = 0;                // of the nearest thing in it
        Detail Needs = Detail::Near;
        float Opacity = 1;
    };

    // Finds what the view shows. The places of these things go to the end of `instances`, which all passes of a frame
    // share.
    void GatherSeen(const View& view, std::vector<MeshInstance>& instances);
    enum class Casters { Still, Moving };
    // Finds the things that throw shadows into the sun's frustum, either the still or the moving ones, and adds their
    // places to the end of `instances`. A thing that has moved shortly before `frame` counts as Moving.
    void GatherCasters(const Frustum& sun, Casters which, std::int64_t frame, std::vector<MeshInstance>& instances);

    // Draws the solid things that cover most of the picture: what is close, and the land.
    void DrawFront();
    // Draws the other solid things.
    void DrawBack();
    // Draws solid things as bare shapes: with the current shader, without their materials. Each copy in a batch is one
    // shape. The shapes are numbered from 0 on, through all batches. A shadow map may be drawn over several frames, so
    // one call draws only some shapes: from number `from` on, until `triangles` triangles are drawn. Returns the number
    // of the next shape, or -1 after the last.
    int DrawShapes(int from, int triangles);
    // What DrawShapes would return; draws nothing.
    int ShapesAfter(int from, int triangles) const;
    // Draws one batch, with its material.
    static void Draw(const Batch& batch);
    // Draws the solid things that are fading, over all that was drawn before.
    void DrawFading();

    // The things that blend: what lies behind them shows through. Each has a batch of its own, because the renderer
    // draws these things and the sprites in one common order.
    const std::vector<Batch>& Blended() const { return _blended; }
    int SeenObjects() const { return _seenObjects; }
    static int Triangles, DrawCalls;  // since the renderer set them to 0

private:
    // How the view sees one thing, an entry of the render list.
    struct Sight {
        int Level = -1;  // the level of detail at which it is shown; -1: not seen
        float Distance = 0;
        Detail Needs = Detail::Near;
        float Opacity = 1;
    };
    void Begin(const View& view);
    static int LevelAt(float distance, const MeshRenderer& shown);
    // Makes the batches of all items whose thing was seen.
    void Gather(const std::vector<RenderList::Item>& items, std::vector<MeshInstance>& instances);
    // Adds a thing that blends or fades, in a batch of its own.
    void AddAlone(const RenderList::Item& item, const Sight& sight, std::vector<MeshInstance>& instances);
    // Adds a wide mesh: only those of its pieces that are in view.
    void AddPieces(const RenderList::Item& item, std::vector<MeshInstance>& instances);
    // Adds all of `_copies`, and empties that list.
    void AddCopies(std::vector<MeshInstance>& instances);

    std::size_t FrontSize() const;  // how many of _solid's batches DrawFront draws
    // Goes through the shapes that DrawShapes is to draw. For each batch with such shapes, it calls `visit` with a
    // batch that holds only these shapes.
    template <class Visit>
    int VisitShapes(int from, int triangles, Visit visit) const;

    View _view;
    std::vector<Sight> _seen;                      // for each of RenderList::Entries
    std::vector<const RenderList::Item*> _copies;  // items that look the same, while they are gathered
    std::vector<Batch> _solid, _fading, _blended;
    std::vector<Batch> _fadingWindows;  // of cars that fade: drawn over all of _fading
    int _seenObjects = 0;
};

}  // namespace engine
