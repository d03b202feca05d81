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

using Pixels = std::vector<std::uint32_t>;

static constexpr std::size_t Large = 1 << 16;  // pixels: memory for fewer comes fast
static constexpr int DeepestSprite = 4;        // sprites that may stand inside of each other

// Fresh memory can cost more time than the drawing itself: the pixels of the two largest drawings that are gone are
// used again.
static std::array<Pixels, 2>& Spare() {
    static auto& spare = *new std::array<Pixels, 2>;
    return spare;
}

static void GiveBack(void* pixels) {
    const std::unique_ptr<Pixels> gone(static_cast<Pixels*>(pixels));
    Pixels& smallest = *std::ranges::min_element(Spare(), {}, &Pixels::capacity);
    if (smallest.capacity() < gone->capacity()) smallest.swap(*gone);
}

static cairo_surface_t* MakeSurface(int width, int height) {
    auto pixels = std::make_unique<Pixels>();
    const std::size_t count = static_cast<std::size_t>(width) * static_cast<std::size_t>(height);
    if (count >= Large) pixels->swap(*std::ranges::max_element(Spare(), {}, &Pixels::capacity));
    pixels->assign(count, 0);
    cairo_surface_t* surface = cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels->data()),
                                                                   CAIRO_FORMAT_ARGB32, width, height, width * 4);
    static const cairo_user_data_key_t memory{};
    cairo_surface_set_user_data(surface, &memory, pixels.release(), GiveBack);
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

// Three passes of a moving average come close to a round blur.
void Drawing::Blur(float pixels) {
    const int reach = static_cast<int>(std::lround(pixels * 0.6f));  // of each pass, to both sides
    if (reach < 1) return;
    std::uint32_t* all = Pixels();
    const int width = 2 * reach + 1;
    // Multiplying by `share` and dropping 32 bits divides by the width, but much faster.
    const std::uint64_t share = (std::uint64_t{1} << 32) / static_cast<unsigned>(width) + 1;
    std::vector<std::uint32_t> line;
    const auto pass = [&](std::uint32_t* first, int count, int step) {
        // The line has room for empty pixels beyond both ends.
        line.assign(static_cast<std::size_t>(count + width + 1), 0);
        std::uint32_t* const before = line.data() + reach + 1;
        std::uint32_t any = 0;
        for (int i = 0; i < count; ++i)
            any |= before[i] = std::exchange(first[static_cast<std::ptrdiff_t>(i) * step], 0);
        // Channels without any colour need no work: of a black shadow, only the opacity is blurred.
        for (int shift = 0; shift < 32; shift += 8) {
            if ((any >> shift & 0xff) == 0) continue;
            std::uint32_t sum = static_cast<unsigned>(reach);  // half the width, so that the average is rounded
            for (int i = 0; i < reach; ++i) sum += before[i] >> shift & 0xff;
            for (int i = 0; i < count; ++i) {
                sum += (before[i + reach] >> shift & 0xff) - (before[i - reach - 1] >> shift & 0xff);
                first[static_cast<std::ptrdiff_t>(i) * step] |= static_cast<std::uint32_t>(sum * share >> 32) << shift;
            }
        }
    };
    const int row = RowLength();
    for (int repeat = 0; repeat < 3; ++repeat) {
        for (int y = 0; y < _height; ++y) pass(all + static_cast<std::ptrdiff_t>(y) * row, _width, 1);
        for (int x = 0; x < _width; ++x) pass(all + x, _height, row);
    }
    cairo_surface_mark_dirty(_surface.get());
}

void Drawing::MakeGrey() {
    std::uint32_t* all = Pixels();
    // How bright red, green and blue are to the eye, in parts of 256: 77, 150 and 29.
    for (int i = 0; i < RowLength() * _height; ++i) {
        const std::uint32_t p = all[i];
        const std::uint32_t grey = (((p >> 16) & 0xff) * 77 + ((p >> 8) & 0xff) * 150 + (p & 0xff) * 29) >> 8;
        all[i] = (p & 0xff000000) | (grey << 16) | (grey << 8) | grey;
    }
    cairo_surface_mark_dirty(_surface.get());
}

