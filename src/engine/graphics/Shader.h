#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

class Texture;

// A program for the graphics card, compiled at first use. Its file is content/shaders/<name>.glsl. The file holds both
// the vertex stage, behind `#ifdef VERTEX`, and the fragment stage. `#include "common"` pulls in another file of that
// folder.
//
// The values that materials may set stand in the shader's uniform block `Values`. A comment behind each one gives the
// value with which a material starts: `float Shine;  // = 0.4`. Behind a sampler, such a comment gives the colour that
// stands in for a missing picture: `uniform sampler2D Wear;  // = 0.5 0 0 1`.
class Shader {
public:
    // The shader of that name, the same one at each call. When its file is damaged, the log says so once, and things
    // that are drawn with the shader don't show.
    static Shader& Named(std::string_view name);

    // Returns a variant of this shader, which is compiled with `word` defined and takes the same values and pictures.
    // If the shader's file never names the word, returns this shader itself. A variant can leave out work that an `if`
    // in the shader can't: software renderers work out both ways of an `if` for every point.
    Shader& Variant(std::string_view word);

    // Makes the shader the current program. Call it before Set, which works on the current one.
    void Use();
    void Set(const char* name, float value);
    void Set(const char* name, Vector2 value);
    void Set(const char* name, Vector4 value);
    void Set(const char* name, Color value);
    void Set(const char* name, const Matrix4& value);
    void Set(const char* name, Texture& texture);

    struct Value {
        int Offset = 0;      // bytes from the start of the block `Values`
        int Components = 1;  // how many floats it has
        Vector4 Start;       // what a material starts with
    };
    // What materials may set, by name.
    const std::map<std::string, Value, std::less<>>& Values();
    int ValuesSize();  // bytes of the block `Values`
    struct Sampler {
        std::string Name;
        Color Start;  // stands in for a missing picture
    };
    // All samplers. Their texture units count from 0 in this order.
    const std::vector<Sampler>& Samplers();

private:
    explicit Shader(std::string name) : _name(std::move(name)) {}
    Shader(Shader& plain, std::string_view word) : _name(plain._name), _word(word), _plain(&plain) {}
    // The text of the shader's file, and of all files that it includes.
    const std::string& Source();
    void Compile();
    // Binds the uniform blocks, and lists what materials may set.
    void FindValues(const std::string& source);
    // Tells each sampler from which texture unit it reads.
    void SetUnits();
    int LocationOf(const char* uniform);

    std::string _name, _source;
    // Of a variant only: the word that it defines, and the shader without it.
    std::string _word;
    Shader* _plain = nullptr;
    // The variants by their words. Null for a word that the shader's file never names.
    std::map<std::string, std::unique_ptr<Shader>, std::less<>> _variants;
    bool _compiled = false;
    unsigned _program = 0;
    std::map<std::string, int, std::less<>> _uniforms;
    std::map<std::string, Value, std::less<>> _values;
    std::vector<Sampler> _samplers;
    int _valuesSize = 0;
};

}  // namespace engine
