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

// The players of an online race are members of a room on a relay. Each player's game drives his own car and tells the
// room its laps. The game of one player, the room's master, does the same for the bots. The relay decides when the
// lights turn green, and what the result is.
//
// When this game loses its link to the relay, the room becomes an offline room. From then on this game decides, and
// drives the cars of strangers. Friends are lost: they race on without this player.

OnlineRace* OnlineRace::Current() { return FindTheOne<OnlineRace>(); }

static MultiplayerCar* OnlineCarOf(const CarBaseData& car) { return car.Owner().Get<MultiplayerCar>(); }

// Null for the car of a lost friend: he is out of the result.
static std::shared_ptr<PlayerLapTimes> LapsOf(const MultiplayerCar& car, const RaceObject& race) {
    return race.Results.LapTimesOf(*car.Owner().Get<CarBaseData>());
}

void OnlineRace::OnCreated() {
    GameHelper::OnGameFinished.Add(this, [this] { OnGameFinished(); });
    GameHelper::OnPlayerLeft.Add(this, [this](relay::Player& player) { OnPlayerLeft(player); });
    // A friend may leave the race, but stay in the room. Then his data says so.
    GameHelper::OnPlayerDataChanged.Add(this, [this](relay::Player& player) {
        if (player.ClientData[MemberWords::HasGone].AsBool()) OnPlayerLeft(player);
    });
    GameHelper::OnLeftAlone.Add(this, [this] { GoOnAlone(); });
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

std::vector<MultiplayerCar*> OnlineRace::Cars() const {
    if (!_race) return World::Instance().FindAll<MultiplayerCar>();
    std::vector<MultiplayerCar*> cars;
    for (const CarBaseData* car : CarsOf(*_race))
        if (MultiplayerCar* online = OnlineCarOf(*car); online && online->Player) cars.push_back(online);
    return cars;
}

// A player is home when he has crossed the finish line. The end of the race counts as well.
bool OnlineRace::IsPlayerHome() const {
    if (_isOver) return true;
    return HasStarted() && _race->Results.LapTimesOf(*_race->Player.PlayerCar)->LapsFinished();
}

// Keeps `_now`, this game's copy of the relay's clock.
void OnlineRace::OnFixedStep() {
    _now += static_cast<double>(Time::Delta());
    // The relay tells its time when it answers pings. Until then, the clock is set only once.
    const bool knowsRelaysTime = GameHelper::Session().netClient->GetPing() != nullptr;
    if (knowsRelaysTime || !_isClockSet) CorrectClock();
    // The race's clock is everybody's: a game that pauses or stalls loses that time.
    RaceTimer* timer = State ? State->RaceTimer.Get() : nullptr;
    if (_greenLight > 0 && timer && timer->Enabled()) timer->RaceTime = static_cast<float>(RaceTime());
}

void OnlineRace::CorrectClock() {
    constexpr double LargestSlip = 0.3;  // seconds; a larger slip is corrected at once
    // The share of a smaller slip that each step corrects. Such a slip may only come from a slow ping.
    constexpr double Corrected = 0.004;
    // ServerTimeTcp is the time of the frame. This physics step may stand for an earlier moment.
    const double relaysNow = GameHelper::Session().ServerTimeTcp() - Time::StepLag();
    const double slip = relaysNow - _now;
    const bool isAtOnce = !_isClockSet || std::abs(slip) > LargestSlip;
    _now += isAtOnce ? slip : slip * Corrected;
    _isClockSet = true;
}

// Sets a field of the data that a member shares with the room. The player's own data is sent at once. A bot's data is
// sent only when UpdateBotData is called.
static void SetData(relay::Player& member, const char* key, Json value) {
    if (member.IsMe)
        GameHelper::Session().UpdateClientData(key, std::move(value));
    else
        member.ClientData.Set(key, std::move(value));
}

void OnlineRace::SayReady() {
    constexpr double Ahead = 0.5;  // seconds: by then, everybody has heard that this player is ready
    _isReady = true;
    const double start = _now + Ahead;
    const auto room = GameHelper::Session().GetRoom();
    for (const auto& member : std::vector(room->Clients)) {  // a copy: updates call listeners, who may change the room
        const bool isDrivenHere = member->IsControllerByPlayer();
        if (!isDrivenHere) continue;
        SetData(*member, MemberWords::CanStartFrom, start);
        SetData(*member, MemberWords::IsReady, true);
    }
    GameHelper::Session().UpdateBotData();
}

// The moment of the green light in a room where the relay doesn't decide it: soon after the last member is ready. 0
// while somebody isn't ready yet.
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
    const bool doesRelayDecide = room.RoomData.Has(RoomWords::GreenLight);
    return doesRelayDecide ? room.RoomData[RoomWords::GreenLight].AsNumber() : LightsByMembers(room);
}

