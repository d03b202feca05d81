/*
 * Turns a password and salt into a key, then hands the text and that key to the engine's cipher.
 * The text functions wrap the byte functions: encryption adds Base64 as its last step, while
 * decryption removes it first and strips padding last. Nothing is kept between calls, so the key
 * is derived anew each time.
 */
#include "backend/AES.h"

#include <algorithm>
#include <stdexcept>

#include "engine/base/text/Codec.h"
#include "protocol/CompressData.h"

namespace vexa {

// Texts that players' devices keep can only be read with this salt and vector.
static constexpr std::string_view DefaultSalt = "r7Qm2Xk9Lw";
static constexpr std::string_view DefaultVector = "Hn4vT8sB1yZp6Gd!";
// Changing either number gives different keys, so texts already stored could no longer be read.
static constexpr int KeyRounds = 1000, KeyBytes = 32;

static std::string KeyOf(std::string_view password, std::string_view salt) {
    return engine::DeriveKey(password, salt.empty() ? DefaultSalt : salt, KeyRounds, KeyBytes, engine::KeyHash::Sha1);
}

std::string AES::Encrypt(std::string_view plainText, std::string_view password, std::string_view salt,
                         std::string_view initialVector) {
    return CompressData::Base64Encode(EncryptToBytes(plainText, password, salt, initialVector));
}

std::string AES::EncryptToBytes(std::string_view plainText, std::string_view password, std::string_view salt,
                                std::string_view initialVector) {
    return engine::Encipher(plainText, KeyOf(password, salt), initialVector.empty() ? DefaultVector : initialVector);
}

std::string AES::Decrypt(std::string cipherText, std::string_view password, std::string_view salt,
                         std::string_view initialVector) {
    std::ranges::replace(cipherText, ' ', '+');  // Base64 has no blanks: they were plus signs
    std::string text = DecryptBytes(CompressData::Base64Decode(cipherText), password, salt, initialVector);
    // For "ab" and two noughts the search gives 1, so erasing starts at 2. If nothing but noughts
    // is found, npos + 1 wraps to 0 and the text becomes empty. DecryptBytes leaves such noughts
    // in place.
    text.erase(text.find_last_not_of('\0') + 1);  // noughts at the end are padding
    return text;
}

std::string AES::DecryptBytes(std::string_view cipherTextBytes, std::string_view password, std::string_view salt,
                              std::string_view initialVector) {
    auto text =
        engine::Decipher(cipherTextBytes, KeyOf(password, salt), initialVector.empty() ? DefaultVector : initialVector);
    if (!text) throw std::runtime_error("text can't be deciphered");
    return *std::move(text);
}

}  // namespace vexa
