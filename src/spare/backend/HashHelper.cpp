/*
 * Computes SHA-256 digests. Bytes in memory go to the engine in one call, while streams and files
 * pass through Hash, which feeds a Hasher chunk by chunk and so never holds a whole file.
 * CopyAndCalculateHash uses the same loop to write each chunk too, so one reading gives both the
 * copy and the digest.
 */
#include "spare/backend/HashHelper.h"

#include <openssl/evp.h>

#include <fstream>
#include <functional>
#include <stdexcept>

#include "engine/base/text/Codec.h"
#include "spare/backend/Extensions.h"

namespace vexa {

// 1,048,576 bytes, the most that Hash reads at a time.
static constexpr std::size_t ChunkSize = 1 << 20;

// The pointer to void keeps OpenSSL's types out of the header, so the deleter has to cast back.
// Copies of a Hasher share one state: bytes added to one count for the other, and the last copy
// frees it.
HashHelper::Hasher::Hasher()
    : _state(EVP_MD_CTX_new(), [](void* state) { EVP_MD_CTX_free(static_cast<EVP_MD_CTX*>(state)); }) {
    EVP_DigestInit_ex(static_cast<EVP_MD_CTX*>(_state.get()), EVP_sha256(), nullptr);
}

void HashHelper::Hasher::Add(std::string_view bytes) {
    // Only the order of the bytes matters, not how they are divided: "ab" and then "c" give the
    // digest of "abc".
    EVP_DigestUpdate(static_cast<EVP_MD_CTX*>(_state.get()), bytes.data(), bytes.size());
}

std::string HashHelper::Hasher::Finish() {
    std::string digest(32, '\0');
    // OpenSSL writes straight into the string, which must already have its full 32 bytes. The null
    // means that the length isn't asked for.
    EVP_DigestFinal_ex(static_cast<EVP_MD_CTX*>(_state.get()), reinterpret_cast<unsigned char*>(digest.data()),
                       nullptr);
    return digest;
}

// Hashes the rest of the stream, and hands each chunk of it to `call`.
static std::string Hash(std::istream& stream, const std::function<void(std::string_view)>& call = {}) {
    HashHelper::Hasher hasher;
    std::string chunk(ChunkSize, '\0');
    // The last chunk is usually short, and reading it marks the stream as failed, so the number of
    // bytes read decides, not the stream's state. A stream of 2.5 MiB gives chunks of 1, 1 and 0.5
    // MiB; the next read gets 0 bytes and ends the loop.
    while (stream.read(chunk.data(), ChunkSize), stream.gcount() > 0) {
        const std::string_view read(chunk.data(), static_cast<std::size_t>(stream.gcount()));
        if (call) call(read);
        hasher.Add(read);
    }
    return hasher.Finish();
}

std::string HashHelper::GetHashSha256(std::string_view bytes) { return engine::Sha256(bytes); }

std::string HashHelper::GetHashSha256(std::istream& stream) { return Hash(stream); }

std::string HashHelper::GetHashSha256File(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    if (!stream) throw std::runtime_error("File not found: " + file.string());
    return GetHashSha256(stream);
}

// The returned text isn't the usual one of hexadecimal digits: the digest's bytes themselves are taken for UTF-8.
std::string HashHelper::GetHashSha256String(std::string_view text) { return Extensions::ToString(GetHashSha256(text)); }

std::future<std::string> HashHelper::CopyAndCalculateHash(std::istream& source, std::ostream& target) {
    return std::async(std::launch::async, [&source, &target] {
        return Hash(source, [&](std::string_view chunk) {
            if (!target.write(chunk.data(), static_cast<std::streamsize>(chunk.size())))
                throw std::runtime_error("The copy can't be written");
        });
    });
}

}  // namespace vexa
