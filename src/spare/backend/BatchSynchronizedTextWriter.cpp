#include "spare/backend/BatchSynchronizedTextWriter.h"

#include <optional>
#include <stdexcept>
#include <utility>

#include "spare/backend/BackendUtils.h"
#include "spare/core/ExtensionMethods.h"

namespace vexa {

static constexpr std::string_view IndexPlaceholder = "{0}";  // stands in the pattern for the number of the file

BatchSynchronizedTextWriter::BatchSynchronizedTextWriter(std::string pathPattern, int maxLines)
    : Pattern(std::move(pathPattern)), MaxLines(maxLines) {
    if (Pattern.find(IndexPlaceholder) == std::string::npos)
        throw std::invalid_argument("pathPattern requires {0} for batched file index");
    CreateWriter();
}

BatchSynchronizedTextWriter::~BatchSynchronizedTextWriter() { Close(); }

// A path that ends with a number gets the next number: "log.3" becomes "log.4". Any other path gets a ".0" behind it:
// "log.txt" becomes "log.txt.0".
static std::string WithNextEnding(const std::string& path) {
    const std::size_t ending = path.rfind('.') + 1;
    const std::optional<int> number = ToNullableInt(path.substr(ending));
    return number ? path.substr(0, ending) + std::to_string(*number + 1) : path + ".0";
}

// The path of the first file is the pattern with the file's number. The paths of later files are made in the same way,
// and then changed by WithNextEnding. So the files for "log_{0}.txt" are log_0.txt, log_1.txt.0, log_2.txt.0 and so on:
// the ending stays ".0", since each path is made from the pattern.
void BatchSynchronizedTextWriter::CreateWriter() {
    const int index = _nextFileIndex++;
    std::string path = Pattern;
    path.replace(path.find(IndexPlaceholder), IndexPlaceholder.size(), std::to_string(index));
    if (!BackendUtils::IsValidPath(path)) throw std::invalid_argument("Invalid Path: " + path);
    _hasWritten = false;
    _path = index == 0 ? path : WithNextEnding(path);
    _writer.open(_path, std::ios::binary);
    if (!_writer) throw std::runtime_error("File can't be written: " + _path.string());
    _paths.push_back(_path);
}

// Deletes the file when nothing was written to it.
void BatchSynchronizedTextWriter::CloseWriter() {
    if (!_writer.is_open()) return;
    _writer.close();
    if (_hasWritten) return;
    std::erase(_paths, _path);
    std::error_code ignored;
    std::filesystem::remove(_path, ignored);
}

void BatchSynchronizedTextWriter::Write(std::string_view value) {
    const std::lock_guard lock(_mutex);
    if (!_writer.is_open()) throw std::logic_error("The writer is closed: " + _path.string());
    if (!(_writer << value).flush()) throw std::runtime_error("File can't be written: " + _path.string());
    _hasWritten = true;
    const bool isOnlyFile = MaxLines <= 0;
    if (isOnlyFile) return;  // it never gets full, so its lines aren't counted
    // A written text counts as one line, whatever its length.
    ++_linesWritten;
    const bool isFull = _linesWritten % MaxLines == 0;
    if (!isFull) return;
    CloseWriter();
    CreateWriter();
}

std::future<void> BatchSynchronizedTextWriter::WriteAsync(std::string value) {
    return std::async(std::launch::async, [this, value = std::move(value)] { Write(value); });
}

void BatchSynchronizedTextWriter::Close() {
    const std::lock_guard lock(_mutex);
    CloseWriter();
}

std::future<void> BatchSynchronizedTextWriter::CloseThreadSafeAsync() {
    return std::async(std::launch::async, [this] { Close(); });
}

int BatchSynchronizedTextWriter::GetLinesWritten() const {
    const std::lock_guard lock(_mutex);
    return _linesWritten;
}

std::filesystem::path BatchSynchronizedTextWriter::Path() const {
    const std::lock_guard lock(_mutex);
    return _path;
}

bool BatchSynchronizedTextWriter::HasWritten() const {
    const std::lock_guard lock(_mutex);
    return _hasWritten;
}

int BatchSynchronizedTextWriter::CurrentFileIndex() const {
    const std::lock_guard lock(_mutex);
    return _nextFileIndex;  // the number of the next file, in spite of this function's name
}

std::vector<std::filesystem::path> BatchSynchronizedTextWriter::Paths() const {
    const std::lock_guard lock(_mutex);
    return _paths;
}

}  // namespace vexa
