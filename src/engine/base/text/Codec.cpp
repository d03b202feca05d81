/*
 * Converts byte strings to and from Base64 and gzip, hashes them, derives keys from passwords and
 * enciphers with AES, through OpenSSL and zlib. The functions keep no state between calls. Where
 * the length of a result isn't known beforehand, most of them make a string of the largest
 * possible size, let the library fill it, and cut it to the size that the library reports. Input
 * of the wrong form gives nullopt, but a key of the wrong size or a lack of random bytes throws.
 */
#include "engine/base/text/Codec.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <zlib.h>

#include <algorithm>
#include <memory>
#include <stdexcept>

namespace engine {

// Both libraries take unsigned bytes. The second overload gives a pointer to write through, so its
// string must already have its full size.
static const unsigned char* Raw(std::string_view bytes) { return reinterpret_cast<const unsigned char*>(bytes.data()); }
static unsigned char* Raw(std::string& bytes) { return reinterpret_cast<unsigned char*>(bytes.data()); }

std::string Base64Encode(std::string_view bytes) {
    // Each 3 bytes, or a rest of 1 or 2, become 4 letters: 4 bytes give (4 + 2) / 3 * 4 = 8
    // letters, and 1 more for the zero. The resize below cuts that zero off.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // the library adds a zero at the end
    text.resize(static_cast<std::size_t>(EVP_EncodeBlock(Raw(text), Raw(bytes), static_cast<int>(bytes.size()))));
    return text;
}

// Base64Decode asks this first, since the library's decoder is less strict: it skips spaces around a text. Then it
// gives fewer bytes than Base64Decode expects for a text of that length.
static bool IsBase64(std::string_view letters) {
    return std::ranges::all_of(letters, [](char c) {
        return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '+' || c == '/';
    });
}

std::optional<std::string> Base64Decode(std::string_view text) {
    const std::size_t padding = text.ends_with("==") ? 2 : text.ends_with("=") ? 1 : 0;
    // An "=" counts as padding only at the very end. One further inside, as in "A===", is left
    // among the letters and makes IsBase64 fail.
    if (text.size() % 4 != 0 || !IsBase64(text.substr(0, text.size() - padding))) return std::nullopt;
    std::string bytes(text.size() / 4 * 3, '\0');
    if (text.empty()) return bytes;
    if (EVP_DecodeBlock(Raw(bytes), Raw(text), static_cast<int>(text.size())) < 0) return std::nullopt;
    // "QQ==" decodes to 3 bytes, of which 2 come from the padding, so 1 byte remains.
    bytes.resize(bytes.size() - padding);  // the library has decoded each "=" to a zero byte
    return bytes;
}

static constexpr int GzipFormat = 15 + 16;  // to zlib, 15 means the largest window, and 16 more means gzip's header
static constexpr int UsualMemory = 8;       // the value that zlib itself uses when none is given

std::string GzipPack(std::string_view bytes) {
    z_stream stream{};
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, GzipFormat, UsualMemory, Z_DEFAULT_STRATEGY);
    // deflateBound gives the most that the packed bytes can take up, header included. So a single
    // call of deflate with Z_FINISH has room for everything, and no loop is needed.
    std::string packed(deflateBound(&stream, bytes.size()), '\0');
    stream.next_in = const_cast<Bytef*>(Raw(bytes));
    stream.avail_in = static_cast<uInt>(bytes.size());
    stream.next_out = Raw(packed);
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

// Unpacks block by block, since the final size isn't known beforehand. The loop stops soon after
// `unpacked` grows beyond `longest`, so a small input can't fill the memory: the text exceeds the
// limit by one block at most.
std::optional<std::string> GzipUnpack(std::string_view bytes, std::size_t longest) {
    z_stream stream{};
    if (inflateInit2(&stream, GzipFormat) != Z_OK) return std::nullopt;
    stream.next_in = const_cast<Bytef*>(Raw(bytes));
    stream.avail_in = static_cast<uInt>(bytes.size());
    std::string unpacked;
    char block[16384];
    int result = Z_OK;
    while (result == Z_OK && unpacked.size() <= longest) {
        stream.next_out = reinterpret_cast<Bytef*>(block);
        stream.avail_out = sizeof block;
        // When the input ends too early, inflate can't move on and returns something other than
        // Z_OK. That ends the loop, and the check for Z_STREAM_END below refuses the text.
        result = inflate(&stream, Z_NO_FLUSH);
        unpacked.append(block, sizeof block - stream.avail_out);
    }
    inflateEnd(&stream);
    if (result != Z_STREAM_END || unpacked.size() > longest) return std::nullopt;
    return unpacked;
}

// Gives the 32 raw bytes of the hash. HexText turns them into 64 readable digits.
std::string Sha256(std::string_view bytes) {
    std::string hash(32, '\0');
    EVP_Digest(bytes.data(), bytes.size(), Raw(hash), nullptr, EVP_sha256(), nullptr);
    return hash;
}

std::string HexText(std::string_view bytes) {
    static constexpr char digits[] = "0123456789abcdef";
    std::string text;
    for (const char byte : bytes) {
        // A char may be signed, and a negative one would give an index before the start of
        // `digits`. The byte 0xAF gives 10 and 15, thus "af".
        text += digits[static_cast<unsigned char>(byte) >> 4];
        text += digits[static_cast<unsigned char>(byte) & 15];
    }
    return text;
}

std::string DeriveKey(std::string_view password, std::string_view salt, int rounds, int length, KeyHash hash) {
    std::string key(static_cast<std::size_t>(length), '\0');
    PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()), Raw(salt), static_cast<int>(salt.size()),
                      rounds, hash == KeyHash::Sha1 ? EVP_sha1() : EVP_sha256(), length, Raw(key));
    return key;
}

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

