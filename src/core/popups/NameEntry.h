#pragma once

#include <string>

#include "core/UseEngine.h"

namespace engine {
class InputField;
class Text;
}  // namespace engine

namespace vexa {

// A field for a name, with a line that says why a name was refused.
struct NameEntry {
    // Returns the name that the player has typed. When the text isn't allowed as a name, calls Refuse and returns an
    // empty text.
    static std::string ReadOrRefuse(engine::InputField& field, engine::Text& error);
    // Shows the reason, and lets the player type again.
    static void Refuse(engine::InputField& field, engine::Text& error, const std::string& reason);
};

}  // namespace vexa
