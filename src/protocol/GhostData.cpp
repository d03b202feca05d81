#include "protocol/GhostData.h"

#include <stdexcept>

#include "engine/base/text/Json.h"
#include "protocol/CompressData.h"

namespace vexa {

using namespace engine;

template <typename T>
static T Read(const std::string& text) {
    const ParsedJson parsed = ParseJson(text);
    if (!parsed) throw std::runtime_error(parsed.Error);
    Problems problems;
    T value = FromJson<T>(parsed.Value, &problems);
    if (!problems.empty()) throw std::runtime_error(problems.front());
    return value;
}

GhostData GhostData::Pack(const Data3D& path) { return {{}, CompressData::CompressAndEncode(ToJson(path).Text())}; }

// Most of an hour of samples; a text that grows beyond that was made to do harm.
static constexpr std::size_t LongestPath = 4 << 20;

Data3D GhostData::Unpack() const {
    auto path = Read<Data3D>(Format.Compress ? CompressData::DecompressAndDecode(Data, LongestPath) : Data);
    if (path.Points.empty()) throw std::runtime_error("Invalid data for ghost " + ToJson(path).Text());
    return path;
}

std::string GhostData::Text() const { return ToJson(*this).Text(); }

GhostData GhostData::Parse(const std::string& text) { return Read<GhostData>(text); }

}  // namespace vexa
