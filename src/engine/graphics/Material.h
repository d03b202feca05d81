#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/text/Json.h"

namespace engine {

class Shader;
class Texture;

enum class Blend {
    Opaque,
    Alpha,
    Premultiplied,
    Additive,
    DepthOnly,  // leaves the picture as it is, but hides what is drawn behind it afterwards
    Screen,     // adds light, but less where the picture is bright already, so that it doesn't turn plain white
};
inline std::span<const std::string_view> NamesOf(Blend) {
    static constexpr std::string_view names[] = {"Opaque", "Alpha", "Premultiplied", "Additive", "DepthOnly", "Screen"};
    return names;
}

// How a surface looks: a shader and named values for it. Values that the shader doesn't know are kept and do
// nothing. Things that look the same share one material. To change the look of only one of them, give it a Clone.
class Material {
public:
    // `shader` is a file in content/shaders/: "surface" (matt, for nearly everything), "textured" (the same with a
    // picture), "paint" (cars), "glass", "metal", "glow" (lamps), "ground", "road", "water" and others.
    static std::shared_ptr<Material> Create(std::string shader = "surface");
    // content/materials/<name>.json: {"Shader": "paint", "Blend": "Opaque", "Values": {"Color": "#E4572E",
    // "Shine": 0.8, "Mask": "textures/flames.png"}}. Each call with the same name returns the same material.
    static std::shared_ptr<Material> Named(std::string_view name);
    std::shared_ptr<Material> Clone() const;
    void Read(const Json& json, const std::string& source);  // the source is named in errors

    const std::string& ShaderName() const { return _shaderName; }
    void SetShader(std::string name);
    // Whether the shader has a variant of its own for that word, such as "FAR" for things far off.
    bool HasVariant(std::string_view word) const;

    void SetFloat(std::string_view name, float value);
    void SetColor(std::string_view name, engine::Color value);
    void SetVector(std::string_view name, Vector4 value);
    void SetTexture(std::string_view name, std::shared_ptr<Texture> texture);
    // These return the value that was set. If none was set, they return 0, white or null, even when the shader has
    // another value of its own to draw with.
    float GetFloat(std::string_view name) const;
    engine::Color GetColor(std::string_view name) const;
    std::shared_ptr<Texture> GetTexture(std::string_view name) const;

    // The value "Color", which every shader has.
    engine::Color Color() const { return GetColor("Color"); }
    void SetColor(engine::Color value) { SetColor("Color", value); }

    Blend Blending() const { return _blend; }
    void SetBlending(Blend blend);
    // Lower queues are drawn first: roads, land and water, then the other solid things, and last what blends.
    int Queue() const;
    void SetQueue(int queue);              // negative: the shader and the blending decide
    static constexpr int SolidQueue = 50;  // the queue of solid things other than roads, land and water
    bool IsTwoSided = false;               // for flags and leaves

    ~Material();
    Material(const Material&) = delete;
    Material& operator=(const Material&) = delete;

private:
    friend class RenderList;
    friend class DrawList;
    explicit Material(std::string shader);
    // Makes the graphics card draw with this material from now on.
    void Bind(std::string_view variant = {});
    // Sends the values to the graphics card, and finds the texture for each of the shader's samplers.
    void Upload();

    std::string _shaderName;
    Shader* _shader = nullptr;
    std::map<std::string, Vector4, std::less<>> _values;
    std::map<std::string, std::shared_ptr<Texture>, std::less<>> _textures;
    std::vector<std::shared_ptr<Texture>> _units;  // a texture for each of the shader's samplers
    Blend _blend = Blend::Opaque;
    int _queue = -1;
    std::uint32_t _id;       // in the order of making, for sorting
    unsigned _buffer = 0;    // on the graphics card: holds the values for the shader; 0 until it is made
    bool _isChanged = true;  // since the last Upload
    // Grows whenever a change to some material gives it another place in the drawing order.
    static std::uint32_t _orderVersion;
};

}  // namespace engine
