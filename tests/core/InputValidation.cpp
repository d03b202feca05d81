#include "core/values/InputValidation.h"

#include <gtest/gtest.h>

#include "engine/base/Localization.h"

using vexa::InputValidation;

TEST(InputValidation, AcceptsOnlyNamesThatCanBeShown) {
    using enum InputValidation::SanitizationResult;
    const struct {
        std::string Typed;
        InputValidation::SanitizationResult Result;
        std::string Name;
    } cases[] = {
        {"", OK, ""},
        // A name may have 18 characters. An emoji counts as two.
        {std::string(18, 'a'), OK, std::string(18, 'a')},
        {std::string(19, 'a'), TOOLONG, ""},
        {"a" + std::string(18, ' '), TOOLONG, ""},
        {"😀😀😀😀😀😀😀😀😀😀", TOOLONG, ""},
        // Only letters, digits and spaces may stand in a name, and up to three accents behind each letter.
        {"snake_case", SPECIALCHARACTERS, ""},
        {"dot.", SPECIALCHARACTERS, ""},
        {"Jörg Łoś 3", OK, "Jörg Łoś 3"},
        {"Дмитрий", OK, "Дмитрий"},
        {"हिन्दी", OK, "हिन्दी"},
        {"ที่รัก", OK, "ที่รัก"},
        {"a\u0301\u0302\u0303\u0304", SPECIALCHARACTERS, ""},
        {"\u0301a", SPECIALCHARACTERS, ""},
        {"  Ann   Lee  ", OK, "Ann Lee"},
        {"Holy SHITake", BADWORD, ""},
        {"\xff\xfe", OK, ""},  // bytes that are no text are left out, and an empty name passes
    };
    for (const auto& [typed, result, name] : cases) {
        const auto checked = InputValidation::ValidateInput(typed, InputValidation::characterLimit);
        EXPECT_EQ(checked.result, result) << typed;
        EXPECT_EQ(checked.sanitizedInput.value_or(""), name) << typed;
    }
}

TEST(InputValidation, ExplainsInThePlayersLanguage) {
    using enum InputValidation::SanitizationResult;
    EXPECT_EQ(InputValidation::Explain(TOOLONG), "Name name is too long");  // the game's text does say "name" twice
    ASSERT_TRUE(engine::Localization::SetLanguage("de"));
    EXPECT_EQ(InputValidation::Explain(TOOLONG), "Der Name ist zu lang");
    engine::Localization::SetLanguage("en");
}
