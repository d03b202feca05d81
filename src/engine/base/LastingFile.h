#pragma once

#include <filesystem>
#include <string_view>

namespace engine {

// For files that nobody can make again: Files::Write with the certainty that the new one is on the disk, whatever
// happens to the power after this returns. False when that can't be done; the old file then stays.
struct LastingFile {
    static bool Write(const std::filesystem::path& file, std::string_view text, bool onlyOwnerReads = false);
    // Puts a finished file in another one's place. When that fails, the finished one is deleted.
    static bool Replace(const std::filesystem::path& finished, const std::filesystem::path& file);
    // A program that is killed while it writes leaves an unfinished copy beside the file. Returns the file that the
    // copy was to become, or `file` itself when it is no such copy.
    static std::filesystem::path FinalFile(std::filesystem::path file);
    // Removes the file with its unfinished copies.
    static void Remove(const std::filesystem::path& file);
};

}  // namespace engine
