#include "protocol/GhostData.h"

#include <stdexcept>

#include "engine/base/text/ForeignJson.h"
#include "protocol/CompressData.h"

namespace vexa {

using namespace engine;

// Every lap is over within three minutes. A path of three minutes has 16,000 values and takes 300 KB. The
// limits are higher, so only a text that was made to do harm goes beyond them.
static constexpr std::size_t MostValues = 20'000, LongestPath = 512 << 10;

template <typename T>
static T Read(const std::string& text) {
    const ParsedJson parsed = ParseForeignJson(text, MostValues);
    if (!parsed) throw std::runtime_error(parsed.Error);
    Problems problems;
    T value = FromJson<T>(parsed.Value, &problems);
    if (!problems.empty()) throw std::runtime_error(problems.front());
    return value;
}

GhostData GhostData::Pack(const Data3D& path) {
    return {{.Compress = true}, CompressData::CompressAndEncode(ToJson(path).Text())};
}

Data3D GhostData::Unpack() const {
    auto path = Read<Data3D>(Format.Compress ? CompressData::DecompressAndDecode(Data, LongestPath) : Data);
    if (path.Points.empty()) throw std::runtime_error("Invalid data for ghost " + ToJson(path).Text());
    return path;
}

std::string GhostData::Text() const { return ToJson(*this).Text(); }

GhostData GhostData::Parse(const std::string& text) { return Read<GhostData>(text); }

}  // namespace vexa
