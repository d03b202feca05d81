#include "race/drivers/FieldShape.h"

#include <algorithm>

#include "core/UseEngine.h"
#include "engine/base/Files.h"
#include "engine/base/Random.h"

namespace vexa {

const std::vector<FieldShape>& FieldShape::All() {
    static const std::vector<FieldShape> shapes = [] {
        const std::filesystem::path file = Files::Content() / "config/field-shapes.json";
        Problems problems;
        auto read = FromJson<std::vector<FieldShape>>(Files::ReadJson(file), &problems);
        for (const std::string& problem : problems) LogError(file.string() + ": " + problem);
        std::erase_if(read, [](const FieldShape& shape) { return shape.Behind.empty(); });
        if (read.empty()) read.push_back({"", {0}});
        return read;
    }();
    return shapes;
}

std::vector<float> FieldShape::Draw(std::size_t drivers) {
    std::vector<float> behind = Random::Shared().Pick(All()).Behind;
    std::vector<float> others(behind.begin() + 1, behind.end());
    Random::Shared().Shuffle(others);
    std::ranges::copy(others, behind.begin() + 1);
    std::vector<float> paces;
    for (std::size_t i = 0; i < drivers; ++i) paces.push_back(1 / (1 + behind[i % behind.size()]));
    return paces;
}

}  // namespace vexa
