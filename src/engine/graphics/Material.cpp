/*
 * Keeps a shader's name together with named values and textures, and brings them to the graphics
 * card only when something is drawn with them. Setting a value, a texture or another shader only
 * stores it and marks the material as changed. The next Bind then calls Upload, which lays out the
 * values as the shader wants them and picks a texture for each sampler. Changes of shader,
 * blending or queue raise `_orderVersion`, which all materials share and by which
 * RenderList::Refresh notices that it must sort anew.
 */
#include "engine/graphics/Material.h"

#include <epoxy/gl.h>

#include <cstring>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/Window.h"

namespace engine {

std::uint32_t Material::_orderVersion = 1;  // grows when a material moves in the drawing order

// The lowest number is drawn first: the road hides the land under it, and the land hides the water.
static constexpr std::pair<std::string_view, int> queuesOfShaders[] = {
    {"road", 0}, {"road-wet", 0}, {"road-littered", 0}, {"ground", 10}, {"water", 20}};
// Above SolidQueue, so that blended things are drawn over the solid ones that are already in the
// picture.
static constexpr int blendingQueue = 200;

Material::Material(std::string shader) : _shaderName(std::move(shader)) {
    static std::uint32_t last = 0;
    // Ids begin at 1, because RenderList sorts items without a material as 0.
    _id = ++last;
}

Material::~Material() {
    if (_buffer && Window::IsOpen()) glDeleteBuffers(1, &_buffer);
}

std::shared_ptr<Material> Material::Create(std::string shader) {
    // std::make_shared couldn't call the private constructor.
    return std::shared_ptr<Material>(new Material(std::move(shader)));
}

// The map holds its materials until the program ends, so a file is read only once, and a change to
// a named material shows on everything that uses it.
std::shared_ptr<Material> Material::Named(std::string_view name) {
    static std::map<std::string, std::shared_ptr<Material>, std::less<>> materials;
    const auto known = materials.find(name);
    if (known != materials.end()) return known->second;
    const std::shared_ptr<Material> material = Create();
    const std::string file = "materials/" + std::string(name) + ".json";
    material->Read(Files::ReadJson(Files::Content() / file), "content/" + file);
    materials.emplace(name, material);
    return material;
}

// The copy shares the textures but gets an id and a buffer of its own. `_queue` is copied as it
// was set, so a negative one still lets the copy's own shader and blending decide.
std::shared_ptr<Material> Material::Clone() const {
    std::shared_ptr<Material> copy = Create(_shaderName);
    copy->_values = _values;
    copy->_textures = _textures;
    copy->_blend = _blend;
    copy->_queue = _queue;
    copy->IsTwoSided = IsTwoSided;
    return copy;
}

void Material::Read(const Json& json, const std::string& source) {
    if (json.Has("Shader")) SetShader(json["Shader"].AsString());
    if (json.Has("Blend")) {
        const std::span<const std::string_view> names = NamesOf(Blend{});
        const auto name = std::find(names.begin(), names.end(), json["Blend"].AsString());
        if (name == names.end())
            LogError(source + ": no blending is called \"" + json["Blend"].AsString() + "\"");
        else
            SetBlending(static_cast<Blend>(name - names.begin()));
    }
    IsTwoSided = json["IsTwoSided"].AsBool(IsTwoSided);
    if (json.Has("Queue")) SetQueue(static_cast<int>(json["Queue"].AsInt()));
    for (const auto& [name, value] : json["Values"].Fields()) {
        // The form of a value decides its kind: 0.8 is a float, an array fills the four components
        // of a vector, "#E4572E" is a colour, and other text is the path of a texture.
        if (value.IsNumber()) {
            SetFloat(name, static_cast<float>(value.AsNumber()));
        } else if (value.IsArray()) {
            const auto part = [&](std::size_t i) { return static_cast<float>(value[i].AsNumber()); };
            SetVector(name, {part(0), part(1), part(2), part(3)});
        } else if (value.AsString().starts_with('#')) {
            SetColor(name, Color::Hex(value.AsString().c_str()));
        } else {
            SetTexture(name, Texture::Load(value.AsString()));
        }
    }
}

void Material::SetShader(std::string name) {
    if (name == _shaderName) return;
    _shaderName = std::move(name);
    // Null until the next Upload, so that HasVariant looks up the new name instead of asking the
    // old shader.
    _shader = nullptr;
    _isChanged = true;
    ++_orderVersion;
}

bool Material::HasVariant(std::string_view word) const {
    Shader& shader = _shader ? *_shader : Shader::Named(_shaderName);
    const Shader& variant = shader.Variant(word);  // the shader itself, when it has no variant for the word
    return &variant != &shader;
}

void Material::SetVector(std::string_view name, Vector4 value) {
    const auto known = _values.find(name);
    if (known == _values.end())
        _values.emplace(name, value);
    else if (known->second == value)
        return;
    else
        known->second = value;
    // Only reached when the value is new or different, so setting the same value in every frame
    // causes no upload.
    _isChanged = true;
}

void Material::SetFloat(std::string_view name, float value) { SetVector(name, {value, 0, 0, 0}); }

void Material::SetColor(std::string_view name, engine::Color value) {
    SetVector(name, {value.R, value.G, value.B, value.A});
}

void Material::SetTexture(std::string_view name, std::shared_ptr<Texture> texture) {
    _textures.insert_or_assign(std::string(name), std::move(texture));
    _isChanged = true;
}

float Material::GetFloat(std::string_view name) const {
    const auto value = _values.find(name);
    // A float is stored as the X of a vector, so asking for a colour by this way gives its red.
    return value == _values.end() ? 0 : value->second.X;
}

engine::Color Material::GetColor(std::string_view name) const {
    const auto value = _values.find(name);
    if (value == _values.end()) return {};
    return {value->second.X, value->second.Y, value->second.Z, value->second.W};
}

std::shared_ptr<Texture> Material::GetTexture(std::string_view name) const {
    const auto texture = _textures.find(name);
    return texture == _textures.end() ? nullptr : texture->second;
}

void Material::SetBlending(Blend blend) {
    // `_isChanged` stays as it is, since the blending is no part of what Upload sends.
    if (blend != _blend) ++_orderVersion;
    _blend = blend;
}

// A queue that was set wins, then blending, then the shader's name. So "water" is in queue 20
// while it is opaque, but in 200 with Blend::Alpha.
int Material::Queue() const {
    const bool wasSet = _queue >= 0;
    if (wasSet) return _queue;
    if (Blending() != Blend::Opaque) return blendingQueue;
    for (const auto& [shader, queue] : queuesOfShaders)
        if (shader == _shaderName) return queue;
    return SolidQueue;
}

void Material::SetQueue(int queue) {
    if (queue != _queue) ++_orderVersion;
    _queue = queue;
}

void Material::Upload() {
    _isChanged = false;
    _shader = &Shader::Named(_shaderName);
    // ValuesSize and the offsets count bytes, the block counts floats: a slot at offset 16 begins
    // at block[4], and with 3 components it takes 12 bytes. Floats that belong to no slot stay 0.
    std::vector<float> block(static_cast<std::size_t>(_shader->ValuesSize()) / sizeof(float));
    for (const auto& [name, slot] : _shader->Values()) {
        const auto known = _values.find(name);
        const Vector4 value = known == _values.end() ? slot.Start : known->second;  // `Start` is the shader's own value
        std::memcpy(&block[static_cast<std::size_t>(slot.Offset) / sizeof(float)], &value,
                    sizeof(float) * static_cast<std::size_t>(slot.Components));
    }
    if (!block.empty()) {
        if (!_buffer) glGenBuffers(1, &_buffer);
        glBindBuffer(GL_UNIFORM_BUFFER, _buffer);
        // Allocates the buffer anew each time, because another shader may need a block of another
        // size.
        glBufferData(GL_UNIFORM_BUFFER, static_cast<GLsizeiptr>(block.size() * sizeof(float)), block.data(),
                     GL_DYNAMIC_DRAW);
    }
    _units.clear();
    for (const Shader::Sampler& sampler : _shader->Samplers()) {
        if (const std::shared_ptr<Texture> own = GetTexture(sampler.Name))
            _units.push_back(own);
        else if (sampler.Name == "Noise")
            _units.push_back(Texture::Noise());
        else
            _units.push_back(Texture::Plain(sampler.Start));  // one colour all over
    }
}

// `_isChanged` starts as true, and SetShader sets it whenever it clears `_shader`. So Upload has
// always found the shader before it is used here.
void Material::Bind(std::string_view variant) {
    if (_isChanged) Upload();
    (variant.empty() ? *_shader : _shader->Variant(variant)).Use();
    constexpr unsigned ValuesBlock = 1;  // as Shader numbers it
    if (_buffer) glBindBufferBase(GL_UNIFORM_BUFFER, ValuesBlock, _buffer);
    for (std::size_t i = 0; i < _units.size(); ++i) _units[i]->Bind(static_cast<int>(i));
}

}  // namespace engine
