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

// Frames after which an element that rests, or keeps its size, is drawn again in full sharpness.
static constexpr int FramesUntilSharp = 3;

// The counts of this frame, to be written here. Others read them, by Canvas::LastFrame.
static Canvas::Counts& Counting() { return const_cast<Canvas::Counts&>(Canvas::LastFrame()); }

CanvasTree::CanvasTree(Canvas& canvas) : _canvas(canvas), _layouts(std::make_unique<LayoutRunner>()) {}
CanvasTree::~CanvasTree() = default;

void CanvasTree::Collect() {
    if (_treeVersion == Object::TreeVersion()) return;
    _treeVersion = Object::TreeVersion();
    _nodes.clear();
    _drawnBefore.clear();  // some of these shapes may be gone
    _groupsAbove.clear();
    for (const Object* at = _canvas.Owner().Parent(); at; at = at->Parent())
        if (auto* group = at->Get<CanvasGroup>()) _groupsAbove.push_back(group);
    Collect(_canvas.Owner(), -1);
    _layouts->Collect(_canvas.Owner());
}

void CanvasTree::Collect(Object& object, int parent) {
    Node node{.Parent = parent};
    std::vector<Graphic*> more;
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
            return;  // draws its tree by itself
        }
    }
    if (!node.Place) return;
    const int index = static_cast<int>(_nodes.size());
    _nodes.push_back(node);
    for (Graphic* graphic : more)
        _nodes.push_back({.Place = node.Place, .Shown = graphic, .Parent = index, .IsExtra = true});
    for (Object* child : object.Children())
        if (child->IsActive()) Collect(*child, index);
}

