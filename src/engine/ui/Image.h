#pragma once

#include <optional>
#include <string>

#include "engine/ui/Graphic.h"

namespace engine {

enum class ImageKind : std::uint8_t {
    Simple,  // stretched to the rectangle
    Sliced,  // corners keep their size, as the sprite's border says
    Filled,  // only a part shows, as FillAmount says
};
std::span<const std::string_view> NamesOf(ImageKind);

enum class FillMethod : std::uint8_t { Horizontal, Vertical, Radial };
std::span<const std::string_view> NamesOf(FillMethod);

// Shows a sprite: a shape from content/sprites by its name, drawn sharp at every size. Without a sprite it is
// a plain rectangle.
class Image : public Graphic {
public:
    std::string Sprite;
    ImageKind Kind = ImageKind::Sliced;
    float FillAmount = 1.0f;
    engine::FillMethod FillMethod = engine::FillMethod::Horizontal;
    // Fills from the right, from the top, or counter-clockwise.
    bool FillReversed = false;
    bool KeepAspect = false;
    // Draws the sprite in greys, for something that is locked or not available.
    bool Greyscale = false;
    // The tint at the lower edge, when it differs from the upper.
    std::optional<Color> BottomTint;

    Image() { TouchTarget = true; }
    Vector2 PreferredSize() override;
    std::size_t ContentKey() override;

    static void Describe(auto& type) {
        Graphic::Describe(type);
        type.Field("Sprite", &Image::Sprite);
        type.Field("Kind", &Image::Kind);
        type.Field("FillAmount", &Image::FillAmount);
        type.Field("FillMethod", &Image::FillMethod);
        type.Field("FillReversed", &Image::FillReversed);
        type.Field("KeepAspect", &Image::KeepAspect);
        type.Field("Greyscale", &Image::Greyscale);
        type.Field("BottomTint", &Image::BottomTint);
    }

protected:
    void Paint(Painter& painter, Vector2 size) override;
    bool TakeChanged() override;

private:
    // The properties on which Paint depends. TakeChanged compares them with those of the last painting.
    struct Look {
        std::string Sprite;
        ImageKind Kind = ImageKind::Simple;
        float FillAmount = -1;  // no image has it: so the first look always counts as a change
        engine::FillMethod FillMethod = engine::FillMethod::Horizontal;
        bool FillReversed = false, KeepAspect = false, Greyscale = false;
        std::optional<Color> BottomTint;
        // The image's Tint, but only while it has a BottomTint: then Paint blends the two. Otherwise this isn't set,
        // because the canvas applies Tint to what was painted.
        Color TopTint;
        bool operator==(const Look&) const = default;
    };
    Look _shown;  // as painted last
};

}  // namespace engine
