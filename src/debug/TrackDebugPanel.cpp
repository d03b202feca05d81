#include "debug/TrackDebugPanel.h"

#include <chrono>
#include <ctime>
#include <optional>

#include "backend/ServerAPI.h"
#include "core/flow/MainController.h"
#include "core/values/TimeUtils.h"
#include "debug/sandbox/SandboxButton.h"
#include "debug/sandbox/SandboxPrefabHolder.h"
#include "engine/base/Files.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Call.h"
#include "engine/scene/Make.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "protocol/CompactText.h"
#include "track/records/LoadTrack.h"

// The panel lists all tracks. A touch on one starts a test drive there. Below them stand the test grounds, the
// "sandboxes".
//
// The panel can also ask the server how many "unfinished ghosts" it has of each track. Nobody races against these
// recorded drives: they are there for tuning the tracks and the rivals.
namespace vexa {

static RegisterComponent<TrackDebugPanel> panel("TrackDebugPanel");
static RegisterComponent<TrackDebugPanelButton> button("TrackDebugPanelButton");
static RegisterCall<&TrackDebugPanelButton::OnButtonPress> presses("TrackDebugPanelButton.OnButtonPress");
static RegisterCall<&TrackDebugPanel::GetUnfinishedGhostAmounts> asks("TrackDebugPanel.GetUnfinishedGhostAmounts");
static RegisterCall<&TrackDebugPanel::Close> closes("TrackDebugPanel.Close");

using std::chrono::day, std::chrono::month, std::chrono::year;
using std::chrono::days, std::chrono::sys_days, std::chrono::year_month_day;

void TrackDebugPanelButton::Initialize(TrackDebugPanel& panel, int index, const std::string& trackName,
                                       const std::string& id) {
    _trackDebugPanel = &panel;
    _index = index;
    _id = id;
    NameLabel->Value = trackName;
}

void TrackDebugPanelButton::OnButtonPress() { _trackDebugPanel->PlayTrack(_index); }

void TrackDebugPanel::Initialize() {
    if (!_isInitialized) {
        _isInitialized = true;
        ReadTracks();
        MakeButtons();
        PresetFields();
    }
    Owner().SetActive(true);
}

void TrackDebugPanel::ReadTracks() {
    for (const TrackAssetData& asset : MasterCatalog::AllTracks()) {
        const auto track = ReadShippedTrack(asset.Id);
        if (!track) continue;
        RaceInfo info;
        info.TrackData = *track;
        info.RaceType = RaceType::TrackTest;
        _allRaces.push_back(std::make_shared<RaceObject>(info));
    }
}

void TrackDebugPanel::MakeButtons() {
    for (std::size_t i = 0; i < _allRaces.size(); ++i) {
        auto& made = Make<TrackDebugPanelButton>(ButtonPrefab, inspButtonParent);
        const TrackData& track = _allRaces[i]->RaceInfo.TrackData;
        made.Initialize(*this, static_cast<int>(i), track.TrackName, track.Id);
        TrackButtons.push_back(&made);
    }
    const SandboxPrefabHolder* holder = SandboxPrefabHolder::Instance();
    // `Sandbox` is a switch: when it is off, each scene keeps its own ground.
    const bool canChooseGround = holder && holder->Sandbox;
    if (!canChooseGround) return;
    for (std::size_t i = 0; i < holder->Sandboxes.size(); ++i) {
        auto& made = Make<SandboxButton>(SandboxButtonPrefab, inspButtonParent);
        made.selection = static_cast<int>(i);
        made.SetButtonName(Files::ReadJson(Files::Content() / (holder->Sandboxes[i] + ".json"))["name"].AsString());
    }
}

// Day, month and year, in the order of the fields.
static std::array<int, 3> NumbersOf(year_month_day date) {
    return {static_cast<int>(static_cast<unsigned>(date.day())), static_cast<int>(static_cast<unsigned>(date.month())),
            static_cast<int>(date.year())};
}

static void Show(const std::array<Ref<InputField>, 3>& fields, year_month_day date) {
    const std::array<int, 3> numbers = NumbersOf(date);
    for (std::size_t i = 0; i < fields.size(); ++i)
        if (fields[i]) fields[i]->Value = std::to_string(numbers[i]);
}

// The date by the device's clock and zone.
static sys_days Today() {
    const std::time_t now = TimeUtils::UnixTimeNow();
    std::tm local{};
    localtime_r(&now, &local);
    return year(local.tm_year + 1900) / (local.tm_mon + 1) / local.tm_mday;
}

void TrackDebugPanel::PresetFields() {
    const sys_days today = Today();
    Show(FromTime, today - days(1));
    Show(ToTime, today);
    // These two fields say which ghosts a test drive should fetch. No test drive fetches any yet.
    if (GhostAmount) GhostAmount->Value = "10";
    if (SkipAmount) SkipAmount->Value = "0";
}

void TrackDebugPanel::PlayTrack(int index) {
    const std::shared_ptr<RaceObject> race = _allRaces[static_cast<std::size_t>(index)];
    MainController& main = *MainController::Instance();
    main.ActiveRaceObject = race;
    race->Player.SelectedCar = &PlayerData::Self->PlayerBuilds.ActiveCar();
    main.SwitchToRaceScene("");  // a test belongs to no league
}

// Returns nothing when the fields don't hold a valid date.
static std::optional<sys_days> ReadDate(const std::array<Ref<InputField>, 3>& fields) {
    std::array<int, 3> numbers{};
    for (std::size_t i = 0; i < fields.size(); ++i) {
        if (!fields[i]) return {};
        const auto number = CompactText::ToInt(fields[i]->Value);
        if (!number) return {};
        numbers[i] = *number;
    }
    const auto [theDay, theMonth, theYear] = numbers;
    const year_month_day date(year(theYear), month(static_cast<unsigned>(theMonth)),
                              day(static_cast<unsigned>(theDay)));
    if (!date.ok()) return {};
    return sys_days(date);
}

// The unix seconds at which the date begins in UTC.
static int Midnight(year_month_day date) {
    const auto [theDay, theMonth, theYear] = NumbersOf(date);
    return TimeUtils::UnixTimeConvert(theYear, theMonth, theDay);
}

void TrackDebugPanel::GetUnfinishedGhostAmounts() {
    const auto from = ReadDate(FromTime), to = ReadDate(ToTime);
    if (!from || !to) return;
    Ref<TrackDebugPanel> self = this;
    const auto show = [self](const auto& result) {
        if (!self) return;
        self->UnfinishedGhostStats = result.Data;
        self->ShowGhostAmounts();
    };
    const sys_days dayAfter = *to + days(1);  // the range ends when this day begins, so that all of `to` counts
    // An empty list of tracks asks for all of them.
    ServerAPI::UnfinishedGhostAPI::GetStats(show, trackIDList, Midnight(*from), Midnight(dayAfter));
}

void TrackDebugPanel::ShowGhostAmounts() {
    for (const Ref<TrackDebugPanelButton>& made : TrackButtons) {
        made->UnfinishedGhostAmountLabel->Value = "";
        for (const UnfinishedGhosStatisticsDTO& entry : UnfinishedGhostStats)
            if (entry.Amount > 0 && entry.TrackId == made->TrackId())
                made->UnfinishedGhostAmountLabel->Value = "Unfinished Ghosts: " + std::to_string(entry.Amount);
    }
}

}  // namespace vexa