void CanvasTree::LayOut() {
    Collect();
    if (_nodes.empty()) return;
    Counting().LayOuts += _layouts->Run();
    _nodes[0].Place->Settle();
    _nodes[0].Size = _nodes[0].Place->ActualSize();
    for (std::size_t i = 1; i < _nodes.size(); ++i) {
        Node& node = _nodes[i];
        const Node& parent = _nodes[static_cast<std::size_t>(node.Parent)];
        if (node.IsExtra) {
            node.Size = parent.Size;
            continue;
        }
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

static bool Touches(const Rectangle& a, const Rectangle& b) {
    return a.X < b.X + b.Width && b.X < a.X + a.Width && a.Y < b.Y + b.Height && b.Y < a.Y + a.Height;
}

void CanvasTree::FindClip(Node& node) {
    node.Clip = node.Parent < 0 ? 0 : _nodes[static_cast<std::size_t>(node.Parent)].Clip;
    if (!node.Cut || !node.Cut->Enabled()) return;
    const Clip& outer = _clips[static_cast<std::size_t>(node.Clip)];
    const Matrix4& m = node.Place->Owner().World();
    const float scale = std::hypot(m.M[0].X, m.M[0].Y);  // pixels for each unit
    // Whole pixels, like the edges of pictures.
    const Rectangle exact = node.Place->ScreenRectangle();
    const float left = std::round(exact.X), right = std::round(exact.X + exact.Width);
    const float bottom = std::round(exact.Y), top = std::round(exact.Y + exact.Height);
    const Rectangle own{left, bottom, right - left, top - bottom};
    Clip clip{Intersection(outer.Pixels, own), own, node.Cut->Radius * scale, outer.Soft, outer.Fades};
    const auto* list = node.Cut->Soft > 0 ? node.Cut->Owner().Get<ScrollView>() : nullptr;
    if (list && list->Content) {
        const ScrollView::Edges beyond = list->Beyond();
        const auto fade = [&](float hidden) { return std::clamp(hidden, 0.0f, node.Cut->Soft) * scale; };
        clip.Soft = own;
        clip.Fades = {fade(beyond.Left), fade(beyond.Bottom), fade(beyond.Right), fade(beyond.Top)};
    }
    node.Clip = static_cast<int>(_clips.size());
    _clips.push_back(clip);
}

// A graphic that is fully see-through isn't drawn: it only takes touches.
bool CanvasTree::IsSeen(const Node& node) {
    return node.Shown && node.Shown->Enabled() && node.Alpha * node.Shown->Tint.A >= 0.002f;
}

void CanvasTree::StartClips() {
    const Vector2 screen = Canvas::ScreenSize();
    _clips.assign(1, {{0, 0, screen.X, screen.Y}, {}, 0});
}

void CanvasTree::AddSeen(std::vector<SeenElement>& seen) {
    const std::vector<Clip> painted = _clips;  // put back below: a closed canvas fades by drawing its last picture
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
    bool hasShifted = false;  // a shape has another place in the vertex buffer than in the last frame
    for (Node& node : _nodes) {
        FindAlpha(node);
        FindClip(node);
        if (!IsSeen(node)) continue;
        PaintNode(node);
        PaintedShape& shape = *node.Shown->_shape;
        if (shape.Vertices.empty() || !Touches(shape.Pixels, _clips[static_cast<std::size_t>(node.Clip)].Pixels))
            continue;
        hasShifted = hasShifted || shape.First != _quads;
        shape.First = _quads;
        AddToBatch(shape, ClipFor(node, shape));
        _drawn.push_back(&shape);
    }
    Counting().Elements += static_cast<int>(_drawn.size());
    const bool isSame = !hasShifted && _drawn == _drawnBefore && _vertices.size() == _quads * 4;
    _drawnBefore = _drawn;
    GatherVertices(!isSame);
}

// Pixels for each unit of the shape's picture. While something swells or shrinks, its old picture is stretched. Only in
// the frame in which it has rested for long enough does the picture get its new scale.
static float ScaleFor(const PaintedShape& shape, const Matrix4& m) {
    if (shape.FramesAtRest != FramesUntilSharp) return shape.Scale;
    const float area = std::abs(m.M[0].X * m.M[1].Y - m.M[1].X * m.M[0].Y);  // pixels of a square with sides of 1 unit
    const float now = std::sqrt(area);
    const bool hasChanged = now > 0.05f && std::abs(now - shape.Scale) > 0.004f * now;
    return hasChanged ? now : shape.Scale;
}

void CanvasTree::PaintNode(Node& node) {
    Graphic& graphic = *node.Shown;
    const bool isNew = !graphic._shape;
    if (isNew) graphic._shape = std::make_shared<PaintedShape>();
    PaintedShape& shape = *graphic._shape;

    const Object& object = graphic.Owner();
    const std::uint32_t place = object.PlaceVersion();
    const bool moved = place != shape.PlaceVersion, resized = !(node.Size == shape.Size);
    // A new element is drawn sharp at once, as one that rests.
    shape.FramesAtRest = isNew ? FramesUntilSharp : moved || resized ? 0 : shape.FramesAtRest + 1;
    shape.FramesOfSameSize = isNew ? FramesUntilSharp : resized ? 0 : shape.FramesOfSameSize + 1;
    const bool keepsSize = shape.FramesOfSameSize >= FramesUntilSharp;
    const float scale = isNew ? _canvas.PixelScale() : ScaleFor(shape, object.World());

    const bool changed = graphic.TakeChanged();
    const bool mustPaint = changed || resized || scale != shape.Scale || graphic._redraws != shape.Redraws ||
                           Atlas::Instance().Generation() != shape.AtlasGeneration || (shape.IsRough && keepsSize);
    if (mustPaint) {
        Painter painter;
        painter.Scale = scale;
        painter.IsResizing = !keepsSize && !shape.IsUnfinished;  // a picture that comes late is sharp at once
        painter.IsFirst = isNew;
        MakeShape(node, std::move(painter));
    }
    const bool snaps = shape.FramesAtRest > 0;  // to whole pixels
    const Color tint = graphic.Tint * graphic.StateTint;
    const bool looksSame = snaps == shape.IsSnapped && tint == shape.Tint && node.Alpha == shape.Alpha;
    if (!mustPaint && !moved && looksSame) return;
    shape.IsSnapped = snaps;
    shape.PlaceVersion = place;
    shape.Tint = tint;
    shape.Alpha = node.Alpha;
    Transform(node, shape);
    shape.MustUpload = true;
}

void CanvasTree::MakeShape(const Node& node, Painter painter) {
    Graphic& graphic = *node.Shown;
    PaintedShape& shape = *graphic._shape;
    shape.AtlasGeneration = Atlas::Instance().Generation();  // as it is before the atlas takes new pictures
    painter.Quads = std::move(shape.Quads);                  // the old quads only lend their memory
    painter.Quads.clear();
    graphic.Paint(painter, node.Size);
    shape.Quads = std::move(painter.Quads);
    shape.Picture = std::move(painter.Picture);
    shape.SnapTogether = painter.SnapTogether;
    shape.Radius = painter.Radius;
    shape.Size = node.Size;
    shape.Scale = painter.Scale;
    // One less never equals the count, so that an unfinished shape is painted again.
    shape.Redraws = painter.IsUnfinished ? graphic._redraws - 1 : graphic._redraws;
    shape.IsUnfinished = painter.IsUnfinished;
    shape.IsRough = painter.IsResizing;
    ++Counting().Rebuilt;
}

static std::uint32_t Premultiply(Color color) {
    const float a = Clamp01(color.A) * 255.0f;
    const auto byte = [](float x) { return static_cast<std::uint32_t>(x + 0.5f); };
    return byte(Clamp01(color.R) * a) | byte(Clamp01(color.G) * a) << 8 | byte(Clamp01(color.B) * a) << 16 |
           byte(a) << 24;
}

void CanvasTree::Transform(const Node& node, PaintedShape& shape) {
    // Where the object's pivot stands on the screen, and where its axes lead, in pixels for each unit.
    const Matrix4& m = node.Place->Owner().World();
    const Vector2 x{m.M[0].X, m.M[0].Y}, y{m.M[1].X, m.M[1].Y};
    Vector2 origin{m.M[3].X, m.M[3].Y};
    // Still and upright things stand on whole pixels, which keeps them crisp.
    const bool snaps = shape.IsSnapped && std::abs(x.Y) < 1e-4f && std::abs(y.X) < 1e-4f;
    const bool snapsCorners = snaps && !shape.SnapTogether;
    if (snaps && shape.SnapTogether) origin = {std::round(origin.X), std::round(origin.Y)};

    const Color plain = shape.Tint, kept{1, 1, 1, shape.Tint.A};
    float left = 1e9f, bottom = 1e9f, right = -1e9f, top = -1e9f;
    shape.Vertices.resize(shape.Quads.size() * 4);
    CanvasVertex* vertex = shape.Vertices.data();
    for (const PaintedQuad& quad : shape.Quads) {
        Color tint = quad.KeepsColor ? kept : plain;
        tint.A *= shape.Alpha;
        const std::uint32_t upper = Premultiply(quad.Top * tint);
        const std::uint32_t lower = quad.Bottom == quad.Top ? upper : Premultiply(quad.Bottom * tint);
        for (std::size_t i = 0; i < 4; ++i, ++vertex) {
            const bool isUpper = i == 1 || i == 2;
            Vector2 p = origin + x * quad.Corners[i].X + y * quad.Corners[i].Y;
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

// `inset` keeps the shape away from the area's left, lower, right and upper edge.
static bool LiesWithin(const Rectangle& shape, const Rectangle& area, const Vector4& inset) {
    return shape.X >= area.X + inset.X && shape.Y >= area.Y + inset.Y &&
           shape.X + shape.Width <= area.X + area.Width - inset.Z &&
           shape.Y + shape.Height <= area.Y + area.Height - inset.W;
}

int CanvasTree::ClipFor(const Node& node, const PaintedShape& shape) {
    const Clip& mask = _clips[static_cast<std::size_t>(node.Clip)];
    if (shape.Radius > 0) {  // its round corners need a clip of their own
        const Clip own{mask.Pixels, shape.Pixels, shape.Radius * shape.Scale, mask.Soft, mask.Fades};
        _clips.push_back(own);
        return static_cast<int>(_clips.size()) - 1;
    }
    // Elements that lie inside their mask need no cutting, and are drawn in one batch with their neighbours.
    const float corner = mask.Radius * 0.3f;  // a round corner cuts off 1 - 1/sqrt(2) of its radius
    const bool isUncut = LiesWithin(shape.Pixels, mask.Pixels, {corner, corner, corner, corner});
    const bool isUnfaded = mask.Fades == Vector4{} || LiesWithin(shape.Pixels, mask.Soft, mask.Fades);
    return isUncut && isUnfaded ? 0 : node.Clip;
}

void CanvasTree::AddToBatch(PaintedShape& shape, int clip) {
    const int count = static_cast<int>(shape.Quads.size());
    if (_batches.empty() || _batches.back().Clip != clip || _batches.back().Picture != shape.Picture)
        _batches.push_back({shape.Picture, clip, static_cast<int>(_quads), 0});
    _batches.back().Count += count;
    _quads += static_cast<std::uint32_t>(count);
}

void CanvasTree::GatherVertices(bool ofAll) {
    _vertices.resize(_quads * 4);
    // Changed shapes are sent together with those between them: one upload costs more than some bytes.
    for (PaintedShape* shape : _drawn) {
        if (!ofAll && !shape->MustUpload) continue;
        shape->MustUpload = false;
        const std::size_t start = shape->First * 4;
        std::copy(shape->Vertices.begin(), shape->Vertices.end(),
                  _vertices.begin() + static_cast<std::ptrdiff_t>(start));
        _changedFrom = std::min(_changedFrom, start);
        _changedTo = std::max(_changedTo, start + shape->Vertices.size());
    }
    _allChanged = _allChanged || ofAll;
}

void CanvasTree::Upload() {
    const std::size_t first = _changedFrom, last = std::min(_changedTo, _vertices.size());
    _changedFrom = _vertices.size();
    _changedTo = 0;
    if (first >= last) return;
    ++Counting().Uploads;
    // Each corner has its place, its point in the texture, and its colour.
    if (!_buffer)
        _buffer = std::make_unique<VertexBuffer>(
            sizeof(CanvasVertex), std::vector<VertexBuffer::Attribute>{{0, 2}, {8, 2}, {16, 4, VertexBuffer::Bytes}});
    if (std::exchange(_allChanged, false))
        _buffer->SetVertices(_vertices);
    else
        _buffer->ChangeVertexBytes(first * sizeof(CanvasVertex),
                                   std::as_bytes(std::span(_vertices).subspan(first, last - first)));
    if (_quads <= _indexed) return;
    _indexed = std::max(256u, _quads * 3 / 2);  // more than are needed now, so that this is rare
    std::vector<std::uint32_t> indices;
    indices.reserve(_indexed * 6);
    for (std::uint32_t corner = 0; corner < _indexed * 4; corner += 4)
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
        const bool isSoft = clip.Fades != Vector4{}, isMasked = clip.Radius > 0 || isSoft || batch.Picture;
        Shader& shader = Shader::Named(isMasked ? "canvas-masked" : "canvas");
        Texture& picture = batch.Picture ? *batch.Picture : Atlas::Instance().Picture();
        const Vector2 texels = batch.Picture ? Vector2{1, 1} : Atlas::Instance().Size();
        shader.Use();
        shader.Set("Screen", Vector2{2 / screen.X, 2 / screen.Y});
        shader.Set("Texel", Vector2{1 / texels.X, 1 / texels.Y});
        shader.Set("Picture", picture);
        shader.Set("Opacity", opacity);
        if (isMasked) {
            // What isn't rounded or faded gets edges beyond the screen.
            const Rectangle rounded = clip.Radius > 0 ? clip.Rounded : Rectangle{-9, -9, screen.X + 18, screen.Y + 18};
            const Vector2 center = rounded.Center();
            shader.Set("Mask", Vector4{center.X, center.Y, rounded.Width / 2, rounded.Height / 2});
            shader.Set("Radius", std::min({clip.Radius, rounded.Width / 2, rounded.Height / 2}));
            const Rectangle& soft = clip.Soft;
            const Vector4& fades = clip.Fades;
            constexpr float hard = 0.001f;
            shader.Set("SoftEdges", isSoft ? Vector4{soft.X, soft.Y, soft.X + soft.Width, soft.Y + soft.Height}
                                           : Vector4{-1, -1, screen.X + 1, screen.Y + 1});
            shader.Set("Fades", Vector4{std::max(fades.X, hard), std::max(fades.Y, hard), std::max(fades.Z, hard),
                                        std::max(fades.W, hard)});
            shader.Set("IsStraight", batch.Picture ? 1.0f : 0.0f);  // textures don't hold premultiplied colours
        }
        Renderer::SetClip(batch.Clip > 0 ? &clip.Pixels : nullptr);
        _buffer->Draw(batch.First * 6, batch.Count * 6);
        ++Counting().Batches;
    }
    Renderer::SetClip(nullptr);
}

Graphic* CanvasTree::Hit(Vector2 pixels) const {
    for (std::size_t i = _nodes.size(); i-- > 0;) {
        const Node& node = _nodes[i];
        const Graphic* shown = node.Shown;
        const bool takesTouches = shown && shown->TouchTarget && shown->Enabled() && shown->Owner().IsActive();
        if (!takesTouches || !node.Place->ContainsScreenPoint(pixels)) continue;
        // Above in the tree, a mask may cut the touch off, and a group may let it through to what lies behind.
        bool isReached = true;
        for (int at = static_cast<int>(i); at >= 0 && isReached; at = _nodes[static_cast<std::size_t>(at)].Parent) {
            const Node& above = _nodes[static_cast<std::size_t>(at)];
            if (above.Cut && above.Cut->Enabled()) isReached = above.Place->ContainsScreenPoint(pixels);
            if (above.Group && above.Group->Enabled()) isReached = isReached && above.Group->BlocksTouches;
        }
        for (const CanvasGroup* group : _groupsAbove)
            if (group->Enabled()) isReached = isReached && group->BlocksTouches;
        if (isReached) return node.Shown;
    }
    return nullptr;
}

}  // namespace engine
