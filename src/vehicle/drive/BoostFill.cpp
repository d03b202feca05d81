#include "vehicle/drive/BoostFill.h"

#include <algorithm>

#include "engine/base/Files.h"

namespace vexa {

const BoostFill& BoostFill::Of(CarClass carClass) {
    static const std::vector<BoostFill> fills = [] {
        const char* file = "config/boost-fills.json";
        Problems problems;
        auto read = FromJson<std::vector<BoostFill>>(Files::ReadJson(Files::Content() / file), &problems);
        for (const std::string& problem : problems) LogError(std::string(file) + ": " + problem);
        return read;
    }();
    static const BoostFill withTime;
    const auto found = std::ranges::find(fills, carClass, &BoostFill::Class);
    return found == fills.end() ? withTime : *found;
}

}  // namespace vexa
