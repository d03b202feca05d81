#include "engine/ui/Atlas.h"

#include "engine/ui/Drawing.h"

// The atlas is one texture with many pictures. They stand on shelves: a shelf is as high as its first picture and as
// wide as the texture, and fills from the left. The first shelf lies at the lower edge.
namespace engine {

// Pictures are shown with one clear texel around them, and smoothing reads one further.
static constexpr int Gap = 2;
static constexpr int FirstSide = 1024, LargestSide = 4096;  // texels
static constexpr int WhiteSide = 4;                         // texels of the white square, which is always the first
// The most pixels that the longer side of a picture should have. This is the limit at first: ShrinkPictures lowers it
// when the texture has no room for all pictures on the screen.
static constexpr float LongestAtFirst = 1000;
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

// First the height doubles, then the width, and so on. The width is never larger than the height, so only the height
// can become too large.
bool Atlas::Grow() {
    int width = _texture->Width(), height = _texture->Height();
    if (height > width)
        width *= 2;
    else
        height *= 2;
    if (height > LargestSide) return false;
    _texture->Enlarge(width, height);
    return true;
}

void Atlas::Tidy() {
    _longestPicture = LongestAtFirst;
    // To start anew takes a whole frame, and so does each growth. Now, behind the curtain, nobody sees that.
    const bool holdsMuch = _top > _texture->Height() / 4;
    if (holdsMuch) StartAnew();
    while (Grow()) {
    }
    // The system is slow to hand out memory for a large picture. So a drawing that would fill the window is made here
    // and thrown away: later drawings reuse its memory. The texture, too, gets memory for writing a large picture.
    constexpr int side = static_cast<int>(LongestAtFirst);
    const Drawing largest(side, side * 9 / 16);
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

std::optional<Atlas::Area> Atlas::FindPlace(int width, int height) {
    Shelf* best = nullptr;  // of the shelves with room for the picture, the one with the least height
    for (Shelf& shelf : _shelves) {
        const bool hasRoom = shelf.Height >= height && shelf.Used + width <= _texture->Width();
        if (hasRoom && (!best || shelf.Height < best->Height)) best = &shelf;
    }
    // A shelf that is much too high serves only when there is no room for a new one.
    const bool fitsWell = best && best->Height <= height * 5 / 4 + 3;
    const bool hasRoomForShelf = width <= _texture->Width() && _top + height <= _texture->Height();
    if (!fitsWell && hasRoomForShelf) {
        best = &_shelves.emplace_back(Shelf{_top, height, 0});
        _top += height;
    }
    if (!best) return {};
    const Area area{best->Used, best->Y, width, height};
    best->Used += width;
    return area;
}

// In the texture, red and blue stand the other way round.
static std::uint32_t SwapRedAndBlue(std::uint32_t pixel) {
    const std::uint32_t lowest = pixel & 0xff, third = (pixel >> 16) & 0xff;
    return (pixel & 0xff00ff00) | lowest << 16 | third;
}

Atlas::Area Atlas::Add(int width, int height, const std::uint32_t* pixels, int rowLength) {
    const int outerWidth = width + 2 * Gap, outerHeight = height + 2 * Gap;
    constexpr int HighestShelf = LargestSide - (WhiteSide + 2 * Gap);  // what the white square's shelf leaves
    const bool fitsInAnAtlas = outerWidth <= LargestSide && outerHeight <= HighestShelf;
    if (!fitsInAnAtlas) return _white;  // white shows in its place
    std::optional<Area> outer = FindPlace(outerWidth, outerHeight);
    while (!outer) {
        if (!Grow()) StartAnew();
        outer = FindPlace(outerWidth, outerHeight);
    }
    // Write returns see-through pixels, so the gap around the picture is clear already.
    const std::span<std::uint32_t> picture = _texture->Write(outer->X, outer->Y, outerWidth, outerHeight);
    for (int y = 0; y < height; ++y) {
        // The picture's rows start at the top, those of the texture at the bottom.
        const std::uint32_t* from = pixels + static_cast<std::ptrdiff_t>(height - 1 - y) * rowLength;
        std::uint32_t* row = picture.data() + static_cast<std::ptrdiff_t>(y + Gap) * outerWidth + Gap;
        for (int x = 0; x < width; ++x) row[x] = SwapRedAndBlue(from[x]);
    }
    _changed = true;
    return {outer->X + Gap, outer->Y + Gap, width, height};
}

}  // namespace engine
