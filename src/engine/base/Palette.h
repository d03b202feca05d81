#pragma once

#include <optional>
#include <string_view>

#include "engine/base/Math.h"

namespace engine {

// Colours by name, from content/config/palette.json: { "accent": "#FFB020", ... }. Wherever content gives a
// colour, and in <color=...> tags, a name may stand instead of the digits.
class Palette {
public:
    // "accent", "accent/60" (with 60 % opacity), "#RRGGBB" or "#RRGGBBAA".
    static std::optional<Color> Find(std::string_view text);
    // The colour that Find gives; white, with a message, when the text names none.
    static Color Get(std::string_view text);
};

}  // namespace engine
