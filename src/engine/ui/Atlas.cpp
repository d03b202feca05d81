#include "engine/ui/Atlas.h"

#include "engine/ui/Drawing.h"

namespace engine {

// Pictures are shown with one clear texel around them, and smoothing reads one further.
static constexpr int Gap = 2;
static constexpr int FirstSide = 1024, LargestSide = 4096;  // texels
static constexpr int WhiteSide = 4;                         // texels of the white square, which is always the first
static constexpr float LongestAtFirst = 1000;               // pixels of a picture, before ShrinkPictures
static constexpr Texture::Options Smooth{.Sampling = Texture::Filter::Linear, .Repeats = false, .KeepsPixels = false};

Atlas& Atlas::Instance() {
    static auto& atlas = *new Atlas;
    return atlas;
}

Atlas::Atlas() : _texture(Texture::Create(FirstSide, FirstSide, Smooth)), _longestPicture(LongestAtFirst) {
    StartAnew();
}

Vector2 Atlas::Size() const { return {static_cast<float>(_texture->Width()), static_cast<float>(_texture->Height())}; }

Atlas::Area Atlas::White() { return _white; }

bool Atlas::Grow() {
    int width = _texture->Width(), height = _texture->Height();
    (height > width ? width : height) *= 2;  // the height first: it is never less than the width
    if (height > LargestSide) return false;
    _texture->Enlarge(width, height);
    return true;
}

void Atlas::Tidy() {
    _longestPicture = LongestAtFirst;
    // To start anew and to grow takes a whole frame each, which nobody sees now, behind the curtain.
    if (_top > _texture->Height() / 4) StartAnew();
    while (Grow()) {
    }
    // A drawing that is gone leaves its memory to later ones. This one is made only for that, with as many pixels as a
    // picture that fills the window.
    constexpr int side = static_cast<int>(LongestAtFirst);
    const Drawing room(side, side * 9 / 16);
    _texture->ExpectToWrite(static_cast<std::size_t>(side * side));
}

void Atlas::StartAnew() {
    ++_generation;
    _shelves.clear();
    _top = 0;
    const std::vector<std::uint32_t> white(WhiteSide * WhiteSide, 0xffffffff);
    const Area area = Add(WhiteSide, WhiteSide, white.data(), WhiteSide);
    _white = {area.X + 1, area.Y + 1, 2, 2};  // around it, smoothing reads white, too
}

bool Atlas::Place(int width, int height, Area& area) {
    Shelf* best = nullptr;
    for (Shelf& shelf : _shelves) {
        const bool hasRoom = shelf.Height >= height && shelf.Used + width <= _texture->Width();
        if (hasRoom && (!best || shelf.Height < best->Height)) best = &shelf;
    }
    // A shelf that is much too high serves only when the texture would have to grow.
    const bool fitsWell = best && best->Height <= height * 5 / 4 + 3;
    if (!fitsWell && width <= _texture->Width() && _top + height <= _texture->Height()) {
        best = &_shelves.emplace_back(Shelf{_top, height, 0});
        _top += height;
    }
    if (!best) return false;
    area = {best->Used, best->Y, width, height};
    best->Used += width;
    return true;
}

Atlas::Area Atlas::Add(int width, int height, const std::uint32_t* pixels, int rowLength) {
    const int outerWidth = width + 2 * Gap, outerHeight = height + 2 * Gap;
    constexpr int HighestShelf = LargestSide - (WhiteSide + 2 * Gap);
    if (outerWidth > LargestSide || outerHeight > HighestShelf) return _white;  // no atlas can hold it
    Area area;
    while (!Place(outerWidth, outerHeight, area))
        if (!Grow()) StartAnew();
    const std::span<std::uint32_t> picture = _texture->Write(area.X, area.Y, outerWidth, outerHeight);
    for (int y = 0; y < height; ++y) {
        // The picture's rows start at the top, those of the texture at the bottom.
        const std::uint32_t* from = pixels + static_cast<std::ptrdiff_t>(height - 1 - y) * rowLength;
        std::uint32_t* row = picture.data() + static_cast<std::ptrdiff_t>(y + Gap) * outerWidth + Gap;
        for (int x = 0; x < width; ++x) {
            const std::uint32_t p = from[x];  // red and blue change places
            row[x] = (p & 0xff00ff00) | ((p & 0xff) << 16) | ((p >> 16) & 0xff);
        }
    }
    _changed = true;
    return {area.X + Gap, area.Y + Gap, width, height};
}

}  // namespace engine
