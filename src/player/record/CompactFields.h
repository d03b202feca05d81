#pragma once

#include <stdexcept>
#include <string>
#include <vector>

#include "core/UseEngine.h"
#include "player/record/PlayerDataParser.h"

// The fields of the compact texts in a player's record.
namespace vexa::CompactFields {

inline std::vector<std::string> Split(const std::string& text) {
    return CompactText::Split(text, PlayerDataParser::PRIMARY_SEPARATOR);
}
inline std::vector<std::string> SplitList(const std::string& text) {
    return CompactText::Split(text, PlayerDataParser::SECONDARY_SEPARATOR);
}
inline std::string Join(const std::vector<std::string>& fields) {
    return CompactText::Join(fields, PlayerDataParser::PRIMARY_SEPARATOR);
}

// Gives an empty text for a missing field. Where a number is expected, the empty text makes the entry unreadable.
inline const std::string& Field(const std::vector<std::string>& fields, std::size_t index) {
    static const std::string none;
    return index < fields.size() ? fields[index] : none;
}

// The entries that can be read; `unreadable` gets the others.
template <class Read>
auto ReadAllReadable(const std::vector<std::string>& texts, Problems* unreadable, Read read) {
    std::vector<decltype(read(std::string()))> items;
    for (const std::string& text : texts) {
        try {
            items.push_back(read(text));
        } catch (const std::invalid_argument& why) {
            LogError("The player's record: \"" + text + "\" is left out: " + why.what());
            if (unreadable) unreadable->push_back(text);
        }
    }
    return items;
}

}  // namespace vexa::CompactFields
