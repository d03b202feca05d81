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
    int RowLength() const;  // in pixels
    const std::uint32_t* Pixels() const;
    std::uint32_t* Pixels();
    _cairo* Pen() const { return _pen.get(); }
    _cairo_surface* Surface() const { return _surface.get(); }

    void Blur(float pixels);  // most of each pixel's colour stays within so many pixels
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

// Pictures that code draws, in exactly the pixels that the screen shows. A layer of a sprite asks for one by
// `"Sprite": "KIND:NAME"`. Registered beside the code that draws: `static RegisterDrawn cars("car", DrawCar);`
using DrawFunction = std::function<void(std::string_view name, Drawing& drawing)>;
// Does a part of the drawing a frame earlier. False when there was nothing left to prepare.
using PrepareFunction = std::function<bool(std::string_view name)>;
struct RegisterDrawn {
    RegisterDrawn(std::string kind, DrawFunction draw, PrepareFunction prepare = {});
};
bool IsDrawnByCode(const Sprite& sprite);
// Does a part of the sprite's drawing ahead. False when there was nothing left to prepare.
bool PrepareDrawing(const Sprite& sprite);

// Draws a sprite for a rectangle of that size in units, with `scale` pixels for each unit. The picture is larger by the
// sprite's margin on all sides.
Drawing DrawSprite(const Sprite& sprite, Vector2 size, float scale, bool greyscale);

}  // namespace engine
