/*
 * Cuts text into one piece more than the splitters found in it: "a,,b" gives "a", "" and "b", and
 * an empty text gives one empty piece.
 */
#include "spare/core/ArrayAndListExtensions.h"

namespace vexa {

std::vector<std::string> StringSplitter(std::string_view textToSplit, std::string_view splitters) {
    std::vector<std::string> pieces;
    while (true) {
        const std::size_t end = textToSplit.find_first_of(splitters);
        pieces.emplace_back(textToSplit.substr(0, end));
        if (end == std::string_view::npos) return pieces;
        textToSplit.remove_prefix(end + 1);
    }
}

}  // namespace vexa
