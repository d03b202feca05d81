/*
 * Checks that RunApart, given a list of tasks, hands back one text for each in the order of the
 * tasks, even when some are long or crash.
 */
#include "reports/Apart.h"

#include <gtest/gtest.h>

#include <cstdlib>

using namespace vexa;

TEST(ApartTest, AnswersComeWholeAndInOrderAlsoWhenTheyAreLong) {
    const std::string longer(300'000, 'x');  // more than a pipe holds at once
    const auto answers = RunApart({[&] { return longer; }, [] { return std::string("short"); },
                                   []() -> std::string { std::abort(); }, [&] { return longer + "y"; }});
    EXPECT_EQ(answers, (std::vector<std::string>{longer, "short", "", longer + "y"}))
        << "a task that crashes answers with an empty text";
}
