#include "engine/ui/CanvasTree.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Renderer.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/VertexBuffer.h"
#include "engine/scene/Object.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LayoutRunner.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Rect.h"
#include "engine/ui/ScrollView.h"

namespace engine {

// A canvas is drawn in three steps. LayOut gives each rectangle its place. Paint makes a shape for each Graphic, such
// as an image or a text: its quads, which are rectangles of two triangles. Draw sends them to the graphics card.
//
// Most shapes stay the same for a long time, so they are kept. A shape is made anew only when its graphic has another
// look or size. When it only moves, its quads are put to the new place.
//
// The pictures of most shapes lie in the atlas, one texture for all canvases. Each shape has a clip: the part of the
// screen that the masks above it leave. Shapes that follow each other, with the same texture and the same clip, are
// drawn together, as a batch.

// A shape that swells or moves need not be quite sharp. After this many frames at rest it is made anew, and sharp.
static constexpr int FramesUntilSharp = 3;

CanvasTree::CanvasTree(Canvas& canvas) : _canvas(canvas), _layouts(std::make_unique<LayoutRunner>()) {}
CanvasTree::~CanvasTree() = default;

void CanvasTree::Collect() {
    if (_treeVersion == Object::TreeVersion()) return;  // no object has come, gone or been switched on or off
    _treeVersion = Object::TreeVersion();
    _nodes.clear();
    _drawnBefore.clear();  // some of these shapes may be gone
    _groupsAbove.clear();
    for (const Object* at = _canvas.Owner().Parent(); at; at = at->Parent())
        if (auto* group = at->Get<CanvasGroup>()) _groupsAbove.push_back(group);
    AddNodes(_canvas.Owner(), -1);
    _layouts->Collect(_canvas.Owner());
}

void CanvasTree::AddNodes(Object& object, int parent) {
    Node node{.Parent = parent};
    std::vector<Graphic*> more;  // each further graphic of the object gets a node of its own
    for (Component* component : object.Components()) {
        if (auto* rect = dynamic_cast<Rect*>(component)) {
            node.Place = rect;
        } else if (auto* graphic = dynamic_cast<Graphic*>(component)) {
            if (node.Shown)
                more.push_back(graphic);
            else
                node.Shown = graphic;
        } else if (auto* group = dynamic_cast<CanvasGroup*>(component)) {
            node.Group = group;
        } else if (auto* mask = dynamic_cast<Mask*>(component)) {
            node.Cut = mask;
        } else if (parent >= 0 && dynamic_cast<Canvas*>(component)) {
            return;  // another canvas, which draws its own tree
        }
    }
    if (!node.Place) return;
    const int index = static_cast<int>(_nodes.size());
    _nodes.push_back(node);
    for (Graphic* graphic : more)
        _nodes.push_back({.Place = node.Place, .Shown = graphic, .Parent = index, .IsExtra = true});
    for (Object* child : object.Children())
        if (child->IsActive()) AddNodes(*child, index);
}

void CanvasTree::LayOut() {
    Collect();
    if (_nodes.empty()) return;
    const int arranged = _layouts->Run();  // layout groups: they place what stands in them
    Canvas::Counting().LayOuts += arranged;
    // The first node is the canvas itself. Each other one stands behind its parent.
    _nodes[0].Place->Settle();
    _nodes[0].Size = _nodes[0].Place->ActualSize();
    for (std::size_t i = 1; i < _nodes.size(); ++i) {
        Node& node = _nodes[i];
        const Node& parent = _nodes[static_cast<std::size_t>(node.Parent)];
        if (node.IsExtra) {
            node.Size = parent.Size;
            continue;
        }
        // As Settle, but without asking the parent for what is known here.
        node.Place->SettleIn(parent.Size, parent.Place->PivotPoint());
        // The same as its ActualSize, which would ask all rectangles above once more.
        node.Size = node.Place->Size + parent.Size * (node.Place->AnchorTo() - node.Place->AnchorFrom());
    }
}

void CanvasTree::FindAlpha(Node& node) {
    const bool isRoot = node.Parent < 0;
    node.Alpha = isRoot ? 1 : _nodes[static_cast<std::size_t>(node.Parent)].Alpha;
    if (isRoot)
        for (const CanvasGroup* group : _groupsAbove)
            if (group->Enabled()) node.Alpha *= Clamp01(group->Alpha);
    if (node.Group && node.Group->Enabled()) node.Alpha *= Clamp01(node.Group->Alpha);
}

static Rectangle Intersection(const Rectangle& a, const Rectangle& b) {
    const float left = std::max(a.X, b.X), bottom = std::max(a.Y, b.Y);
    return {left, bottom, std::max(0.0f, std::min(a.X + a.Width, b.X + b.Width) - left),
            std::max(0.0f, std::min(a.Y + a.Height, b.Y + b.Height) - bottom)};
}

static bool DoOverlap(const Rectangle& a, const Rectangle& b) {
    return a.X < b.X + b.Width && b.X < a.X + a.Width && a.Y < b.Y + b.Height && b.Y < a.Y + a.Height;
}

void CanvasTree::FindClip(Node& node) {
    node.Clip = node.Parent < 0 ? WholeScreen : _nodes[static_cast<std::size_t>(node.Parent)].Clip;
    if (!node.Cut || !node.Cut->Enabled()) return;
    const Mask& mask = *node.Cut;
    const Clip& outer = _clips[static_cast<std::size_t>(node.Clip)];
    const Matrix4& m = node.Place->Owner().World();
    const float scale = std::hypot(m.M[0].X, m.M[0].Y);  // pixels for each unit

    // The mask ends at whole pixels, as pictures do.
    const Rectangle exact = node.Place->ScreenRectangle();
    const float left = std::round(exact.X), right = std::round(exact.X + exact.Width);
    const float bottom = std::round(exact.Y), top = std::round(exact.Y + exact.Height);
    const Rectangle own{left, bottom, right - left, top - bottom};
    Clip clip{.Pixels = Intersection(outer.Pixels, own),
              .Rounded = own,
              .Radius = mask.Radius * scale,
              .Soft = outer.Soft,
              .Fades = outer.Fades};

    // A list fades at each edge beyond which more of it lies. The less is hidden there, the narrower is the fade.
    const auto* list = mask.Soft > 0 ? mask.Owner().Get<ScrollView>() : nullptr;
    if (list && list->Content) {
        const ScrollView::Edges beyond = list->Beyond();
        const auto fade = [&](float hidden) { return std::clamp(hidden, 0.0f, mask.Soft) * scale; };
        clip.Soft = own;
        clip.Fades = {fade(beyond.Left), fade(beyond.Bottom), fade(beyond.Right), fade(beyond.Top)};
    }
    node.Clip = static_cast<int>(_clips.size());
    _clips.push_back(clip);
}

// A fully transparent graphic isn't drawn. It may be there to take touches.
bool CanvasTree::IsSeen(const Node& node) {
    return node.Shown && node.Shown->Enabled() && node.Alpha * node.Shown->Tint.A >= 0.002f;
}

void CanvasTree::StartClips() {
    const Vector2 screen = Canvas::ScreenSize();
    _clips.assign(1, {.Pixels = {0, 0, screen.X, screen.Y}});
}

void CanvasTree::AddSeen(std::vector<SeenElement>& seen) {
    // This only lists what is seen. The clips of the last Paint are put back in the end: should the canvas close now,
    // Draw still needs them while it fades.
    const std::vector<Clip> painted = _clips;
    StartClips();
    for (Node& node : _nodes) {
        FindAlpha(node);
        FindClip(node);
        if (!IsSeen(node)) continue;
        seen.push_back(
            {node.Shown, node.Alpha * node.Shown->Tint.A, _clips[static_cast<std::size_t>(node.Clip)].Pixels});
    }
    _clips = painted;
}

void CanvasTree::Paint() {
    StartClips();
    _drawn.clear();
    _batches.clear();
    _quads = 0;
    bool hasShifted = false;  // a shape's quads have another place among all quads than in the last frame
    for (Node& node : _nodes) {
        FindAlpha(node);
        FindClip(node);
        if (!IsSeen(node)) continue;
        UpdateShape(node);
        PaintedShape& shape = *node.Shown->_shape;
        if (shape.Vertices.empty() || !DoOverlap(shape.Pixels, _clips[static_cast<std::size_t>(node.Clip)].Pixels))
            continue;
        hasShifted = hasShifted || shape.First != _quads;
        shape.First = _quads;
        AddToBatch(shape, ClipFor(node, shape));
        _drawn.push_back(&shape);
    }
    Canvas::Counting().Elements += static_cast<int>(_drawn.size());
    // While the drawn shapes and their places among the quads stay the same, only changed shapes are copied.
    const bool copyAll = hasShifted || _drawn != _drawnBefore || _vertices.size() != _quads * 4;
    _drawnBefore = _drawn;
    GatherVertices(copyAll);
}

// The shape's new Scale, in pixels for each unit. While a shape swells or shrinks, it keeps its old scale, and its
// quads are stretched. It gets the right scale in the frame in which it has rested for long enough.
static float ScaleFor(const PaintedShape& shape, const Matrix4& m) {
    const bool hasJustSettled = shape.FramesAtRest == FramesUntilSharp;
    if (!hasJustSettled) return shape.Scale;
    const float area = std::abs(m.M[0].X * m.M[1].Y - m.M[1].X * m.M[0].Y);  // pixels of a square with sides of 1 unit
    const float now = std::sqrt(area);
    const bool hasChanged = now > 0.05f && std::abs(now - shape.Scale) > 0.004f * now;
    return hasChanged ? now : shape.Scale;
}

void CanvasTree::UpdateShape(const Node& node) {
    Graphic& graphic = *node.Shown;
    const bool isNew = !graphic._shape;
    if (isNew) graphic._shape = std::make_shared<PaintedShape>();
    PaintedShape& shape = *graphic._shape;

    const std::uint32_t place = graphic.Owner().PlaceVersion();
    const bool hasMoved = place != shape.PlaceVersion, isResized = !(node.Size == shape.Size);
    if (isNew) {  // a new shape is sharp at once, and gets the scale of its place in the next frame, if it rests
        shape.FramesAtRest = FramesUntilSharp - 1;
        shape.FramesOfSameSize = FramesUntilSharp;
    } else {
        shape.FramesAtRest = hasMoved || isResized ? 0 : shape.FramesAtRest + 1;
        shape.FramesOfSameSize = isResized ? 0 : shape.FramesOfSameSize + 1;
    }

    const bool wasRedrawCalled = graphic._redraws != shape.Redraws;
    const bool looksDifferent = graphic.TakeChanged() || wasRedrawCalled;
    const bool isPictureLost = shape.AtlasGeneration != Atlas::Instance().Generation();
    const bool isStillResizing = shape.FramesOfSameSize < FramesUntilSharp;
    const bool becomesSharp = shape.IsRough && !isStillResizing;
    // Many objects swell from nothing as they appear. So a new shape takes the canvas's scale, not its object's.
    const float scale = isNew ? _canvas.PixelScale() : ScaleFor(shape, graphic.Owner().World());
    const bool mustMake =
        looksDifferent || isPictureLost || isResized || becomesSharp || scale != shape.Scale || shape.IsUnfinished;
    if (mustMake) {
        Painter painter;
        painter.Scale = scale;
        // While a graphic changes its size, rough pictures are good enough. But a new graphic is painted sharply, and
        // so is one that still lacks a picture.
        painter.IsResizing = isStillResizing && !shape.IsUnfinished;
        painter.IsFirst = isNew;
        MakeShape(node, std::move(painter));
    }

    const bool snaps = shape.FramesAtRest > 0;  // to whole pixels
    const Color tint = graphic.Tint * graphic.StateTint;
    const bool hasSameColor = tint == shape.Tint && node.Alpha == shape.Alpha;
    if (!mustMake && !hasMoved && snaps == shape.IsSnapped && hasSameColor) return;
    shape.IsSnapped = snaps;
    shape.PlaceVersion = place;
    shape.Tint = tint;
    shape.Alpha = node.Alpha;
    PlaceOnScreen(node, shape);
    shape.MustUpload = true;
}

void CanvasTree::MakeShape(const Node& node, Painter painter) {
    Graphic& graphic = *node.Shown;
    PaintedShape& shape = *graphic._shape;
    // Painting puts pictures into the atlas. When the atlas is full, it starts anew and gets the next generation. If
    // that happens while this shape is painted, the shape, too, must be made once more. So it notes the generation
    // before it is painted.
    shape.AtlasGeneration = Atlas::Instance().Generation();
    painter.Quads = std::move(shape.Quads);  // the old quads only lend their memory
    painter.Quads.clear();
    graphic.Paint(painter, node.Size);
    shape.Quads = std::move(painter.Quads);
    shape.Picture = std::move(painter.Picture);
    shape.SnapTogether = painter.SnapTogether;
    shape.Radius = painter.Radius;
    shape.Size = node.Size;
    shape.Scale = painter.Scale;
    shape.Redraws = graphic._redraws;
    shape.IsUnfinished = painter.IsUnfinished;
    shape.IsRough = painter.IsResizing;
    ++Canvas::Counting().Rebuilt;
}

// The colour as the graphics card gets it: a byte for each part, red in the lowest, and all multiplied by the opacity.
static std::uint32_t Premultiply(Color color) {
    const float a = Clamp01(color.A) * 255.0f;
    const auto byte = [](float x) { return static_cast<std::uint32_t>(x + 0.5f); };
    return byte(Clamp01(color.R) * a) | byte(Clamp01(color.G) * a) << 8 | byte(Clamp01(color.B) * a) << 16 |
           byte(a) << 24;
}

void CanvasTree::PlaceOnScreen(const Node& node, PaintedShape& shape) {
    // The corners of the quads are in units, measured from the object's pivot. These three are in pixels on the screen:
    // where the pivot stands, and how far a unit to the right and a unit up lead from there.
    const Matrix4& m = node.Place->Owner().World();
    Vector2 pivot{m.M[3].X, m.M[3].Y};
    const Vector2 unitRight{m.M[0].X, m.M[0].Y}, unitUp{m.M[1].X, m.M[1].Y};

    // Still and upright things stand on whole pixels, which keeps them crisp. A text is moved there as a whole, so that
    // its letters keep their spacing. Other things are moved there corner by corner.
    const bool isUpright = std::abs(unitRight.Y) < 1e-4f && std::abs(unitUp.X) < 1e-4f;
    const bool snaps = shape.IsSnapped && isUpright;
    const bool snapsCorners = snaps && !shape.SnapTogether;
    if (snaps && shape.SnapTogether) pivot = {std::round(pivot.X), std::round(pivot.Y)};

    const Color onlyOpacity{1, 1, 1, shape.Tint.A};
    float left = 1e9f, bottom = 1e9f, right = -1e9f, top = -1e9f;
    shape.Vertices.resize(shape.Quads.size() * 4);
    CanvasVertex* vertex = shape.Vertices.data();
    for (const PaintedQuad& quad : shape.Quads) {
        Color tint = quad.KeepsColor ? onlyOpacity : shape.Tint;
        tint.A *= shape.Alpha;
        const std::uint32_t upper = Premultiply(quad.Top * tint);
        const std::uint32_t lower = quad.Bottom == quad.Top ? upper : Premultiply(quad.Bottom * tint);
        for (std::size_t i = 0; i < 4; ++i, ++vertex) {
            const bool isUpper = i == 1 || i == 2;  // corners count clockwise, from the lower left
            Vector2 p = pivot + unitRight * quad.Corners[i].X + unitUp * quad.Corners[i].Y;
            if (snapsCorners) p = {std::floor(p.X + 0.5f), std::floor(p.Y + 0.5f)};
            *vertex = {p.X, p.Y, quad.Uv[i].X, quad.Uv[i].Y, isUpper ? upper : lower};
            left = std::min(left, p.X);
            right = std::max(right, p.X);
            bottom = std::min(bottom, p.Y);
            top = std::max(top, p.Y);
        }
    }
    shape.Pixels = {left, bottom, right - left, top - bottom};
}

// True when the shape stays at least `inset` away from the area's left, lower, right and upper edge.
static bool LiesWithin(const Rectangle& shape, const Rectangle& area, const Vector4& inset) {
    return shape.X >= area.X + inset.X && shape.Y >= area.Y + inset.Y &&
           shape.X + shape.Width <= area.X + area.Width - inset.Z &&
           shape.Y + shape.Height <= area.Y + area.Height - inset.W;
}

// The number of the clip with which the shape is drawn.
int CanvasTree::ClipFor(const Node& node, const PaintedShape& shape) {
    const Clip& mask = _clips[static_cast<std::size_t>(node.Clip)];
    if (shape.Radius > 0) {  // its round corners need a clip of their own
        const Clip own{.Pixels = mask.Pixels,
                       .Rounded = shape.Pixels,
                       .Radius = shape.Radius * shape.Scale,
                       .Soft = mask.Soft,
                       .Fades = mask.Fades};
        _clips.push_back(own);
        return static_cast<int>(_clips.size()) - 1;
    }
    // A shape that the mask neither cuts nor fades is drawn with the whole screen as its clip. So it can be in one
    // batch with its neighbours outside of the mask.
    const float corner = mask.Radius * 0.3f;  // a round corner cuts off 1 - 1/sqrt(2) of its radius
    const bool isUncut = LiesWithin(shape.Pixels, mask.Pixels, {corner, corner, corner, corner});
    const bool isUnfaded = mask.Fades == Vector4{} || LiesWithin(shape.Pixels, mask.Soft, mask.Fades);
    return isUncut && isUnfaded ? WholeScreen : node.Clip;
}

void CanvasTree::AddToBatch(PaintedShape& shape, int clip) {
    const int count = static_cast<int>(shape.Quads.size());
    if (_batches.empty() || _batches.back().Clip != clip || _batches.back().Picture != shape.Picture)
        _batches.push_back({shape.Picture, clip, static_cast<int>(_quads), 0});
    _batches.back().Count += count;
    _quads += static_cast<std::uint32_t>(count);
}

void CanvasTree::GatherVertices(bool copyAll) {
    _vertices.resize(_quads * 4);
    // Upload will send all corners from the first changed one to the last, in one go. It also sends the unchanged
    // corners between them, because that costs less than a second upload.
    for (PaintedShape* shape : _drawn) {
        if (!copyAll && !shape->MustUpload) continue;
        shape->MustUpload = false;
        const std::size_t start = shape->First * 4;
        std::copy(shape->Vertices.begin(), shape->Vertices.end(),
                  _vertices.begin() + static_cast<std::ptrdiff_t>(start));
        _changedFrom = std::min(_changedFrom, start);
        _changedTo = std::max(_changedTo, start + shape->Vertices.size());
    }
    _allChanged = _allChanged || copyAll;
}

void CanvasTree::Upload() {
    const std::size_t first = _changedFrom, last = std::min(_changedTo, _vertices.size());
    _changedFrom = _vertices.size();
    _changedTo = 0;
    if (first >= last) return;
    ++Canvas::Counting().Uploads;
    // Each corner has its place, its point in the texture, and its colour.
    if (!_buffer)
        _buffer = std::make_unique<VertexBuffer>(
            sizeof(CanvasVertex), std::vector<VertexBuffer::Attribute>{{0, 2}, {8, 2}, {16, 4, VertexBuffer::Bytes}});
    if (_allChanged)
        _buffer->SetVertices(_vertices);
    else
        _buffer->ChangeVertexBytes(first * sizeof(CanvasVertex),
                                   std::as_bytes(std::span(_vertices).subspan(first, last - first)));
    _allChanged = false;
    if (_quads > _indexedQuads) UploadIndices();
}

void CanvasTree::UploadIndices() {
    _indexedQuads = std::max(256u, _quads * 3 / 2);  // more than are needed now, so that this is rare
    std::vector<std::uint32_t> indices;
    indices.reserve(_indexedQuads * 6);
    for (std::uint32_t corner = 0; corner < _indexedQuads * 4; corner += 4)
        for (std::uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u})  // two triangles
            indices.push_back(corner + i);
    _buffer->SetIndices(indices);
}

