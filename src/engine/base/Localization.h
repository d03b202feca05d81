#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Texts by term, as in "General/Buttons/Accept". content/texts holds a folder for each language, whose files
// together are its table ({ "General/Buttons/Accept": "Accept", ... }, with the language's own name under
// "LanguageName"); a term that a language lacks is taken from English.
class Localization {
public:
    // The term itself when no language has it, so that a gap is seen.
    static std::string Translate(std::string_view term);
    // The text with the value in place of "{0}".
    static std::string Translate(std::string_view term, std::string_view value);
    static std::optional<std::string> Find(std::string_view term);
    // Adds an English text that stands elsewhere in the content. It counts only where neither the
    // player's language nor English has the term in its tables.
    static void Provide(std::string term, std::string text);
    static const std::string& Language();
    // Texts on the screen change at once. False, with the old language kept, for an unknown code.
    static bool SetLanguage(std::string_view code);
    struct Entry {
        std::string Code, Name;
    };
    static std::vector<Entry> Languages();
    // Grows with each change of language.
    static int Version();
};

}  // namespace engine
