#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

// A picture that materials and the canvas draw with. Its pixels stay readable and writable at run time; they
// start at the bottom left, row by row. Works without a window: only drawing needs one.
class Texture {
public:
    enum class Filter { Nearest, Linear, Mipmaps };
    struct Options {
        Filter Sampling = Filter::Mipmaps;
        bool Repeats = true;
        bool KeepsPixels = true;  // off: pixels go to the graphics card only, through Write
    };

    static std::shared_ptr<Texture> Create(int width, int height, Options options);
    static std::shared_ptr<Texture> Create(int width, int height);
    // Reads a PNG below content/, such as "textures/leaf.png". Equal names give the same texture. Null, with a message
    // in the log, when the file can't be read.
    static std::shared_ptr<Texture> Load(std::string_view contentFile);
    // Null when the bytes are no PNG, or damaged.
    static std::shared_ptr<Texture> FromPng(std::string_view bytes);
    // A picture that cameras draw into. It has no pixels until ReadBack.
    static std::shared_ptr<Texture> CreateTarget(int width, int height);
    // A target without depth, for pictures that are painted flat.
    static std::shared_ptr<Texture> CreateFlatTarget(int width, int height);
    static const std::shared_ptr<Texture>& White();
    // A texture of a single pixel, for materials that have no picture.
    static std::shared_ptr<Texture> Plain(Color color);
    // Soft random patches that repeat without a seam. The red channel has large patches, and the green one small ones.
    static const std::shared_ptr<Texture>& Noise();
    // A white cloud with ragged edges.
    static const std::shared_ptr<Texture>& Puff();

    int Width() const { return _width; }
    int Height() const { return _height; }

    // Width * Height pixels, with R in the lowest byte and straight alpha. What is written shows after Apply.
    std::vector<std::uint32_t>& GetPixels() { return _pixels; }
    const std::vector<std::uint32_t>& GetPixels() const { return _pixels; }
    Color GetPixel(int x, int y) const;
    void SetPixel(int x, int y, Color color);
    void Fill(Color color);
    void Apply() { _isChanged = true; }
    // Replaces a part of a texture that keeps no pixels. Returns the new pixels of this part, which are see-through at
    // first. The caller fills them before the next call of Write, and the next Bind sends them to the graphics card.
    std::span<std::uint32_t> Write(int x, int y, int width, int height);
    // Reserves the memory that Write needs for this number of pixels.
    void ExpectToWrite(std::size_t pixels);
    // Gives a texture that keeps no pixels a larger size. Its old content stays in the lower left corner.
    void Enlarge(int width, int height);

    // Brings the pixels of a target up to date with what cameras have drawn into it.
    void ReadBack();
    std::string ToPng() const;
    bool SavePng(const std::filesystem::path& file) const;

    // For code that draws. Sends the pixels that have changed to the graphics card, and makes the texture current on
    // this texture unit.
    void Bind(int unit = 0);
    // The framebuffer of a target, made at the first call.
    unsigned Framebuffer();
    // Makes the framebuffer now, instead of in the middle of a drawing.
    void MakeFramebuffer();

    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

private:
    Texture(int width, int height, Options options);
    // Makes the texture on the graphics card and binds it. `_pixels` are sent, if there are any.
    void MakeOnCard();
    // These three send to the texture that is bound.
    void SendPixels();
    void SendPatches();
    void SendSmallerCopies();  // the mipmaps

    int _width, _height;
    Options _options;
    bool _isTarget = false;
    bool _hasDepth = true;  // for targets only
    std::vector<std::uint32_t> _pixels;
    bool _isChanged = false;  // _pixels have changed since they were sent

    // A part of the texture that was written and not yet sent.
    struct Patch {
        int X, Y, Width, Height;
        std::size_t First;  // the index of its first pixel in _written
    };
    std::vector<Patch> _patches;
    std::vector<std::uint32_t> _written;  // the pixels of all patches

    // The numbers by which the graphics card knows the texture, and the framebuffer and the depth buffer of a target. A
    // number is 0 until its thing is made.
    unsigned _name = 0, _framebuffer = 0, _depth = 0;
};

}  // namespace engine
