#include "engine/graphics/Texture.h"

#include <epoxy/gl.h>
#include <png.h>

#include <algorithm>
#include <map>
#include <string>
#include <utility>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/graphics/Window.h"
#include "engine/shapes/Mesh.h"

namespace engine {

// Most textures have their pixels in memory, and a copy on the graphics card, which is made at the first Bind. Two
// kinds are on the card only:
// - A texture that keeps no pixels gets them through Write, and forgets them once they are sent. Only this kind can be
//   enlarged.
// - A target is drawn by cameras. ReadBack brings its pixels into memory.

Texture::Texture(int width, int height, Options options)
    : _width(std::max(width, 1)), _height(std::max(height, 1)), _options(options) {
    if (options.KeepsPixels) _pixels.resize(static_cast<std::size_t>(_width) * static_cast<std::size_t>(_height));
}

Texture::~Texture() {
    if (!Window::IsOpen()) return;
    if (_name) glDeleteTextures(1, &_name);
    if (_depth) glDeleteRenderbuffers(1, &_depth);
    if (_framebuffer) glDeleteFramebuffers(1, &_framebuffer);
}

std::shared_ptr<Texture> Texture::Create(int width, int height, Options options) {
    return std::shared_ptr<Texture>(new Texture(width, height, options));
}

std::shared_ptr<Texture> Texture::Create(int width, int height) { return Create(width, height, Options{}); }

std::shared_ptr<Texture> Texture::CreateTarget(int width, int height) {
    std::shared_ptr<Texture> target =
        Create(width, height, {.Sampling = Filter::Linear, .Repeats = false, .KeepsPixels = false});
    target->_isTarget = true;
    return target;
}

std::shared_ptr<Texture> Texture::CreateFlatTarget(int width, int height) {
    std::shared_ptr<Texture> target = CreateTarget(width, height);
    target->_hasDepth = false;
    return target;
}

std::shared_ptr<Texture> Texture::Load(std::string_view contentFile) {
    static std::map<std::string, std::weak_ptr<Texture>, std::less<>> loaded;
    const auto known = loaded.find(contentFile);
    if (known != loaded.end())
        if (std::shared_ptr<Texture> texture = known->second.lock()) return texture;

    const std::optional<std::string> bytes = Files::Read(Files::Content() / contentFile);
    std::shared_ptr<Texture> texture = bytes ? FromPng(*bytes) : nullptr;
    if (!texture) {
        const std::string fault = bytes ? ": damaged, or no PNG" : ": there is no such picture";
        LogError("content/" + std::string(contentFile) + fault);
    }
    loaded[std::string(contentFile)] = texture;
    return texture;
}

std::shared_ptr<Texture> Texture::FromPng(std::string_view bytes) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) return nullptr;
    image.format = PNG_FORMAT_RGBA;
    constexpr png_uint_32 widest = 8192;
    if (image.width > widest || image.height > widest) {
        png_image_free(&image);
        return nullptr;
    }
    std::shared_ptr<Texture> texture = Create(static_cast<int>(image.width), static_cast<int>(image.height));
    // A PNG begins with its top row, but `_pixels` begins with the bottom row. With a negative step from row to row,
    // the top row is stored last.
    const png_int_32 upwards = -static_cast<png_int_32>(image.width * 4);
    if (!png_image_finish_read(&image, nullptr, texture->_pixels.data(), upwards, nullptr)) return nullptr;
    texture->Apply();
    return texture;
}

const std::shared_ptr<Texture>& Texture::White() {
    static const std::shared_ptr<Texture> white = Plain({});
    return white;
}

std::shared_ptr<Texture> Texture::Plain(Color color) {
    static std::map<std::uint32_t, std::shared_ptr<Texture>> made;
    std::shared_ptr<Texture>& texture = made[PackColor(color)];
    if (texture) return texture;
    texture = Create(1, 1, {.Sampling = Filter::Nearest});
    texture->Fill(color);
    texture->Apply();
    return texture;
}

// The functions below make noise: soft random patches. A grid of cells is laid over a square picture. Each corner of a
// cell gets a random value, and the pixels between the corners change smoothly from one value to the next.

