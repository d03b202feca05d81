#include "spare/backend/HashHelper.h"

#include <fstream>
#include <iterator>
#include <stdexcept>

#include "engine/base/text/Codec.h"
#include "engine/base/text/Utf8.h"

namespace vexa {

static constexpr std::size_t ChunkSize = 1 << 20;

std::string HashHelper::GetHashSha256(std::string_view bytes) { return engine::Sha256(bytes); }

std::string HashHelper::GetHashSha256(std::istream& stream) {
    return GetHashSha256(std::string(std::istreambuf_iterator<char>(stream), {}));
}

std::string HashHelper::GetHashSha256File(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    if (!stream) throw std::runtime_error("File not found: " + file.string());
    return GetHashSha256(stream);
}

std::string HashHelper::GetHashSha256String(std::string_view text) {
    const std::string digest = GetHashSha256(text);
    std::string decoded;
    for (std::string_view left = digest; !left.empty();) {
        char32_t character = 0;
        const std::size_t length = engine::ReadCharacter(left, character);
        decoded += length ? left.substr(0, length) : "\xEF\xBF\xBD";
        left.remove_prefix(length ? length : 1);
    }
    return decoded;
}

std::future<std::string> HashHelper::CopyAndCalculateHash(std::istream& source, std::ostream& target) {
    return std::async(std::launch::async, [&source, &target] {
        std::string all, chunk(ChunkSize, '\0');
        while (source.read(chunk.data(), ChunkSize), source.gcount() > 0) {
            const std::string_view read(chunk.data(), static_cast<std::size_t>(source.gcount()));
            if (!target.write(read.data(), source.gcount())) throw std::runtime_error("The copy can't be written");
            all += read;
        }
        return GetHashSha256(all);
    });
}

}  // namespace vexa
