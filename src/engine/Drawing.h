#pragma once

#include <cstdint>
#include <memory>

#include "engine/Math.h"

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

    void Blur(float pixels);
    void MakeGrey();

private:
    int _width, _height;
    std::shared_ptr<_cairo_surface> _surface;
    std::shared_ptr<_cairo> _pen;
};

// For a rectangle of that size in units; the picture is larger by the sprite's margin on all sides.
Drawing DrawSprite(const Sprite& sprite, Vector2 size, float scale, bool greyscale);

}  // namespace engine
