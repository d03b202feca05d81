/*
 * Hashes bytes, streams and files with SHA-256, and can copy a stream while it gathers the content
 * to hash. Each way ends in the overload for bytes, so a stream's or file's whole content is held
 * in memory first. GetHashSha256String goes one step further and decodes the digest as UTF-8, with
 * CharacterLength finding where each character ends.
 */
#include "backend/files/HashHelper.h"

#include <fstream>
#include <iterator>
#include <stdexcept>

#include "engine/base/Codec.h"

namespace vexa {

static constexpr std::size_t ChunkSize = 1 << 20;

// Bytes of the character that begins here; 0 when none does.
static std::size_t CharacterLength(std::string_view text) {
    // A plain char may be signed, and then bytes from 0x80 up would compare as negative. The text
    // mustn't be empty, since byte 0 is read at once.
    const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char first = byte(0);
    const std::size_t length = first < 0x80   ? 1
                               : first < 0xC2 ? 0
                               : first < 0xE0 ? 2
                               : first < 0xF0 ? 3
                               : first < 0xF5 ? 4
                                              : 0;
    if (length == 0 || length > text.size()) return 0;
    for (std::size_t i = 1; i < length; ++i)
        if ((byte(i) & 0xC0) != 0x80) return 0;
    // Too long a form, half of a pair, or beyond the last character.
    const unsigned char second = length > 1 ? byte(1) : 0;
    const bool isWrong = (first == 0xE0 && second < 0xA0) || (first == 0xED && second > 0x9F) ||
                         (first == 0xF0 && second < 0x90) || (first == 0xF4 && second > 0x8F);
    return isWrong ? 0 : length;
}

std::string HashHelper::GetHashSha256(std::string_view bytes) { return engine::Sha256(bytes); }

std::string HashHelper::GetHashSha256(std::istream& stream) {
    return GetHashSha256(std::string(std::istreambuf_iterator<char>(stream), {}));
}

std::string HashHelper::GetHashSha256File(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    if (!stream) throw std::runtime_error("File not found: " + file.string());
    return GetHashSha256(stream);
}

// Each byte that begins no valid character becomes U+FFFD, so different digests can give the same
// text. The bytes E2 82 41 become two U+FFFD and "A".
std::string HashHelper::GetHashSha256String(std::string_view text) {
    const std::string digest = GetHashSha256(text);
    std::string decoded;
    for (std::string_view left = digest; !left.empty();) {
        const std::size_t length = CharacterLength(left);
        decoded += length ? left.substr(0, length) : "\xEF\xBF\xBD";
        left.remove_prefix(length ? length : 1);
    }
    return decoded;
}

// Both streams are captured by reference, so they must outlive the task. A failed write throws
// from the future's get().
std::future<std::string> HashHelper::CopyAndCalculateHash(std::istream& source, std::ostream& target) {
    return std::async(std::launch::async, [&source, &target] {
        std::string all, chunk(ChunkSize, '\0');
        // The last, short read already fails the stream, so gcount decides: 2.5 MiB come as 1, 1
        // and 0.5 MiB, then 0 ends the loop.
        while (source.read(chunk.data(), ChunkSize), source.gcount() > 0) {
            const std::string_view read(chunk.data(), static_cast<std::size_t>(source.gcount()));
            if (!target.write(read.data(), source.gcount())) throw std::runtime_error("The copy can't be written");
            all += read;
        }
        return GetHashSha256(all);
    });
}

}  // namespace vexa