// Asked in each frame until it says yes. Then it also sets the moment of the green light.
bool OnlineRace::MayCountDown() {
    GameHelper& session = GameHelper::Session();
    const Json& me = session.GetLocalPlayer()->ClientData;
    if (!_isReady || _now < me[MemberWords::CanStartFrom].AsNumber()) return false;
    const double green = GreenLight(*session.GetRoom(), _now);
    const bool isTime = green > 0 && _now >= green - Limits::LightsSeconds;
    if (isTime) _greenLight = green;
    return isTime;
}

void OnlineRace::OnFrame() {
    LeaveForgetfulRelay();
    if (!HasStarted() || _isOver) return;
    ShareLaps();
    ForgetLostFriends();  // after ShareLaps: it may just have heard that a friend has finished
    WarnOfEnd();
    SettleForPlayer(IsPlaceSure());
    if (GameHelper::Session().GetRoom()->isOfflineRoom) EndOfflineRace();
}

// A relay that answers pings may still have forgotten the race: then it tells neither when the lights turn green nor
// the result. The player leaves such a relay, as if the link had broken.
void OnlineRace::LeaveForgetfulRelay() {
    constexpr double LatestLights = 17, LatestResults = 10;  // seconds: a relay that works lets nobody wait longer
    GameHelper& session = GameHelper::Session();
    const bool hasRelay = !session.GetRoom()->isOfflineRoom;
    const bool awaitsLights = hasRelay && _isReady && _greenLight <= 0;
    const bool awaitsResults = hasRelay && HasStarted() && !_isOver && TimeLeft() <= 0;
    _overdue = awaitsLights || awaitsResults ? _overdue + static_cast<double>(Time::Delta()) : 0;
    const double longest = awaitsLights ? LatestLights : LatestResults;
    if (_overdue > longest) session.Disconnect(relay::DisconnectReason::ERROR);
}

// Without a link to the relay, this game can't learn when friends finish. So friends who were still driving
// leave the result.
void OnlineRace::ForgetLostFriends() {
    const auto room = GameHelper::Session().GetRoom();
    if (!room->isOfflineRoom || !room->IsOfFriends()) return;
    std::erase_if(*_race->Results.LapTimes, [](const auto& laps) {
        const MultiplayerCar* car = OnlineCarOf(*laps->Competitor());
        const bool isOwn = car && car->Player && car->Player->IsMe;
        return !isOwn && !laps->LapsFinished();
    });
}

// Tells the room the new laps of the cars that this game drives. For all other cars, counts the new laps that the room
// has told this game.
void OnlineRace::ShareLaps() {
    bool mustSendBotData = false;
    for (MultiplayerCar* car : Cars()) {
        const auto laps = LapsOf(*car, *_race);
        if (!laps) continue;
        relay::Player& driver = *car->Player;
        const bool mayRoomKnowMore = driver.IsBot || !car->IsDrivenHere();  // another game may have driven the bot
        if (mayRoomKnowMore) HearLaps(driver, *laps);
        const int toldLaps = static_cast<int>(driver.ClientData[MemberWords::LapTimes].Size());
        const bool hasNewLaps = laps->LapIndex() > toldLaps;
        if (!car->IsDrivenHere() || !hasNewLaps) continue;
        TellLaps(driver, *laps);
        mustSendBotData |= driver.IsBot;
    }
    if (mustSendBotData) GameHelper::Session().UpdateBotData();
}

// Counts the driver's laps that the room has heard of, and that this game hasn't counted yet.
void OnlineRace::HearLaps(const relay::Player& driver, PlayerLapTimes& laps) {
    const Json& told = driver.ClientData[MemberWords::LapTimes];
    while (!laps.LapsFinished() && laps.LapIndex() < static_cast<int>(told.Size())) {
        const Json& time = told[static_cast<std::size_t>(laps.LapIndex())];
        State->Rules->TakeLap(*laps.Competitor(), static_cast<float>(time.AsNumber()));
    }
}

