/*
 * Brings the game into a race without its menus, and lets a caller follow that race. SignIn comes
 * first, as it sets up the player and the managers that the rest works with. A GoTo function then
 * chooses the race and asks for its scene, which appears only while frames pass, so WaitForGrid
 * must succeed before PressStart. From then on the state of the RaceController in the world tells
 * whether the race is running or over. The two commands registered at the end stop at the grid,
 * and leave the frames to their caller.
 */
#include "reports/GuestRace.h"

#include "backend/GameConfig.h"
#include "career/CupManager.h"
#include "career/events/EventRaceManager.h"
#include "career/events/RaceEventController.h"
#include "core/flow/MainController.h"
#include "core/values/Constants.h"
#include "engine/base/Files.h"
#include "engine/scene/Make.h"
#include "engine/scene/Show.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/RewardTracks.h"
#include "player/record/StatsManager.h"
#include "player/record/UIUpdateManager.h"
#include "race/flow/RaceController.h"
#include "track/records/LoadTrack.h"
#include "trackeditor/states/TrackEditorController.h"

namespace vexa {

void GuestRace::SignIn() {
    Problems problems;  // wrong values in the configuration: ignored here, as the tests report them
    GameConfig::Initialize(GameConfig::Load(GameConfig::Documents(), problems));
    // Each call makes a new player, so a second sign-in starts again at level 1.
    auto player = std::make_shared<PlayerData>();
    player->Profile.Id = "guest";
    player->Profile.Name = "Guest";
    player->Progression.Level = 1;
    player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
    PlayerData::Self = player;
    // The reward tracks must exist by now, because the statistics are set up with their daily
    // objectives.
    player->PlayerStatistics = StatsManager::Instance().Initialize(Statistics(), player->RewardTracks->DailyObjectives);
    PlayerWalletManager::Instance().Initialize(player->Wallet);
    UIUpdateManager::Instance().Initialize();
    constexpr bool IsNewPlayer = true;
    PlayerData::OnLoaded(*player, IsNewPlayer);
    RaceEventController::Instance().Initialize();  // forgets an earlier player's challenge
}

// Returns the main controller, which every race needs. Normally it comes with the first scene of the game. When that
// scene was never open, this makes a main controller.
static MainController& EnsureMainController() {
    // A controller that is already there is kept as it is, so each GoTo function can call this.
    if (!MainController::Instance()) {
        Object& root = Object::Create("Main Controller");
        auto& main = root.Add<MainController>();
        main.SetEnabled(false);  // otherwise it would open the start screen and then the menu
        // This controller comes from no scene, so its transition has to be made here as well.
        main.TransitionManager = &Make<TransitionManager>("widgets/transition", &root);
    }
    return *MainController::Instance();
}

// Lets the player race in the street league, unless he is in a league already.
static CupManager& EnsureLeague() {
    CupManager& cups = CupManager::Instance();
    if (!cups.ActiveLeague) cups.SetActiveLeague(std::string(Constants::LEAGUE_STREET));
    return cups;
}

// `trackId` must name a shipped track, as the result of reading it is used unchecked. For
// "desert_1" the ghosts come from ghosts/desert_1.json in the content folder.
void GuestRace::GoToHotLaps(const std::string& trackId) {
    MainController& main = EnsureMainController();
    EnsureLeague();
    EventRaceManager& events = EventRaceManager::Instance();
    // The event has to be open before the ghosts can go onto its leaderboard, and the opponents
    // are then taken from that leaderboard.
    main.ActiveRaceObject = events.OpenHotLaps(*ReadShippedTrack(trackId));
    const Json ghosts = Files::ReadJson(Files::Content() / "ghosts" / (trackId + ".json"));
    events.ActiveDailyEvent->SetLeaderboard(FromJson<RaceEventData::Ghosts>(ghosts));
    EventRaceManager::SetOpponents(*main.ActiveRaceObject, *events.ActiveDailyEvent,
                                   *events.ActiveDailyEvent->Leaderboard);
    // This names the street league even when the player is active in another one.
    main.SwitchToRaceScene(std::string(Constants::LEAGUE_STREET));
}

void GuestRace::GoToGrid(const std::string& trackId, int laps) {
    EnsureMainController();
    StatsManager::Instance().Complete(StatIds::TUTORIAL_CONTROLS_COMPLETE);  // a guest can drive
    CupManager& cups = EnsureLeague();
    // The track is chosen before the laps are set, since the lap count belongs to the active race.
    // StartRace comes last, so that it finds both.
    cups.SetActiveTrack(trackId);
    if (laps > 0) cups.ActiveRace->BaseData.LapCount = laps;
    cups.StartRace();
}

void GuestRace::GoToEditorTrack(const TrackData& track) {
    MainController& main = EnsureMainController();
    StatsManager::Instance().Complete(StatIds::TUTORIAL_CONTROLS_COMPLETE);
    EnsureLeague();
    // The race is made from the drawn track and not by the cup, so the league for the scene comes
    // from the race itself.
    main.ActiveRaceObject = TrackEditorController::MakeRace(track);
    main.SwitchToRaceScene(main.ActiveRaceObject->BaseData.LeagueId);
}

// Chooses neither league nor track, so a cup must already be active, for example after GoToGrid.
void GuestRace::GoToNextRace() {
    EnsureMainController();
    CupManager::Instance().StartRace();
}

// Gives null while the world has no race controller. The controller is looked up anew each time,
// because a change of scene can replace it.
static RaceController* Controller() { return World::Instance().FindFirst<RaceController>(); }

// A missing state never counts as the active one. Without this check, a controller with no active
// state would seem to be in a state that is null.
static bool IsIn(const RaceController& controller, const StateBase* state) {
    return state && controller.GetActiveState() == state;
}

bool GuestRace::WaitForGrid() {
    // 3600 frames of 1/60 second make a minute of game time, however long the computer takes for
    // them.
    constexpr int MostFrames = 60 * 60;  // a minute
    for (int i = 0; i < MostFrames; ++i) {
        World::Instance().Frame(GuestRace::Frame);
        const RaceController* controller = Controller();  // at first this may be the controller of the last race
        // Comparing the races keeps the line-up of an earlier race from ending the wait too soon.
        if (controller && controller->ActiveRaceObject == MainController::Instance()->ActiveRaceObject &&
            IsIn(*controller, controller->StatePrepareRace))
            return true;
    }
    return false;
}

// Closes the panel through the handler of its own button. Nothing is checked for null here, so
// call this only after WaitForGrid has returned true.
void GuestRace::PressStart() {
    Controller()->StatePrepareRace->Owner().GetInChildren<PreRacePanelBase>()->ButtonCloseClicked();
}

bool GuestRace::IsRacing() {
    const RaceController* controller = Controller();
    return controller && IsIn(*controller, controller->StateRace);
}

// Needs a race scene with the player's car in it, as neither is checked.
int GuestRace::LapsDone() {
    const RaceObject& race = *Controller()->ActiveRaceObject;
    return race.Results.LapTimesOf(*race.Player.PlayerCar)->LapIndex();
}

bool GuestRace::IsOver() {
    const RaceController* controller = Controller();
    return controller && IsIn(*controller, controller->StateAfterRace);
}

// The track is checked before the sign-in, so an unknown name gives false and leaves the current
// player untouched.
static RegisterShow shows("race", [](std::string_view trackId) {
    if (!ReadShippedTrack(std::string(trackId))) return false;
    GuestRace::SignIn();
    GuestRace::GoToGrid(std::string(trackId));
    return true;
});

// Needs a ghost file for the track besides the track itself; only the track is checked here.
static RegisterShow hotLaps("hot-laps", [](std::string_view trackId) {
    if (!ReadShippedTrack(std::string(trackId))) return false;
    GuestRace::SignIn();
    GuestRace::GoToHotLaps(std::string(trackId));
    return true;
});

}  // namespace vexa
