#include "race/drivers/FieldShape.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "core/UseEngine.h"
#include "engine/base/Random.h"

namespace vexa {
namespace {

TEST(FieldShape, NobodyIsAlwaysTheLast) {
    Random::Shared() = Random(1);
    std::set<std::ptrdiff_t> last;
    std::set<std::vector<float>> shapes;
    for (int race = 0; race < 60; ++race) {
        std::vector<float> paces = FieldShape::Draw(5);
        ASSERT_EQ(paces.size(), 5u);
        const auto slowest = std::ranges::min_element(paces);
        last.insert(slowest - paces.begin());
        // The others see him at the finish, and he isn't in their way.
        const float behind = std::ranges::max(paces) / *slowest - 1;
        EXPECT_GT(behind, 0.08f);
        EXPECT_LT(behind, 0.2f);
        std::ranges::sort(paces);
        shapes.insert(paces);
    }
    EXPECT_GE(last.size(), 4u);
    EXPECT_GE(shapes.size(), 4u) << "each day has another shape";
}

TEST(FieldShape, SuitsRoomsOfAnySize) {
    EXPECT_TRUE(FieldShape::Draw(0).empty());
    EXPECT_EQ(FieldShape::Draw(1).size(), 1u);
    EXPECT_EQ(FieldShape::Draw(9).size(), 9u);
}

}  // namespace
}  // namespace vexa
