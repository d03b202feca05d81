#include "track/records/TrackServiceLocal.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <stdexcept>
#include <utility>

#include "core/widgets/ScreenDebugMessages.h"
#include "engine/base/Files.h"
#include "engine/base/LastingFile.h"
#include "engine/ui/text/Unicode.h"

namespace vexa {

namespace {

constexpr std::string_view TrackPrefix = "track_", RatingsPrefix = "ratings_track_";
constexpr std::size_t LongestTrackName = 40;  // characters
constexpr float FarthestPoint = 50000;        // metres from the middle

std::filesystem::path FileOf(const std::string& prefix, const std::string& id) {
    // The first check finds a name that is too long with its prefix. The second one finds an empty id.
    if (!Files::IsSafeName(prefix + id) || !Files::IsSafeName(id))
        throw std::runtime_error("\"" + id + "\" can't be the name of a track");
    return Files::Data() / (prefix + id);
}

// Returns the track's file to which `file` belongs, or an empty path when `file` is of no use.
//
// Usually `file` is the track's file itself. But when a save was broken off, a copy may have stayed beside the track's
// file. Such a copy is of use only if it is complete and there is no track's file: then it becomes the track's file.
std::filesystem::path FinishedFile(const std::filesystem::path& file) {
    const std::filesystem::path tracksFile = LastingFile::FinalFile(file);
    const bool isCopy = tracksFile != file;
    if (!isCopy) return file;
    if (std::filesystem::exists(tracksFile)) return "";
    const ParsedJson copy = ParseJson(Files::Read(file).value_or(""));
    if (!copy) return "";
    std::error_code problem;
    std::filesystem::rename(file, tracksFile, problem);
    if (problem) return "";
    return tracksFile;
}

template <class Record>
Record Read(const std::filesystem::path& file) {
    constexpr std::uintmax_t Longest = 8 << 20;  // bytes
    std::error_code missing;
    const std::uintmax_t size = std::filesystem::file_size(file, missing);
    if (!missing && size > Longest) throw std::runtime_error(file.filename().string() + " is too long for a track");
    const auto text = Files::Read(file);
    if (!text) throw std::runtime_error(file.filename().string() + " can't be read");
    const ParsedJson parsed = ParseJson(*text);
    Problems problems;
    Record record;
    if (parsed)
        record = FromJson<Record>(parsed.Value, &problems);
    else
        problems.push_back(parsed.Error);
    if (!problems.empty()) throw std::runtime_error(file.filename().string() + " is damaged: " + problems.front());
    return record;
}

TrackService::PlayerTrackData ReadTrack(const std::filesystem::path& file) {
    auto track = Read<TrackService::PlayerTrackData>(file);
    TrackData& data = track.trackData;
    const auto isInReach = [](const TrackSegment& segment) {
        return Length<Vector3>(segment.GridPosition) < FarthestPoint;  // also false when the length is NaN
    };
    const bool hasRoad = !data.TrackSegmentDatas.empty() && std::ranges::all_of(data.TrackSegmentDatas, isInReach);
    if (!hasRoad) throw std::runtime_error(file.filename().string() + " is damaged: it holds no road");
    // The file's name decides the id. So when a player copies a track's file, the copy is a track of its own.
    data.Id = file.filename().string().substr(TrackPrefix.size());
    FileOf(std::string(TrackPrefix), data.Id);  // throws when this id couldn't be opened again
    const std::u32string name = Characters(data.TrackName);
    if (name.size() > LongestTrackName) data.TrackName = Utf8(name.substr(0, LongestTrackName));
    data.Laps = std::clamp(data.Laps, 1, 10);
    return track;
}

void Write(const std::filesystem::path& file, const Json& json) {
    if (!LastingFile::Write(file, json.Text()))
        throw std::runtime_error(file.filename().string() + " can't be written");
}

}  // namespace

// A service that doesn't override these three functions answers with an error. TrackServiceLocal overrides all three.
void TrackService::DeleteTrack(const std::string&, std::function<void()>, Failed onError) {
    onError("Not implemented");
}
void TrackService::RateLevel(const std::string&, double, Rated, Failed onError) { onError("Not implemented"); }
void TrackService::LoadRating(const std::string&, Rated, Failed onError) { onError("Not implemented"); }

void TrackServiceLocal::LoadTracks(const DynamicData&, std::function<void(std::vector<PlayerTrackData>)> onSuccess,
                                   Failed onError) {
    try {
        std::vector<std::filesystem::path> files;
        for (const auto& entry : std::filesystem::directory_iterator(Files::Data()))
            if (entry.path().filename().string().starts_with(TrackPrefix)) files.push_back(FinishedFile(entry.path()));
        std::erase(files, "");
        // The track that the player worked on last comes first.
        std::ranges::sort(files, std::greater(), [](const std::filesystem::path& file) {
            std::error_code gone;
            return std::pair(std::filesystem::last_write_time(file, gone), file);
        });
        // A file that FinishedFile has just renamed may have been met under both names.
        files.erase(std::ranges::unique(files).begin(), files.end());
        std::vector<PlayerTrackData> tracks;
        DamagedTracks.clear();
        for (const auto& file : files) {
            try {
                PlayerTrackData track;  // without the recorded drive: a list doesn't need it
                track.trackData = ReadTrack(file).trackData;
                tracks.push_back(std::move(track));
            } catch (const std::exception& damage) {
                LogWarning(std::string(damage.what()) + " and was left out");
                DamagedTracks.push_back(file.filename().string());
            }
        }
        onSuccess(std::move(tracks));
    } catch (const std::exception& error) {
        LogError("Error loading tracks: " + std::string(error.what()));
        onError(error.what());
    }
}

void TrackServiceLocal::LoadTrack(const std::string& trackId, std::function<void(PlayerTrackData)> onSuccess,
                                  Failed onError) {
    try {
        const auto file = FileOf(std::string(TrackPrefix), trackId);
        if (!std::filesystem::exists(file)) return onError("Track not found with id " + trackId);
        onSuccess(ReadTrack(file));
    } catch (const std::exception& error) {
        LogError("Error loading track with id " + trackId + " " + error.what());
        onError(error.what());
    }
}

void TrackServiceLocal::SaveTrack(const PlayerTrackData& data, std::function<void()> onSuccess, Failed onError) {
    try {
        Write(FileOf(std::string(TrackPrefix), data.trackData.Id), ToJson(data));
        onSuccess();
    } catch (const std::exception& error) {
        onError(error.what());
    }
}

void TrackServiceLocal::DeleteTrack(const std::string& trackId, std::function<void()> onSuccess, Failed onError) {
    try {
        // Also removes the copy that a broken-off save may have left. Otherwise FinishedFile would turn the copy into
        // the track's file, and the track would be back.
        LastingFile::Remove(FileOf(std::string(TrackPrefix), trackId));
        std::filesystem::remove(FileOf(std::string(RatingsPrefix), trackId));
        std::filesystem::remove(FileOf("picture_", trackId + ".png"));  // made by TrackPicture
        onSuccess();
    } catch (const std::exception& error) {
        onError(error.what());
    }
}

void TrackServiceLocal::RateLevel(const std::string& trackId, double rating, Rated onSuccess, Failed onError) {
    try {
        RatingsFile file = RatingsFile::Load(trackId);
        file.AddRating(rating);
        onSuccess(file.GetRatingInfo());
    } catch (const std::exception& error) {
        onError(error.what());
    }
}

void TrackServiceLocal::LoadRating(const std::string& trackId, Rated onSuccess, Failed onError) {
    try {
        const RatingInfo info = RatingsFile::Load(trackId).GetRatingInfo();
        if (Debugging)
            ScreenDebugMessages::Log("Rating " + std::to_string(info.Average) + " with " + std::to_string(info.Votes) +
                                         " votes for track " + trackId,
                                     "trackservice");
        onSuccess(info);
    } catch (const std::exception& error) {
        onError(error.what());
    }
}

TrackServiceLocal::RatingsFile TrackServiceLocal::RatingsFile::Load(const std::string& trackId) {
    const auto file = FileOf(std::string(RatingsPrefix), trackId);
    RatingsFile ratings = std::filesystem::exists(file) ? Read<RatingsFile>(file) : RatingsFile();
    ratings.TrackId = trackId;
    return ratings;
}

void TrackServiceLocal::RatingsFile::AddRating(double rating) {
    Ratings.push_back(rating);
    Save();
}

void TrackServiceLocal::RatingsFile::Save() const { Write(GetFilename(), ToJson(*this)); }

std::string TrackServiceLocal::RatingsFile::GetFilename() const {
    return FileOf(std::string(RatingsPrefix), TrackId).string();
}

RatingInfo TrackServiceLocal::RatingsFile::GetRatingInfo() const {
    if (Ratings.empty()) throw std::runtime_error("Track " + TrackId + " has no ratings");
    double sum = 0;
    for (const double rating : Ratings) sum += rating;
    return {static_cast<std::int64_t>(Ratings.size()), sum / static_cast<double>(Ratings.size())};
}

static RegisterComponent<TrackServiceLocal> registered("TrackServiceLocal");

}  // namespace vexa
