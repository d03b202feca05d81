#pragma once

#include <string>
#include <string_view>

namespace vexa {

// The difference of two long texts, in the usual patch form: "@@ -5,3 +5,4 @@" and lines that start with a space
// (kept), '-' (removed) or '+' (inserted), with special characters as %XX.
struct TextPatch {
    static std::string Make(std::string_view from, std::string_view to);
    // Text that doesn't fit the patch throws std::invalid_argument.
    static std::string Apply(std::string_view from, std::string_view patch);
};

}  // namespace vexa
