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
class VertexBuffer;

// What a canvas knows of the objects below it, in drawing order, and what it sent to the graphics card.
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
    struct Clip {
        Rectangle Pixels;   // nothing shows outside of it
        Rectangle Rounded;  // nor outside of this one, which has round corners
        float Radius = 0;   // of those corners
        Rectangle Soft;     // its edges fade over Fades pixels: left, lower, right, upper
        Vector4 Fades{};
        bool operator==(const Clip&) const = default;
    };
    struct Node {
        Rect* Place = nullptr;
        Graphic* Shown = nullptr;
        CanvasGroup* Group = nullptr;
        Mask* Cut = nullptr;
        int Parent = -1;  // its place in _nodes; -1 for the canvas itself
        Vector2 Size = {};
        float Alpha = 1;
        int Clip = -1;         // its place in _clips, of which the first is the whole screen
        bool IsExtra = false;  // a further graphic on the parent's object
    };
    struct Batch {
        std::shared_ptr<Texture> Picture;  // null for the atlas
        int Clip;
        int First, Count;  // in quads
    };
    void Collect();
    void Collect(Object& object, int parent);
    void AddSeen(std::vector<SeenElement>& seen);
    static bool IsSeen(const Node& node);
    void StartClips();
    void FindAlpha(Node& node);
    void FindClip(Node& node);
    void PaintNode(Node& node);
    void MakeShape(const Node& node, Painter painter);
    void Transform(const Node& node, PaintedShape& shape);
    int ClipFor(const Node& node, const PaintedShape& shape);
    void AddToBatch(PaintedShape& shape, int clip);
    // Copies the drawn shapes' corners into _vertices: those of changed shapes, or of all.
    void GatherVertices(bool ofAll);
    void Upload();

    Canvas& _canvas;
    std::uint32_t _treeVersion = 0;
    std::vector<Node> _nodes;
    std::vector<CanvasGroup*> _groupsAbove;  // on the objects above the canvas
    std::vector<Clip> _clips;
    std::unique_ptr<LayoutRunner> _layouts;
    std::vector<PaintedShape*> _drawn, _drawnBefore;
    std::vector<Batch> _batches;
    std::uint32_t _quads = 0;
    std::vector<CanvasVertex> _vertices;
    std::size_t _changedFrom = 0, _changedTo = 0;  // corners that wait for their upload
    bool _allChanged = true;
    std::unique_ptr<VertexBuffer> _buffer;
    std::uint32_t _indexed = 0;  // quads that the buffer has indices for
};

}  // namespace engine
