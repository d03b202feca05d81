#include "engine/graphics/Shader.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cstdlib>
#include <memory>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/graphics/Texture.h"

namespace engine {

// The program that draws now.
static unsigned current = 0;

Shader& Shader::Named(std::string_view name) {
    static std::map<std::string, std::unique_ptr<Shader>, std::less<>> shaders;
    const auto known = shaders.find(name);
    if (known != shaders.end()) return *known->second;
    std::unique_ptr<Shader>& made = shaders[std::string(name)];
    made.reset(new Shader(std::string(name)));
    return *made;
}

// The shader's file with all files that it includes; `#line` keeps the compiler's messages right.
static std::string ReadSource(const std::string& name, int depth = 0) {
    const std::optional<std::string> text = Files::Read(Files::Content() / "shaders" / (name + ".glsl"));
    if (!text || depth > 8) {
        LogError("content/shaders/" + name + ".glsl: " + (text ? "includes itself" : "there is no such shader"));
        return {};
    }
    std::string source;
    std::size_t at = 0;
    for (int line = 1; at < text->size(); ++line) {
        const std::size_t end = std::min(text->find('\n', at), text->size());
        const std::string_view content = std::string_view(*text).substr(at, end - at);
        constexpr std::string_view include = "#include \"";
        if (content.starts_with(include)) {
            const std::string_view included = content.substr(include.size(), content.rfind('"') - include.size());
            source += ReadSource(std::string(included), depth + 1) + "\n#line " + std::to_string(line + 1) + "\n";
        } else {
            source.append(content).append("\n");
        }
        at = end + 1;
    }
    return source;
}

// The file is read only once, also for all variants: nothing may be read from the disk during a race.
const std::string& Shader::Source() {
    if (_plain) return _plain->Source();
    if (_source.empty()) _source = ReadSource(_name);
    return _source;
}

Shader& Shader::Variant(std::string_view word) {
    auto known = _variants.find(word);
    if (known == _variants.end()) {
        // If the shader's file never names the word, a variant would be just the same as the shader itself. Then null
        // is kept for the word, and the shader itself is returned.
        const bool needsVariant = Source().find(word) != std::string::npos;
        known = _variants.emplace(word, needsVariant ? new Shader(*this, word) : nullptr).first;
    }
    return known->second ? *known->second : *this;
}

static const char* Language() {
    if (!epoxy_is_desktop_gl()) return "#version 300 es\nprecision highp float;\nprecision highp sampler2DShadow;\n";
    // This extension lets a point learn what its neighbours have found: see content/shaders/fours.glsl.
    static const bool hasFineSlopes = epoxy_has_gl_extension("GL_ARB_derivative_control");
    return hasFineSlopes ? "#version 330 core\n#extension GL_ARB_derivative_control : enable\n#define FINE_SLOPES\n"
                         : "#version 330 core\n";
}

static unsigned CompileStage(unsigned kind, const std::string& name, const std::string& source) {
    const std::string head =
        std::string(Language()) + (kind == GL_VERTEX_SHADER ? "#define VERTEX\n" : "#define FRAGMENT\n") + "#line 1\n";
    const char* parts[] = {head.c_str(), source.c_str()};
    const unsigned stage = glCreateShader(kind);
    glShaderSource(stage, 2, parts, nullptr);
    glCompileShader(stage);
    int isFine = 0;
    glGetShaderiv(stage, GL_COMPILE_STATUS, &isFine);
    if (!isFine) {
        char message[1024] = "";
        glGetShaderInfoLog(stage, sizeof message, nullptr, message);
        LogError("content/shaders/" + name + ".glsl: " + message);
    }
    return stage;
}

void Shader::Compile() {
    _compiled = true;
    const std::string source = (_plain ? "#define " + _word + "\n#line 1\n" : "") + Source();
    _program = glCreateProgram();
    const unsigned stages[] = {CompileStage(GL_VERTEX_SHADER, _name, source),
                               CompileStage(GL_FRAGMENT_SHADER, _name, source)};
    for (const unsigned stage : stages) glAttachShader(_program, stage);
    glLinkProgram(_program);
    for (const unsigned stage : stages) glDeleteShader(stage);
    int isFine = 0;
    glGetProgramiv(_program, GL_LINK_STATUS, &isFine);
    if (!isFine) {
        char message[1024] = "";
        glGetProgramInfoLog(_program, sizeof message, nullptr, message);
        LogError("content/shaders/" + _name + ".glsl: " + message);
        glDeleteProgram(_program);
        _program = 0;
        return;
    }
    FindValues(source);
    SetUnits();
}

// Reads the start value from the comment behind a declaration, as in "float Shine;  // = 0.4". Colours and vectors list
// their numbers there. Without such a comment, returns `otherwise`.
static Vector4 StartOf(const std::string& name, const std::string& source, Vector4 otherwise) {
    const std::size_t declared = source.find(" " + name + ";");
    if (declared == std::string::npos) return otherwise;
    const std::size_t mark = source.find("// =", declared);
    if (mark >= source.find('\n', declared)) return otherwise;
    Vector4 start;
    const char* text = source.c_str() + mark + 4;
    for (float* part : {&start.X, &start.Y, &start.Z, &start.W}) {
        char* end = nullptr;
        *part = std::strtof(text, &end);
        if (end == text) break;
        text = end;
    }
    return start;
}

void Shader::FindValues(const std::string& source) {
    const unsigned frameBlock = glGetUniformBlockIndex(_program, "Frame");
    if (frameBlock != GL_INVALID_INDEX) glUniformBlockBinding(_program, frameBlock, 0);
    const unsigned valuesBlock = glGetUniformBlockIndex(_program, "Values");
    if (valuesBlock != GL_INVALID_INDEX) {
        glUniformBlockBinding(_program, valuesBlock, 1);
        glGetActiveUniformBlockiv(_program, valuesBlock, GL_UNIFORM_BLOCK_DATA_SIZE, &_valuesSize);
    }
    int count = 0;
    glGetProgramiv(_program, GL_ACTIVE_UNIFORMS, &count);
    for (unsigned i = 0; i < static_cast<unsigned>(count); ++i) {
        char name[128];
        int length = 0, size = 0, block = 0, offset = 0;
        unsigned type = 0;
        glGetActiveUniform(_program, i, sizeof name, &length, &size, &type, name);
        glGetActiveUniformsiv(_program, 1, &i, GL_UNIFORM_BLOCK_INDEX, &block);
        const bool isInBlock = block >= 0;
        // Materials may set all pictures except the shadow maps. MovingShadows is left out by its name, and the other
        // shadow maps by their type.
        const bool isPicture = type == GL_SAMPLER_2D && name != std::string_view("MovingShadows");
        if (isInBlock) {
            if (static_cast<unsigned>(block) != valuesBlock) continue;
            glGetActiveUniformsiv(_program, 1, &i, GL_UNIFORM_OFFSET, &offset);
            const int components = type == GL_FLOAT ? 1 : type == GL_FLOAT_VEC2 ? 2 : type == GL_FLOAT_VEC3 ? 3 : 4;
            _values[name] = {offset, components, StartOf(name, source, {})};
        } else if (isPicture) {
            const Vector4 start = StartOf(name, source, {1, 1, 1, 1});
            _samplers.push_back({name, {start.X, start.Y, start.Z, start.W}});
        }
    }
    std::sort(_samplers.begin(), _samplers.end(), [](const Sampler& a, const Sampler& b) { return a.Name < b.Name; });
    // Materials bind their textures in the order of the plain shader's samplers. A variant may lack some of these, so
    // it takes over the plain shader's list in place of its own.
    if (_plain) _samplers = _plain->Samplers();
}

void Shader::SetUnits() {
    glUseProgram(_program);
    current = _program;
    for (std::size_t i = 0; i < _samplers.size(); ++i)
        glUniform1i(LocationOf(_samplers[i].Name.c_str()), static_cast<int>(i));
    // Shadows have the last texture units, out of the way of materials.
    glUniform1i(LocationOf("MovingShadows"), 13);
    glUniform1i(LocationOf("StillShadows"), 14);
    glUniform1i(LocationOf("ShadowMap"), 15);
}

int Shader::LocationOf(const char* uniform) {
    const auto known = _uniforms.find(uniform);
    if (known != _uniforms.end()) return known->second;
    const int location = _program ? glGetUniformLocation(_program, uniform) : -1;
    _uniforms.emplace(uniform, location);
    return location;
}

void Shader::Use() {
    if (!_compiled) Compile();
    if (current == _program) return;
    glUseProgram(_program);
    current = _program;
}

void Shader::Set(const char* name, float value) { glUniform1f(LocationOf(name), value); }
void Shader::Set(const char* name, Vector2 value) { glUniform2f(LocationOf(name), value.X, value.Y); }
void Shader::Set(const char* name, Vector4 value) { glUniform4f(LocationOf(name), value.X, value.Y, value.Z, value.W); }
void Shader::Set(const char* name, Color value) { glUniform4f(LocationOf(name), value.R, value.G, value.B, value.A); }
void Shader::Set(const char* name, const Matrix4& value) {
    glUniformMatrix4fv(LocationOf(name), 1, GL_FALSE, &value.M[0].X);
}

void Shader::Set(const char* name, Texture& texture) {
    for (std::size_t i = 0; i < _samplers.size(); ++i)
        if (_samplers[i].Name == name) texture.Bind(static_cast<int>(i));
}

const std::map<std::string, Shader::Value, std::less<>>& Shader::Values() {
    if (!_compiled) Compile();
    return _values;
}

int Shader::ValuesSize() {
    if (!_compiled) Compile();
    return _valuesSize;
}

const std::vector<Shader::Sampler>& Shader::Samplers() {
    if (!_compiled) Compile();
    return _samplers;
}

}  // namespace engine
