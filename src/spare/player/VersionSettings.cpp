/*
 * Turns version texts into pairs of numbers and judges a game's version against a lowest and a
 * highest one. Validate passes its text through Clean and then Parse, while Read gives the JSON
 * texts straight to Parse.
 */
#include "spare/player/VersionSettings.h"

#include "protocol/CompactText.h"

namespace vexa {

// "v1,2.3" gives "1.2".
std::string VersionSettings::Clean(std::string_view version) {
    std::string digits;
    for (const char c : version) {
        if (c == ',' || c == '.') digits += '.';
        if (c >= '0' && c <= '9') digits += c;
    }
    std::vector<std::string> parts = CompactText::Split(digits, '.');
    // Leading or doubled dots leave empty parts: "v.1..4" becomes ".1..4" and ends as "1.4".
    std::erase(parts, "");
    if (parts.size() > 2) parts.resize(2);
    return CompactText::Join(parts, '.');
}

Version VersionSettings::Parse(const std::string& version) {
    const std::vector<std::string> parts = CompactText::Split(version, '.');  // at least one, even of an empty text
    // A missing second number counts as 0, so "2" equals "2.0".
    return {CompactText::Int(parts[0]), parts.size() > 1 ? CompactText::Int(parts[1]) : 0};
}

VersionSettings VersionSettings::Read(const Json& json) {
    return {Parse(json["MinVersion"].AsString()), Parse(json["MaxVersion"].AsString())};
}

Json VersionSettings::Write() const {
    const auto text = [](const Version& version) {
        return std::to_string(version.Major) + "." + std::to_string(version.Minor);
    };
    return Json::Object({{"MinVersion", text(MinVersion)}, {"MaxVersion", text(MaxVersion)}});
}

VersionType VersionSettings::Validate(std::string_view version) const {
    if (version.empty()) return VersionType::UPDATE_REQUIRED;
    // Numbers are compared, not texts, so 1.9 is older than 1.10. Clean drops a third number:
    // "1.2.7" counts as 1.2.
    const Version parsed = Parse(Clean(version));
    if (parsed == MaxVersion) return VersionType::UP_TO_DATE;
    // An update is required below the lowest version, and also above the highest one.
    return parsed >= MinVersion && parsed < MaxVersion ? VersionType::UPDATE_AVAILABLE : VersionType::UPDATE_REQUIRED;
}

}  // namespace vexa
