#pragma once

#include <string>
#include <string_view>

namespace vexa {

// Enciphers texts that the device keeps. An empty salt or vector means the game's own; a text can only be read
// with the pair that it was written with. What can't be deciphered throws std::runtime_error.
class AES {
public:
    // In Base64.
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
