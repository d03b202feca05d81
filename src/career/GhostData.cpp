/*
 * Turns a path into JSON text, compressed by Pack, and back again, and throws when the text can't
 * be read or the path has no points.
 */
#include "career/GhostData.h"

#include <stdexcept>

#include "backend/CompressData.h"
#include "engine/base/Json.h"

namespace vexa {

template <typename T>
static T Read(const std::string& text) {
    const ParsedJson parsed = ParseJson(text);
    if (!parsed) throw std::runtime_error(parsed.Error);
    Problems problems;
    T value = FromJson<T>(parsed.Value, &problems);
    // One problem is enough to reject the whole value, so callers never get a half-filled one.
    if (!problems.empty()) throw std::runtime_error(problems.front());
    return value;
}

GhostData GhostData::Pack(const Data3D& path) { return {{}, CompressData::CompressAndEncode(ToJson(path).Text())}; }

Data3D GhostData::Unpack() const {
    // Format tells whether Data is compressed, so plain JSON can be read too.
    auto path = Read<Data3D>(Format.Compress ? CompressData::DecompressAndDecode(Data) : Data);
    if (path.Points.empty()) throw std::runtime_error("Invalid data for ghost " + ToJson(path).Text());
    return path;
}

std::string GhostData::Text() const { return ToJson(*this).Text(); }

GhostData GhostData::Parse(const std::string& text) { return Read<GhostData>(text); }

}  // namespace vexa
