#include <gtest/gtest.h>

#include <algorithm>

#include "backend/AES.h"
#include "protocol/CompressData.h"

using namespace vexa;

TEST(CompressData, GivesTheTextBack) {
    for (const std::string& text : {std::string(), std::string("Größe\0x", 9), std::string(500000, 'a')})
        EXPECT_EQ(CompressData::DecompressAndDecode(CompressData::CompressAndEncode(text)), text);
    EXPECT_EQ(CompressData::Base64Encode("ab"), "YWI=");
}

TEST(CompressData, RefusesTextThatItHasNotMade) {
    for (const char* text : {"a", "!!!!", "YWI=", "H4sI"}) EXPECT_ANY_THROW(CompressData::DecompressAndDecode(text));
    const std::string whole = CompressData::Zip(std::string(1000, 'a') + "b");
    const std::string cut = whole.substr(0, whole.size() - 9);  // 8 bytes of checksum and length, and one of the data
    EXPECT_ANY_THROW(CompressData::Unzip(cut));
}

TEST(AES, DeciphersWhatItEnciphered) {
    EXPECT_EQ(AES::Encrypt("", "secret").size(), 24u) << "one block of 16 bytes, in Base64";
    for (const char* text : {"", "a", "exactly 16 bytes", "a longer text, with more than one block in it"}) {
        std::string cipher = AES::Encrypt(text, "secret");
        EXPECT_EQ(cipher, AES::Encrypt(text, "secret"));
        std::ranges::replace(cipher, '+', ' ');  // as happens to a text in a web address
        EXPECT_EQ(AES::Decrypt(cipher, "secret"), text);
    }
    EXPECT_NE(AES::Encrypt("a", "secret"), AES::Encrypt("a", "secret", "other salt"));
    EXPECT_ANY_THROW(AES::Decrypt("not Base64", "secret"));
    EXPECT_ANY_THROW(AES::Decrypt(AES::Encrypt("a text of some length", "secret").substr(0, 20), "secret"));
}

// Stored texts of earlier versions must stay readable.
TEST(AES, KeepsItsKeys) { EXPECT_EQ(AES::Encrypt("skidmoor", "secret"), "vVqYwkTlmYNJdvN6jjjGag=="); }
