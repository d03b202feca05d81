#include "engine/base/text/Nearest.h"

#include <algorithm>
#include <vector>

namespace engine {

// Counts the steps that it takes to turn `one` into `other`. A step changes, adds or removes a letter, or swaps two
// neighbouring letters.
static std::size_t DistanceOf(std::string_view one, std::string_view other) {
    // least[i][j] is the answer for the first i letters of `one` and the first j letters of `other`.
    std::vector<std::vector<std::size_t>> least(one.size() + 1, std::vector<std::size_t>(other.size() + 1));
    for (std::size_t i = 0; i <= one.size(); ++i)
        for (std::size_t j = 0; j <= other.size(); ++j) {
            if (i == 0 || j == 0) {
                least[i][j] = i + j;
                continue;
            }
            least[i][j] = std::min(
                {least[i - 1][j - 1] + (one[i - 1] != other[j - 1]), least[i - 1][j] + 1, least[i][j - 1] + 1});
            if (i > 1 && j > 1 && one[i - 1] == other[j - 2] && one[i - 2] == other[j - 1])
                least[i][j] = std::min(least[i][j], least[i - 2][j - 2] + 1);
        }
    return least.back().back();
}

std::string NearestHint(std::string_view name, std::span<const std::string_view> known) {
    const auto nearest = std::ranges::min_element(known, {}, [&](auto each) { return DistanceOf(name, each); });
    if (nearest == known.end() || DistanceOf(name, *nearest) > name.size() / 2) return "";
    return "; the nearest is \"" + std::string(*nearest) + "\"";
}

}  // namespace engine
