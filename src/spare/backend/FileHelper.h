#pragma once

#include <filesystem>
#include <fstream>
#include <future>
#include <memory>
#include <string>

namespace vexa {

class BatchSynchronizedTextWriter;

// Helps tools to write files. A function that fails throws an exception. An "Async" function throws it only when the
// caller calls get() on the future.
struct FileHelper {
    using Path = const std::filesystem::path&;

    // Makes the folder that is to hold the file.
    static void CreateDirectory(Path filePath);
    static void DeleteIfExists(Path filePath);
    // Makes room for a new file: creates its folder, and deletes an older file with the same path. If `overWrite` is
    // false, the older file stays, and the function throws.
    static void Init(Path path, bool overWrite);
    static std::ofstream OpenWrite(Path path, bool overWrite);
    static std::future<void> CopyFileAsync(std::filesystem::path source, std::filesystem::path destination,
                                           bool overWrite);
    static std::future<void> MoveFileAsync(std::filesystem::path source, std::filesystem::path destination,
                                           bool overWrite);
    // "{0}" in the path becomes the number of each file. Older files with these numbers are replaced, whatever
    // `overWrite` says.
    static std::unique_ptr<BatchSynchronizedTextWriter> CreateText(const std::string& path, bool overWrite,
                                                                   int maxLinesPerFile);
};

}  // namespace vexa
