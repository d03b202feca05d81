#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

// Turns byte strings into other forms, and back. The functions that return an optional return nothing when their input
// doesn't have the right form.
namespace engine {

std::string Base64Encode(std::string_view bytes);
std::optional<std::string> Base64Decode(std::string_view text);

std::string GzipPack(std::string_view bytes);
// Refuses bytes that would unpack to more than `longest`.
std::optional<std::string> GzipUnpack(std::string_view bytes, std::size_t longest = 64 << 20);

std::string Sha256(std::string_view bytes);
std::string HexText(std::string_view bytes);

enum class KeyHash { Sha1, Sha256 };
// The key that a password gives (PBKDF2 with SHA-1 or SHA-256).
std::string DeriveKey(std::string_view password, std::string_view salt, int rounds, int length, KeyHash hash);
// AES-256 in CBC mode, for a key of 32 bytes and an initialisation vector of 16.
std::string Encipher(std::string_view bytes, std::string_view key, std::string_view vector);
std::optional<std::string> Decipher(std::string_view bytes, std::string_view key, std::string_view vector);

// Unpredictable, for secrets.
std::string SecretBytes(int count);
// Whether two secrets are equal. The comparison takes as long when they differ early as when they are equal, so that
// its time doesn't help anybody who guesses.
bool SameSecret(std::string_view a, std::string_view b);

}  // namespace engine
