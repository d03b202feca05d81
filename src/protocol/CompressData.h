#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace vexa {

// Packs texts into a short printable form. Unpacking a text that isn't in this form throws std::runtime_error.
class CompressData {
public:
    static std::string Base64Encode(std::string_view bytes);
    static std::string Base64Decode(std::string_view base64EncodedData);
    static std::string Zip(std::string_view bytes);
    // Also throws for data that would unpack to more than `longest` bytes.
    static std::string Unzip(std::string_view bytes, std::size_t longest = 64 << 20);
    static std::string CompressAndEncode(std::string_view data) { return Base64Encode(Zip(data)); }
    static std::string DecompressAndDecode(std::string_view data, std::size_t longest = 64 << 20) {
        return Unzip(Base64Decode(data), longest);
    }
};

}  // namespace vexa
