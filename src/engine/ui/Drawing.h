#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/base/Math.h"

struct _cairo;
struct _cairo_surface;

namespace engine {

class Sprite;

// A picture in memory that vector shapes are drawn into; rows start at the top.
class Drawing {
public:
    Drawing(int width, int height);

    int Width() const { return _width; }
    int Height() const { return _height; }
    int RowLength() const;  // pixels from the beginning of a row to the beginning of the next one
    // Each pixel holds opacity, red, green and blue, 8 bits each. The colours are already multiplied by the opacity.
    const std::uint32_t* Pixels() const;
    std::uint32_t* Pixels();
    _cairo* Pen() const { return _pen.get(); }
    _cairo_surface* Surface() const { return _surface.get(); }

    // Spreads the colour of each pixel over the pixels around it. Most of the colour goes no farther than `pixels`.
    void Blur(float pixels);
    void MakeGrey();

private:
    struct Release {
        void operator()(_cairo_surface* surface) const;
        void operator()(_cairo* pen) const;
    };
    int _width, _height;
    std::unique_ptr<_cairo_surface, Release> _surface;
    std::unique_ptr<_cairo, Release> _pen;
};

// Some pictures, such as those of cars, are drawn by code, with exactly as many pixels as they have on the screen. A
// layer of a sprite shows such a picture when it says `"Sprite": "KIND:NAME"`. The code that draws a kind of pictures
// registers its function by a line like `static RegisterDrawn cars("car", DrawCar);`.
using DrawFunction = std::function<void(std::string_view name, Drawing& drawing)>;
// Does the first part of the work for a picture that takes long to draw. True when there was something to do: then the
// picture is drawn in a later frame, so that no frame takes too long. False when the picture can be drawn at once.
using PrepareFunction = std::function<bool(std::string_view name)>;
struct RegisterDrawn {
    RegisterDrawn(std::string kind, DrawFunction draw, PrepareFunction prepare = {});
};
bool IsDrawnByCode(const Sprite& sprite);
// Calls the PrepareFunctions of the pictures in that sprite, until one of them has had something to do. Then this
// returns true, and the sprite has to wait for a later frame. Returns false when the sprite can be drawn at once.
bool PrepareDrawing(const Sprite& sprite);

// Draws a sprite for a rectangle of that size in units, with `scale` pixels for each unit. The picture is larger by the
// sprite's margin on all sides.
Drawing DrawSprite(const Sprite& sprite, Vector2 size, float scale, bool greyscale);

}  // namespace engine
