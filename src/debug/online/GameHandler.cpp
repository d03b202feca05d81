/*
 * Runs one race of a relay room, from placing the cars to the list of results. OnLateFrame drives
 * it: it reads the shared room and member data, moves State on from WAITING through COUNTDOWN,
 * RACE and WAITING_FOR_OTHERS to FINISHED, and redraws the texts. The start time lives in the
 * room's data and is compared with the session's server clock, not with the device's. Cars spawn
 * during WAITING with their controls off and get them at the start. Finishes come in apart from
 * the frame, through OnPlayerDataChanged.
 */
#include "debug/online/GameHandler.h"

#include <fmt/format.h>

#include <algorithm>

#include "debug/online/SpawnManager.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/FollowCamera.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Call.h"
#include "engine/scene/Make.h"
#include "engine/ui/Canvas.h"
#include "gamedata/MasterCatalog.h"
#include "multiplayer/MultiplayerCar.h"
#include "multiplayer/MultiplayerController.h"
#include "player/record/PlayerData.h"
#include "protocol/relay/RoomWords.h"
#include "race/drivers/OpponentCarBuilder.h"
#include "relay/room/LevelHelper.h"
#include "relay/session/GameHelper.h"
#include "relay/session/ResultsController.h"
#include "vehicle/assembly/PlayableCarBuilder.h"

