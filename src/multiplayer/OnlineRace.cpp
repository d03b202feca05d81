#include "multiplayer/OnlineRace.h"

#include <algorithm>

#include "core/popups/InGameNotificationPanel.h"
#include "core/values/TheOne.h"
#include "engine/base/Application.h"
#include "engine/base/Localization.h"
#include "multiplayer/MultiplayerCar.h"
#include "protocol/Limits.h"
#include "protocol/relay/RoomWords.h"
#include "race/flow/RaceController.h"
#include "race/rules/SetUpRace.h"
#include "race/rules/SettleRace.h"
#include "relay/session/GameHelper.h"
#include "relay/session/ResultsController.h"
#include "relay/session/Shared.h"

namespace vexa {

using relay::GameHelper;

static const RegisterComponent<OnlineRace> registered("OnlineRace");

OnlineRace* OnlineRace::Current() { return FindTheOne<OnlineRace>(); }

static MultiplayerCar* OnlineCarOf(const CarBaseData& car) { return car.Owner().Get<MultiplayerCar>(); }

void OnlineRace::OnCreated() {
    GameHelper::OnGameFinished.Add(this, [this] { OnGameFinished(); });
    GameHelper::OnPlayerLeft.Add(this, [this](relay::Player& player) { OnPlayerLeft(player); });
    // A friend who gives up, or goes on before the others have finished, stays in the room: his data says that he has
    // gone.
    GameHelper::OnPlayerDataChanged.Add(this, [this](relay::Player& player) {
        if (player.ClientData[MemberWords::HasGone].AsBool()) OnPlayerLeft(player);
    });
    GameHelper::OnLeftAlone.Add(this, [this] { GoOnAlone(); });
}

static constexpr int NoticeSeconds = 6;
static constexpr double GoSeconds = 1.2;  // from the green light until the word "Go" has faded

// Waits until the start is over: a notice may cover neither the road nor the lights.
Routine OnlineRace::TellOnRoad(std::string message) {
    co_await Until([this] { return _greenLight > 0 && RaceTime() > GoSeconds; });
    if (auto* notices = InGameNotificationPanel::Instance(); notices && !IsPlayerHome())
        notices->ShowNonTranslatedNotification(message, NoticeSeconds);
}

void OnlineRace::GoOnAlone() {
    Start(TellOnRoad(Localization::Translate("Race/Online/Lost")));
    const auto room = GameHelper::Session().GetRoom();
    if (!room->IsOfFriends()) return;
    // If the player has come in, his place is sure: he has beaten the friends who still drive.
    constexpr bool isSure = true;
    if (IsRunning()) SettleForPlayer(isSure);
    for (const auto& lost : room->DisconnectedClients)
        if (Object* car = lost->Car()) car->SetActive(false);
}

// Leaves friends on the road out of the result once the link is lost: nobody knows when they come in.
void OnlineRace::ForgetLostFriends() {
    const auto room = GameHelper::Session().GetRoom();
    if (!room->isOfflineRoom || !room->IsOfFriends()) return;
    std::erase_if(*_race->Results.LapTimes, [](const auto& laps) {
        const MultiplayerCar* car = OnlineCarOf(*laps->Competitor());
        return !laps->LapsFinished() && !(car && car->Player && car->Player->IsMe);
    });
}

std::vector<MultiplayerCar*> OnlineRace::Cars() const {
    if (!_race) return World::Instance().FindAll<MultiplayerCar>();
    std::vector<MultiplayerCar*> cars;
    for (const CarBaseData* car : CarsOf(*_race))
        if (MultiplayerCar* online = OnlineCarOf(*car); online && online->Player) cars.push_back(online);
    return cars;
}

void OnlineRace::Begin(std::shared_ptr<RaceObject> race) {
    _race = std::move(race);
    State->Rules->IsDrivenElsewhere = [](const CarBaseData& car) {
        const MultiplayerCar* online = OnlineCarOf(car);
        return online && !online->IsDrivenHere();
    };
    State->Rules->CarKilled.Add(this, [](CarBaseData& car, KillReason reason) {
        if (MultiplayerCar* online = OnlineCarOf(car)) online->SendCarKillMessage(reason);
    });
    Countdown->MayGo = [this] { return RaceTime() >= 0; };
}

bool OnlineRace::IsPlayerHome() const {
    return _isOver || (IsRunning() && _race->Results.LapTimesOf(*_race->Player.PlayerCar)->LapsFinished());
}

static constexpr double ReadyAhead = 0.5;  // seconds from "ready" to the lights: all have heard it by then

void OnlineRace::SayReady() {
    _isReady = true;
    GameHelper& session = GameHelper::Session();
    const double start = _now + ReadyAhead;
    const auto room = session.GetRoom();
    for (const auto& member : std::vector(room->Clients)) {  // a copy: updates call listeners, who may change the room
        if (member->IsMe) {
            session.UpdateClientData(MemberWords::CanStartFrom, start);
            session.UpdateClientData(MemberWords::IsReady, true);
        } else if (member->IsBotAndPlayerIsMaster()) {
            member->ClientData.Set(MemberWords::CanStartFrom, start);
            member->ClientData.Set(MemberWords::IsReady, true);
        }
    }
    session.UpdateBotData();
}

// When the light turns green in a room whose relay doesn't decide it: the last member to get ready does; 0 until then.
static double LightsByMembers(const relay::Room& room) {
    double start = 0;
    for (const auto& member : room.Clients) {
        if (member->IsBot) continue;
        if (!member->ClientData[MemberWords::IsReady].AsBool()) return 0;
        start = std::max(start, member->ClientData[MemberWords::CanStartFrom].AsNumber());
    }
    return start + Limits::LightsSeconds;
}

// When the light turns green; 0 while that isn't known.
static double GreenLight(const relay::Room& room, double now) {
    // The link was lost before the lights: the player begins alone.
    if (room.isOfflineRoom) return now + Limits::LightsSeconds;
    return room.RoomData.Has(RoomWords::GreenLight) ? room.RoomData[RoomWords::GreenLight].AsNumber()
                                                    : LightsByMembers(room);
}

// When it says yes, it has also set the moment of the green light, from which the race's clock counts.
bool OnlineRace::MayCountDown() {
    GameHelper& session = GameHelper::Session();
    const Json& me = session.GetLocalPlayer()->ClientData;
    if (!_isReady || me[MemberWords::CanStartFrom].AsNumber() > _now) return false;
    const double green = GreenLight(*session.GetRoom(), _now);
    if (green <= 0 || _now < green - Limits::LightsSeconds) return false;
    _greenLight = green;
    return true;
}

static constexpr double LargestSlip = 0.3;   // seconds; a clock that is further off leaps to the relay's time
static constexpr double SlipHealed = 0.004;  // share of a slip that each step mends; not all at once, since pings vary

void OnlineRace::OnFixedStep() {
    const double step = static_cast<double>(Time::Delta());
    const GameHelper& session = GameHelper::Session();
    _now += step;
    const bool hasRelaysClock = session.netClient->GetPing();  // else ServerTimeTcp is this game's own
    if (!_isClockSet || hasRelaysClock) {
        const double slip = session.ServerTimeTcp() - Time::StepLag() - _now;
        _now += !_isClockSet || std::abs(slip) > LargestSlip ? slip : slip * SlipHealed;
        _isClockSet = true;
    }
    // The race's clock is everybody's: a game that pauses or stalls loses that time.
    RaceTimer* timer = State ? State->RaceTimer.Get() : nullptr;
    if (_greenLight > 0 && timer && timer->Enabled()) timer->RaceTime = static_cast<float>(RaceTime());
}

static Json TimesOf(const PlayerLapTimes& laps) {
    Json times = Json::Array();
    for (int lap = 0; lap < laps.LapIndex(); ++lap)
        times.Add(static_cast<double>(laps.LapTimes()[static_cast<std::size_t>(lap)]));
    return times;
}

// Tells the room the new laps of a car that is driven here. New laps of a bot are only noted in its data. Then this
// returns true, and the caller has to send the data.
bool OnlineRace::TellLaps(MultiplayerCar& car, PlayerLapTimes& laps) {
    relay::Player& player = *car.Player;
    if (laps.LapIndex() <= static_cast<int>(player.ClientData[MemberWords::LapTimes].Size())) return false;
    const auto say = [&](const char* key, Json value) {
        if (player.IsMe)
            GameHelper::Session().UpdateClientData(key, std::move(value));
        else
            player.ClientData.Set(key, std::move(value));
    };
    say(MemberWords::LapTimes, TimesOf(laps));
    if (laps.LapsFinished()) say(MemberWords::TotalTime, static_cast<double>(laps.TotalTime()));
    return player.IsBot;
}

void OnlineRace::HearLaps(MultiplayerCar& car, PlayerLapTimes& laps) {
    const Json& told = car.Player->ClientData[MemberWords::LapTimes];
    while (!laps.LapsFinished() && laps.LapIndex() < static_cast<int>(told.Size()))
        State->Rules->TakeLap(*car.Owner().Get<CarBaseData>(),
                              static_cast<float>(told[static_cast<std::size_t>(laps.LapIndex())].AsNumber()));
}

// Seconds: a relay that works lets nobody wait longer for the lights, or for the results once the time is up.
static constexpr double LatestLights = 17, LatestResults = 10;

// A relay that answers pings may still have lost the race. The player then leaves it, as if the link had broken.
void OnlineRace::LeaveForgetfulRelay() {
    GameHelper& session = GameHelper::Session();
    const bool hasRelay = !session.GetRoom()->isOfflineRoom;
    const bool awaitsLights = hasRelay && _isReady && _greenLight <= 0;
    const bool awaitsResults = hasRelay && IsRunning() && !_isOver && TimeLeft() <= 0;
    _overdue = awaitsLights || awaitsResults ? _overdue + static_cast<double>(Time::Delta()) : 0;
    if (_overdue > (awaitsLights ? LatestLights : LatestResults)) session.Disconnect(relay::DisconnectReason::ERROR);
}

void OnlineRace::OnFrame() {
    LeaveForgetfulRelay();
    if (!IsRunning() || _isOver) return;
    ForgetLostFriends();
    bool mustSendBotData = false;
    for (MultiplayerCar* car : Cars()) {
        const auto laps = _race->Results.LapTimesOf(*car->Owner().Get<CarBaseData>());
        if (!laps) continue;
        // Laps that were told by the car's earlier driver still count when another one drives it.
        if (car->Player->IsBot || !car->IsDrivenHere()) HearLaps(*car, *laps);
        if (car->IsDrivenHere()) mustSendBotData |= TellLaps(*car, *laps);
    }
    if (mustSendBotData) GameHelper::Session().UpdateBotData();
    WarnOfEnd();
    SettleForPlayer(IsPlaceSure());
    if (GameHelper::Session().GetRoom()->isOfflineRoom) EndOfflineRace();
}

static constexpr int LastSeconds = 15;  // the last seconds of the race, in which drivers on the road are warned

void OnlineRace::WarnOfEnd() {
    const auto own = _race->Results.LapTimesOf(*_race->Player.PlayerCar);
    if (_hasWarned || own->LapsFinished() || SecondsLeft() > LastSeconds) return;
    _hasWarned = true;
    if (auto* notices = InGameNotificationPanel::Instance())
        notices->ShowNonTranslatedNotification(
            Localization::Translate("Race/Online/Ends Soon", std::to_string(LastSeconds)));
}

void OnlineRace::EndOfflineRace() {
    const auto room = GameHelper::Session().GetRoom();
    if (!room->HasAllPlayersFinished() && TimeLeft() > 0) return;
    room->SetResultsOffline();
    GameHelper::Session().FinishGame();
}

// The time limit runs from the moment at which the first driver comes in.
double OnlineRace::TimeLeft() const {
    const auto room = GameHelper::Session().GetRoom();
    double first = RaceTime();
    for (const auto* members : {&room->Clients, &room->DisconnectedClients})
        for (const auto& member : *members)
            if (const double time = member->TotalTime(); time > 0) first = std::min(first, time);
    return relay::Shared::Data().Settings.FinishTimelimit - (RaceTime() - first);
}

int OnlineRace::SecondsLeft() const { return std::max(0, static_cast<int>(TimeLeft())); }

void OnlineRace::OnPlayerLeft(relay::Player& player) {
    // Bots stay: the new master drives them.
    Object* car = player.Car();
    if (!car || !car->IsActive() || player.IsBot || player.IsMe) return;
    car->SetActive(false);
    if (player.TotalTime() <= 0)
        Start(TellOnRoad(Localization::Translate("Race/Online/Out", Text::EscapeLine(player.Username()))));
}

// Orders all cars: first the placed members, then the others by the distance that they have driven.
void OnlineRace::Rank(const std::vector<relay::Room::Member>& placed) {
    struct Entry {
        std::size_t Place;
        float Driven;
        std::uint32_t Id;
        std::shared_ptr<PlayerLapTimes> Laps;
    };
    std::vector<Entry> order;
    for (MultiplayerCar* car : Cars()) {
        const auto laps = _race->Results.LapTimesOf(*car->Owner().Get<CarBaseData>());
        if (!laps) continue;
        const auto place = std::ranges::find(placed, car->Player) - placed.begin();  // behind the last, if not placed
        order.push_back({static_cast<std::size_t>(place), laps->Competitor()->Driven, car->Player->ID, laps});
    }
    std::ranges::sort(order, {}, [](const Entry& entry) { return std::tuple(entry.Place, -entry.Driven, entry.Id); });
    auto& positions = _race->Results.FinalPositions;
    positions.clear();
    for (const Entry& entry : order) {
        positions.push_back(entry.Laps);
        entry.Laps->Competitor()->CurrentPosition = static_cast<int>(positions.size());
    }
}

// True when the relay has told the player's place. Offline, all who have come in before him are known.
bool OnlineRace::IsPlaceSure() const {
    const auto room = GameHelper::Session().GetRoom();
    const Json::List& cameIn = room->RoomData[RoomWords::CameIn].Items();
    const auto id = static_cast<std::int64_t>(GameHelper::Session().GetLocalPlayer()->ID);
    return room->isOfflineRoom || std::ranges::find(cameIn, Json(id)) != cameIn.end();
}

// Pays the player while the others drive: what he gains depends on the cars before his, not on those behind. Cars are
// placed by their total times, since the relay corrects only these. Until his place is sure, the player is only
// promised what it would bring now.
void OnlineRace::SettleForPlayer(bool isSure) {
    if (_isOver || !IsPlayerHome() || _race->Results.Settlement) return;
    const auto finishers = GameHelper::Session().GetRoom()->Finishers();
    const bool hasNewFinisher = std::exchange(_promisedWith, finishers.size()) != finishers.size();
    if (!hasNewFinisher && !isSure) return;
    Rank(finishers);
    if (isSure)
        SettleRace(*_race);
    else
        OweRace(*_race);
    // The others get their places as they come in.
    std::erase_if(_race->Results.FinalPositions, [](const auto& laps) { return !laps->LapsFinished(); });
}

// A game that is closed right after the player's finish pays him by the places as they are then.
void OnlineRace::OnPaused(bool) {
    constexpr bool isSure = true;
    if (Application::IsQuitting()) SettleForPlayer(isSure);
}

// Ends a race in which nobody has finished: there is nothing to show or to pay.
Routine OnlineRace::EndWithoutWinner() {
    State->Rules->SetAllCarsEnabled(false);
    if (auto* notices = InGameNotificationPanel::Instance())
        notices->ShowTranslatedNotification("Race/Online/Nobody Home", NoticeSeconds);
    co_await Seconds(NoticeSeconds / 2.0f);
    if (auto* scene = World::Instance().FindFirst<RaceController>()) scene->CancelRace();
}

// Members in the order of the room's result. Offline only members that have come in are placed. A relay also knows in
// which order the others drove.
static std::vector<relay::Room::Member> OrderInResult(const relay::Room& room) {
    if (room.isOfflineRoom) return room.Finishers();
    std::vector<relay::Room::Member> order;
    for (const relay::RaceResult& result : relay::ResultsController::SortedResults) order.push_back(result.Player);
    return order;
}

// Takes over the result of the room.
void OnlineRace::OnGameFinished() {
    if (!_race || _isOver) return;
    const auto isHome = [](const relay::RaceResult& result) { return result.TotalTime > 0; };
    const bool hasWinner = std::ranges::any_of(relay::ResultsController::SortedResults, isHome);
    if (hasWinner && !IsRunning()) return;  // it is the result of a race that hasn't begun here
    _isOver = true;
    if (!hasWinner) {
        Start(EndWithoutWinner());
        return;
    }
    State->Rules->RefreshPositions();
    const std::vector<relay::Room::Member> order = OrderInResult(*GameHelper::Session().GetRoom());
    for (MultiplayerCar* car : Cars())
        if (const auto laps = _race->Results.LapTimesOf(*car->Owner().Get<CarBaseData>()); laps && !car->IsDrivenHere())
            HearLaps(*car, *laps);
    Rank(order);
    PlayerCar* player = _race->Player.PlayerCar;
    const bool wasDriving = player && !_race->Results.LapTimesOf(*player)->LapsFinished();
    for (const auto& laps : _race->Results.FinalPositions)
        if (!laps->LapsFinished()) laps->ForceLapsCompletedToLatestLap();
    State->Rules->SetAllCarsEnabled(false);
    SettleRace(*_race);
    if (wasDriving) State->EndForPlayer();
}

}  // namespace vexa
