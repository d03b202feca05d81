#include "social/news/LetterText.h"

#include "core/UseEngine.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"

namespace vexa {

// A note is a letter that the server writes by itself when something has happened to the player. The header of most
// notes names another player or a team. Returns that name; empty when the header has none.
static std::string NameIn(const std::string& header, const std::string& kindOfNote) {
    static const Json notes = Files::ReadJson(Files::Content() / "catalog/notes.json");
    static constexpr std::string_view Gap = "{0}";                        // stands for the name
    const std::string& pattern = notes[kindOfNote]["Header"].AsString();  // such as "{0} invites you"
    const std::size_t nameStart = pattern.find(Gap);
    if (nameStart == std::string::npos) return "";
    const std::size_t lengthWithoutName = pattern.size() - Gap.size();
    if (header.size() < lengthWithoutName) return "";
    return header.substr(nameStart, header.size() - lengthWithoutName);
}

// Translates the letter's header or its message into the player's language. `part` says which of the two, and `sent` is
// its English text, which is returned when there is no translation.
static std::string InThisLanguage(const MailboxMessageDTO& letter, const char* part, const std::string& sent) {
    // The translation of a letter stands under its id, but that of a note under the note's kind. The id of a note is
    // its kind, a "-", and the id of what it is about.
    const std::string kindOfNote = letter.MessageId.substr(0, letter.MessageId.find('-'));
    for (const std::string& id : {letter.MessageId, kindOfNote}) {
        const std::string term = "Letters/" + id + "/" + part;
        if (Localization::Find(term)) return Localization::Translate(term, NameIn(letter.Header, kindOfNote));
    }
    return sent;
}

std::string HeaderOf(const MailboxMessageDTO& letter) { return InThisLanguage(letter, "Header", letter.Header); }
std::string MessageOf(const MailboxMessageDTO& letter) { return InThisLanguage(letter, "Message", letter.Message); }

}  // namespace vexa
