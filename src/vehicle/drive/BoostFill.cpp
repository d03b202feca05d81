#include "vehicle/drive/BoostFill.h"

#include <algorithm>

#include "core/values/ReadConfig.h"

namespace vexa {

const BoostFill& BoostFill::Of(CarClass carClass) {
    static const auto fills = ReadConfig<std::vector<BoostFill>>("boost-fills");
    static const BoostFill usual;  // for the classes that the file leaves out
    const auto found = std::ranges::find(fills, carClass, &BoostFill::Class);
    return found == fills.end() ? usual : *found;
}

}  // namespace vexa