// Tells the room all laps that the car has driven so far.
void OnlineRace::TellLaps(relay::Player& driver, const PlayerLapTimes& laps) {
    Json times = Json::Array();
    for (int lap = 0; lap < laps.LapIndex(); ++lap)
        times.Add(static_cast<double>(laps.LapTimes()[static_cast<std::size_t>(lap)]));
    SetData(driver, MemberWords::LapTimes, std::move(times));
    if (laps.LapsFinished()) SetData(driver, MemberWords::TotalTime, static_cast<double>(laps.TotalTime()));
}

// Warns a player who still drives shortly before the race ends.
void OnlineRace::WarnOfEnd() {
    constexpr int LastSeconds = 15;
    const auto own = _race->Results.LapTimesOf(*_race->Player.PlayerCar);
    if (_hasWarned || own->LapsFinished() || SecondsLeft() > LastSeconds) return;
    _hasWarned = true;
    if (auto* notices = InGameNotificationPanel::Instance())
        notices->ShowNonTranslatedNotification(
            Localization::Translate("Race/Online/Ends Soon", std::to_string(LastSeconds)));
}

// The time limit runs from the moment at which the first driver comes in. Until then, all of it is left.
double OnlineRace::TimeLeft() const {
    const auto room = GameHelper::Session().GetRoom();
    double first = RaceTime();  // stays so while nobody has come in
    for (const auto* members : {&room->Clients, &room->DisconnectedClients})
        for (const auto& member : *members)
            if (const double time = member->TotalTime(); time > 0) first = std::min(first, time);
    return relay::Shared::Data().Settings.FinishTimelimit - (RaceTime() - first);
}

int OnlineRace::SecondsLeft() const { return std::max(0, static_cast<int>(TimeLeft())); }

// True when nobody can be placed before the player any more.
bool OnlineRace::IsPlaceSure() const {
    const auto room = GameHelper::Session().GetRoom();
    // In an offline room only this game decides the places. It places every car that finishes later behind the player.
    if (room->isOfflineRoom) return true;
    // The relay adds a car to this list once nobody can be placed before it.
    const Json::List& cameIn = room->RoomData[RoomWords::CameIn].Items();
    const auto id = static_cast<std::int64_t>(GameHelper::Session().GetLocalPlayer()->ID);
    return std::ranges::find(cameIn, Json(id)) != cameIn.end();
}

// Pays the player when he has finished and his place is sure, even if other cars still drive. Until it is sure, the
// reward for his present place is only noted. If the game is killed, he gets the noted reward at the next start.
void OnlineRace::SettleForPlayer(bool isSure) {
    if (_isOver || !IsPlayerHome() || _race->Results.Settlement) return;
    const auto finishers = GameHelper::Session().GetRoom()->Finishers();
    const bool isNoted = finishers.size() == _finishersWhenNoted;  // no other car has come in since
    _finishersWhenNoted = finishers.size();
    if (!isSure && isNoted) return;
    Rank(finishers);
    if (isSure)
        SettleRace(*_race);
    else
        OweRace(*_race);
    // Cars that still drive are taken out of the final positions again. They get their places when they finish.
    std::erase_if(_race->Results.FinalPositions, [](const auto& laps) { return !laps->LapsFinished(); });
}

// A game is also paused before it is closed. If the player has finished by then, he is paid for his present place.
void OnlineRace::OnPaused(bool) {
    constexpr bool isSure = true;
    if (Application::IsQuitting()) SettleForPlayer(isSure);
}

