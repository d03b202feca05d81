#include "engine/ui/Drawing.h"

#include <cairo.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <deque>
#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "engine/base/Log.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/text/IconFont.h"
#include "engine/ui/text/SvgPath.h"

namespace engine {

// The memory of a drawing's pixels. From `Large` pixels on, fresh memory can cost more time than the drawing itself. So
// the memory of the two largest drawings that are gone is kept, and used again.
using PixelMemory = std::vector<std::uint32_t>;
static constexpr std::size_t Large = 1 << 16;

static std::array<PixelMemory, 2>& Spare() {
    static auto& spare = *new std::array<PixelMemory, 2>;
    return spare;
}

// Called with a drawing's PixelMemory when the drawing is gone.
static void GiveBack(void* memory) {
    const std::unique_ptr<PixelMemory> gone(static_cast<PixelMemory*>(memory));
    PixelMemory& smallest = *std::ranges::min_element(Spare(), {}, &PixelMemory::capacity);
    // After the swap, the larger memory is kept, and `gone` frees the smaller one.
    if (smallest.capacity() < gone->capacity()) smallest.swap(*gone);
}

static cairo_surface_t* MakeSurface(int width, int height) {
    auto pixels = std::make_unique<PixelMemory>();
    const std::size_t count = static_cast<std::size_t>(width) * static_cast<std::size_t>(height);
    if (count >= Large) pixels->swap(*std::ranges::max_element(Spare(), {}, &PixelMemory::capacity));
    pixels->assign(count, 0);
    cairo_surface_t* surface = cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels->data()),
                                                                   CAIRO_FORMAT_ARGB32, width, height, width * 4);
    static const cairo_user_data_key_t key{};
    cairo_surface_set_user_data(surface, &key, pixels.release(), GiveBack);
    return surface;
}

Drawing::Drawing(int width, int height)
    : _width(std::max(1, width)),
      _height(std::max(1, height)),
      _surface(MakeSurface(_width, _height)),
      _pen(cairo_create(_surface.get())) {}

void Drawing::Release::operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
void Drawing::Release::operator()(cairo_t* pen) const { cairo_destroy(pen); }

int Drawing::RowLength() const { return cairo_image_surface_get_stride(_surface.get()) / 4; }

std::uint32_t* Drawing::Pixels() {
    cairo_surface_flush(_surface.get());
    return reinterpret_cast<std::uint32_t*>(cairo_image_surface_get_data(_surface.get()));
}
const std::uint32_t* Drawing::Pixels() const { return const_cast<Drawing*>(this)->Pixels(); }

// Replaces each pixel of a line by the average of itself and the `reach` pixels on both sides. The line begins at
// `first`, and its next pixel lies `step` further. `memory` is only there to be used again for the next line.
static void BlurLine(std::uint32_t* first, int count, std::ptrdiff_t step, int reach,
                     std::vector<std::uint32_t>& memory) {
    const int width = 2 * reach + 1;
    // `original` is a copy of the line. Empty pixels lie before its first pixel and after its last one.
    memory.assign(static_cast<std::size_t>(count + width + 1), 0);
    std::uint32_t* const original = memory.data() + reach + 1;
    std::uint32_t all = 0;  // the bits that are set in any pixel
    for (int i = 0; i < count; ++i) {
        std::uint32_t& pixel = first[i * step];
        original[i] = pixel;
        all |= pixel;
        pixel = 0;
    }
    // Multiplying by `share` and dropping 32 bits divides by the width, but much faster.
    const std::uint64_t share = (std::uint64_t{1} << 32) / static_cast<unsigned>(width) + 1;
    // A pixel holds opacity, red, green and blue, 8 bits each.
    for (int shift = 0; shift < 32; shift += 8) {
        const bool isEmpty = (all >> shift & 0xff) == 0;  // as the colours of a black shadow are
        if (isEmpty) continue;
        const auto valueAt = [&](int i) { return original[i] >> shift & 0xff; };
        std::uint32_t sum = static_cast<unsigned>(reach);  // half the width, so that the average is rounded
        for (int i = 0; i < reach; ++i) sum += valueAt(i);
        for (int i = 0; i < count; ++i) {
            sum += valueAt(i + reach) - valueAt(i - reach - 1);
            first[i * step] |= static_cast<std::uint32_t>(sum * share >> 32) << shift;
        }
    }
}

