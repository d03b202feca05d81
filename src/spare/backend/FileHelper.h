#pragma once

#include <filesystem>
#include <fstream>
#include <future>
#include <memory>
#include <string>

namespace vexa {

class BatchSynchronizedTextWriter;

// Files that a tool writes. Failures throw; those of what runs beside the game, when its result is taken.
struct FileHelper {
    using Path = const std::filesystem::path&;

    // The folder that would hold the file.
    static void CreateDirectory(Path filePath);
    static void DeleteIfExists(Path filePath);
    // Makes room for a file: its folder, and no older file in its place.
    static void Init(Path path, bool overWrite);
    static std::ofstream OpenWrite(Path path, bool overWrite);
    static std::future<void> CopyFileAsync(std::filesystem::path source, std::filesystem::path destination,
                                           bool overWrite);
    static std::future<void> MoveFileAsync(std::filesystem::path source, std::filesystem::path destination,
                                           bool overWrite);
    // "{0}" in the path becomes the number of each file.
    static std::unique_ptr<BatchSynchronizedTextWriter> CreateText(const std::string& path, bool overWrite,
                                                                   int maxLinesPerFile);
};

}  // namespace vexa
