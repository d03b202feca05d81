#include "garage/StatItem.h"

#include <gtest/gtest.h>

namespace vexa {
namespace {

TEST(StatItem, EachTierOfAttributesTakesItsShareOfTheBar) {
    const std::vector<int> tiers{100, 200, 300};  // the highest value of each
    const std::vector<float> shares{0.5f, 0.3f, 0.2f};
    // The whole bar has 300 points: 150 for the first tier, 90 for the second and 60 for the third.
    for (const auto& [value, points] :
         {std::pair(0, 0), std::pair(100, 150), std::pair(150, 195), std::pair(250, 270), std::pair(300, 300)})
        EXPECT_EQ(StatItem::ConvertAttributeValueToTieredValue(value, tiers, shares), points) << value;
}

}  // namespace
}  // namespace vexa
