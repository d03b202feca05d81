#include "gamedata/tracks/TrackData.h"

#include <array>

#include "core/values/Constants.h"
#include "engine/base/Localization.h"
#include "engine/base/text/Json.h"

namespace vexa {

namespace {

constexpr std::array ThemeNames{"Desert", "Forest"};
constexpr std::array TypeNames{"Circuit", "Stage"};
constexpr std::array DifficultyNames{"Beginner", "Intermediate", "Professional"};

template <class Names, class Enum>
std::string NameIn(const Names& names, Enum value) {
    const auto index = static_cast<std::size_t>(value);
    return index < names.size() ? names[index] : std::to_string(static_cast<int>(value));
}

// `text` is UTF-8. This is the sum of the 16-bit numbers that the same text would have in UTF-16.
int Utf16Sum(std::string_view text) {
    int sum = 0;
    for (std::size_t i = 0; i < text.size();) {
        const auto lead = static_cast<unsigned char>(text[i++]);
        const int more = lead >= 0xf0 ? 3 : lead >= 0xe0 ? 2 : lead >= 0xc0 ? 1 : 0;
        int code = more == 0 ? lead : lead & (0x3f >> more);
        for (int k = 0; k < more && i < text.size(); ++k)
            code = code << 6 | (static_cast<unsigned char>(text[i++]) & 0x3f);
        // UTF-16 writes a code beyond 0xffff as two numbers, with half of its bits in each.
        const int beyond = code - 0x10000;
        sum += beyond < 0 ? code : 0xd800 + (beyond >> 10) + 0xdc00 + (beyond & 0x3ff);
    }
    return sum;
}

}  // namespace

// Declared in TrackSegment.h, beside the directions.
SegmentDirections DirectionBetween(Vector3 from, Vector3 to) {
    using enum SegmentDirections;
    // The first index is the step in x, from left to right; the second one is the step in z, from down to up.
    constexpr SegmentDirections table[3][3] = {{DownLeft, Left, UpLeft}, {Down, None, Up}, {DownRight, Right, UpRight}};
    const auto step = [](float metres) { return metres > 1 ? 2 : metres < -1 ? 0 : 1; };
    return table[step(to.X - from.X)][step(to.Z - from.Z)];
}

std::string TrackData::TranslatedName() const {
    // What players build has no translations.
    return Localization::Find(NameTerm()).value_or(TrackName);
}
std::string TrackData::Description() const { return Localization::Translate(DescriptionTerm()); }
std::string TrackData::NameTerm() const {
    return std::string(Constants::TRACK_NAME_PATH) + NameIn(ThemeNames, TrackTheme) + "/" + TrackName;
}
std::string TrackData::DescriptionTerm() const {
    return std::string(Constants::TRACK_DESCRIPTION_PATH) + DescriptionKey;
}
std::string TrackData::ThemeName() const {
    return Localization::Translate(std::string(Constants::TRACK_THEME_NAME_PATH) + NameIn(ThemeNames, TrackTheme));
}
std::string TrackData::Difficulty() const {
    return Localization::Translate(std::string(Constants::TRACK_DIFFICULTY_PATH) +
                                   NameIn(DifficultyNames, TrackDifficulty));
}
std::string TrackData::Type() const {
    return Localization::Translate(std::string(Constants::TRACK_TYPE_PATH) + NameIn(TypeNames, TrackType));
}

int TrackData::RandomSeed() const {
    if (_randomSeed == -1) _randomSeed = Utf16Sum(Id) - 1;  // any other number would move the scenery of known tracks
    return _randomSeed;
}

std::string WriteTrackData(const TrackData& track) { return ToJson(track).Text(); }

std::unique_ptr<TrackData> ReadTrackData(std::string_view text, std::string* reason) {
    const auto refuse = [&](std::string why) {
        if (reason) *reason = std::move(why);
        return nullptr;
    };
    const ParsedJson parsed = ParseJson(text);
    if (!parsed) return refuse(parsed.Error);
    if (!parsed.Value.IsObject()) return refuse("a track record is a JSON object");
    auto track = std::make_unique<TrackData>();
    Problems problems;
    FromJson(parsed.Value, *track, &problems);
    if (!problems.empty()) return refuse(problems.front());
    return track;
}

}  // namespace vexa