// Writes the final positions: first the placed members, then the others by the distance that they have driven.
void OnlineRace::Rank(const std::vector<relay::Room::Member>& placed) {
    struct Entry {
        std::size_t Place;  // the member's index in `placed`, or the size of `placed` when he isn't in it
        float Driven;       // metres
        std::uint32_t Id;
        std::shared_ptr<PlayerLapTimes> Laps;
    };
    std::vector<Entry> order;
    for (MultiplayerCar* car : Cars()) {
        const auto laps = LapsOf(*car, *_race);
        if (!laps) continue;
        const auto place = std::ranges::find(placed, car->Player) - placed.begin();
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

void OnlineRace::OnPlayerLeft(relay::Player& player) {
    // Bots stay: the new master drives them.
    Object* car = player.Car();
    if (!car || !car->IsActive() || player.IsBot || player.IsMe) return;
    car->SetActive(false);
    const bool hasComeIn = player.TotalTime() > 0;
    if (!hasComeIn) Start(TellOnRoad(Localization::Translate("Race/Online/Out", Text::EscapeLine(player.Username()))));
}

static constexpr int NoticeSeconds = 6;

// Shows a notice to a player who still drives. At the start, the notice waits until the lights are gone, because it
// would cover them.
Routine OnlineRace::TellOnRoad(std::string message) {
    constexpr double GoSeconds = 1.2;  // from the green light until the word "Go" has faded
    co_await Until([this] { return _greenLight > 0 && RaceTime() > GoSeconds; });
    if (auto* notices = InGameNotificationPanel::Instance(); notices && !IsPlayerHome())
        notices->ShowNonTranslatedNotification(message, NoticeSeconds);
}

// The link to the relay is lost.
void OnlineRace::GoOnAlone() {
    Start(TellOnRoad(Localization::Translate("Race/Online/Lost")));
    const auto room = GameHelper::Session().GetRoom();
    if (!room->IsOfFriends()) return;
    // If the player has come in, his place is sure: he has beaten the friends who still drive.
    constexpr bool isSure = true;
    if (HasStarted()) SettleForPlayer(isSure);
    for (const auto& lost : room->DisconnectedClients)
        if (Object* car = lost->Car()) car->SetActive(false);
}

// Ends the race of an offline room when all have come in or the time is up.
void OnlineRace::EndOfflineRace() {
    const auto room = GameHelper::Session().GetRoom();
    if (!room->HasAllPlayersFinished() && TimeLeft() > 0) return;
    room->SetResultsOffline();
    GameHelper::Session().FinishGame();  // calls OnGameFinished
}

void OnlineRace::OnGameFinished() {
    if (!_race || _isOver) return;
    const auto hasComeIn = [](const relay::RaceResult& result) { return result.TotalTime > 0; };
    const bool hasWinner = std::ranges::any_of(relay::ResultsController::SortedResults, hasComeIn);
    if (hasWinner && !HasStarted()) return;  // a race that hasn't begun here can't take a result
    _isOver = true;
    if (hasWinner)
        TakeResult();
    else
        Start(EndWithoutWinner());
}

// Members in the order of the room's result. A relay also lists members who haven't finished.
static std::vector<relay::Room::Member> OrderInResult(const relay::Room& room) {
    if (room.isOfflineRoom) return room.Finishers();
    std::vector<relay::Room::Member> order;
    for (const relay::RaceResult& result : relay::ResultsController::SortedResults) order.push_back(result.Player);
    return order;
}

// Ends the race with the result of the room.
void OnlineRace::TakeResult() {
    State->Rules->RefreshPositions();  // also measures how far each car has driven
    const std::vector<relay::Room::Member> order = OrderInResult(*GameHelper::Session().GetRoom());
    for (MultiplayerCar* car : Cars())
        if (const auto laps = LapsOf(*car, *_race); laps && !car->IsDrivenHere()) HearLaps(*car->Player, *laps);
    Rank(order);
    PlayerCar* player = _race->Player.PlayerCar;
    const bool wasDriving = player && !_race->Results.LapTimesOf(*player)->LapsFinished();
    for (const auto& laps : _race->Results.FinalPositions)
        if (!laps->LapsFinished()) laps->ForceLapsCompletedToLatestLap();
    State->Rules->SetAllCarsEnabled(false);
    SettleRace(*_race);
    if (wasDriving) State->EndForPlayer();
}

// Nobody has come in: there is nothing to show or to pay.
Routine OnlineRace::EndWithoutWinner() {
    State->Rules->SetAllCarsEnabled(false);
    if (auto* notices = InGameNotificationPanel::Instance())
        notices->ShowTranslatedNotification("Race/Online/Nobody Home", NoticeSeconds);
    co_await Seconds(NoticeSeconds / 2.0f);
    if (auto* scene = World::Instance().FindFirst<RaceController>()) scene->CancelRace();
}

}  // namespace vexa
