/*
 * Prepares the place for a new file, then opens it or copies another file there. OpenWrite and
 * Copy both call Init first, so the folder exists and the question of an older file is settled
 * before anything is written. Copying and moving run on threads of their own; CreateText only
 * makes the folder and leaves the files to the writer.
 */
#include "spare/backend/FileHelper.h"

#include <stdexcept>

#include "spare/backend/BatchSynchronizedTextWriter.h"

namespace vexa {

namespace fs = std::filesystem;

void FileHelper::CreateDirectory(Path filePath) {
    // A bare name such as "log.txt" has no folder part, so nothing is made for it.
    if (filePath.has_parent_path()) fs::create_directories(filePath.parent_path());
}

void FileHelper::DeleteIfExists(Path filePath) {
    if (!filePath.empty()) fs::remove(filePath);
}

void FileHelper::Init(Path path, bool overWrite) {
    if (overWrite)
        DeleteIfExists(path);
    else if (fs::exists(path))
        throw std::runtime_error("File already exists: " + path.string());
    CreateDirectory(path);
}

std::ofstream FileHelper::OpenWrite(Path path, bool overWrite) {
    Init(path, overWrite);
    std::ofstream file(path, std::ios::binary);
    if (!file) throw std::runtime_error("File can't be written: " + path.string());
    return file;
}

static void Copy(const fs::path& source, const fs::path& destination, bool overWrite) {
    if (!fs::is_regular_file(source)) throw std::runtime_error("File not found: " + source.string());
    // This must be settled before Init: when both paths lead to one file, Init would delete the
    // source along with the destination. The test for existence comes first because the
    // destination may still be missing.
    const bool isSameFile = fs::exists(destination) && fs::equivalent(source, destination);
    if (isSameFile) return;
    FileHelper::Init(destination, overWrite);
    // copy_file refuses a destination that exists; Init has removed it or thrown by now.
    fs::copy_file(source, destination);
}

std::future<void> FileHelper::CopyFileAsync(fs::path source, fs::path destination, bool overWrite) {
    return std::async(std::launch::async, [=] { Copy(source, destination, overWrite); });
}

std::future<void> FileHelper::MoveFileAsync(fs::path source, fs::path destination, bool overWrite) {
    return std::async(std::launch::async, [=] {
        Copy(source, destination, overWrite);
        // When both paths lead to one file, Copy did nothing, and deleting the source would lose
        // the only copy. If Copy throws, this line isn't reached and the source stays.
        if (!fs::equivalent(source, destination)) DeleteIfExists(source);
    });
}

// The writer replaces older files in any case, so `overWrite` has nothing to decide.
std::unique_ptr<BatchSynchronizedTextWriter> FileHelper::CreateText(const std::string& path, bool /*overWrite*/,
                                                                    int maxLinesPerFile) {
    CreateDirectory(path);
    return std::make_unique<BatchSynchronizedTextWriter>(path, maxLinesPerFile);
}

}  // namespace vexa
