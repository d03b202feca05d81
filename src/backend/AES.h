#pragma once

#include <string>
#include <string_view>

namespace vexa {

// Enciphers texts that the device keeps. A text can only be read with the password, salt and initial vector that it was
// written with. When the salt or the vector is left out, the game's own is used. Decrypt and DecryptBytes throw
// std::runtime_error when the text can't be deciphered.
class AES {
public:
    // Returns the enciphered text in Base64.
    static std::string Encrypt(std::string_view plainText, std::string_view password, std::string_view salt = {},
                               std::string_view initialVector = {});
    static std::string EncryptToBytes(std::string_view plainText, std::string_view password, std::string_view salt = {},
                                      std::string_view initialVector = {});
    // Reads what Encrypt has made, also when its '+' signs have become blanks.
    static std::string Decrypt(std::string cipherText, std::string_view password, std::string_view salt = {},
                               std::string_view initialVector = {});
    static std::string DecryptBytes(std::string_view cipherTextBytes, std::string_view password,
                                    std::string_view salt = {}, std::string_view initialVector = {});
};

}  // namespace vexa
