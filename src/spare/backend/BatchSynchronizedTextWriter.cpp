#include "spare/backend/BatchSynchronizedTextWriter.h"

#include <stdexcept>
#include <utility>

#include "spare/backend/BackendUtils.h"

namespace vexa {

static constexpr std::string_view Number = "{0}";

BatchSynchronizedTextWriter::BatchSynchronizedTextWriter(std::string pathPattern, int maxLines)
    : _pattern(std::move(pathPattern)), _maxLines(maxLines) {
    if (_pattern.find(Number) == std::string::npos)
        throw std::invalid_argument("pathPattern requires {0} for batched file index");
    CreateWriter();
}

BatchSynchronizedTextWriter::~BatchSynchronizedTextWriter() { Close(); }

void BatchSynchronizedTextWriter::CreateWriter() {
    std::string path = _pattern;
    path.replace(path.find(Number), Number.size(), std::to_string(_currentFileIndex++));
    if (!BackendUtils::IsValidPath(path)) throw std::invalid_argument("Invalid Path: " + path);
    _hasWritten = false;
    _path = path;
    _writer.open(_path, std::ios::binary);
    if (!_writer) throw std::runtime_error("File can't be written: " + path);
    _paths.push_back(_path);
}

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
    if (_maxLines <= 0 || ++_linesWritten % _maxLines != 0) return;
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

std::vector<std::filesystem::path> BatchSynchronizedTextWriter::Paths() const {
    const std::lock_guard lock(_mutex);
    return _paths;
}

}  // namespace vexa
