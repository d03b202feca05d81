#pragma once

#include <filesystem>
#include <string_view>

#include "engine/base/text/Json.h"

namespace engine {

// A file that can't be made again, with a copy beside it that stands in when the file is damaged or lost.
class CopiedFile {
public:
    explicit CopiedFile(std::filesystem::path file, bool onlyOwnerReads = false)
        : _file(std::move(file)), _onlyOwnerReads(onlyOwnerReads) {}

    struct Content {
        Json Value;            // null when there is nothing to read
        bool IsWhole = false;  // file and copy are both there; if not, the caller should write them anew
    };
    // `isRight` is Json::IsObject or Json::IsArray. A damaged file is put aside, so that nothing overwrites it.
    Content Read(bool (Json::*isRight)() const) const;
    // False, with the old file still there, when the file or its copy can't be written.
    bool Write(std::string_view text) const;

    // Where a damaged file is put.
    std::filesystem::path Aside() const { return _file.string() + ".damaged"; }

private:
    std::filesystem::path Copy() const { return _file.string() + ".copy"; }

    const std::filesystem::path _file;
    const bool _onlyOwnerReads;
};

}  // namespace engine