// The random value of a corner, 0..1: always the same one for the same seed.
static float NoiseAt(int column, int row, std::uint32_t seed) {
    std::uint32_t hash = static_cast<std::uint32_t>(column) * 374761393u +
                         static_cast<std::uint32_t>(row) * 668265263u + seed * 2246822519u;
    hash = (hash ^ (hash >> 13)) * 1274126177u;
    return static_cast<float>((hash ^ (hash >> 16)) & 0xffff) / 65535.0f;
}

// Adds the noise of one grid, times `weight`, to the values of all pixels. The grid has `cells` cells in each
// direction. The last cells end at the first corners again, so that the picture repeats without a seam.
static void AddNoise(std::vector<float>& sums, int size, int cells, std::uint32_t seed, float weight) {
    const int cellSize = size / cells;  // pixels
    // How far the noise has come from one corner to the next, for each pixel between them: from 0 up to 1.
    std::vector<float> towardsNext(static_cast<std::size_t>(cellSize));
    for (int i = 0; i < cellSize; ++i)
        towardsNext[static_cast<std::size_t>(i)] =
            SmoothStep(0, 1, static_cast<float>(i) / static_cast<float>(cellSize));
    float* sum = sums.data();
    for (int y = 0; y < size; ++y) {
        const int row = y / cellSize, nextRow = (row + 1) % cells;
        const float up = towardsNext[static_cast<std::size_t>(y % cellSize)];
        for (int column = 0; column < cells; ++column) {
            const int nextColumn = (column + 1) % cells;
            const float left = Lerp(NoiseAt(column, row, seed), NoiseAt(column, nextRow, seed), up);
            const float right = Lerp(NoiseAt(nextColumn, row, seed), NoiseAt(nextColumn, nextRow, seed), up);
            for (const float across : towardsNext) *sum++ += weight * Lerp(left, right, across);
        }
    }
}

// The noise of several grids in one. The first grid has `cells` cells in each direction. The cells of each further grid
// are half as wide as those of the grid before, and its noise has half the weight.
static std::vector<float> MakeNoise(int size, int cells, std::uint32_t seed) {
    std::vector<float> sums(static_cast<std::size_t>(size * size));
    constexpr int smallestCell = 4;  // pixels
    float weight = 0.5f;
    while (cells <= size / smallestCell) {
        AddNoise(sums, size, cells, seed, weight);
        ++seed;  // so that each grid has other random values
        cells *= 2;
        weight /= 2;
    }
    // Most sums lie close to a half. This spreads them over the whole range from 0 to 1.
    for (float& sum : sums) sum = Clamp01((sum - 0.5f) * 1.5f + 0.5f);
    return sums;
}

const std::shared_ptr<Texture>& Texture::Noise() {
    static const std::shared_ptr<Texture> noise = [] {
        constexpr int size = 256;
        const std::vector<float> coarse = MakeNoise(size, 4, 1), fine = MakeNoise(size, 16, 9);
        std::shared_ptr<Texture> made = Create(size, size);
        for (std::size_t i = 0; i < coarse.size(); ++i)
            made->SetPixel(static_cast<int>(i) % size, static_cast<int>(i) / size, {coarse[i], fine[i], 0, 1});
        made->Apply();
        return made;
    }();
    return noise;
}

const std::shared_ptr<Texture>& Texture::Puff() {
    static const std::shared_ptr<Texture> puff = [] {
        constexpr int size = 64;
        const std::vector<float> noise = MakeNoise(size, 4, 5);
        std::shared_ptr<Texture> made = Create(size, size, {.Repeats = false});
        for (int i = 0; i < size * size; ++i) {
            constexpr float half = size / 2.0f;
            const int x = i % size, y = i / size;
            // The pixel's distance from the middle of the picture, as a share of half the picture's width.
            const float away =
                std::hypot(static_cast<float>(x) + 0.5f - half, static_cast<float>(y) + 0.5f - half) / half;
            const float cover = 1 - away + 0.6f * (noise[static_cast<std::size_t>(i)] - 0.5f);
            made->SetPixel(x, y, Color{}.WithAlpha(SmoothStep(0, 1, InverseLerp(0.0f, 0.8f, cover))));
        }
        made->Apply();
        return made;
    }();
    return puff;
}

