#pragma once

#include <filesystem>
#include <fstream>
#include <future>
#include <mutex>
#include <string>
#include <vector>

namespace vexa {

// Writes a long text into files of `MaxLines` lines each. Each write counts as one line. No line break is added: the
// written text must end with one. Any number of threads may write: their texts never mix.
class BatchSynchronizedTextWriter {
public:
    const std::string Pattern;
    const int MaxLines;

    // The pattern's "{0}" becomes the number of the file. When `maxLines` is 0, one file takes everything.
    BatchSynchronizedTextWriter(std::string pathPattern, int maxLines);
    ~BatchSynchronizedTextWriter();

    void Write(std::string_view value);
    std::future<void> WriteAsync(std::string value);
    // Also deletes the current file if nothing was written to it. Writing throws from then on.
    void Close();
    std::future<void> CloseThreadSafeAsync();  // runs Close on a thread of its own; no safer than Close

    int GetLinesWritten() const;         // in all files; 0 when `MaxLines` is 0
    std::filesystem::path Path() const;  // of the current file
    bool HasWritten() const;             // whether anything stands in the current file
    int CurrentFileIndex() const;        // the number of the next file, in spite of the name
    std::vector<std::filesystem::path> Paths() const;

private:
    void CreateWriter();
    void CloseWriter();

    mutable std::mutex _mutex;
    std::ofstream _writer;
    std::filesystem::path _path;
    int _nextFileIndex = 0;
    bool _hasWritten = false;
    int _linesWritten = 0;
    std::vector<std::filesystem::path> _paths;
};

}  // namespace vexa
