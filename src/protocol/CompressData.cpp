#include "protocol/CompressData.h"

#include <stdexcept>

#include "engine/base/text/Codec.h"

namespace vexa {

std::string CompressData::Base64Encode(std::string_view bytes) { return engine::Base64Encode(bytes); }

std::string CompressData::Base64Decode(std::string_view base64EncodedData) {
    if (auto bytes = engine::Base64Decode(base64EncodedData)) return *std::move(bytes);
    throw std::runtime_error("text is not Base64");
}

std::string CompressData::Zip(std::string_view bytes) { return engine::GzipPack(bytes); }

std::string CompressData::Unzip(std::string_view bytes, std::size_t longest) {
    if (auto unpacked = engine::GzipUnpack(bytes, longest)) return *std::move(unpacked);
    throw std::runtime_error("data is not gzip, or damaged");
}

}  // namespace vexa