Color Texture::GetPixel(int x, int y) const {
    if (x < 0 || y < 0 || x >= _width || y >= _height || _pixels.empty()) return {0, 0, 0, 0};
    const std::uint32_t pixel = _pixels[static_cast<std::size_t>(y * _width + x)];
    const auto part = [pixel](int shift) { return static_cast<float>(pixel >> shift & 255) / 255.0f; };
    return {part(0), part(8), part(16), part(24)};
}

void Texture::SetPixel(int x, int y, Color color) {
    if (x < 0 || y < 0 || x >= _width || y >= _height || _pixels.empty()) return;
    _pixels[static_cast<std::size_t>(y * _width + x)] = PackColor(color);
}

void Texture::Fill(Color color) { std::fill(_pixels.begin(), _pixels.end(), PackColor(color)); }

std::span<std::uint32_t> Texture::Write(int x, int y, int width, int height) {
    const bool isAllSent = _patches.empty();
    if (isAllSent) _written.clear();
    const std::size_t first = _written.size();
    _written.resize(first + static_cast<std::size_t>(width) * static_cast<std::size_t>(height));
    // Without a window, nothing is ever sent to a graphics card, so there is no patch to remember.
    if (Window::IsOpen()) _patches.push_back({x, y, width, height, first});
    return std::span(_written).subspan(first);
}

void Texture::ExpectToWrite(std::size_t pixels) {
    // The system hands out memory only when something is written to it, so reserving it isn't enough. Therefore
    // `_written` grows to the expected size, which fills it with zeros. Then it shrinks back, but keeps the memory.
    const std::size_t sizeBefore = _written.size();
    _written.resize(std::max(sizeBefore, pixels));
    _written.resize(sizeBefore);
}

void Texture::Enlarge(int width, int height) {
    const int oldWidth = std::exchange(_width, width), oldHeight = std::exchange(_height, height);
    unsigned old = std::exchange(_name, 0);
    const bool isOnCard = old != 0;
    if (!isOnCard) return;
    MakeOnCard();
    // Copies the old texture into the lower left corner of the new one, which MakeOnCard has bound. OpenGL reads the
    // old one through a framebuffer.
    unsigned reader = 0;
    glGenFramebuffers(1, &reader);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, reader);
    glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, old, 0);
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, oldWidth, oldHeight);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
    glDeleteFramebuffers(1, &reader);
    glDeleteTextures(1, &old);
}

void Texture::Bind(int unit) {
    glActiveTexture(GL_TEXTURE0 + static_cast<unsigned>(unit));
    if (_name == 0) {
        MakeOnCard();
    } else {
        glBindTexture(GL_TEXTURE_2D, _name);
        if (_isChanged) SendPixels();
    }
    if (!_patches.empty()) SendPatches();
}

void Texture::MakeOnCard() {
    glGenTextures(1, &_name);
    glBindTexture(GL_TEXTURE_2D, _name);
    const bool hasMipmaps = _options.Sampling == Filter::Mipmaps;
    const int filter = _options.Sampling == Filter::Nearest ? GL_NEAREST : GL_LINEAR;
    const int beyondEdge = _options.Repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    // All this is set before the pixels are sent. So the driver knows whether mipmaps will follow, and keeps no memory
    // for them otherwise.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, hasMipmaps ? GL_LINEAR_MIPMAP_NEAREST : filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, beyondEdge);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, beyondEdge);
    if (!hasMipmaps) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
    const void* pixels = _pixels.empty() ? nullptr : _pixels.data();
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, _width, _height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    if (hasMipmaps && pixels) SendSmallerCopies();
    _isChanged = false;
}

void Texture::SendPixels() {
    _isChanged = false;
    if (_pixels.empty()) return;
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, _width, _height, GL_RGBA, GL_UNSIGNED_BYTE, _pixels.data());
    if (_options.Sampling == Filter::Mipmaps) SendSmallerCopies();
}

void Texture::SendPatches() {
    for (const Patch& patch : _patches)
        glTexSubImage2D(GL_TEXTURE_2D, 0, patch.X, patch.Y, patch.Width, patch.Height, GL_RGBA, GL_UNSIGNED_BYTE,
                        _written.data() + patch.First);
    _patches.clear();
}

