#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "engine/base/Math.h"
#include "engine/graphics/Texture.h"

namespace engine {

// The one texture that holds every letter and shape of the canvas. It grows when it is full. When it can't grow any
// more, it is emptied and filled anew.
class Atlas {
public:
    // Texels from the lower left.
    struct Area {
        int X = 0, Y = 0, Width = 0, Height = 0;
    };

    static Atlas& Instance();

    // Copies a picture into the texture, and returns where it lies there. The rows of `pixels` start at the top, and
    // are `rowLength` pixels long. A pixel has alpha in its highest byte and blue in its lowest, and its colours are
    // already multiplied by alpha.
    Area Add(int width, int height, const std::uint32_t* pixels, int rowLength);
    // A white point, for plain colours.
    Area White();
    Vector2 Size() const;
    engine::Texture& Picture() const { return *_texture; }
    // Changes when the areas that were given out before no longer hold their pictures.
    int Generation() const { return _generation; }
    // Pictures should be no longer than this, in pixels. ShrinkPictures lowers this limit, and Tidy resets it.
    float LongestPicture() const { return _longestPicture; }
    // Called when another scene begins behind a curtain. Drops the last scene's pictures if they fill much of the
    // texture. In any case, lets the texture grow to its largest size, so that no later frame has to wait for that.
    void Tidy();
    // Called when the texture has no room for all pictures that are shown at the same time.
    void ShrinkPictures() { _longestPicture *= 0.7f; }
    // True when pixels were added since the last call of this function.
    bool TakeChanged() { return std::exchange(_changed, false); }

private:
    // Pictures of about the same height stand side by side on a shelf, from the left.
    struct Shelf {
        int Y, Height, Used;  // Used: how much of its width is taken
    };
    Atlas();
    // Takes room for a picture of this size on a shelf. Returns nothing when the texture is full.
    std::optional<Area> FindPlace(int width, int height);
    // False when the texture is as large as it may be.
    bool Grow();
    void StartAnew();

    std::shared_ptr<engine::Texture> _texture;
    std::vector<Shelf> _shelves;
    int _top = 0;  // where the next shelf begins
    int _generation = 0;
    float _longestPicture;
    bool _changed = true;
    Area _white;
};

}  // namespace engine
