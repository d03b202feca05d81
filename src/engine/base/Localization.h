#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Finds the text for a term, such as "General/Buttons/Accept", in the player's language. If that language lacks the
// term, the English text is taken. Each language has a folder in content/texts, whose files list terms with their
// texts: { "General/Buttons/Accept": "Accept", ... }. The term "LanguageName" gives the language's own name.
class Localization {
public:
    // The term itself when no language has it, so that a gap is seen.
    static std::string Translate(std::string_view term);
    // The text with the value in place of "{0}".
    static std::string Translate(std::string_view term, std::string_view value);
    static std::optional<std::string> Find(std::string_view term);
    // Adds an English text that stands elsewhere in the content. It is used only if the files of the player's language
    // and of English lack the term.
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
