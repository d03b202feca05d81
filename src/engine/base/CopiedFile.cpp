#include "engine/base/CopiedFile.h"

#include "engine/base/Files.h"
#include "engine/base/LastingFile.h"
#include "engine/base/Log.h"

namespace engine {

// IsWhole is false when the file is damaged, or when it or its copy is missing: then the caller writes both anew.
CopiedFile::Content CopiedFile::Read(bool (Json::*isRight)() const) const {
    const std::filesystem::path copy = Copy();
    const std::string name = _file.filename().string();
    std::error_code ignored, failure;
    const bool hasFile = std::filesystem::exists(_file, ignored), hasCopy = std::filesystem::exists(copy, ignored);
    if (hasFile) {
        Json stored = Files::ReadJson(_file);
        if ((stored.*isRight)()) return {.Value = std::move(stored), .IsWhole = hasCopy};
        std::filesystem::rename(_file, Aside(), failure);
        LogWarning(name + " is damaged" + (failure ? "" : ", and kept as " + Aside().string()));
    }
    if (!hasCopy) return {};
    Json copied = Files::ReadJson(copy);
    if ((copied.*isRight)()) {
        LogWarning("The game goes on with the last copy of " + name);
        return {.Value = std::move(copied), .IsWhole = false};
    }
    std::filesystem::rename(copy, copy.string() + ".damaged", ignored);
    return {};
}

// The copy is written first, and then the file itself. When the file can't be written, the caller learns that the text
// isn't saved. So the new copy, which holds this text, has to go, and the old copy is put back.
bool CopiedFile::Write(std::string_view text) const {
    const std::filesystem::path copy = Copy(), oldCopy = copy.string() + ".before";
    std::error_code ignored, linkFailure;
    // Files::Write puts a new file in the place of the old copy. A second name for the old copy keeps it on the disk.
    std::filesystem::remove(oldCopy, ignored);
    std::filesystem::create_hard_link(copy, oldCopy, linkFailure);
    if (linkFailure) std::filesystem::copy_file(copy, oldCopy, ignored);  // some disks know no second names

    // One of the two is enough to survive a power cut. So only LastingFile::Write waits until the text is on the disk.
    const bool hasNewCopy = Files::Write(copy, text, _onlyOwnerReads);
    const bool isWritten = hasNewCopy && LastingFile::Write(_file, text, _onlyOwnerReads);
    const bool onlyCopyIsNew = hasNewCopy && !isWritten;
    if (!onlyCopyIsNew)
        std::filesystem::remove(oldCopy, ignored);
    else if (std::filesystem::exists(oldCopy, ignored))
        std::filesystem::rename(oldCopy, copy, ignored);
    else
        std::filesystem::remove(copy, ignored);  // there was no copy before
    return isWritten;
}

}  // namespace engine
