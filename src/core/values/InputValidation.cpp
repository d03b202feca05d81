/*
 * Decides whether a typed name may be used and cleans it. ValidateInput goes from length to
 * characters to bad words and stops at the first failure, whose result Explain turns into a
 * message. Only a name that passes all three comes back, in its cleaned form.
 */
#include "core/values/InputValidation.h"

#include <algorithm>
#include <sstream>
#include <vector>

#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/ui/text/Unicode.h"

namespace vexa {

using engine::Characters, engine::Localization;

static std::string Trim(const std::string& text) {
    const std::size_t start = text.find_first_not_of(" \t\r\n");
    return start == text.npos ? "" : text.substr(start, text.find_last_not_of(" \t\r\n") - start + 1);
}

std::string InputValidation::Explain(SanitizationResult result) {
    switch (result) {
        case SanitizationResult::BADWORD:
            return Localization::Translate("Popup/Name/Profane");
        case SanitizationResult::SPECIALCHARACTERS:
            return Localization::Translate("Popup/Name/Special Characters");
        case SanitizationResult::TOOLONG:
            return Localization::Translate("Popup/Name/Too Long");
        default:
            return "";
    }
}

InputValidation::ValidatedInput InputValidation::ValidateInput(const std::string& input, int charLimit) {
    // Measures the text as typed, so spaces that cleaning would remove count as well.
    if (engine::Utf16Length(input) > static_cast<std::size_t>(charLimit)) return {SanitizationResult::TOOLONG, {}};
    if (containsSpecialCharacters(input)) return {SanitizationResult::SPECIALCHARACTERS, {}};
    const std::string cleaned = sanitizedInput(input);
    // Searches the cleaned text, so doubled spaces can't hide an entry that has a single space in
    // it.
    if (containsBadWords(cleaned)) return {SanitizationResult::BADWORD, {}};
    return {SanitizationResult::OK, cleaned};
}

// Cleans new names, and also what a player types to search for a team. Only a search can have '.' and '_' in it:
// ValidateInput refuses such a name before it calls this function.
std::string InputValidation::sanitizedInput(const std::string& original) {
    std::u32string kept;
    for (const char32_t c : Characters(original)) {
        const bool isAllowed = engine::IsWordCharacter(c) || c == U'.' || c == U' ';  // '_' is a word character, too
        // Looks at what was kept, not at the original, so "A ! B" becomes "A B" even though its
        // spaces weren't neighbours.
        const bool isSecondSpace = c == U' ' && kept.ends_with(U' ');
        if (isAllowed && !isSecondSpace) kept += c;
    }
    return Trim(engine::Utf8(kept));
}

bool InputValidation::containsSpecialCharacters(const std::string& input) {
    constexpr int MostMarks = 3;  // accents on one letter: a whole pile would cover the lines around it
    // Starts at 0, so a mark with no letter before it is refused. Each letter allows three marks,
    // and a fourth finds 0 left. Spaces and digits allow none.
    int marksLeft = 0;
    return std::ranges::any_of(Characters(input), [&](char32_t c) {
        if (engine::IsMark(c)) return marksLeft-- <= 0;
        const bool isLetter = engine::IsLetter(c);
        marksLeft = isLetter ? MostMarks : 0;
        return c != U' ' && !isLetter && !engine::IsDecimalDigit(c);
    });
}

static const std::vector<std::string>& BadWords() {
    // Read on first use and kept until the program ends. A file that can't be read gives an empty
    // list, which refuses nothing. Blank lines are left out because an empty word is found in
    // every text, and each name would be refused.
    static const std::vector<std::string> words = [] {
        std::vector<std::string> read;
        std::istringstream lines(engine::Files::Read(engine::Files::Content() / InputValidation::path).value_or(""));
        for (std::string line; std::getline(lines, line);)
            if (const std::string word = Trim(line); !word.empty()) read.push_back(word);
        return read;
    }();
    return words;
}

bool InputValidation::containsBadWords(const std::string& input) {
    // Only the name is put into small letters here, so an entry with a capital would never match.
    const std::string text = engine::LowerCase(Trim(input));
    return std::ranges::any_of(BadWords(), [&](const std::string& word) { return text.find(word) != text.npos; });
}

}  // namespace vexa
