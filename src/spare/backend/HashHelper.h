#pragma once

#include <filesystem>
#include <future>
#include <iosfwd>
#include <string>
#include <string_view>

namespace vexa {

// SHA-256 of whatever holds bytes. A digest has 32 of them.
struct HashHelper {
    static std::string GetHashSha256(std::string_view bytes);
    // From the stream's place to its end.
    static std::string GetHashSha256(std::istream& stream);
    static std::string GetHashSha256File(const std::filesystem::path& file);
    // The digest read as UTF-8; what is none becomes U+FFFD. The second backend's passwords are made this way.
    static std::string GetHashSha256String(std::string_view text);
    // The digest of all that was copied. Both streams must outlive the copying.
    static std::future<std::string> CopyAndCalculateHash(std::istream& source, std::ostream& target);
};

}  // namespace vexa
