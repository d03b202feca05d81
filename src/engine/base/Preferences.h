#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

// Small values that this player's device keeps. Every change is safe on disk at the latest at the end of
// the frame; when the process is killed, each change is there whole or not at all.
class Preferences {
public:
    static bool Has(std::string_view key);
    static std::string GetString(std::string_view key, std::string_view otherwise = "");
    static int GetInt(std::string_view key, int otherwise = 0);
    static std::int64_t GetTime(std::string_view key);  // unix seconds; 0 when there is none
    static float GetFloat(std::string_view key, float otherwise = 0);
    static void Set(std::string_view key, std::string_view value);
    static void Set(std::string_view key, const char* value) { Set(key, std::string_view(value)); }
    static void Set(std::string_view key, int value);
    static void Set(std::string_view key, std::int64_t value);
    static void Set(std::string_view key, float value);
    static void Delete(std::string_view key);
    static void DeleteAll();  // the secrets below, too
    // Writes what has changed. Each frame ends with this by itself.
    static void Save();
    // Forgets what was read, so that the next call reads the files again (after the data folder changed).
    static void Reload();

    // Passwords and tokens stand in a file of their own that only the owner can read.
    static std::string GetSecret(std::string_view key);
    static void SetSecret(std::string_view key, std::string_view value);
};

}  // namespace engine
