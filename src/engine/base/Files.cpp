/*
 * Resolves the game's two folders and does the reading, writing and listing of files for other
 * code. Both folders are function statics, set up at first use and replaceable through the
 * setters, so these should run before anything reads or writes there. ReadJson builds on Read, and
 * List on the content folder. Write swaps in a finished file but doesn't wait for the disk;
 * LastingFile adds that.
 */
#include "engine/base/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <iterator>
#include <sstream>

#include "engine/base/Log.h"

namespace engine {

namespace fs = std::filesystem;

static fs::path& ContentFolder() {
    static fs::path folder = "content";
    return folder;
}

static fs::path& DataFolder() {
    static fs::path folder = [] {
        const char* data = std::getenv("XDG_DATA_HOME");
        const char* home = std::getenv("HOME");
        // An empty XDG_DATA_HOME counts as unset. With HOME=/home/player the folder then lies
        // under /home/player/.local/share; without HOME, under the working directory.
        return data && *data ? fs::path(data) / "skidmoor" : fs::path(home ? home : ".") / ".local/share/skidmoor";
    }();
    return folder;
}

const fs::path& Files::Content() { return ContentFolder(); }

const fs::path& Files::Data() {
    std::error_code ignored;
    // Repeated at each call, since SetData may have named a new folder. A failure shows up later,
    // when a file in it can't be written.
    fs::create_directories(DataFolder(), ignored);
    return DataFolder();
}

void Files::SetContent(fs::path folder) { ContentFolder() = std::move(folder); }
void Files::SetData(fs::path folder) { DataFolder() = std::move(folder); }

std::optional<std::string> Files::Read(const fs::path& file) {
    std::error_code error;
    // Turns away folders and devices, whose content may have no end. An empty file still gives an
    // empty string, not nullopt.
    if (!fs::is_regular_file(file, error)) return std::nullopt;
    std::ifstream stream(file, std::ios::binary);
    if (!stream) return std::nullopt;
    std::ostringstream text;
    text << stream.rdbuf();
    return std::move(text).str();
}

bool Files::Write(const fs::path& file, std::string_view text, bool onlyOwnerReads) {
    std::error_code ignored;
    // A device is written directly. Renaming a new file to the device's name would remove the device.
    const bool isDevice = fs::is_character_file(file, ignored);
    // Beside the target, hence on the same file system, as rename requires.
    const fs::path opened = isDevice ? file : fs::path(file.string() + ".new");
    const int handle = open(opened.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, onlyOwnerReads ? 0600 : 0644);
    bool hasFailed = handle < 0;
    while (!hasFailed && !text.empty()) {
        const ssize_t written = write(handle, text.data(), text.size());  // may be only the beginning of the text
        hasFailed = written <= 0;
        // If 4 of 10 bytes were taken, the next round writes the other 6.
        if (!hasFailed) text.remove_prefix(static_cast<std::size_t>(written));
    }
    // Closed after a failed write, too. Some write errors are reported only by close, so it has to
    // come before the rename.
    if (handle >= 0 && close(handle) != 0) hasFailed = true;
    if (!hasFailed && !isDevice) hasFailed = rename(opened.c_str(), file.c_str()) != 0;
    if (hasFailed) {
        LogError("Can't write " + file.string() + ": " + std::strerror(errno));
        if (!isDevice) unlink(opened.c_str());
    }
    return !hasFailed;
}

bool Files::CanKeepData() {
    static constexpr std::uintmax_t LeastRoom = 256 << 10;  // bytes; with less, the disk counts as full
    std::error_code error;
    const fs::space_info disk = fs::space(Data(), error);
    // Data() has made the folder by now, so space has a path to ask about. On an error it reports
    // the largest possible numbers, which would pass as plenty of room.
    return !error && disk.available >= LeastRoom && access(Data().c_str(), W_OK) == 0;
}

Json Files::ReadJson(const fs::path& file) {
    const auto text = Read(file);
    // A missing file is logged as an error, so callers that expect one to be missing check first,
    // as CopiedFile does.
    if (!text) {
        LogError(file.string() + ": can't be read");
        return {};
    }
    ParsedJson parsed = ParseJson(*text);
    if (!parsed) LogError(file.string() + ": " + parsed.Error);
    return std::move(parsed.Value);
}

bool Files::IsSafeName(std::string_view name) {
    constexpr std::string_view signs = "-_. #";  // allowed beside letters and digits
    // The slash isn't among the signs, and a leading dot is refused, which rules out "..": "track
    // #2.json" passes, "../x" doesn't.
    return !name.empty() && name.size() < 200 && name.front() != '.' &&
           std::ranges::all_of(
               name,
               [&](char c) {
                   return std::isalnum(static_cast<unsigned char>(c)) || signs.find(c) != std::string_view::npos;
               });
}

std::vector<std::string> Files::List(std::string_view contentFolder, std::string_view extension) {
    std::vector<std::string> names;
    std::error_code error;
    // A missing folder only sets the error and gives an empty list. Subfolders aren't searched.
    for (const auto& entry : fs::directory_iterator(Content() / contentFolder, error))
        if (entry.path().extension() == extension)
            names.push_back(std::string(contentFolder) + "/" + entry.path().stem().string());
    // Directories are read in no particular order; sorting makes the result the same on each
    // machine.
    std::sort(names.begin(), names.end());
    return names;
}

}  // namespace engine