namespace vexa {

using relay::GameHelper, relay::GameType, relay::LevelHelper;

static RegisterComponent<GameHandler> registered("GameHandler");
static RegisterCall<&GameHandler::FakeFinishTime> finishes("GameHandler.FakeFinishTime");
static RegisterCall<&GameHandler::SetReady> ready("GameHandler.SetReady");
static RegisterCall<&GameHandler::Leave> leaves("GameHandler.Leave");

// Added to the present server time to get the start: at 100 the offline race begins at 103.5.
static constexpr double OfflineCountdown = 3.5;  // seconds
static constexpr float HighestSpawn = 20;        // metres above the ground

static bool IsOnline() { return LevelHelper::CurrentGameType == GameType::MULTIPLAYER; }
static std::shared_ptr<relay::Room> GetRoom() { return GameHelper::Session().GetRoom(); }

void GameHandler::OnStart() {
    GameHelper::OnPlayerDataChanged.Add(this, [this](relay::Player& player) { OnCarFinishedRace(player); });
}

// The room's data say when the race begins: after matchmaking the key is GreenLight, in a room of the developers' lobby
// it is StartTime.
double GameHandler::StartTime() const {
    const Json& room = GetRoom()->RoomData;
    const bool isMatched = room.Has(RoomWords::GreenLight);
    return room[isMatched ? RoomWords::GreenLight : RoomWords::StartTime].AsNumber();
}
// Positive before the start, negative after it: with a start at 1000, the clock at 998.5 gives
// 1.5. While no start is set the result means nothing, so OnLateFrame tests StartTime() first.
double GameHandler::TimeLeft() const { return StartTime() - GameHelper::Session().ServerTimeTcp(); }

void GameHandler::OnLateFrame() {
    GameHelper& session = GameHelper::Session();
    const auto room = GetRoom();
    FakeFinishButton->SetActive(State == GameState::RACE);
    // Offline nobody else says when the race begins.
    if (!IsOnline() && State == GameState::WAITING)
        session.UpdateRoomData(RoomWords::StartTime, session.ServerTimeTcp() + OfflineCountdown);
    // Must come before StartCars, which gives controls only to the cars that are in the list by
    // then.
    if (State == GameState::WAITING && session.IsSpawnOrderSet()) SpawnCars(*room);
    TellEarliestStart();
    // CanStartRace makes this happen once. Without the test for a start above 0, an unset time
    // would count as long past and the cars would leave at once.
    if (StartTime() > 0 && !CanStartRace && TimeLeft() <= 0) StartCars();  // sets CanStartRace
    // Overrules whatever state the race was in. It stands before Proceed so that the closing text
    // appears in the same frame.
    if (room->IsFinished()) State = GameState::FINISHED;
    Proceed();
    CountdownText->Owner().SetActive(State != GameState::RACE);
    ShowPing();
    if (State == GameState::FINISHED)
        ShowResults();
    else
        ShowRoom(*room);
    PlaceNames();
    session.CheckOfflineGame();  // ends the race when there is no relay that would end it
    if (Input::WentDown(Key::Escape)) return Leave();
    if (State == GameState::WAITING && Input::WentDown(Key::R)) SetReady();
}

// In a race from matchmaking, each member tells the relay the moment from which he can start. The relay takes this only
// after it has set AllPlayersReady, which sends the members to the race.
void GameHandler::TellEarliestStart() {
    GameHelper& session = GameHelper::Session();
    const Json& me = session.GetLocalPlayer()->ClientData;
    const bool isSentToRace = GetRoom()->RoomData[RoomWords::AllPlayersReady].AsBool();
    const bool isReady = me[MemberWords::IsReady].AsBool();
    // Once the key exists the time isn't sent again, so later frames can't push the moment back.
    const bool hasTold = me.Has(MemberWords::CanStartFrom);
    if (isSentToRace && isReady && !hasTold)
        session.UpdateClientData(MemberWords::CanStartFrom, session.ServerTimeTcp());
}

// Goes through as many states as one frame allows.
void GameHandler::Proceed() {
    const relay::Player& me = *GameHelper::Session().GetLocalPlayer();
    if (State == GameState::WAITING) {
        const bool isReady = me.ClientData[MemberWords::IsReady].AsBool();
        CountdownText->Value =
            std::string("Waiting for other players to join.") + (isReady ? "" : "\nPress R for ready");
        if (StartTime() > 0) State = GameState::COUNTDOWN;
    }
    // A plain `if`, not an `else`, so that a start that has already passed takes WAITING to RACE
    // in one frame. The `max` then shows 0.00 instead of a negative number.
    if (State == GameState::COUNTDOWN) {
        CountdownText->Value = fmt::format("Starts in {:.2f}", std::max(0.0, TimeLeft()));
        if (TimeLeft() <= 0) State = GameState::RACE;
    }
    // A member who was given 0 for not finishing doesn't pass this test; he stays in RACE until
    // the room is finished.
    if (State == GameState::RACE && me.TotalTime() > 0) State = GameState::WAITING_FOR_OTHERS;
    if (State == GameState::WAITING_FOR_OTHERS)
        CountdownText->Value = FirstFinishedTime > 0 ? "Waiting for others to finish..." : "";
    if (State == GameState::FINISHED) CountdownText->Value = "Race is finished (ESC to main menu).";
}

void GameHandler::SetReady() {
    GameHelper& session = GameHelper::Session();
    for (const auto& member : std::vector(GetRoom()->Clients)) {  // a copy: updates may change the room
        if (member->IsMe)
            session.UpdateClientData(MemberWords::IsReady, true);
        else if (member->IsBotAndPlayerIsMaster())
            member->ClientData.Set(MemberWords::IsReady, true);
    }
    // The loop wrote the bots' flags straight into their ClientData, so one call after it serves
    // them all.
    session.UpdateBotData();
}

// Runs in each frame of WAITING once the order is set. Members who have a car are skipped, so a
// repeated call adds cars only for those without one.
void GameHandler::SpawnCars(relay::Room& room) {
    const Json::List& order = room.RoomData[RoomWords::SpawnOrder].Items();
    for (const auto& member : std::vector(room.Clients)) {
        if (member->Car()) continue;
        Log("Spawn with order: " + room.RoomData[RoomWords::SpawnOrder].Text());
        // The position of the member's ID in the list is his spawn index: with the order 7, 3, 9,
        // member 3 gets index 1. An ID that isn't listed is logged and falls back to index 0,
        // which the first in the order uses too.
        const auto place = std::ranges::find_if(
            order, [&](const Json& id) { return id.AsInt() == static_cast<std::int64_t>(member->ID); });
        const bool hasPlace = place != order.end();
        if (!hasPlace) LogError("Could not find spawn order for player " + member->ToString());
        CarBaseData& car = MakeCar(member);
        SetPosition(hasPlace ? static_cast<int>(place - order.begin()) : 0, car.Owner());
        car.Owner().Name = member->ToString();
        car.Owner().Add<MultiplayerCar>().Init(member);
        // The controls stay off until StartCars.
        car.DisableControls();
        Cars.push_back(&car);
        // Each car gets its label in the same step, because PlaceNames pairs Cars and _names by
        // index.
        _names.push_back(&Make<Text>(NameTemplate, Names));
        _names.back()->Value = Text::EscapeLine(member->Username());
    }
}

CarBaseData& GameHandler::MakeCar(const std::shared_ptr<relay::Player>& member) {
    if (!member->IsMe) {
        constexpr bool MayBeTakenOver = true;
        constexpr float UnchangedAttributes = 1;
        // The new car isn't in Cars yet, so the size is the number of cars made before it: the
        // first gets LayerOf(0).
        const int layer = OpponentCarBuilder::LayerOf(static_cast<int>(Cars.size()));
        return OpponentCarBuilder::BuildMultiplayerOpponentCar(
            MayBeTakenOver, MultiplayerController::OpponentOf(*member), layer, UnchangedAttributes);
    }
    // The scene also opens by itself, with nobody signed in.
    PlayerCar& car = PlayableCarBuilder::BuildPlayerCar(PlayerData::Self ? PlayerData::Self->PlayerBuilds.ActiveCar()
                                                                         : *MasterCatalog::AllCars().front());
    if (FollowCamera* camera = FollowCamera::Main()) camera->AddTarget(car.Owner());
    return car;
}

// Looks straight down from the spawn point for the track, so that the car stands on the road even
// when the point floats above it. On a hit the car is set 0.05 off the surface, along its normal,
// which also keeps it clear of a slope. If there is no track within HighestSpawn, it takes the
// point itself. The rotation comes from the point in both cases.
void GameHandler::SetPosition(int spawnPos, Object& car) {
    const Object& point = SpawnManager::Instance()->GetSpawnPoint(spawnPos);
    Log("car spawn " + car.Name + " spawn index: " + std::to_string(spawnPos) + " spawn name: " + point.Name);
    const RayHit ground = Physics::Ray(point.Position(), {0, -1, 0}, HighestSpawn, 1u << Physics::Layer("Track"));
    car.SetPlace(ground ? ground.Point + ground.Normal * 0.05f : point.Position(), point.Rotation());
}

void GameHandler::StartCars() {
    CanStartRace = true;
    // The relay refuses the times of a member who still says that he waits for a race.
    GameHelper::Session().UpdateClientData(MemberWords::WantsToRace, false);
    // Cars that other devices drive keep their controls off here.
    for (const Ref<CarBaseData>& car : Cars)
        if (car && car->Owner().Get<MultiplayerCar>()->IsDrivenHere()) car->EnableControls(/*startsEngine=*/false);
}

// The local player's time goes out by UpdateClientData. For another member, which here means a
// bot, the time is written into its data first and UpdateBotData follows.
void GameHandler::SetFinishTime(relay::Player& player, double totalTime) {
    GameHelper& session = GameHelper::Session();
    if (player.IsMe) return session.UpdateClientData(MemberWords::TotalTime, totalTime);
    player.ClientData.Set(MemberWords::TotalTime, totalTime);
    session.UpdateBotData();
}

// Called whenever the data of a member have changed. The first car at the finish ends the race for all cars that this
// device drives.
void GameHandler::OnCarFinishedRace(const relay::Player& player) {
    const bool hasFinished = player.TotalTime() > 0;
    if (!hasFinished) return;
    // 0 stands for "nobody has finished", so only the first finish is recorded.
    if (FirstFinishedTime == 0) FirstFinishedTime = GameHelper::Session().ServerTimeTcp();
    // The key then exists but holds no time above 0. A later call therefore neither overwrites it
    // nor takes this member for a finisher.
    constexpr double DidNotFinish = 0;
    for (const auto& member : std::vector(GetRoom()->Clients))
        if (member->IsControllerByPlayer() && !member->ClientData.Has(MemberWords::TotalTime))
            SetFinishTime(*member, DidNotFinish);
}

// Draws a time from 30 to 90 seconds. In a matched race it is cut to the time since the start:
// with the start at 1000 and the clock at 1012, a drawn 45 becomes 12.
void GameHandler::FakeFinishTime() {
    const double time = 30 + Random::Shared().Range(0.0f, 60.0f);
    // In a race from matchmaking the relay refuses a time that is longer than the race has lasted.
    const bool isMatched = GetRoom()->RoomData.Has(RoomWords::GreenLight);
    const double sinceStart = -TimeLeft();
    SetFinishTime(*GameHelper::Session().GetLocalPlayer(), isMatched ? std::min(time, sinceStart) : time);
}

// The session is left before the lobby loads, since the GameController there skips its connect
// while a link is still up.
void GameHandler::Leave() {
    GameHelper::Session().Leave();
    LevelHelper::Load("RelayLobby", LevelHelper::CurrentGameType);
}

void GameHandler::ShowPing() {
    const relay::PingData* ping = GameHelper::Session().netClient->GetPing();
    PingText->Owner().SetActive(ping != nullptr);
    if (!ping) return;
    PingText->Value = fmt::format(
        "RealServerTime: {:.2f}\nRealServerTimeFixedTime: {:.2f}\nLatencyMilliseconds: {:.1f}\n"
        "RealLatencyMilliseconds: {:.1f}",
        ping->RealServerTime(), ping->RealServerTimeFixedTime(), ping->LatencyMilliseconds(),
        ping->RealLatencyMilliseconds());
}

void GameHandler::ShowRoom(const relay::Room& room) {
    constexpr bool Indented = true;
    std::string text = "Room: " + room.Name + "\n" + room.RoomData.Text(Indented) + "\n";
    for (const auto& member : room.Clients)
        text += "\n" + member->ToString() + "\n" + member->ClientData.Text(Indented) + "\n";
    // Escaped as a whole, because names and data from other members could hold markup.
    InfoText->Value = Text::Escape(text);
}

// Moves each label to the point above its car. Without a main camera the labels stay as they were.
void GameHandler::PlaceNames() {
    const Camera* camera = Camera::Main();
    if (!camera) return;
    constexpr float Height = 1.3f;  // metres above the car: over its roof
    for (std::size_t i = 0; i < Cars.size(); ++i) {
        const CarBaseData* car = Cars[i].Get();
        const bool isOnRoad = car && car->Owner().Get<MultiplayerCar>()->IsSeen();
        // X and Y in pixels, Z in metres from the camera.
        const Vector3 seen =
            isOnRoad ? camera->WorldToScreen(car->Owner().Position() + Vector3::Up * Height) : Vector3{};
        // A car that is gone or not seen has the zero vector, so the one test hides its label as
        // well as those of cars behind the camera.
        const bool isBeforeCamera = seen.Z > 0;
        Rect& name = *_names[i]->Owner().Get<Rect>();
        name.Owner().SetActive(isBeforeCamera);
        // Screen pixels become canvas units: at a scale of 2, pixel (1200, 600) becomes (600,
        // 300).
        if (isBeforeCamera) name.Position = Vector2{seen.X, seen.Y} / name.GetCanvas()->PixelScale();
    }
}

// Rebuilds the list in each frame of FINISHED, in the label that ShowRoom fills before; hence the
// clearing.
void GameHandler::ShowResults() {
    InfoText->Value.clear();
    for (const relay::RaceResult& result : relay::ResultsController::SortedResults)
        InfoText->Value +=
            fmt::format("{}. {} {:.2f}\n", result.Placement, Text::Escape(result.Player->Username()), result.TotalTime);
}

}  // namespace vexa
