#pragma once

#include <filesystem>
#include <string_view>

#include "engine/base/text/Json.h"

namespace engine {

// A file that can't be made again, with a copy beside it: damaged or lost, it costs nothing.
class CopiedFile {
public:
    explicit CopiedFile(std::filesystem::path file, bool onlyOwnerReads = false)
        : _file(std::move(file)), _onlyOwnerReads(onlyOwnerReads) {}

    struct Content {
        Json Value;            // null when there is nothing to read
        bool IsWhole = false;  // both are there; else they should be written anew
    };
    // `isRight` is Json::IsObject or Json::IsArray. What is damaged is put aside, so that nothing overwrites it.
    Content Read(bool (Json::*isRight)() const) const;
    // False, and the file is the old one, when either can't be written.
    bool Write(std::string_view text) const;

    std::filesystem::path Aside() const { return _file.string() + ".damaged"; }

private:
    std::filesystem::path Copy() const { return _file.string() + ".copy"; }

    const std::filesystem::path _file;
    const bool _onlyOwnerReads;
};

}  // namespace engine
