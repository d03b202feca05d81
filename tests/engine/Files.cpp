/*
 * Checks which names Files::IsSafeName accepts and which it refuses.
 */
#include "engine/base/Files.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(FilesTest, OnlyPlainNamesAreSafe) {
    using namespace std::string_view_literals;
    for (const std::string_view name : {"Loop 2", "de", "track-4_b.1", "A#"}) EXPECT_TRUE(Files::IsSafeName(name));
    // The sv suffix keeps the zero byte inside "a\0b"; a plain literal would end there.
    for (const std::string_view name : {""sv, ".."sv, ".hidden"sv, "a/b"sv, "a\\b"sv, "a\0b"sv, "\xC3\xA9"sv})
        EXPECT_FALSE(Files::IsSafeName(name)) << name;
}
