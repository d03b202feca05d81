#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/text/Json.h"

namespace engine {

// Where the game keeps what it reads and writes.
class Files {
public:
    // The shipped content/ folder.
    static const std::filesystem::path& Content();
    // This player's folder (preferences, tracks, records); made when it is missing.
    static const std::filesystem::path& Data();
    static void SetContent(std::filesystem::path folder);
    static void SetData(std::filesystem::path folder);

    static std::optional<std::string> Read(const std::filesystem::path& file);
    // Writes a new file beside the old one, then renames it: the file is never half written.
    static bool Write(const std::filesystem::path& file, std::string_view text, bool onlyOwnerReads = false);
    // False when the player's folder can't be written or its disk is full.
    static bool CanKeepData();
    // When the file is missing or damaged, this logs what is wrong with it and returns null.
    static Json ReadJson(const std::filesystem::path& file);
    // True for a plain file name, which can't lead out of a folder.
    static bool IsSafeName(std::string_view name);
    // The files in a folder of content/ that have this extension, in alphabetical order. Each is given with its folder
    // and without its extension: content/cars/hornet.json is "cars/hornet".
    static std::vector<std::string> List(std::string_view contentFolder, std::string_view extension = ".json");
};

}  // namespace engine