// OpenSSL gets only pointers and reads 32 and 16 bytes from them, whatever the strings' real
// sizes. Shorter ones would be read beyond their end.
static void CheckSizes(std::string_view key, std::string_view vector) {
    if (key.size() != 32 || vector.size() != 16)
        throw std::invalid_argument("a key has 32 bytes and an initialisation vector 16");
}

std::string Encipher(std::string_view bytes, std::string_view key, std::string_view vector) {
    CheckSizes(key, vector);
    const Cipher cipher(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    // The padding adds 1 to 16 bytes, to fill the last block: 5 bytes become 16, and 16 become 32.
    std::string result(bytes.size() + 16, '\0');  // with room for the padding of the last block
    int written = 0, last = 0;
    EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_cbc(), nullptr, Raw(key), Raw(vector));
    EVP_EncryptUpdate(cipher.get(), Raw(result), &written, Raw(bytes), static_cast<int>(bytes.size()));
    // The last block goes right behind what EVP_EncryptUpdate has written, so `written` must be
    // known by now.
    EVP_EncryptFinal_ex(cipher.get(), Raw(result) + written, &last);
    result.resize(static_cast<std::size_t>(written + last));
    return result;
}

std::optional<std::string> Decipher(std::string_view bytes, std::string_view key, std::string_view vector) {
    CheckSizes(key, vector);
    const Cipher cipher(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    std::string result(bytes.size() + 16, '\0');
    int written = 0, last = 0;
    EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_cbc(), nullptr, Raw(key), Raw(vector));
    // Fails when the input isn't made of whole blocks of 16 bytes, or when the padding at its end
    // isn't valid. The unique_ptr frees the context on this way out, too.
    if (EVP_DecryptUpdate(cipher.get(), Raw(result), &written, Raw(bytes), static_cast<int>(bytes.size())) != 1 ||
        EVP_DecryptFinal_ex(cipher.get(), Raw(result) + written, &last) != 1)
        return std::nullopt;
    result.resize(static_cast<std::size_t>(written + last));
    return result;
}

std::string SecretBytes(int count) {
    std::string bytes(static_cast<std::size_t>(count), '\0');
    // Without this check a failure would go unnoticed, and the caller would take a string of zeros
    // for a secret.
    if (RAND_bytes(Raw(bytes), count) != 1) throw std::runtime_error("this machine gives no random bytes");
    return bytes;
}

bool SameSecret(std::string_view a, std::string_view b) {
    // CRYPTO_memcmp reads the same number of bytes from both, so the sizes must be compared first.
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

}  // namespace engine
