#pragma once

#include <filesystem>
#include <future>
#include <iosfwd>
#include <memory>
#include <string>
#include <string_view>

namespace vexa {

// SHA-256 of texts, streams and files. A digest has 32 bytes.
struct HashHelper {
    // Hashes bytes as they come.
    class Hasher {
    public:
        Hasher();
        void Add(std::string_view bytes);
        // The digest of all added bytes. After this, nothing can be added any more.
        std::string Finish();

    private:
        std::shared_ptr<void> _state;
    };
    static Hasher HashFactory() { return {}; }

    static std::string GetHashSha256(std::string_view bytes);
    // Reads from the stream's place to its end.
    static std::string GetHashSha256(std::istream& stream);
    static std::string GetHashSha256File(const std::filesystem::path& file);
    // The digest as a text, but not in hexadecimal digits: its 32 bytes are taken for UTF-8. A byte that belongs to no
    // character becomes U+FFFD.
    static std::string GetHashSha256String(std::string_view text);
    // The digest of all that was copied. Both streams must outlive the copying.
    static std::future<std::string> CopyAndCalculateHash(std::istream& source, std::ostream& target);
};

}  // namespace vexa
