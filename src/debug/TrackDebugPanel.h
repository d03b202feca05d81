#pragma once

#include <array>

#include "career/RaceObject.h"
#include "debug/DeveloperPage.h"
#include "engine/ui/text/InputField.h"
#include "protocol/HighscoreRecords.h"

namespace vexa {

class TrackDebugPanel;

// Starts a test drive on one track.
class TrackDebugPanelButton : public Component {
public:
    Ref<Text> NameLabel, UnfinishedGhostAmountLabel;

    void Initialize(TrackDebugPanel& panel, int index, const std::string& trackName, const std::string& id);
    void OnButtonPress();
    const std::string& TrackId() const { return _id; }

    static void Describe(auto& type) {
        type.Field("NameLabel", &TrackDebugPanelButton::NameLabel);
        type.Field("UnfinishedGhostAmountLabel", &TrackDebugPanelButton::UnfinishedGhostAmountLabel);
    }

private:
    Ref<TrackDebugPanel> _trackDebugPanel;
    int _index = 0;   // of the track in the panel's list
    std::string _id;  // of the track
};

// A page with buttons that start a test drive, one for each track and each test ground. It can also show how many
// unfinished ghosts of each track the server holds. In spite of their name, these are recordings of finished drives, by
// which tracks and rivals are to be tuned.
class TrackDebugPanel : public DeveloperPage {
public:
    std::string ButtonPrefab, SandboxButtonPrefab;  // templates: a track's button, and that of a test ground
    Ref<Object> inspButtonParent;
    // The tracks whose ghosts the server counts. Nothing fills this list, and an empty list stands for all tracks.
    std::vector<std::string> trackIDList;
    std::vector<UnfinishedGhosStatisticsDTO> UnfinishedGhostStats;
    std::vector<Ref<TrackDebugPanelButton>> TrackButtons;
    // The first and the last day whose ghosts are counted. Each has three fields: day, month and year.
    std::array<Ref<InputField>, 3> FromTime, ToTime;

    // Which ghosts a test drive is to fetch. No drive fetches any yet.
    Ref<InputField> GhostAmount, SkipAmount;
    bool DownloadGhosts = true, DownloadUnfinishedGhosts = false, DownloadABGhosts = false;
    int TestGroup = 0;

    void Initialize();
    void PlayTrack(int index);
    void GetUnfinishedGhostAmounts();

    static void Describe(auto& type) {
        using T = TrackDebugPanel;
        type.Field("ButtonPrefab", &T::ButtonPrefab);
        type.Field("SandboxButtonPrefab", &T::SandboxButtonPrefab);
        type.Field("inspButtonParent", &T::inspButtonParent);
        type.Field("FromTime", &T::FromTime);
        type.Field("ToTime", &T::ToTime);
        type.Field("GhostAmount", &T::GhostAmount);
        type.Field("SkipAmount", &T::SkipAmount);
    }

private:
    void ReadTracks();
    void MakeButtons();
    void PresetFields();
    void ShowGhostAmounts();

    bool _isInitialized = false;
    std::vector<std::shared_ptr<RaceObject>> _allRaces;
};

}  // namespace vexa
