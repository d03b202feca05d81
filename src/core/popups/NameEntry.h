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
    // The name that the player has typed; empty, and refused, when it can't be one.
    static std::string Checked(engine::InputField& field, engine::Text& error);
    static void Refuse(engine::InputField& field, engine::Text& error, const std::string& reason);
};

}  // namespace vexa
