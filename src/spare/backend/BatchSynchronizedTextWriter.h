#pragma once

#include <filesystem>
#include <fstream>
#include <future>
#include <mutex>
#include <string>
#include <vector>

namespace vexa {

// Writes a long text into files of so many lines each. Any number of threads may write; each write counts as a line and
// is done as a whole.
class BatchSynchronizedTextWriter {
public:
    const std::string Pattern;
    const int MaxLines;

    // The pattern's "{0}" becomes the number of the file. One file takes everything when `maxLines` is 0.
    BatchSynchronizedTextWriter(std::string pathPattern, int maxLines);
    ~BatchSynchronizedTextWriter();

    void Write(std::string_view value);
    std::future<void> WriteAsync(std::string value);
    // Also deletes a file that nothing was written to. What comes after it fails.
    void Close();
    std::future<void> CloseThreadSafeAsync();

    int GetLinesWritten() const;
    // The current file, whether anything stands in it yet, and the number of the next one.
    std::filesystem::path Path() const;
    bool HasWritten() const;
    int CurrentFileIndex() const;
    std::vector<std::filesystem::path> Paths() const;

private:
    void CreateWriter();
    void CloseWriter();

    mutable std::mutex _mutex;
    std::ofstream _writer;
    std::filesystem::path _path;
    int _currentFileIndex = 0;
    bool _hasWritten = false;
    int _linesWritten = 0;
    std::vector<std::filesystem::path> _paths;
};

}  // namespace vexa
