#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/base/Math.h"
#include "engine/graphics/Texture.h"
#include "engine/ui/Sprite.h"

namespace engine {

// A corner as the graphics card gets it.
struct CanvasVertex {
    float X, Y, U, V;
    std::uint32_t Color;
};

// The corners are listed in the order lower left, upper left, upper right, lower right. They are measured in units from
// the pivot of the graphic's object.
struct PaintedQuad {
    std::array<Vector2, 4> Corners;
    std::array<Vector2, 4> Uv;  // texels of the atlas, or 0..1 in a texture of its own
    Color Top, Bottom;
    // True: the quad is shown in its own colours, and takes only the opacity from the graphic's tint.
    bool KeepsColor = false;
};

// Keeps only the part of an upright quad that lies within a rectangle.
void Crop(PaintedQuad& quad, Vector2 from, Vector2 to);

// Collects the shapes that a Graphic paints.
class Painter {
public:
    // The canvas sets these three before the graphic paints.
    float Scale = 1;          // pixels for each unit
    bool IsResizing = false;  // the graphic's size changes from frame to frame: nearly sharp is good enough
    bool IsFirst = false;     // the graphic is new on the screen, and mustn't wait for a picture that takes long

    // What the graphic has painted. The canvas takes it over into the graphic's PaintedShape.
    std::vector<PaintedQuad> Quads;
    bool IsUnfinished = false;  // a picture wasn't ready yet: the graphic must be painted again
    // A texture to paint with in place of the atlas.
    std::shared_ptr<Texture> Picture;
    // Rounds the corners of everything that is painted, in units.
    float Radius = 0;
    // Small things that must keep their spacing (letters) move to whole pixels together, not corner by corner.
    bool SnapTogether = false;

    // Adds a quad in the default colour, which is white. The caller may give it other colours.
    PaintedQuad& Add(Vector2 min, Vector2 max, Vector2 uvMin, Vector2 uvMax) {
        Quads.push_back({{min, {min.X, max.Y}, max, {max.X, min.Y}},
                         {uvMin, {uvMin.X, uvMax.Y}, uvMax, {uvMax.X, uvMin.Y}},
                         {},
                         {},
                         false});
        return Quads.back();
    }
    PaintedQuad& AddPlain(Vector2 min, Vector2 max) {
        const Atlas::Area white = Atlas::Instance().White();
        const Vector2 uv{static_cast<float>(white.X) + 1, static_cast<float>(white.Y) + 1};  // the white area's middle
        return Add(min, max, uv, uv);
    }
    // Adds the whole sprite as one quad. The sprite fills the rectangle from `min` to `max`, and its shadow lies around
    // the rectangle.
    PaintedQuad& AddSprite(Sprite& sprite, Vector2 min, Vector2 max, bool greyscale = false);
    // Draws the sprite with edges that keep their size.
    void AddSliced(Sprite& sprite, Vector2 min, Vector2 max, bool greyscale = false);
};

// What the canvas keeps of a graphic from frame to frame.
struct PaintedShape {
    std::vector<PaintedQuad> Quads;
    std::vector<CanvasVertex> Vertices;
    std::shared_ptr<Texture> Picture;
    Rectangle Pixels;  // around all vertices
    bool SnapTogether = false;
    float Radius = 0;

    // What the shape was made from. When one of these has changed, the shape is made or placed anew.
    Vector2 Size{-1, -1};
    Color Tint;
    float Alpha = 0;
    float Scale = 0;
    std::uint32_t PlaceVersion = 0;  // of the graphic's object: another number after each move
    std::uint32_t Redraws = 0;       // how often Graphic::Redraw had been called
    // The atlas's Generation when the shape was painted. When the atlas has a newer one, the shape's pictures are lost.
    int AtlasGeneration = 0;

    int FramesAtRest = 0;       // since the place or size changed last
    int FramesOfSameSize = 0;   // since the size changed last
    bool IsRough = false;       // painted while its size changed
    bool IsUnfinished = false;  // a picture wasn't ready yet: the shape must be painted again
    bool IsSnapped = false;     // moved to whole pixels, which is done only at rest
    // The shape's first quad in the canvas's vertex buffer.
    std::uint32_t First = 0;
    bool MustUpload = false;
};

}  // namespace engine
