#include "multiplayer/MultiplayerController.h"

#include <algorithm>

#include "career/CupManager.h"
#include "core/flow/MainController.h"
#include "core/sound/SoundManager.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/base/Random.h"
#include "engine/scene/Call.h"
#include "gamedata/MasterCatalog.h"
#include "multiplayer/StatePartyView.h"
#include "player/record/PlayerDataParser.h"
#include "player/record/StatsManager.h"
#include "protocol/relay/RoomWords.h"
#include "race/results/UICompetitorItem.h"
#include "race/rules/GridPaints.h"
#include "relay/session/GameHelper.h"
#include "relay/session/MatchmakingHelper.h"
#include "services/Analytics.h"

namespace vexa {

using relay::GameHelper, relay::MatchmakingHelper, relay::DisconnectReason;

static const RegisterComponent<MultiplayerController> registered("MultiplayerController");
static const RegisterCall<&MultiplayerController::RaceFriends> friends("MultiplayerController.RaceFriends");
// The buttons that open this screen lie outside of it, where a RegisterCall isn't found.
static const bool opens = [] {
    AddCall("MultiplayerController.Open", [](Object&) { return MultiplayerController::Open(); });
    return true;
}();

static constexpr const char *TutorialTrack = "forest_1", *AnyTrack = "";

bool MultiplayerController::Open() {
    MainController* main = MainController::Instance();
    BaseController* scene = main ? main->CurrentController() : nullptr;
    auto* queue = World::Instance().FindFirst<MultiplayerController>(InactiveToo);
    if (!scene || !queue || scene->GetActiveState() == queue) return false;
    scene->SetActiveState(queue);
    return true;
}

void MultiplayerController::OnCreated() {
    SetViewRootVisible(false);
    MatchmakingHelper::OnAllPlayersJoined.Add(this, [this](const relay::MatchmakingResult&) {
        if (_initialized && !_waitingDone && !_beginning.IsRunning()) _beginning = Start(BeginWhenAllAreSeen());
    });
}

Routine MultiplayerController::BeginWhenAllAreSeen() {
    while (!ShowPlayers(*GameHelper::Session().GetRoom())) co_await NextFrame();
    StartQuickRace(*GameHelper::Session().GetRoom());
}

void MultiplayerController::Initialize() {
    _initialized = true;
    _waitingDone = _hasBots = false;
    _started = _lastCame = Time::UnscaledNow();
    _shown = 1;
    _secondsWaited = 0;
    LayOutCards();
}

void MultiplayerController::OnStateActivated() {
    SetViewRootVisible(true);
    if (_initialized) return;
    Initialize();
    if (!IsOfflineWanted()) MatchmakingHelper::CurrentSearch().Connect();
}

void MultiplayerController::OnBackPressed() {
    if (!_waitingDone) EndState();
}

void MultiplayerController::RaceFriends() {
    if (_waitingDone) return;
    EndState();
    StatePartyView::Open();
}

void MultiplayerController::EndState() {
    Analytics::LogEvent("MULTIPLAYER_QUEUE_CANCELLED", {{"QueueTimeWhenCancelled", _secondsWaited}});
    MatchmakingHelper::CurrentSearch().Cancel();
    GameHelper::Session().Leave();
    Stop(_beginning);
    SetViewRootVisible(false);
    _initialized = _waitingDone = false;
    StateBase::EndState();
}

bool MultiplayerController::IsOfflineWanted() {
    const StatsManager& stats = StatsManager::Instance();
    // After the lesson that shows the way to a race, the player meets only bots until he has opened his first crate.
    const bool isStillLearning = stats.IsCompleted(StatIds::TUTORIAL_QUICK_RACE_COMPLETE) &&
                                 !stats.IsCompleted(StatIds::TUTORIAL_CHEST_OPENING_COMPLETE);
    return EnvironmentSettings::Active().PlayOffline || isStillLearning;
}

// A driver's card has no room for the name of his team.
static void ShowOnCard(UICompetitorItem& card, OpponentData driver, bool isMe) {
    driver.ClanName.clear();
    constexpr int position = 0;  // these cards don't show it
    card.OnCreation(driver, RaceResultType::MultiplayerResult, position, isMe);
}

void MultiplayerController::LayOutCards() {
    for (Object* card : std::vector(Drivers->Children())) card->DestroyNow();
    const int places = EnvironmentSettings::Active().CarsPerRace;
    for (int place = 0; place < places; ++place)
        if (Object* card = Instantiate(DriverCard, Drivers))
            card->Get<UICompetitorItem>()->MovingPart->Owner().SetLocalScale({1, 0, 1});  // turned away, until Flip
    _driverOnCard.assign(Drivers->Children().size(), "");
    if (_driverOnCard.empty()) return;
    OpponentData me(*PlayerData::Self);
    me.Name = CompetitorData::NameOf(*PlayerData::Self);  // "You", while the player has no name yet
    auto* mine = Drivers->Children().front()->Get<UICompetitorItem>();
    constexpr bool isMe = true, toVisible = true;
    ShowOnCard(*mine, std::move(me), isMe);
    constexpr float delay = 0.2f;  // seconds
    mine->Flip(toVisible, delay);
}

static constexpr double BetweenDrivers = 0.2;  // seconds between two drivers that appear

bool MultiplayerController::ShowPlayers(const relay::Room& room, int most) {
    const int places = EnvironmentSettings::Active().CarsPerRace;
    const int wanted = std::min({most, places, static_cast<int>(room.Clients.size())});
    const double now = Time::UnscaledNow();
    if (wanted > _shown && now - _lastCame >= BetweenDrivers) {
        ++_shown;
        _lastCame = now;
    }
    const bool hasSomebodyLeft = wanted < _shown;
    if (hasSomebodyLeft) _shown = std::max(wanted, 1);
    inspPlayersConnected->Value = std::to_string(_shown) + "/" + std::to_string(places);
    FillCards(room);
    return _shown >= wanted;
}

// The first card is the player's own and stays.
void MultiplayerController::FillCards(const relay::Room& room) {
    std::vector<const relay::Player*> others;
    for (const auto& member : room.Clients)
        if (!member->IsMe && static_cast<int>(others.size()) + 1 < _shown) others.push_back(member.get());
    for (std::size_t place = 1; place < _driverOnCard.size(); ++place)
        ShowInPlace(place, place <= others.size() ? others[place - 1] : nullptr);
}

// Without a driver the place is free, and its card lies face down.
void MultiplayerController::ShowInPlace(std::size_t place, const relay::Player* driver) {
    const std::string before = std::exchange(_driverOnCard[place], driver ? driver->ToString() : "");
    if (_driverOnCard[place] == before) return;
    auto* card = Drivers->Children()[place]->Get<UICompetitorItem>();
    if (driver) ShowOnCard(*card, *OpponentOf(*driver), /*isMe=*/false);
    const bool wasFaceUp = !before.empty(), isFaceUp = driver != nullptr;
    if (wasFaceUp == isFaceUp) return;
    constexpr float delay = 0;
    card->Flip(isFaceUp, delay);
    if (isFaceUp) SoundManager::PlayUISound("UI_main_card_flip");
}

void MultiplayerController::UpdateState() {
    if (!_initialized || _waitingDone) return;
    _secondsWaited = static_cast<int>(Time::UnscaledNow() - _started);
    inspWaitingTime->Value = std::to_string(_secondsWaited) + "s";
    if (_beginning.IsRunning()) return;
    IsOfflineWanted() ? WaitOffline() : WaitOnline();
}

static constexpr int OfflineDrivers[] = {1, 2, 2, 4};  // how many are shown in each second of the wait; after that, all
static constexpr int OfflineSeconds = 5;

void MultiplayerController::WaitOffline() {
    const auto second = static_cast<std::size_t>(_secondsWaited);
    const bool areAllThere = second >= std::size(OfflineDrivers);
    GatherBots();
    ShowPlayers(*GameHelper::Session().GetRoom(),
                areAllThere ? EnvironmentSettings::Active().CarsPerRace : OfflineDrivers[second]);
    if (_secondsWaited >= OfflineSeconds) StartOfflineMultiplayer(TutorialTrack);
}

static constexpr double LongestJoining = 10;  // seconds that a room may take to fill
static constexpr int LongestWait = 60;        // seconds; then the player races bots, even while a room still fills

void MultiplayerController::WaitOnline() {
    GameHelper& session = GameHelper::Session();
    MatchmakingHelper& search = MatchmakingHelper::CurrentSearch();
    const bool isJoining = search.IsMatchFound();
    const bool hasLostRoom = isJoining && !session.netClient->IsConnectedOrConnecting();
    if (hasLostRoom) return search.Connect();  // searches anew
    const int secondsAlone = EnvironmentSettings::Active().SecondsToWaitAloneInLobbyUntilSinglePlayerGame;
    const auto room = session.GetRoom();  // an offline room until people are found
    const int players = static_cast<int>(room->Clients.size());
    const bool mayStillFill = isJoining && room->TimeInRoom() < LongestJoining;
    const bool isAlone = room->isOfflineRoom || (players <= 1 && !mayStillFill);
    if (room->isOfflineRoom) {
        AwaitBots(_started + secondsAlone - Time::UnscaledNow());
    } else {
        // The cards keep their bots until there are enough people to replace all of them.
        const bool canReplaceBots = players >= _shown;
        if (canReplaceBots) ShowPlayers(*room);
    }
    const bool hasFoundNobody = isAlone && _secondsWaited >= secondsAlone;
    if (hasFoundNobody || _secondsWaited >= LongestWait) StartOfflineMultiplayer(AnyTrack);
}

// Seconds before an offline race at which its bots appear, one after the other.
static constexpr double BotsCome[] = {5.2, 3.9, 3.2, 1.9, 1.1};

// Lets the bots of an offline race appear. Meanwhile real people are still looked for: they take the bots' places.
void MultiplayerController::AwaitBots(double secondsLeft) {
    const auto bots = std::ranges::count_if(BotsCome, [=](double before) { return secondsLeft <= before; });
    if (bots > 0) GatherBots();
    ShowPlayers(*GameHelper::Session().GetRoom(), 1 + static_cast<int>(bots));
}

void MultiplayerController::GatherBots() {
    GameHelper& session = GameHelper::Session();
    const bool wereGathered = std::exchange(_hasBots, true);
    const bool areStillThere = wereGathered && session.GetRoom()->isOfflineRoom;  // a relay's room replaces theirs
    if (areStillThere) return;
    session.Leave();
    constexpr int ghosts = 0;
    session.InitOfflineRoom(EnvironmentSettings::Active().CarsPerRace - 1, ghosts);
}

void MultiplayerController::StartOfflineMultiplayer(std::string trackId) {
    _waitingDone = true;
    MatchmakingHelper::CurrentSearch().Cancel();
    GatherBots();
    const relay::Room& room = *GameHelper::Session().GetRoom();
    if (trackId.empty()) trackId = GameHelper::GetRandomTrackId();
    MainController& main = *MainController::Instance();
    main.ActiveRaceObject = BuildMultiplayerRaceObject(room, std::move(trackId), RatingOf(room));
    main.SwitchToQuickRaceScene();
}

int MultiplayerController::RatingOf(const relay::Room& room) {
    // Devices may claim any rating. A higher one than this would give the bots engines that they can't handle.
    constexpr double highest = 50'000;
    double rating = 0;
    int people = 0;
    for (const auto& member : room.Clients) {
        if (member->IsBot) continue;
        rating += std::clamp(member->SkillRating() + member->VeterancyRating() / 10.0, 0.0, highest);
        ++people;
    }
    return static_cast<int>(rating / std::max(people, 1));
}

void MultiplayerController::StartQuickRace(relay::Room& room) {
    _waitingDone = true;
    MainController& main = *MainController::Instance();
    main.ActiveRaceObject =
        BuildMultiplayerRaceObject(room, room.RoomData[RoomWords::TrackId].AsString(), RatingOf(room));
    main.SwitchToQuickRaceScene();
}

// The member's place on the grid, from 0; -1 when the room has given him none.
static int SlotOf(const relay::Room& room, const relay::Player& player) {
    const Json::List& order = room.RoomData[RoomWords::SpawnOrder].Items();
    const auto slot =
        std::ranges::find_if(order, [&](const Json& id) { return id.AsInt() == static_cast<std::int64_t>(player.ID); });
    if (slot != order.end()) return static_cast<int>(slot - order.begin());
    LogError("Failed to find starting slot from spawnOrder for player " + player.ToString());
    return -1;
}

std::shared_ptr<OpponentData> MultiplayerController::OpponentOf(const relay::Player& player) {
    auto opponent = std::make_shared<OpponentData>();
    opponent->UserId = std::to_string(player.ID);
    opponent->Name = player.Username();
    opponent->ClanName = player.Team();
    opponent->Avatar = player.ClientData.At("User.UserData.Avatar").AsString();
    opponent->CountryCode = player.ClientData.At("User.CountryCode").AsString();
    // Devices may claim any trophies. Fewer than 0 would make a loss against this driver cost too much.
    const int carTrophies = player.SkillRating(), allTrophies = player.VeterancyRating();
    opponent->CarTrophies = std::max(carTrophies, 0);
    opponent->Rank = opponent->CarTrophies;  // members don't tell their career rank
    opponent->Trophies = std::max(allTrophies, 0);
    opponent->Bot = player.IsBot;
    const Json& told = player.ClientData.At("User.UserData.CarBuild");
    const auto build = PlayerDataParser().GetCarPartBuildFromJson(told);
    if (!build) {  // this version doesn't know the car, so the driver gets the player's model
        constexpr int cards = 1;
        opponent->Build.Car = std::make_shared<InventoryCarData>(PlayerData::Self->PlayerBuilds.ActiveCar().Id, cards);
        return opponent;
    }
    opponent->Build = *build;
    if (player.IsBot) return opponent;  // only people tell their car's paint
    for (const Json& color : told.At("Car.ColorIds").Items()) opponent->Build.Car->ColorIds.push_back(color.AsString());
    opponent->Build.Car->SplatMapId = told.At("Car.SplatMapId").AsString();
    return opponent;
}

// Repaints bots that would look like another car. All devices in the room must come to the same paints, so all go
// through the same list: the room's SpawnOrder, also with members that have just left.
static void KeepPaintsOfRoomApart(const relay::Room& room, const RaceInfo::Opponents& opponents) {
    RaceInfo::Opponents drivers;  // owns the builds to which the two lists point
    std::vector<CarPartBuild*> people, bots;
    for (const Json& id : room.RoomData[RoomWords::SpawnOrder].Items()) {
        constexpr bool includeDisconnected = true;
        const auto member = room.GetPlayer(static_cast<std::uint32_t>(id.AsInt()), includeDisconnected);
        if (!member) continue;
        const auto rival = std::ranges::find(opponents, std::to_string(member->ID), &OpponentData::UserId);
        // The player himself and members that have left aren't among the opponents.
        drivers.push_back(rival != opponents.end() ? *rival : MultiplayerController::OpponentOf(*member));
        (member->IsBot ? bots : people).push_back(&drivers.back()->Build);
    }
    KeepPaintsApart(people, bots);
}

// The settings may name tracks that replace the wanted one in all quick races. Each device picks one for itself, so
// only a single track suits races online.
static std::string TrackFor(const std::string& wanted) {
    std::vector<std::string> forced = EnvironmentSettings::Active().ForceQuickRaceTrackId;
    std::erase(forced, "");
    const std::string chosen = forced.empty() ? wanted : Random::Shared().Pick(forced);
    return MasterCatalog::TrackExists(chosen) ? chosen : TutorialTrack;  // this version may lack the chosen track
}

std::shared_ptr<RaceObject> MultiplayerController::BuildMultiplayerRaceObject(const relay::Room& room,
                                                                              std::string trackId,
                                                                              int averageMatchMakingRating) const {
    RaceInfo info;
    info.TrackData = MasterCatalog::GetTrack(TrackFor(trackId)).Data();
    info.RaceType = RaceType::Multiplayer;
    auto race = std::make_shared<RaceObject>(info);
    if (const RacingLeague* league = CupManager::Instance().ActiveLeague) race->BaseData.LeagueId = league->Id;
    race->RaceInfo.AverageMatchMakingRating = averageMatchMakingRating;
    for (const auto& member : room.Clients) {
        if (room.IsOfFriends() && !room.HasPlace(*member)) continue;  // a friend without a place only looks on
        const int slot = SlotOf(room, *member);
        if (member->IsMe) {
            race->Player.PlayerSlot = slot;
            continue;
        }
        race->BaseData.Opponents.push_back(OpponentOf(*member));
        race->BaseData.Opponents.back()->StartingSlot = slot;
    }
    KeepPaintsOfRoomApart(room, race->BaseData.Opponents);
    return race;
}

}  // namespace vexa
