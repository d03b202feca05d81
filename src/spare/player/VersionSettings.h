#pragma once

#include <string>
#include <string_view>

#include "core/ports/StartUp.h"

namespace vexa {

struct Version {
    int Major = 0;
    int Minor = 0;
    auto operator<=>(const Version&) const = default;
};

// Says which versions of the game may be played, and which must be updated first. In JSON, a version is a text such as
// "1.2".
struct VersionSettings {
    Version MinVersion;
    Version MaxVersion;

    static VersionSettings Read(const Json& json);
    Json Write() const;

    // Only MaxVersion is up to date. For an older version an update is available, and for one older than MinVersion it
    // is required. It is also required for a version newer than MaxVersion.
    VersionType Validate(std::string_view version) const;
    // Throws std::invalid_argument when the text holds no digits.
    static Version Parse(const std::string& version);
    // The first two numbers, with a dot between them.
    static std::string Clean(std::string_view version);
};

// A placeholder that checks nothing yet. `VersionSettings::Validate` judges a version.
struct VersionChecker {
    static void Check() {}
};

}  // namespace vexa