void CanvasTree::Draw(float opacity) {
    Upload();
    if (_batches.empty()) return;
    const Vector2 screen = Canvas::ScreenSize();
    Renderer::SetBlend(Blend::Premultiplied);
    for (const Batch& batch : _batches) {
        const Clip& clip = _clips[static_cast<std::size_t>(batch.Clip)];
        const bool isPlain = clip.Radius <= 0 && clip.Fades == Vector4{} && !batch.Picture;
        Shader& shader = Shader::Named(isPlain ? "canvas" : "canvas-masked");
        Texture& picture = batch.Picture ? *batch.Picture : Atlas::Instance().Picture();
        // Points in the atlas are counted in texels, and those in other textures from 0 to 1.
        const Vector2 texels = batch.Picture ? Vector2{1, 1} : Atlas::Instance().Size();
        shader.Use();
        shader.Set("Screen", Vector2{2 / screen.X, 2 / screen.Y});
        shader.Set("Texel", Vector2{1 / texels.X, 1 / texels.Y});
        shader.Set("Picture", picture);
        shader.Set("Opacity", opacity);
        if (!isPlain) {
            SetMask(shader, clip);
            // In the atlas, colours are multiplied by their opacity. In other textures they aren't yet.
            shader.Set("IsStraight", batch.Picture ? 1.0f : 0.0f);
        }
        Renderer::SetClip(batch.Clip == WholeScreen ? nullptr : &clip.Pixels);
        _buffer->Draw(batch.First * 6, batch.Count * 6);
        ++Canvas::Counting().Batches;
    }
    Renderer::SetClip(nullptr);
}

