/*
 * Checks how values become text: numbers, money and dates in English and German, displays of fixed
 * width, typed properties kept as strings, and placeholders in rich text. Most checks compare a
 * result with the exact text expected. The language is a setting shared by all tests, so the first
 * test counts on English at its start and sets it again at its end.
 */
#include "core/values/FormattingExtensions.h"

#include <gtest/gtest.h>

#include "core/values/DataProperty.h"
#include "core/values/RichTextStringBuilder.h"
#include "core/values/StaticString.h"
#include "engine/base/Localization.h"

using namespace vexa;

TEST(Formatting, NumbersReadAsThePlayerSeesThem) {
    // In seconds since 1970: 20522 days of 86400 seconds, so midnight in UTC. Formatted as local
    // time west of Greenwich, it would read as 9 March.
    constexpr std::int64_t tenthOfMarch = 1773100800;  // 2026, at midnight
    // The texts are made while this table is built, before the language changes below. Lap times
    // are cut, so 59.9999 stays below a minute, but money is rounded, so 1999.5 gives 2,000. The
    // ordinals 12 and 113 take "th" despite their last digits.
    const std::pair<std::string, std::string> cases[]{
        {ToLapTimeFormat(83.456f), "1:23.456"},
        {ToLapTimeFormat(59.9999f), "0:59.999"},
        {ToMoneyFormat(1234567, "SC"), "1,234,567<sprite=0>"},
        {ToMoneyFormat(-1234, "HC"), "-1,234<sprite=1>"},
        {ToMoneyFormat(999, "ET"), "999<sprite=6>"},
        {ToMoneyFormat(12, "CC"), "12"},  // a currency without an icon
        {ToMoneyFormat(0), "0"},
        {ToMoneyFormat(1999.5f), "2,000"},
        {ToTrophiesFormat(1000), "1,000<sprite=2>"},
        {ToChestPointsFormat(40), "40<sprite=33>"},
        {ToUnitAmountFormat(1500), "x1,500"},
        {ToPerkFormat(0.5f), "+0.5"},
        {ToPerkFormat(-2), "-2"},
        {ToPerkFormat(100000), "+100000"},
        {ToEventTierIcon(1), "<sprite=22>"},
        {ToEventTierIcon(5), "<sprite=26>"},
        {ToEventTierIcon(0), "-"},
        {ToEventTierIcon(6), "-"},
        {ToDecimalFormat(1.26, 1), "1.3"},
        {ToPriceFormat(3.99, "EUR"), "€3.99"},
        {ToPriceFormat(3.99, "SEK"), "SEK 3.99"},
        {ToDateFormat(tenthOfMarch), "10 Mar 2026"},
        {ToPositionFormat(1), "1st"},
        {ToPositionFormat(2), "2nd"},
        {ToPositionFormat(3), "3rd"},
        {ToPositionFormat(12), "12th"},
        {ToPositionFormat(21), "21st"},
        {ToPositionFormat(42), "42nd"},
        {ToPositionFormat(113), "113th"},
        {ToPositionFormat(2, 60, 30), "<size=60>2<size=30>nd"},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
    EXPECT_TRUE(ToMoneyFormat(0, "AD").ends_with("<sprite=5>")) << "the icon of an advertisement";

    ASSERT_TRUE(engine::Localization::SetLanguage("de"));
    EXPECT_EQ(ToPriceFormat(3.99, "EUR"), "3,99 €");
    EXPECT_EQ(ToDateFormat(tenthOfMarch), "10.03.2026");
    EXPECT_EQ(ToMoneyFormat(1234567), "1.234.567");
    EXPECT_EQ(ToPositionFormat(2), "2.");
    // Beside a large number, a full stop alone would look lost.
    EXPECT_EQ(ToPositionFormat(2, 60, 30), "<size=60>2<size=30>. Platz");
    // The EXPECTs above go on after a failure, so this line is still reached and later tests get
    // English.
    engine::Localization::SetLanguage("en");
}

TEST(StaticString, ANumberFillsTheWholeWidth) {
    StaticString text(4);
    // Blanks fill the width in front of a number. Only the number 0 fills it with zeros.
    const std::pair<int, const char*> cases[]{{0, "0000"}, {7, "   7"}, {-12, " -12"}, {123456, "1234"}};
    // One object takes all values in turn, so each must overwrite the last. A number that is too
    // long loses its end: 123456 leaves 1234.
    for (const auto& [value, expected] : cases) {
        text.Set(value);
        EXPECT_EQ(text.Value(), expected);
    }
    // A time takes ten characters, as its displays expect: the last one is a blank.
    text.SetTime(5.5f, ':', '.', 2, 2, 3);
    EXPECT_EQ(text.Value(), "00:05.500 ");
    // 83.456 seconds are 1 minute and 23.456 seconds. The text was made for four characters, yet a
    // time isn't cut to them.
    text.SetTime(83.456f, ':', '.', 2, 2, 3);
    EXPECT_EQ(text.Value(), "01:23.456 ");
}

TEST(DataProperty, KeepsTypedValuesAsText) {
    DynamicData data;
    SetProperty(data, "twist", 0.5f);
    SetProperty(data, "lift", 3);
    // Setting a name again replaces its value in place, so the first property now holds 0.25.
    SetProperty(data, "twist", 0.25f);
    EXPECT_EQ(data.Properties.front().Val, "0.25");
    EXPECT_EQ(GetProperty(data, "twist", 0.0f), 0.25f);
    EXPECT_EQ(GetProperty(data, "lift", 0), 3);
    EXPECT_EQ(GetProperty(data, "none", 7), 7);
    EXPECT_EQ(GetProperty(data, "Lift", "no"), "no") << "only \"lift\" was set";
    SetProperty(data, "name", "ridge");
    // The fallback serves only for a missing name. Text that is no number throws instead of giving
    // 1.
    EXPECT_THROW(GetProperty(data, "name", 1), std::invalid_argument);
    // Added directly, because SetProperty would replace the value of the first "lift".
    // RemoveProperty returns how many it removed.
    data.Properties.push_back({"lift", "4"});  // a second property of that name
    EXPECT_EQ(RemoveProperty(data, "lift"), 2);
    EXPECT_EQ(RemoveProperty(data, "lift"), 0);
}

TEST(RichTextStringBuilder, FillsInValuesAndColors) {
    std::vector<std::string> values;
    // Eleven values, so that VALUE10 exists. Read as VALUE1 and a 0, it would give "<1>0".
    for (int i = 0; i < 11; ++i) values.push_back("<" + std::to_string(i) + ">");
    EXPECT_EQ(RichTextStringBuilder::InitializeValues("VALUE1 VALUE10 plain", values), "<1> <10> plain");
    // Each part from 0 to 1 becomes two hex digits: 0.5 * 255 is 127.5, rounded to 128, which is
    // 80.
    EXPECT_EQ(RichTextStringBuilder::InitializeColors("#COLOR0", {Color{1, 0, 0.5f, 1}}), "#FF0080FF");
}
