#include <gtest/gtest.h>

#include <limits>

#include "spare/core/ArrayAndListExtensions.h"
#include "spare/core/ExtensionMethods.h"
#include "spare/core/OrvelUIEffectUtilities.h"

namespace vexa {
namespace {

TEST(ExtensionMethods, RoundConvertAndSplit) {
    EXPECT_EQ(Round(-2.5), -3);
    // Half-way between two multiples of ten, the even multiple is taken: 2 or 4 times ten.
    EXPECT_EQ(RoundOff(15, 10), 20);
    EXPECT_EQ(RoundOff(25, 10), 20);
    EXPECT_EQ(RoundOff(35, 10), 40);
    EXPECT_EQ(ToFloat(1e300), std::numeric_limits<float>::max());
    EXPECT_EQ(ToNullableInt("12"), 12);
    EXPECT_FALSE(ToNullableInt("12a"));

    const std::vector five{1, 2, 3, 4, 5};
    EXPECT_EQ(RotateArrayRight(five, 7), (std::vector{4, 5, 1, 2, 3}));
    EXPECT_THROW(RotateArrayRight(five, -1), std::out_of_range);
    EXPECT_EQ(IndexRollOver(3, 1, /*max=*/4), 0);
    EXPECT_EQ(IndexRollOver(0, -1, /*max=*/4), 4) << "only a step down can lead to `max`";

    EXPECT_EQ(StringSplitter("a,b;;c", ",;"), (std::vector<std::string>{"a", "b", "", "c"}));
    EXPECT_EQ(GetArrayFromCommaSeparatedString<float>("0.5,2"), (std::vector{0.5f, 2.0f}));

    // A counter runs a tenth of a second longer for each `step` that it gains, but never longer than 2 seconds.
    constexpr int gain = 500, step = 10;
    EXPECT_FLOAT_EQ(OrvelUIEffectUtilities::CalculateValueGainEffectTime(gain, step), 2);
}

}  // namespace
}  // namespace vexa
