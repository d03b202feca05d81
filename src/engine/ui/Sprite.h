#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/text/Describe.h"
#include "engine/ui/Atlas.h"

namespace engine {

enum class SpriteShape : std::uint8_t { Box, Ellipse, Path, Icon, Sprite };
std::span<const std::string_view> NamesOf(SpriteShape);

// One shape of a sprite. Lengths are in the sprite's own units, y down as in vector drawings.
struct SpriteLayer {
    SpriteShape Shape = SpriteShape::Box;
    // How far the shape keeps from the sprite's left, top, right and bottom edge; negative reaches outside.
    std::array<float, 4> Inset{};
    float Radius = 0;             // of a box's corners
    std::vector<float> Corners;   // a radius for each corner instead, from the upper left clockwise
    std::string Path;             // "M 0 0 L 10 5 ...", in the commands of SVG paths
    std::string Icon;             // a shape of the icon font, as in "trophy"
    std::string Sprite;           // another sprite, or a picture that code draws ("car:NAME"), in the layer's box
    std::optional<Color> Fill;    // nothing is filled without it
    std::optional<Color> FillTo;  // blends from Fill at the top to this at the bottom
    float Angle = 0;              // degrees by which the blend from Fill to FillTo is turned
    bool Radial = false;          // the blend goes from the middle to the edge
    std::optional<Color> Stroke;
    float StrokeWidth = 1;
    float Blur = 0;
    float Rotation = 0;   // degrees, clockwise
    float Opacity = 1;    // has no effect when the layer shows another sprite
    bool Inside = false;  // shows only inside of the first layer's shape
    bool Dyed = false;    // tinted with the colour that the sprite's name ends with: see Find

    bool operator==(const SpriteLayer&) const = default;
    static void Describe(auto& type) {
        type.Field("Shape", &SpriteLayer::Shape);
        type.Field("Inset", &SpriteLayer::Inset);
        type.Field("Radius", &SpriteLayer::Radius);
        type.Field("Corners", &SpriteLayer::Corners);
        type.Field("Path", &SpriteLayer::Path);
        type.Field("Icon", &SpriteLayer::Icon);
        type.Field("Sprite", &SpriteLayer::Sprite);
        type.Field("Fill", &SpriteLayer::Fill);
        type.Field("FillTo", &SpriteLayer::FillTo);
        type.Field("Angle", &SpriteLayer::Angle);
        type.Field("Radial", &SpriteLayer::Radial);
        type.Field("Stroke", &SpriteLayer::Stroke);
        type.Field("StrokeWidth", &SpriteLayer::StrokeWidth);
        type.Field("Blur", &SpriteLayer::Blur);
        type.Field("Rotation", &SpriteLayer::Rotation);
        type.Field("Opacity", &SpriteLayer::Opacity);
        type.Field("Inside", &SpriteLayer::Inside);
        type.Field("Dyed", &SpriteLayer::Dyed);
    }
};

// A drawing made of shapes, from content/sprites/*.json: { "coin": { "Size": [64, 64], "Layers": [...] }, ... }.
// It is turned into pixels at the size at which it shows on the screen. Each shape of the icon font is a sprite, too:
// it is white, and its name is "icon:NAME".
class Sprite {
public:
    Vector2 Size{64, 64};
    // The widths of the left, top, right and bottom border. A sprite with borders is "sliced": when it is drawn larger,
    // its borders keep their width, and only the part between them grows.
    std::array<float, 4> Border{};
    // How far shadows and glows reach beyond the rectangle.
    float Margin = 0;
    // The largest number of pixels along the picture's longer side. It saves pixels for soft light and rays, which
    // needn't be sharp. 0 sets no limit: the picture is as sharp as the screen.
    float Finest = 0;
    std::vector<SpriteLayer> Layers;

    static void Describe(auto& type) {
        type.Field("Size", &Sprite::Size);
        type.Field("Border", &Sprite::Border);
        type.Field("Margin", &Sprite::Margin);
        type.Field("Finest", &Sprite::Finest);
        type.Field("Layers", &Sprite::Layers);
    }

    // The sprite of that name. A sprite that is called "car-*" is found by every name that begins with "car-". The rest
    // of the name then replaces each * in its layers, and is the name of the colour for layers that are Dyed.
    // For an unknown name, Find returns null and logs a message, but only the first time.
    static Sprite* Find(std::string_view name);
    // The sprite of this very name; null, without a message, when there is none.
    static Sprite* FindIfAny(std::string_view name);
    // The sprite that <sprite=N> shows in texts; null for an unknown number.
    static Sprite* Inline(int number);

    bool IsSliced() const { return Border[0] + Border[1] + Border[2] + Border[3] > 0; }
    // True when the sprite's look changes between its upper and lower border, as with a blend of colours. Such a sprite
    // must be drawn at its full height. Any other sliced sprite can be drawn low, and stretched.
    bool DependsOnHeight() const;
    // The margin when the sprite is drawn at `size`. A sprite without borders is scaled as a whole, so its margin grows
    // with it.
    float MarginAt(Vector2 size) const { return IsSliced() ? Margin : Margin * size.X / Size.X; }

    // The sprite in pixels, as it was drawn for a rectangle of one size.
    struct Picture {
        Atlas::Area Area;
        Vector2 Size;      // of the rectangle, in units, without the margin
        float Margin = 0;  // in units, at this size
        // Pixels on the screen for each unit. The atlas may hold fewer: a very large picture is kept smaller there, and
        // is stretched when it is shown.
        float Scale = 1;
        bool Greyscale = false;
        int Generation = 0;   // Atlas::Generation when it was drawn; `Area` is lost when the atlas has a newer one
        bool IsLate = false;  // not drawn yet: there is nothing to show
    };
    // Returns the sprite's picture for a rectangle of `size`, and draws it if there is none yet. When `exactly` is
    // false, the sprite's existing picture of the nearest size is good enough: for elements whose size is changing.
    //
    // Pictures that are drawn by code, such as those of cars, take long. Only one of them is drawn in each frame. For
    // any further one, Draw returns a picture with IsLate, and must be called again in a later frame. When
    // `mayTakeLong` is false, none of them is drawn, so that a page opens at once.
    const Picture& Draw(Vector2 size, float scale, bool greyscale, bool exactly, bool mayTakeLong = true);
    // Called once in each frame. Allows Draw to make one more of the pictures that are drawn by code.
    static void AllowNext();

private:
    std::vector<std::shared_ptr<Picture>> _pictures;
};

}  // namespace engine
