/*
 * Checks a card's lock against the player's trophies, and reads tables of card values. FromFile
 * splits the text into lines and fields, and FromValues turns the fields of one line into a row. A
 * damaged row throws through both, so the caller gets no rows at all.
 */
#include "spare/gamedata/CardData.h"

#include <charconv>
#include <stdexcept>

#include "core/ports/SignedInPlayer.h"
#include "engine/base/Files.h"
#include "gamedata/RacingLeague.h"
#include "spare/core/ArrayAndListExtensions.h"

namespace vexa {

bool CardData::IsUnlocked() const {
    if (UnlockType == vexa::UnlockType::Career) return Ask<SignedInPlayer>().CareerTrophies() >= UnlockTrophies;
    const auto trophies = Ask<SignedInPlayer>().LeagueTrophies(League ? League->Id : "");
    // Without a trophy count the card stays locked, even if UnlockTrophies is 0.
    return trophies && *trophies >= UnlockTrophies;
}

std::vector<ImportCardData> ImportCardData::FromFile(const std::filesystem::path& file) {
    std::vector<ImportCardData> rows;
    const std::vector<std::string> lines = StringSplitter(Files::Read(file).value_or(""), "\n");
    for (std::size_t i = 1; i < lines.size(); ++i)  // line 0 is the header
        if (const auto fields = StringSplitter(lines[i], ","); !fields.front().empty())
            rows.push_back(FromValues(fields));
    return rows;
}

ImportCardData ImportCardData::FromValues(const std::vector<std::string>& fields) {
    // Further fields are ignored.
    if (fields.size() < 9) throw std::runtime_error("A card row needs nine values");
    const auto number = [&](std::size_t i) {
        float value = 0;
        const std::string& text = fields[i];
        // Only the start of the text must be a number: "12x" gives 12, but "x12" and an empty
        // field throw.
        if (std::from_chars(text.data(), text.data() + text.size(), value).ec != std::errc())
            throw std::runtime_error("\"" + text + "\" is no number");
        return value;
    };
    // The order must match the order of the members in ImportCardData.
    return {fields[0], fields[1], fields[2], number(3), number(4), number(5), number(6), number(7), number(8)};
}

}  // namespace vexa
