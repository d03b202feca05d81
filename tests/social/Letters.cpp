/*
 * Checks that letters of a known kind are put into the chosen language, with the name of the other
 * player kept, while others stay as they were sent.
 */
#include <gtest/gtest.h>

#include "engine/base/Localization.h"
#include "social/news/LetterText.h"

namespace vexa {

TEST(Letters, SpeakThePlayersLanguage) {
    MailboxMessageDTO note, unknown;
    note.MessageId = "friend-7";
    note.Header = "Zoë {0} would like to be your friend";  // the other player is called "Zoë {0}"
    note.Message = "You can answer.";
    unknown.MessageId = "first-aid";
    unknown.Header = "First aid";
    EXPECT_EQ(HeaderOf(note), note.Header);
    ASSERT_TRUE(engine::Localization::SetLanguage("de"));
    EXPECT_EQ(HeaderOf(note), "Zoë {0} möchte mit dir befreundet sein");
    EXPECT_NE(MessageOf(note), note.Message);
    EXPECT_EQ(HeaderOf(unknown), "First aid") << "This letter has no translation.";
    // The language holds for the whole process, so later tests need it put back.
    engine::Localization::SetLanguage("en");
}

}  // namespace vexa