void Drawing::Blur(float pixels) {
    // Each line is averaged three times, which comes close to a round blur. Each average carries the colours farther,
    // so a single one reaches less far than `pixels`.
    constexpr int averages = 3;
    const int reach = static_cast<int>(std::lround(pixels * 0.6f));
    if (reach < 1) return;
    std::uint32_t* all = Pixels();
    const int row = RowLength();
    std::vector<std::uint32_t> memory;
    for (int i = 0; i < averages; ++i) {
        for (int y = 0; y < _height; ++y)
            BlurLine(all + static_cast<std::ptrdiff_t>(y) * row, _width, 1, reach, memory);
        for (int x = 0; x < _width; ++x) BlurLine(all + x, _height, row, reach, memory);
    }
    cairo_surface_mark_dirty(_surface.get());
}

void Drawing::MakeGrey() {
    std::uint32_t* all = Pixels();
    for (int i = 0; i < RowLength() * _height; ++i) {
        const std::uint32_t red = all[i] >> 16 & 0xff, green = all[i] >> 8 & 0xff, blue = all[i] & 0xff;
        // The three numbers say how bright each colour is to the eye, in parts of 256.
        const std::uint32_t grey = (red * 77 + green * 150 + blue * 29) >> 8;
        const std::uint32_t opacity = all[i] & 0xff000000;
        all[i] = opacity | grey << 16 | grey << 8 | grey;
    }
    cairo_surface_mark_dirty(_surface.get());
}