namespace {

struct Box {
    double X, Y, Width, Height;
};

void OutlineBox(cairo_t* pen, const SpriteLayer& layer, Box box) {
    double radii[4];
    for (std::size_t i = 0; i < 4; ++i)
        radii[i] = std::clamp<double>(i < layer.Corners.size() ? layer.Corners[i] : layer.Radius, 0.0,
                                      std::min(box.Width, box.Height) / 2);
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

void Outline(cairo_t* pen, const SpriteLayer& layer, Box box, Vector2 natural) {
    cairo_new_path(pen);
    cairo_save(pen);
    if (layer.Rotation != 0) {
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
            // Path data stand in the sprite's natural size.
            cairo_translate(pen, box.X, box.Y);
            cairo_scale(pen, box.Width / static_cast<double>(natural.X), box.Height / static_cast<double>(natural.Y));
            if (!AddSvgPath(pen, layer.Path)) LogWarning("damaged path in a sprite: " + layer.Path.substr(0, 40));
            break;
        case SpriteShape::Icon: {
            const double side = std::min(box.Width, box.Height);
            AddIconPath(pen, layer.Icon, box.X + (box.Width - side) / 2, box.Y + (box.Height - side) / 2, side);
            break;
        }
        case SpriteShape::Sprite:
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
    const double x = box.X + box.Width / 2, y = box.Y + box.Height / 2;
    const double angle = static_cast<double>(layer.Angle) * M_PI / 180;
    const double dx = std::sin(angle) * box.Width / 2, dy = std::cos(angle) * box.Height / 2;
    cairo_pattern_t* pattern = layer.Radial
                                   ? cairo_pattern_create_radial(x, y, 0, x, y, std::max(box.Width, box.Height) / 2)
                                   : cairo_pattern_create_linear(x - dx, y - dy, x + dx, y + dy);
    AddStop(pattern, 0, from, layer.Opacity);
    AddStop(pattern, 1, *layer.FillTo, layer.Opacity);
    cairo_set_source(pen, pattern);
    cairo_pattern_destroy(pattern);
}

Box BoxOf(const SpriteLayer& layer, Vector2 size) {
    const auto& inset = layer.Inset;
    return {inset[0], inset[1], std::max(0.0f, size.X - inset[0] - inset[2]),
            std::max(0.0f, size.Y - inset[1] - inset[3])};
}

struct DrawnKind {
    DrawFunction Draw;
    PrepareFunction Prepare;
};
std::map<std::string, DrawnKind, std::less<>>& DrawnKinds() {
    static std::map<std::string, DrawnKind, std::less<>> kinds;
    return kinds;
}

// What "KIND:NAME" stands for in a layer.
struct DrawnName {
    const DrawnKind* Kind;  // null when no code draws pictures of that kind
    std::string_view Name;
};
DrawnName ReadDrawnName(std::string_view text) {
    const std::size_t colon = std::min(text.find(':'), text.size());
    const auto kind = DrawnKinds().find(text.substr(0, colon));
    if (kind == DrawnKinds().end()) return {nullptr, {}};
    return {&kind->second, text.substr(std::min(colon + 1, text.size()))};
}

// False when no code draws that picture.
bool DrawByCode(cairo_t* pen, const std::string& kindAndName, Box box, float opacity) {
    const auto [kind, name] = ReadDrawnName(kindAndName);
    if (!kind) return false;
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

void DrawLayers(cairo_t* pen, const Sprite& sprite, Vector2 size, int depth);

void DrawLayer(cairo_t* pen, const Sprite& sprite, const SpriteLayer& layer, Vector2 size, int depth) {
    const Box box = BoxOf(layer, size);
    if (layer.Shape == SpriteShape::Sprite) {
        if (DrawByCode(pen, layer.Sprite, box, layer.Opacity)) return;
        const Sprite* inner = depth < DeepestSprite ? Sprite::Find(layer.Sprite) : nullptr;
        if (!inner) return;
        const double scale =
            std::min(box.Width / static_cast<double>(inner->Size.X), box.Height / static_cast<double>(inner->Size.Y));
        cairo_save(pen);
        cairo_translate(pen, box.X + (box.Width - static_cast<double>(inner->Size.X) * scale) / 2,
                        box.Y + (box.Height - static_cast<double>(inner->Size.Y) * scale) / 2);
        cairo_scale(pen, scale, scale);
        DrawLayers(pen, *inner, inner->Size, depth + 1);
        cairo_restore(pen);
        return;
    }
    if (layer.Fill) {
        Outline(pen, layer, box, sprite.Size);
        SetFill(pen, layer, box);
        cairo_fill(pen);
    }
    if (layer.Stroke) {
        Outline(pen, layer, box, sprite.Size);
        cairo_set_source_rgba(pen, layer.Stroke->R, layer.Stroke->G, layer.Stroke->B, layer.Stroke->A * layer.Opacity);
        cairo_set_line_width(pen, layer.StrokeWidth);
        cairo_set_line_join(pen, CAIRO_LINE_JOIN_ROUND);
        cairo_set_line_cap(pen, CAIRO_LINE_CAP_ROUND);
        cairo_stroke(pen);
    }
}

// A blurred layer by itself, and all that it depends on.
struct BlurredLayer {
    SpriteLayer Layer;
    Vector2 Natural, Size;
    std::array<double, 6> Matrix;
    std::shared_ptr<Drawing> Picture;
};

// The cards of a page differ in their colours, but not in their shadows, so the last few blurred layers are kept.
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
               other.Size == size && other.Natural == sprite.Size && other.Layer == layer;
    });
    if (same != recent.end()) return same->Picture;

    const auto alone = std::make_shared<Drawing>(width, height);
    cairo_set_matrix(alone->Pen(), &matrix);
    DrawLayer(alone->Pen(), sprite, layer, size, depth);
    alone->Blur(layer.Blur * static_cast<float>(std::hypot(matrix.xx, matrix.yx)));
    if (static_cast<std::size_t>(width) * static_cast<std::size_t>(height) >= Large) return alone;  // too much to keep
    if (recent.size() == kept) recent.pop_back();
    recent.emplace_front(layer, sprite.Size, size, numbers, alone);
    return alone;
}

void DrawBlurred(cairo_t* pen, const Sprite& sprite, const SpriteLayer& layer, Vector2 size, int depth) {
    const std::shared_ptr<Drawing> alone = BlurLayer(pen, sprite, layer, size, depth);
    cairo_save(pen);
    cairo_identity_matrix(pen);
    cairo_set_source_surface(pen, alone->Surface(), 0, 0);
    cairo_paint(pen);
    cairo_restore(pen);
}

void DrawLayers(cairo_t* pen, const Sprite& sprite, Vector2 size, int depth) {
    for (const SpriteLayer& layer : sprite.Layers) {
        cairo_save(pen);
        if (layer.Inside) {
            Outline(pen, sprite.Layers[0], BoxOf(sprite.Layers[0], size), sprite.Size);
            cairo_clip(pen);
        }
        (layer.Blur > 0 ? DrawBlurred : DrawLayer)(pen, sprite, layer, size, depth);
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
    return std::ranges::any_of(sprite.Layers, [](const SpriteLayer& layer) {
        const auto [kind, name] = ReadDrawnName(layer.Sprite);
        return kind && kind->Prepare && kind->Prepare(name);
    });
}

Drawing DrawSprite(const Sprite& sprite, Vector2 size, float scale, bool greyscale) {
    const float margin = sprite.MarginAt(size);
    const Vector2 whole = size + Vector2{2 * margin, 2 * margin};
    Drawing drawing(static_cast<int>(std::lround(whole.X * scale)), static_cast<int>(std::lround(whole.Y * scale)));
    cairo_t* pen = drawing.Pen();
    cairo_scale(pen, drawing.Width() / static_cast<double>(whole.X), drawing.Height() / static_cast<double>(whole.Y));
    cairo_translate(pen, margin, margin);
    if (sprite.IsSliced()) {
        DrawLayers(pen, sprite, size, 0);  // its edges keep their size
    } else {
        cairo_scale(pen, static_cast<double>(size.X / sprite.Size.X), static_cast<double>(size.Y / sprite.Size.Y));
        DrawLayers(pen, sprite, sprite.Size, 0);
    }
    if (greyscale) drawing.MakeGrey();
    return drawing;
}

}  // namespace engine
