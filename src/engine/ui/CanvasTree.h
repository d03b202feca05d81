#pragma once

#include <memory>
#include <vector>

#include "engine/base/Math.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Painter.h"
#include "engine/ui/SeenElement.h"

namespace engine {

class CanvasGroup;
class Graphic;
class LayoutRunner;
class Mask;
class Object;
class Rect;
class Shader;
class VertexBuffer;

// What a canvas knows of the objects below it, and what it has sent of them to the graphics card.
class CanvasTree {
public:
    explicit CanvasTree(Canvas& canvas);
    ~CanvasTree();

    // Places every rectangle.
    void LayOut();
    // Makes the triangles of all elements that changed.
    void Paint();
    void Draw(float opacity);

    // The visible elements of every canvas.
    static std::vector<SeenElement> ListSeen();

    // The front-most element at that point that takes touches.
    Graphic* Hit(Vector2 pixels) const;

private:
    // The part of the screen to which masks limit an element, in pixels.
    struct Clip {
        Rectangle Pixels{};   // nothing shows outside of this rectangle
        Rectangle Rounded{};  // nor outside of this rectangle with round corners
        float Radius = 0;     // of these corners; 0 when there is no such rectangle
        Rectangle Soft{};     // elements fade out towards the edges of this rectangle
        Vector4 Fades{};      // width of the fade at the left, lower, right and upper edge of Soft; 0 for no fade
        bool operator==(const Clip&) const = default;
    };
    static constexpr int WholeScreen = 0;  // the first of _clips

    // An object of the canvas, with those of its components that matter here. An object with several graphics has an
    // extra node for each graphic after the first.
    struct Node {
        Rect* Place = nullptr;
        Graphic* Shown = nullptr;
        CanvasGroup* Group = nullptr;
        Mask* Cut = nullptr;
        int Parent = -1;       // the parent's place in _nodes; -1 for the canvas itself
        bool IsExtra = false;  // for a graphic after the first; its parent is the object's first node
        Vector2 Size = {};     // in units
        float Alpha = 1;       // the opacity that its own group and the groups above it give it
        int Clip = -1;         // the clip's place in _clips
    };

    // Quads that are drawn by one call.
    struct Batch {
        std::shared_ptr<Texture> Picture;  // null for the atlas
        int Clip;                          // the clip's place in _clips
        int First, Count;                  // in quads
    };

    void Collect();
    void AddNodes(Object& object, int parent);
    void AddSeen(std::vector<SeenElement>& seen);
    void StartClips();
    // Work out the Alpha and the Clip of a node. The node's parent must have its own already.
    void FindAlpha(Node& node);
    void FindClip(Node& node);
    static bool IsSeen(const Node& node);
    void UpdateShape(const Node& node);
    void MakeShape(const Node& node, Painter painter);
    void PlaceOnScreen(const Node& node, PaintedShape& shape);
    // Returns the clip for drawing the shape, as its place in _clips. A shape with round corners gets a clip of its
    // own, which cuts the corners off. Any other shape gets the node's Clip, or WholeScreen if no mask cuts or fades
    // the shape.
    int ClipFor(const Node& node, const PaintedShape& shape);
    void AddToBatch(PaintedShape& shape, int clip);
    // Copies the corners of the drawn shapes into _vertices: of all shapes, or only of changed ones.
    void GatherVertices(bool copyAll);
    void Upload();
    void UploadIndices();
    static void SetMask(Shader& shader, const Clip& clip);
    // False when a mask cuts the node off at that point, or when a group lets touches through.
    bool DoTouchesReach(const Node& node, Vector2 pixels) const;

    Canvas& _canvas;
    std::unique_ptr<LayoutRunner> _layouts;

    std::uint32_t _treeVersion = 0;          // Object::TreeVersion when the nodes were collected
    std::vector<Node> _nodes;                // in drawing order
    std::vector<CanvasGroup*> _groupsAbove;  // on the objects above the canvas

    std::vector<Clip> _clips;
    std::vector<PaintedShape*> _drawn;        // the shapes on the screen, in drawing order
    std::vector<PaintedShape*> _drawnBefore;  // _drawn of the last frame
    std::vector<Batch> _batches;
    std::uint32_t _quads = 0;  // of all batches

    std::vector<CanvasVertex> _vertices;  // four corners for each quad
    // The corners from _changedFrom on, and before _changedTo, wait for their upload.
    std::size_t _changedFrom = 0, _changedTo = 0;
    bool _allChanged = true;  // all corners wait, and the buffer may need another size
    std::unique_ptr<VertexBuffer> _buffer;
    std::uint32_t _indexedQuads = 0;  // quads that the buffer has indices for
};

}  // namespace engine
