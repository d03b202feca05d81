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
    std::set<std::ptrdiff_t> slowestDrivers;  // by their indexes
    std::set<std::vector<float>> shapes;
    for (int race = 0; race < 60; ++race) {
        std::vector<float> paces = FieldShape::Draw(5);
        ASSERT_EQ(paces.size(), 5u);
        const auto slowest = std::ranges::min_element(paces);
        slowestDrivers.insert(slowest - paces.begin());
        // The slowest driver stays out of the others' way, but isn't too far behind them at the finish.
        const float behind = std::ranges::max(paces) / *slowest - 1;
        EXPECT_GT(behind, 0.08f);
        EXPECT_LT(behind, 0.2f);
        std::ranges::sort(paces);
        shapes.insert(paces);
    }
    EXPECT_GE(slowestDrivers.size(), 4u);
    EXPECT_GE(shapes.size(), 4u) << "the gaps between the drivers are always the same";
}

TEST(FieldShape, SuitsAnyNumberOfDrivers) {
    EXPECT_TRUE(FieldShape::Draw(0).empty());
    EXPECT_EQ(FieldShape::Draw(1).size(), 1u);
    EXPECT_EQ(FieldShape::Draw(9).size(), 9u);
}

}  // namespace
}  // namespace vexa