namespace {

// A sprite is a stack of layers, the lowest first. Each layer shows a shape, another sprite, or a picture that code
// draws. All lengths are in the sprite's units: the pen turns them into pixels.

struct Box {
    double X, Y, Width, Height;
};

// `size` is the size of the whole sprite.
Box BoxOf(const SpriteLayer& layer, Vector2 size) {
    const auto [left, top, right, bottom] = layer.Inset;
    return {left, top, std::max(0.0f, size.X - left - right), std::max(0.0f, size.Y - top - bottom)};
}

void OutlineBox(cairo_t* pen, const SpriteLayer& layer, Box box) {
    const double largest = std::min(box.Width, box.Height) / 2;
    double radii[4];
    for (std::size_t i = 0; i < 4; ++i) {
        const float radius = i < layer.Corners.size() ? layer.Corners[i] : layer.Radius;
        radii[i] = std::clamp<double>(radius, 0.0, largest);
    }
    // The corners' centres, from the upper left clockwise.
    const double centers[4][2] = {{box.X + radii[0], box.Y + radii[0]},
                                  {box.X + box.Width - radii[1], box.Y + radii[1]},
                                  {box.X + box.Width - radii[2], box.Y + box.Height - radii[2]},
                                  {box.X + radii[3], box.Y + box.Height - radii[3]}};
    cairo_new_sub_path(pen);
    for (int i = 0; i < 4; ++i)
        cairo_arc(pen, centers[i][0], centers[i][1], radii[i], M_PI + i * M_PI / 2, M_PI + (i + 1) * M_PI / 2);
    cairo_close_path(pen);
}

// Makes the layer's shape the pen's path. `spriteSize` is the size for which the sprite was designed.
void Outline(cairo_t* pen, const SpriteLayer& layer, Box box, Vector2 spriteSize) {
    cairo_new_path(pen);
    cairo_save(pen);
    if (layer.Rotation != 0) {  // around the middle of the box
        cairo_translate(pen, box.X + box.Width / 2, box.Y + box.Height / 2);
        cairo_rotate(pen, layer.Rotation * M_PI / 180);
        cairo_translate(pen, -box.X - box.Width / 2, -box.Y - box.Height / 2);
    }
    switch (layer.Shape) {
        case SpriteShape::Box:
            OutlineBox(pen, layer, box);
            break;
        case SpriteShape::Ellipse:
            cairo_translate(pen, box.X + box.Width / 2, box.Y + box.Height / 2);
            cairo_scale(pen, box.Width / 2, box.Height / 2);
            cairo_new_sub_path(pen);
            cairo_arc(pen, 0, 0, 1, 0, 2 * M_PI);
            break;
        case SpriteShape::Path:
            // A path is written for a box as large as the whole sprite. Here it is scaled to the layer's own box.
            cairo_translate(pen, box.X, box.Y);
            cairo_scale(pen, box.Width / static_cast<double>(spriteSize.X),
                        box.Height / static_cast<double>(spriteSize.Y));
            if (!AddSvgPath(pen, layer.Path)) LogWarning("damaged path in a sprite: " + layer.Path.substr(0, 40));
            break;
        case SpriteShape::Icon: {
            const double side = std::min(box.Width, box.Height);
            AddIconPath(pen, layer.Icon, box.X + (box.Width - side) / 2, box.Y + (box.Height - side) / 2, side);
            break;
        }
        case SpriteShape::Sprite:  // has no outline
            break;
    }
    cairo_restore(pen);
}

void AddStop(cairo_pattern_t* pattern, double at, Color color, float opacity) {
    cairo_pattern_add_color_stop_rgba(pattern, at, color.R, color.G, color.B, color.A * opacity);
}

void SetFill(cairo_t* pen, const SpriteLayer& layer, Box box) {
    const Color from = *layer.Fill;
    if (!layer.FillTo) {
        cairo_set_source_rgba(pen, from.R, from.G, from.B, from.A * layer.Opacity);
        return;
    }
    // The colour changes from Fill to FillTo. A radial blend begins in the middle of the box and ends at its edge. Any
    // other blend runs straight across the box: from top to bottom when Angle is 0.
    const double x = box.X + box.Width / 2, y = box.Y + box.Height / 2;
    cairo_pattern_t* blend = nullptr;
    if (layer.Radial) {
        blend = cairo_pattern_create_radial(x, y, 0, x, y, std::max(box.Width, box.Height) / 2);
    } else {
        const double angle = static_cast<double>(layer.Angle) * M_PI / 180;
        const double dx = std::sin(angle) * box.Width / 2, dy = std::cos(angle) * box.Height / 2;
        blend = cairo_pattern_create_linear(x - dx, y - dy, x + dx, y + dy);
    }
    AddStop(blend, 0, from, layer.Opacity);
    AddStop(blend, 1, *layer.FillTo, layer.Opacity);
    cairo_set_source(pen, blend);
    cairo_pattern_destroy(blend);
}

void DrawShape(cairo_t* pen, const SpriteLayer& layer, Box box, Vector2 spriteSize) {
    if (layer.Fill) {
        Outline(pen, layer, box, spriteSize);
        SetFill(pen, layer, box);
        cairo_fill(pen);
    }
    if (layer.Stroke) {
        Outline(pen, layer, box, spriteSize);
        cairo_set_source_rgba(pen, layer.Stroke->R, layer.Stroke->G, layer.Stroke->B, layer.Stroke->A * layer.Opacity);
        cairo_set_line_width(pen, layer.StrokeWidth);
        cairo_set_line_join(pen, CAIRO_LINE_JOIN_ROUND);
        cairo_set_line_cap(pen, CAIRO_LINE_CAP_ROUND);
        cairo_stroke(pen);
    }
}

// Code that draws pictures of one kind, for example of cars.
struct DrawnKind {
    DrawFunction Draw;
    PrepareFunction Prepare;
};
// By the kind's name.
std::map<std::string, DrawnKind, std::less<>>& DrawnKinds() {
    static std::map<std::string, DrawnKind, std::less<>> kinds;
    return kinds;
}

// What a layer's "KIND:NAME" stands for. Kind is null when no code draws pictures of that kind.
struct DrawnName {
    const DrawnKind* Kind;
    std::string_view Name;
};
DrawnName ReadDrawnName(std::string_view text) {
    const std::size_t colon = text.find(':');
    const auto kind = DrawnKinds().find(text.substr(0, colon));
    if (kind == DrawnKinds().end()) return {nullptr, {}};
    const bool hasName = colon != std::string_view::npos;
    return {&kind->second, hasName ? text.substr(colon + 1) : std::string_view()};
}

// False when no code draws that picture.
bool DrawByCode(cairo_t* pen, const std::string& kindAndName, Box box, float opacity) {
    const auto [kind, name] = ReadDrawnName(kindAndName);
    if (!kind) return false;
    // The code draws in exactly the pixels that the box will cover.
    double width = box.Width, height = box.Height;
    cairo_user_to_device_distance(pen, &width, &height);
    Drawing drawing(static_cast<int>(std::ceil(std::abs(width))), static_cast<int>(std::ceil(std::abs(height))));
    kind->Draw(name, drawing);
    cairo_surface_mark_dirty(drawing.Surface());
    cairo_save(pen);
    cairo_translate(pen, box.X, box.Y);
    cairo_scale(pen, box.Width / drawing.Width(), box.Height / drawing.Height());
    cairo_set_source_surface(pen, drawing.Surface(), 0, 0);
    cairo_paint_with_alpha(pen, opacity);
    cairo_restore(pen);
    return true;
}

// Draws all layers of a sprite, in a rectangle of that size. Mostly `size` is the sprite's own size, and the pen
// stretches the picture as a whole. But of a sliced sprite only the middle may be stretched. For such a sprite, `size`
// is the size that it has on the screen. `depth` is the number of sprites that contain this one.
void DrawLayers(cairo_t* pen, const Sprite& sprite, Vector2 size, int depth);

// Puts the sprite into the middle of the box, as large as it fits.
void DrawInnerSprite(cairo_t* pen, const Sprite& sprite, Box box, int depth) {
    const auto width = static_cast<double>(sprite.Size.X), height = static_cast<double>(sprite.Size.Y);
    const double scale = std::min(box.Width / width, box.Height / height);
    cairo_save(pen);
    cairo_translate(pen, box.X + (box.Width - width * scale) / 2, box.Y + (box.Height - height * scale) / 2);
    cairo_scale(pen, scale, scale);
    DrawLayers(pen, sprite, sprite.Size, depth);
    cairo_restore(pen);
}

void DrawLayer(cairo_t* pen, const Sprite& sprite, const SpriteLayer& layer, Vector2 size, int depth) {
    const Box box = BoxOf(layer, size);
    if (layer.Shape != SpriteShape::Sprite) return DrawShape(pen, layer, box, sprite.Size);
    if (DrawByCode(pen, layer.Sprite, box, layer.Opacity)) return;
    constexpr int deepest = 4;  // a sprite that contains itself must come to an end
    const Sprite* inner = depth < deepest ? Sprite::Find(layer.Sprite) : nullptr;
    if (inner) DrawInnerSprite(pen, *inner, box, depth + 1);
}

// `Picture` shows a single layer, blurred. The other fields are everything on which this picture depends: while they
// are the same, the picture can be used again.
struct BlurredLayer {
    std::shared_ptr<Drawing> Picture;
    SpriteLayer Layer;
    Vector2 SpriteSize, Size;
    std::array<double, 6> Matrix;  // how the pen turned units into pixels
};

// Returns a drawing as large as the pen's that shows only this layer, blurred. The last few of these drawings are kept
// and returned again: the cards of a page, for example, have different colours, but the same shadow.
std::shared_ptr<Drawing> BlurLayer(cairo_t* pen, const Sprite& sprite, const SpriteLayer& layer, Vector2 size,
                                   int depth) {
    constexpr std::size_t kept = 8;                       // layers
    static auto& recent = *new std::deque<BlurredLayer>;  // the newest first
    cairo_surface_t* target = cairo_get_target(pen);
    const int width = cairo_image_surface_get_width(target), height = cairo_image_surface_get_height(target);
    cairo_matrix_t matrix;
    cairo_get_matrix(pen, &matrix);
    const auto numbers = std::bit_cast<std::array<double, 6>>(matrix);  // can be compared
    const auto same = std::ranges::find_if(recent, [&](const BlurredLayer& other) {
        return other.Picture->Width() == width && other.Picture->Height() == height && other.Matrix == numbers &&
               other.Size == size && other.SpriteSize == sprite.Size && other.Layer == layer;
    });
    if (same != recent.end()) return same->Picture;

    const auto picture = std::make_shared<Drawing>(width, height);
    cairo_set_matrix(picture->Pen(), &matrix);
    DrawLayer(picture->Pen(), sprite, layer, size, depth);
    const double pixelsPerUnit = std::hypot(matrix.xx, matrix.yx);
    picture->Blur(layer.Blur * static_cast<float>(pixelsPerUnit));

    const bool isLarge = static_cast<std::size_t>(width) * static_cast<std::size_t>(height) >= Large;
    if (isLarge) return picture;  // would take too much memory to keep
    if (recent.size() == kept) recent.pop_back();
    recent.emplace_front(picture, layer, sprite.Size, size, numbers);
    return picture;
}

void DrawBlurred(cairo_t* pen, const Sprite& sprite, const SpriteLayer& layer, Vector2 size, int depth) {
    const std::shared_ptr<Drawing> picture = BlurLayer(pen, sprite, layer, size, depth);
    cairo_save(pen);
    cairo_identity_matrix(pen);  // the picture has the same pixels as the pen's drawing
    cairo_set_source_surface(pen, picture->Surface(), 0, 0);
    cairo_paint(pen);
    cairo_restore(pen);
}

void DrawLayers(cairo_t* pen, const Sprite& sprite, Vector2 size, int depth) {
    for (const SpriteLayer& layer : sprite.Layers) {
        cairo_save(pen);
        if (layer.Inside) {  // nothing of it may show outside of the first layer's shape
            const SpriteLayer& first = sprite.Layers[0];
            Outline(pen, first, BoxOf(first, size), sprite.Size);
            cairo_clip(pen);
        }
        if (layer.Blur > 0)
            DrawBlurred(pen, sprite, layer, size, depth);
        else
            DrawLayer(pen, sprite, layer, size, depth);
        cairo_restore(pen);
    }
}

}  // namespace