// Tells the shader of round corners and fading edges. Where there are none, the edges lie beyond the screen.
void CanvasTree::SetMask(Shader& shader, const Clip& clip) {
    const Vector2 screen = Canvas::ScreenSize();
    const Rectangle rounded = clip.Radius > 0 ? clip.Rounded : Rectangle{-9, -9, screen.X + 18, screen.Y + 18};
    const Vector2 center = rounded.Center();
    shader.Set("Mask", Vector4{center.X, center.Y, rounded.Width / 2, rounded.Height / 2});
    shader.Set("Radius", std::min({clip.Radius, rounded.Width / 2, rounded.Height / 2}));

    const bool isSoft = clip.Fades != Vector4{};
    const Rectangle soft = isSoft ? clip.Soft : Rectangle{-1, -1, screen.X + 2, screen.Y + 2};
    shader.Set("SoftEdges", Vector4{soft.X, soft.Y, soft.X + soft.Width, soft.Y + soft.Height});
    constexpr float hard = 0.001f;  // the shader divides by the width of a fade
    const Vector4& fades = clip.Fades;
    shader.Set("Fades", Vector4{std::max(fades.X, hard), std::max(fades.Y, hard), std::max(fades.Z, hard),
                                std::max(fades.W, hard)});
}

Graphic* CanvasTree::Hit(Vector2 pixels) const {
    for (std::size_t i = _nodes.size(); i-- > 0;) {  // from the front to the back
        const Node& node = _nodes[i];
        const Graphic* shown = node.Shown;
        const bool takesTouches = shown && shown->TouchTarget && shown->Enabled() && shown->Owner().IsActive();
        if (takesTouches && node.Place->ContainsScreenPoint(pixels) && DoTouchesReach(node, pixels)) return node.Shown;
    }
    return nullptr;
}

bool CanvasTree::DoTouchesReach(const Node& node, Vector2 pixels) const {
    // In a group whose BlocksTouches is false, touches go through everything to what lies behind.
    const auto letsThrough = [](const CanvasGroup* group) { return group->Enabled() && !group->BlocksTouches; };
    for (const Node* at = &node; at; at = at->Parent < 0 ? nullptr : &_nodes[static_cast<std::size_t>(at->Parent)]) {
        const bool isCutOff = at->Cut && at->Cut->Enabled() && !at->Place->ContainsScreenPoint(pixels);
        if (isCutOff || (at->Group && letsThrough(at->Group))) return false;
    }
    return std::ranges::none_of(_groupsAbove, letsThrough);
}

}  // namespace engine
