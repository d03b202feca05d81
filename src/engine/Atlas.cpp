/*
 * Packs many small pictures into one texture, in rows called shelves that are filled from left to
 * right and stacked by `_top`. When a picture finds no place, the texture grows; at its largest
 * size it is emptied instead, and `_generation` rises. Areas handed out earlier hold through
 * growth, but not through a new generation, after which their pictures must be added again.
 */
#include "engine/Atlas.h"

#include <algorithm>

namespace engine {

static constexpr int Gap = 1;  // keeps neighbours out of each other's smoothed edges
static constexpr int FirstSize = 1024;
static constexpr int LargestSize = 2048;
static constexpr Texture::Options Smooth{Texture::Filter::Linear, false};

Atlas& Atlas::Instance() {
    static auto& atlas = *new Atlas;
    return atlas;
}

Atlas::Atlas() { StartAnew(); }

Vector2 Atlas::Size() const { return {static_cast<float>(_texture->Width()), static_cast<float>(_texture->Height())}; }

Atlas::Area Atlas::White() { return _white; }

void Atlas::StartAnew() {
    if (!_texture) _texture = Texture::Create(FirstSize, FirstSize, Smooth);
    std::fill(_texture->GetPixels().begin(), _texture->GetPixels().end(), 0u);
    _texture->Apply();
    _shelves.clear();
    _top = 0;
    // With its gap, this square fits into the empty texture at once, so `Add` doesn't call
    // `StartAnew` again. Only the inner 2 x 2 pixels are handed out, so smoothing at their edges
    // still meets white.
    const std::vector<std::uint32_t> white(16, 0xffffffff);
    const Area area = Add(4, 4, white.data(), 4);
    _white = {area.X + 1, area.Y + 1, 2, 2};
}

bool Atlas::Grow() {
    const int width = _texture->Width(), height = _texture->Height();
    if (width >= LargestSize && height >= LargestSize) return false;
    // Doubles the width first, then the height: 1024 x 1024, 2048 x 1024, 2048 x 2048. Pixels keep
    // their column and row, so areas stay valid, but coordinates divided by `Size` change.
    const bool wider = width == height;
    const auto larger = Texture::Create(wider ? width * 2 : width, wider ? height : height * 2, Smooth);
    const std::vector<std::uint32_t>& from = _texture->GetPixels();
    std::vector<std::uint32_t>& to = larger->GetPixels();
    for (int y = 0; y < height; ++y)
        std::copy_n(from.begin() + static_cast<std::ptrdiff_t>(y) * width, width,
                    to.begin() + static_cast<std::ptrdiff_t>(y) * larger->Width());
    larger->Apply();
    _texture = larger;
    return true;
}

bool Atlas::Place(int width, int height, Area& area) {
    Shelf* best = nullptr;
    // Takes the lowest shelf that fits without wasting much height: a picture 20 high accepts
    // shelves from 20 to 28. Shelves are measured against the current width, so they gain room
    // when the texture widens.
    for (Shelf& shelf : _shelves)
        if (shelf.Height >= height && shelf.Height <= height * 5 / 4 + 3 && shelf.Used + width <= _texture->Width() &&
            (!best || shelf.Height < best->Height))
            best = &shelf;
    if (!best) {
        if (width > _texture->Width() || _top + height > _texture->Height()) return false;
        _shelves.push_back({_top, height, 0});
        _top += height;
        best = &_shelves.back();
    }
    area = {best->Used, best->Y, width, height};
    best->Used += width;
    return true;
}

Atlas::Area Atlas::Add(int width, int height, const std::uint32_t* pixels, int rowLength) {
    Area area;
    while (!Place(width + 2 * Gap, height + 2 * Gap, area)) {
        if (Grow()) continue;
        // Without this check, a picture wider or higher than 2046 would empty the texture forever,
        // as it never fits. It gets the white area instead.
        if (width + 2 * Gap > LargestSize || height + 2 * Gap > LargestSize) return _white;
        ++_generation;
        StartAnew();
    }
    area = {area.X + Gap, area.Y + Gap, width, height};
    std::vector<std::uint32_t>& to = _texture->GetPixels();
    for (int y = 0; y < height; ++y) {
        // Rows are copied from last to first, which turns the picture upside down. The lines below
        // swap the lowest and the third byte, so 0xff112233 becomes 0xff332211.
        const std::uint32_t* from = pixels + static_cast<std::ptrdiff_t>(height - 1 - y) * rowLength;
        std::uint32_t* row = to.data() + static_cast<std::ptrdiff_t>(area.Y + y) * _texture->Width() + area.X;
        for (int x = 0; x < width; ++x) {
            const std::uint32_t p = from[x];
            row[x] = (p & 0xff00ff00) | ((p & 0xff) << 16) | ((p >> 16) & 0xff);
        }
    }
    _texture->Apply(area.X, area.Y, width, height);
    _changed = true;
    return area;
}

}  // namespace engine
