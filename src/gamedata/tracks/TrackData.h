#pragma once

#include <string>
#include <vector>

#include "core/values/DataProperty.h"
#include "gamedata/tracks/TrackSegment.h"

namespace vexa {

enum class TrackTheme { Desert, Forest };
enum class TrackType { Circuit, Stage };
enum class TrackDifficulty { Beginner, Intermediate, Professional };
enum class TrackSurface { Asphalt, Gravel, Mixed };
enum class ObjectSnapMode { SnapBySplineDistance, SnapToGrid };

// Something that stands on the road or beside it. The property "positionDistance" says how many metres along the
// track's path it stands. The property "positionAlpha" gives the same place as a fraction of the path's length.
struct ObjectOnTrackData : IHasDataProperties {
    static constexpr const char* Goal = "goal_object";  // the type of the finish line

    std::string TypeId;
    std::string InstanceId = NewGuid();
    StoredVector3 Position;  // counts only for an object that snaps to the grid
    StoredQuaternion Rotation;
    vexa::ObjectSnapMode ObjectSnapMode = vexa::ObjectSnapMode::SnapBySplineDistance;
    GridNode* Node = nullptr;  // unused
    std::vector<DataProperty> ObjectProperties;

    std::vector<DataProperty>& Data() override { return ObjectProperties; }
    bool IsGoal() const { return TypeId == Goal; }

    static void Describe(auto& type) {
        type.Field("TypeId", &ObjectOnTrackData::TypeId);
        type.Field("InstanceId", &ObjectOnTrackData::InstanceId);
        type.Field("Position", &ObjectOnTrackData::Position);
        type.Field("Rotation", &ObjectOnTrackData::Rotation);
        type.Field("ObjectSnapMode", &ObjectOnTrackData::ObjectSnapMode);
        type.Field("ObjectProperties", &ObjectOnTrackData::ObjectProperties);
    }
};

// The land on which a track lies.
struct EnvironmentData : IHasDataProperties {
    std::string TrackEnvironmentTypeId;  // its look and time of day: a file in content/themes/looks
    std::vector<TrackSegment> Slots;     // hills and hollows, by their properties "radius" and "height" in metres
    std::vector<DataProperty> EnvironmentProperties;

    std::vector<DataProperty>& Data() override { return EnvironmentProperties; }

    static void Describe(auto& type) {
        type.Field("TrackEnvironmentTypeId", &EnvironmentData::TrackEnvironmentTypeId);
        type.Field("Slots", &EnvironmentData::Slots);
        type.Field("EnvironmentProperties", &EnvironmentData::EnvironmentProperties);
    }
};

struct Author : IHasDataProperties {
    std::string PlayerId;
    std::vector<DataProperty> Properties;

    std::vector<DataProperty>& Data() override { return Properties; }

    std::string AuthorName() const { return GetProperty(*this, "authorName", ""); }
    void SetAuthorName(std::string_view name) { vexa::SetProperty(*this, "authorName", name); }
    std::string AuthorAvatar() const { return GetProperty(*this, "authorAvatar", "def"); }
    void SetAuthorAvatar(std::string_view avatar) { vexa::SetProperty(*this, "authorAvatar", avatar); }
    int AuthorTrophies() const { return GetProperty(*this, "authorTrophies", 0); }
    void SetAuthorTrophies(int trophies) { vexa::SetProperty(*this, "authorTrophies", trophies); }

    static void Describe(auto& type) {
        type.Field("PlayerId", &Author::PlayerId);
        type.Field("Properties", &Author::Properties);
    }
};

// All that a track is made from: its names and author, its road, and what stands on it.
struct TrackData : IHasDataProperties {
    std::string Id = NewGuid();
    std::string TrackName;
    int Laps = 3;
    StoredReference TrackPrefab;   // the template of a track that was made by hand; see also PrefabId
    StoredReference TrackBuilder;  // unused: kept for stored files
    std::string DescriptionKey;
    vexa::TrackTheme TrackTheme = vexa::TrackTheme::Desert;  // only for the land's name in texts
    vexa::TrackType TrackType = vexa::TrackType::Circuit;
    vexa::TrackDifficulty TrackDifficulty = vexa::TrackDifficulty::Beginner;
    vexa::TrackSurface TrackSurface = vexa::TrackSurface::Asphalt;
    vexa::Author Author;
    vexa::EnvironmentData EnvironmentData;
    std::vector<TrackSegment> TrackSegmentDatas;  // in driving order
    std::vector<ObjectOnTrackData> TrackObjects;
    bool IsClosed = false;  // the last segment joins the first
    std::vector<DataProperty> TrackProperties;

    std::vector<DataProperty>& Data() override { return TrackProperties; }

    // Texts in the player's language.
    std::string TranslatedName() const;
    std::string Description() const;
    std::string ThemeName() const;
    std::string Difficulty() const;
    std::string Type() const;
    // The terms under which translations are found.
    std::string NameTerm() const;
    std::string DescriptionTerm() const;

    // The theme that builds a track whose EnvironmentData names no look.
    std::string ThemeId() const { return GetProperty(*this, "themeId", "none"); }
    void SetThemeId(std::string_view id) { vexa::SetProperty(*this, "themeId", id); }
    int TrackVersion() const { return GetProperty(*this, "trackVersion", 0); }  // how often it was saved
    void SetTrackVersion(int version) { vexa::SetProperty(*this, "trackVersion", version); }
    // The template of a track that was made by hand, if TrackPrefab doesn't name it. When both are empty, the track is
    // built from this record.
    std::string PrefabId() const { return GetProperty(*this, "prefabId", ""); }
    void SetPrefabId(std::string_view id) { vexa::SetProperty(*this, "prefabId", id); }
    // Decides where chance puts the scenery. It follows from the id, so that each load gives the same.
    int RandomSeed() const;

    static void Describe(auto& type) {
        type.Field("Id", &TrackData::Id);
        type.Field("TrackName", &TrackData::TrackName);
        type.Field("Laps", &TrackData::Laps);
        type.Field("TrackPrefab", &TrackData::TrackPrefab);
        type.Field("TrackBuilder", &TrackData::TrackBuilder);
        type.Field("DescriptionKey", &TrackData::DescriptionKey);
        type.Field("TrackTheme", &TrackData::TrackTheme);
        type.Field("TrackType", &TrackData::TrackType);
        type.Field("TrackDifficulty", &TrackData::TrackDifficulty);
        type.Field("TrackSurface", &TrackData::TrackSurface);
        type.Field("Author", &TrackData::Author);
        type.Field("EnvironmentData", &TrackData::EnvironmentData);
        type.Field("TrackSegmentDatas", &TrackData::TrackSegmentDatas);
        type.Field("TrackObjects", &TrackData::TrackObjects);
        type.Field("IsClosed", &TrackData::IsClosed);
        type.Field("TrackProperties", &TrackData::TrackProperties);
    }

private:
    mutable int _randomSeed = -1;  // -1 until RandomSeed is called for the first time
};

// The record as text, for files, copies and the editor's history.
std::string WriteTrackData(const TrackData& track);
// Returns null for text that is no record. Then `reason` says what is wrong with the text.
std::unique_ptr<TrackData> ReadTrackData(std::string_view text, std::string* reason = nullptr);

}  // namespace vexa
