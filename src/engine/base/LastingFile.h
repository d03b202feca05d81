#pragma once

#include <filesystem>
#include <string_view>

namespace engine {

// Writes files that must not get lost, such as a player's record. Unlike Files::Write, these functions wait until
// the new file is really on the disk, where a power cut can't harm it. When they return false, the old file is still
// there.
struct LastingFile {
    static bool Write(const std::filesystem::path& file, std::string_view text, bool onlyOwnerReads = false);
    // Puts a finished file in another one's place. When that fails, the finished one is deleted.
    static bool Replace(const std::filesystem::path& finished, const std::filesystem::path& file);
    // When a program is killed while it writes a file, an unfinished copy stays beside the file. If `file` is such a
    // copy, this returns the path of the file that it belongs to. Otherwise it returns `file` unchanged.
    static std::filesystem::path FinalFile(std::filesystem::path file);
    // Removes the file with its unfinished copies.
    static void Remove(const std::filesystem::path& file);
};

}  // namespace engine
