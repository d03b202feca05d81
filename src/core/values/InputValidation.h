#pragma once

#include <optional>
#include <string>

#include "protocol/Limits.h"

namespace vexa {

// Checks names that players type.
class InputValidation {
public:
    enum class SanitizationResult { OK, BADWORD, SPECIALCHARACTERS, TOOLONG };

    struct ValidatedInput {
        SanitizationResult result = SanitizationResult::OK;
        std::optional<std::string> sanitizedInput;  // the name to use, when it passed
    };

    static constexpr const char* path = "texts/badwords.txt";      // one word a line, in small letters
    static constexpr int characterLimit = Limits::NameCharacters;  // for players and their tracks

    // What to tell the player; empty for a name that passed.
    static std::string Explain(SanitizationResult result);
    // A name may have at most `charLimit` characters. Some rare letters count as two.
    static ValidatedInput ValidateInput(const std::string& input, int charLimit);
    // For a search: leaves out all but letters, accents, digits, '.', '_' and single spaces.
    static std::string sanitizedInput(const std::string& original);
    // Names may hold only letters, accents, digits and spaces. Returns true when the text holds anything else.
    static bool containsSpecialCharacters(const std::string& input);
    // Finds a bad word inside a longer one, too.
    static bool containsBadWords(const std::string& input);
};

}  // namespace vexa