// The mean of four pixels, byte by byte. A sum of four bytes needs more room than one byte. So `sum(0)` adds up only
// the first and third bytes of the pixels, each with an empty byte above it, and `sum(8)` the second and fourth bytes.
static std::uint32_t Mean(std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d) {
    constexpr std::uint32_t everySecond = 0xff00ff;
    constexpr std::uint32_t toRound = 0x20002;  // adds 2 to each sum, so that dividing it by 4 rounds it
    const auto sum = [&](int shift) {
        return (a >> shift & everySecond) + (b >> shift & everySecond) + (c >> shift & everySecond) +
               (d >> shift & everySecond) + toRound;
    };
    return (sum(0) >> 2 & everySecond) | (sum(8) >> 2 & everySecond) << 8;
}

// Makes the mipmaps: smaller copies, which are drawn where the texture is far away. Each copy is half as wide and half
// as high as the one before. The driver could make them, too. But without a graphics card it would have to translate a
// shader first, and that would hold up a frame.
void Texture::SendSmallerCopies() {
    std::vector<std::uint32_t> copy, lastCopy;
    const std::uint32_t* larger = _pixels.data();  // the picture from which the next copy is made
    int width = _width, height = _height;
    for (int level = 1; width > 1 || height > 1; ++level) {
        const int newWidth = std::max(width / 2, 1), newHeight = std::max(height / 2, 1);
        // The steps in `larger` from a pixel to its neighbour on the right, and to the one above it. A step is 0 when
        // the picture is only one pixel wide or high, and so has no such neighbour.
        const int right = width > 1 ? 1 : 0, above = height > 1 ? width : 0;
        copy.resize(static_cast<std::size_t>(newWidth) * static_cast<std::size_t>(newHeight));
        std::uint32_t* next = copy.data();
        for (int y = 0; y < newHeight; ++y) {
            const std::uint32_t* at = larger + static_cast<std::ptrdiff_t>(y) * 2 * width;
            for (int x = 0; x < newWidth; ++x, at += 2) *next++ = Mean(at[0], at[right], at[above], at[above + right]);
        }
        glTexImage2D(GL_TEXTURE_2D, level, GL_RGBA8, newWidth, newHeight, 0, GL_RGBA, GL_UNSIGNED_BYTE, copy.data());
        std::swap(copy, lastCopy);
        larger = lastCopy.data();
        width = newWidth, height = newHeight;
    }
}

unsigned Texture::Framebuffer() {
    MakeFramebuffer();
    return _framebuffer;
}

void Texture::MakeFramebuffer() {
    if (_framebuffer) return;
    Bind();
    glGenFramebuffers(1, &_framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _name, 0);
    if (!_hasDepth) return;
    glGenRenderbuffers(1, &_depth);
    glBindRenderbuffer(GL_RENDERBUFFER, _depth);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, _width, _height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, _depth);
}

void Texture::ReadBack() {
    if (!Window::IsOpen() || !_isTarget) return;
    _pixels.resize(static_cast<std::size_t>(_width) * static_cast<std::size_t>(_height));
    glBindFramebuffer(GL_FRAMEBUFFER, Framebuffer());
    glReadPixels(0, 0, _width, _height, GL_RGBA, GL_UNSIGNED_BYTE, _pixels.data());
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
}

std::string Texture::ToPng() const {
    if (_pixels.empty()) return {};
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(_width);
    image.height = static_cast<png_uint_32>(_height);
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST;
    const png_int_32 upwards = -_width * 4;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    // Most pictures need only a small part of this memory, so time isn't spent on clearing it.
    const auto bytes = std::make_unique_for_overwrite<char[]>(size);
    if (!png_image_write_to_memory(&image, bytes.get(), &size, 0, _pixels.data(), upwards, nullptr)) return {};
    return {bytes.get(), size};
}

bool Texture::SavePng(const std::filesystem::path& file) const {
    const std::string bytes = ToPng();
    return !bytes.empty() && Files::Write(file, bytes);
}

}  // namespace engine
