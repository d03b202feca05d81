#include "engine/base/LastingFile.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

#include "engine/base/Files.h"
#include "engine/base/Log.h"

namespace engine {

// LastingFile::Write first writes FILE.next, then renames it to FILE. It writes FILE.next by Files::Write, which in
// turn first writes FILE.next.new, then renames that to FILE.next.
static constexpr const char* Beside = ".next";
static constexpr const char* BesideThat = ".new";

// Waits until a file or folder is on the disk. False when it can't be brought there.
static bool FlushToDisk(const std::filesystem::path& place) {
    const int handle = open(place.c_str(), O_RDONLY | O_CLOEXEC);
    const bool reached = handle >= 0 && fsync(handle) == 0;
    if (handle >= 0) close(handle);
    return reached;
}

bool LastingFile::Write(const std::filesystem::path& file, std::string_view text, bool onlyOwnerReads) {
    const std::filesystem::path beside = file.string() + Beside;
    return Files::Write(beside, text, onlyOwnerReads) && Replace(beside, file);
}

bool LastingFile::Replace(const std::filesystem::path& finished, const std::filesystem::path& file) {
    if (!FlushToDisk(finished) || rename(finished.c_str(), file.c_str()) != 0) {
        LogError("Can't write " + file.string() + ": " + std::strerror(errno));
        unlink(finished.c_str());
        return false;
    }
    // The folder must reach the disk, too, as it holds the file's new name. Some file systems can't do that, so its
    // failure doesn't count.
    FlushToDisk(file.has_parent_path() ? file.parent_path() : std::filesystem::path("."));
    return true;
}

std::filesystem::path LastingFile::FinalFile(std::filesystem::path file) {
    while (file.extension() == Beside || file.extension() == BesideThat) file.replace_extension();
    return file;
}

void LastingFile::Remove(const std::filesystem::path& file) {
    const std::string beside = file.string() + Beside;
    for (const std::filesystem::path& each :
         {file, std::filesystem::path(beside), std::filesystem::path(beside + BesideThat)})
        std::filesystem::remove(each);
}

}  // namespace engine
