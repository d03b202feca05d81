#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Math.h"

namespace engine {

class Texture;

// A program for the graphics card: content/shaders/<name>.glsl, which holds both stages, told apart by
// `#ifdef VERTEX`. `#include "common"` pulls in another file of that folder. Compiled at first use.
class Shader {
public:
    // The same one for equal names. A damaged file gives one message, and things drawn with it don't show.
    static Shader& Named(std::string_view name);

    // Makes it the current program; the Set calls work on the current one.
    void Use();
    void Set(const char* name, int value);
    void Set(const char* name, float value);
    void Set(const char* name, Vector2 value);
    void Set(const char* name, Vector3 value);
    void Set(const char* name, Vector4 value);
    void Set(const char* name, Color value);
    void Set(const char* name, const Matrix4& value);
    // The sampler gets the next unit in order of the samplers in the program.
    void Set(const char* name, Texture& texture);

    // The uniform block `Values`, which each material fills for itself: where each named value stands.
    struct Value {
        int Offset = 0;
        int Components = 0;
    };
    const std::map<std::string, Value, std::less<>>& Values();
    int ValuesSize();
    const std::vector<std::string>& Samplers();

private:
    explicit Shader(std::string name) : _name(std::move(name)) {}
    void Compile();
    int Find(const char* name);

    std::string _name;
    bool _compiled = false;
    unsigned _program = 0;
    std::map<std::string, int, std::less<>> _uniforms;
    std::map<std::string, Value, std::less<>> _values;
    std::vector<std::string> _samplers;
    int _valuesSize = 0;
};

}  // namespace engine
