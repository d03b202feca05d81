/*
 * Compares whether Options::Parse gives a result for a command line with what the table expects,
 * then reads two values from results. A wrong, incomplete or partnerless argument must yield no
 * result at all.
 */
#include "app/Options.h"

#include <gtest/gtest.h>

namespace vexa {
namespace {

TEST(Options, AreTakenWholeOrNotAtAll) {
    // Command lines, and whether each is understood.
    const std::pair<std::vector<std::string>, bool> lines[] = {
        {{}, true},
        {{"--help"}, true},
        {{"--size", "1280x720"}, true},
        {{"--size", "1280x720x5"}, false},
        {{"--size", "1280"}, false},
        {{"--size"}, false},
        {{"--seed", "7", "--headless"}, true},
        {{"--seed", "7a"}, false},
        {{"--unknown"}, false},
        {{"--password", "secret"}, false},  // needs --connect
        {{"--proofread", "de"}, false},     // needs --script
        {{"--proofread", "de", "--script", "pages.script"}, true},
    };
    for (const auto& [line, isUnderstood] : lines)
        EXPECT_EQ(Options::Parse(line).has_value(), isUnderstood) << testing::PrintToString(line);
    EXPECT_TRUE(Options::Parse({"--help"})->Help);
    // The height is the number after the x, so 1600x900 must give 900, not 1600.
    EXPECT_EQ(Options::Parse({"--size", "1600x900"})->Height, 900);
}

}  // namespace
}  // namespace vexa
