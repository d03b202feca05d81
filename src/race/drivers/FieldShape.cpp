#include "race/drivers/FieldShape.h"

#include <algorithm>

#include "core/values/ReadConfig.h"
#include "engine/base/Random.h"

namespace vexa {

const std::vector<FieldShape>& FieldShape::All() {
    static const std::vector<FieldShape> shapes = [] {
        auto read = ReadConfig<std::vector<FieldShape>>("field-shapes");
        std::erase_if(read, [](const FieldShape& shape) { return shape.Behind.empty(); });
        if (read.empty()) read.push_back({"", {0}});  // everybody is as fast as he can
        return read;
    }();
    return shapes;
}

std::vector<float> FieldShape::Draw(std::size_t drivers) {
    // By how much each driver misses his best time: 0.01 is one percent. The first driver is the player's rival, who
    // always gets the first value. The other values are dealt out by chance.
    std::vector<float> behind = Random::Shared().Pick(All()).Behind;
    std::vector<float> others(behind.begin() + 1, behind.end());
    Random::Shared().Shuffle(others);
    std::ranges::copy(others, behind.begin() + 1);
    std::vector<float> paces;
    for (std::size_t i = 0; i < drivers; ++i) paces.push_back(1 / (1 + behind[i % behind.size()]));
    return paces;
}

}  // namespace vexa
