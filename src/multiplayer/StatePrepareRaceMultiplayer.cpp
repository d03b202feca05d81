#include "multiplayer/StatePrepareRaceMultiplayer.h"

#include <algorithm>

#include "core/values/EnvironmentSettings.h"
#include "multiplayer/MultiplayerCar.h"
#include "player/record/PlayerData.h"
#include "race/display/RaceCameraController.h"
#include "race/rules/SetUpRace.h"
#include "relay/session/GameHelper.h"

namespace vexa {

using relay::GameHelper;

static const RegisterComponent<StatePrepareRaceMultiplayer> registered("StatePrepareRaceMultiplayer");
static const RegisterComponent<MultiplayerPreRacePanel> panel("MultiplayerPreRacePanel");

std::shared_ptr<relay::Player> StatePrepareRaceMultiplayer::FindNetworkPlayerForOpponent(const OpponentData& opponent) {
    for (const auto& member : GameHelper::Session().GetRoom()->Clients)
        if (std::to_string(member->ID) == opponent.UserId) return member;
    return nullptr;
}

// Puts the camera above the last row, on its right side: from there, all cars are in the picture. Offline the player
// always stands in that row, but online he may stand farther in front.
static void LookFromLastRow(const RaceObject& race) {
    constexpr float Height = 2;      // metres above the road
    constexpr int NearestPlace = 3;  // from any place farther in front, the start gate wouldn't fit into the picture
    int last = std::max(race.Player.PlayerSlot, NearestPlace);
    for (const auto& opponent : race.BaseData.Opponents) last = std::max(last, opponent->StartingSlot);
    const auto& grid = race.BaseData.TrackInstance->StartPositions;
    // Places with odd numbers are on the right. `| 1` makes an even number the next odd one.
    const std::size_t right = std::min(static_cast<std::size_t>(last) | 1, grid.size() - 1);
    if (auto* cameras = World::Instance().FindFirst<RaceCameraController>(InactiveToo))
        cameras->SetCinematicContainerPosition(grid[right]->Position() + Vector3::Up * Height);
}

void StatePrepareRaceMultiplayer::ShowGrid() {
    // A car that another device drives doesn't move here until that device tells where it is. So it has to stand on the
    // road by now.
    LowerCarsToRoad(*_race);
    PlayerCar& own = *_race->Player.PlayerCar;
    // There is no delay unless MainScene.json sets one.
    own.drv()->Inputs().SetInputDelay(EnvironmentSettings::Active().PlayerServerAdditionalInputLag);
    own.Owner().Add<MultiplayerCar>().Init(GameHelper::Session().GetLocalPlayer());
    for (const Ref<OpponentCar>& car : _race->BaseData.OpponentCars) {
        if (auto member = FindNetworkPlayerForOpponent(*car->Data))
            car->Owner().Add<MultiplayerCar>().Init(std::move(member));
        else
            car->Owner().SetActive(false);  // its driver has left meanwhile
    }
    Online->Begin(_race);
    StatePrepareRaceAI::ShowGrid();
    LookFromLastRow(*_race);
}

void MultiplayerPreRacePanel::Initialize(std::shared_ptr<RaceObject> race, RaceCallback onPanelClose) {
    ResetUI();
    _race = std::move(race);
    OnPanelClose = std::move(onPanelClose);
    _waitingForReady = true;
    ShowHeader(_race->RaceInfo.TrackData);
    inspRaceCounter->Owner().Parent()->SetActive(false);  // only the races of a cup are counted
    FillList();
    After(ResultsDisplayDelay, [this] { ShowCompetitors(); });
}

void MultiplayerPreRacePanel::FillList() {
    const PlayerData& player = *PlayerData::Self;
    CupRows rows;
    for (const auto& opponent : _race->BaseData.Opponents) {
        auto row = std::make_shared<CupCompetitorData>(*opponent);
        row->CarTrophies = opponent->CarTrophies;
        rows.push_back(std::move(row));
    }
    auto own = std::make_shared<CupCompetitorData>(player);
    own->CarTrophies = player.ActiveCarTrophies();
    rows.push_back(std::move(own));
    SortRows<TotalTrophyComparer>(rows);
    for (int place = 0; const auto& row : rows) {
        auto* shown = AddRow();
        if (!shown) return;
        shown->OnCreation(*row, place, row->UserID == player.Profile.Id);
        shown->ShowPlace(place++);  // OnCreation shows places only in a cup
    }
}

// The player has seen the list, so his device tells the others that he is ready. There is no start button here: the
// race begins when all players are ready.
void MultiplayerPreRacePanel::AllowContinue() { OnlineRace::Current()->SayReady(); }

void MultiplayerPreRacePanel::OnLateFrame() {
    if (!_waitingForReady || !OnlineRace::Current()->MayCountDown()) return;
    _waitingForReady = false;
    ButtonCloseClicked();
}

}  // namespace vexa