RegisterDrawn::RegisterDrawn(std::string kind, DrawFunction draw, PrepareFunction prepare) {
    DrawnKinds()[std::move(kind)] = {std::move(draw), std::move(prepare)};
}

bool IsDrawnByCode(const Sprite& sprite) {
    return std::ranges::any_of(sprite.Layers,
                               [](const SpriteLayer& layer) { return ReadDrawnName(layer.Sprite).Kind != nullptr; });
}

bool PrepareDrawing(const Sprite& sprite) {
    for (const SpriteLayer& layer : sprite.Layers) {
        const auto [kind, name] = ReadDrawnName(layer.Sprite);
        const bool hadWork = kind && kind->Prepare && kind->Prepare(name);
        if (hadWork) return true;  // the other layers have their turn in a later frame
    }
    return false;
}

Drawing DrawSprite(const Sprite& sprite, Vector2 size, float scale, bool greyscale) {
    const float margin = sprite.MarginAt(size);
    const Vector2 whole = size + Vector2{2 * margin, 2 * margin};
    Drawing drawing(static_cast<int>(std::lround(whole.X * scale)), static_cast<int>(std::lround(whole.Y * scale)));
    cairo_t* pen = drawing.Pen();
    cairo_scale(pen, drawing.Width() / static_cast<double>(whole.X), drawing.Height() / static_cast<double>(whole.Y));
    cairo_translate(pen, margin, margin);
    constexpr int depth = 0;
    if (sprite.IsSliced()) {
        // Only its middle may be stretched: edges and corners keep their size.
        DrawLayers(pen, sprite, size, depth);
    } else {
        cairo_scale(pen, static_cast<double>(size.X / sprite.Size.X), static_cast<double>(size.Y / sprite.Size.Y));
        DrawLayers(pen, sprite, sprite.Size, depth);
    }
    if (greyscale) drawing.MakeGrey();
    return drawing;
}

}  // namespace engine
