#include "server/relay/RelayRace.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>
#include <map>
#include <set>
#include <sstream>

#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "protocol/DriverByName.h"
#include "protocol/Limits.h"
#include "protocol/relay/RoomWords.h"
#include "server/Avatars.h"
#include "server/Roads.h"
#include "server/http/HomeOf.h"
#include "server/relay/RelayTicket.h"

namespace server {

using engine::Json, engine::Random;
using vexa::MemberWords, vexa::RoomWords;

static bool IsMatched(const RelayRoom& room) { return room.Data[RoomWords::IsRanked].AsBool(); }
// How many friends may come into a room that they have named themselves; 0 for other rooms.
static std::size_t MostFriends(const RelayRoom& room) {
    return static_cast<std::size_t>(std::max<std::int64_t>(room.Data[RoomWords::MaxPlayers].AsInt(), 0));
}
// False for rooms without a track, where things are tried out.
static bool IsForRaces(const RelayRoom& room) { return IsMatched(room) || RelayRace::IsOfFriends(room); }
static std::size_t CountCars(const RelayRoom& room) { return room.Members.size() + room.Bots.size(); }
// True for cars on the grid of the room's race, or of its last one.
static bool IsOnGrid(const RelayRoom& room, std::uint32_t id) {
    return std::ranges::count(room.Data[RoomWords::SpawnOrder].Items(), Json(static_cast<std::int64_t>(id))) > 0;
}
static bool HasGone(const RelayGuest& member) { return member.ClientData[MemberWords::HasGone].AsBool(); }
static bool IsDriver(const RelayRoom& room, const RelayGuest& member) {
    return IsOnGrid(room, member.Id) && !HasGone(member);
}

bool RelayRace::IsClosed(const RelayRoom& room) {
    if (IsOfFriends(room) && room.Members.size() >= MostFriends(room)) return true;
    return IsMatched(room) && (CountCars(room) >= Cars || room.Data.Has(RoomWords::SpawnOrder));
}

bool RelayRace::IsOfFriends(const RelayRoom& room) { return MostFriends(room) > 0; }

bool RelayRace::IsNameOfMatch(const std::string& room) { return RelayTicket::PeopleSentTo(room) > 0; }

Json RelayRace::DataOfMatch(const Json& wanted) {
    return Json::Object({{RoomWords::IsRanked, true},
                         {RoomWords::TrackId, Roads::Shared().Known(wanted[RoomWords::TrackId].AsString())}});
}

Json RelayRace::DataOfFriends(Json wanted) {
    constexpr std::int64_t fewest = vexa::Limits::FewestFriends, most = Cars;
    wanted.Set(RoomWords::IsRanked, false);
    wanted.Set(RoomWords::MaxPlayers, std::clamp(wanted[RoomWords::MaxPlayers].AsInt(most), fewest, most));
    return wanted;
}

bool RelayRace::IsLate(const RelayRoom& room, const RelayGuest& member, double now) {
    if (!IsMatched(room) || !room.PlacesGivenAt || room.Data[RoomWords::AllPlayersReady].AsBool()) return false;
    // When the room took long to fill, its members get less time to load.
    const double longest =
        std::clamp(LongestLoading - (*room.PlacesGivenAt - room.Opened), ShortestLoading, LongestLoading);
    return now - *room.PlacesGivenAt >= longest && !member.ClientData[MemberWords::KnowsPlaces].AsBool();
}

static bool HasDrivenOff(const RelayCourse& course, const RelayGuest& member) {
    const auto drive = course.Drives.find(member.Id);
    return drive != course.Drives.end() && drive->second.Passed > 1;  // the first mark stands at the line
}

bool RelayRace::TakesPart(const RelayRoom& room, const RelayGuest& member, double now) {
    if (!room.Course.Green || now < *room.Course.Green + LongestStart) return true;
    return HasDrivenOff(room.Course, member);
}

bool RelayRace::WantsBot(const RelayRoom& room, double now) {
    if (!IsMatched(room) || CountCars(room) >= Cars || room.Data[RoomWords::AllPlayersReady].AsBool()) return false;
    const std::size_t expected = RelayTicket::PeopleSentTo(room.Name);
    // Once the places on the grid are given, no player may come in: a bot replaces each one who leaves.
    return room.PlacesGivenAt || (expected > 0 && room.Members.size() >= expected) ||
           now - room.Opened >= LongestGathering;
}

namespace {

struct Driver {
    std::string Name, Avatar, CountryCode;
};

}  // namespace

static const std::vector<Driver>& AllDrivers() {
    static const std::vector<Driver> drivers = [] {
        const Json people = engine::Files::ReadJson(engine::Files::Content() / "catalog/opponents.json");
        std::vector<Driver> read;
        std::istringstream lines(
            engine::Files::Read(engine::Files::Content() / "catalog/opponent-names.txt").value_or(""));
        for (std::string name; std::getline(lines, name) && people.Size() > 0;)
            if (!name.empty())
                read.push_back({name, vexa::DriverByName::FaceOf(name, Avatars()),
                                vexa::DriverByName::PersonOf(name, people.Items())["CountryCode"].AsString()});
        if (read.empty()) read.push_back({"Rival", "", ""});
        return read;
    }();
    return drivers;
}

// Picks a driver who differs from everybody in the room by his name and his face, if there is any.
static const Driver& PickDriver(const RelayRoom& room) {
    std::set<std::string> names, faces;
    const auto see = [&](const Json& user) {
        names.insert(user["PublicUsername"].AsString());
        faces.insert(user.At("UserData.Avatar").AsString());
    };
    for (const RelayBot& bot : room.Bots) see(bot.ClientData["User"]);
    for (const RelayGuest* member : room.Members) see(member->ClientData["User"]);
    std::vector<const Driver*> others, strangers;
    for (const Driver& driver : AllDrivers()) {
        if (names.contains(driver.Name)) continue;
        others.push_back(&driver);
        if (!faces.contains(driver.Avatar)) strangers.push_back(&driver);
    }
    if (others.empty()) return Random::Shared().Pick(AllDrivers());
    return *Random::Shared().Pick(strangers.empty() ? others : strangers);
}

// The ids of the cars that bots drive: common and rare ones.
static const std::vector<std::string>& BotCars() {
    static const std::vector<std::string> cars = [] {
        std::vector<std::string> read;
        for (const std::string& file : engine::Files::List("cars")) {
            const Json car = engine::Files::ReadJson(engine::Files::Content() / (file + ".json"));
            const std::string rarity = car["Rarity"].AsString();
            const bool isDriven = !car.Has("BotsDriveIt") || car["BotsDriveIt"].AsBool();
            if (isDriven && (rarity == "Common" || rarity == "Rare")) read.push_back(car["Id"].AsString());
        }
        return read;
    }();
    return cars;
}

// What each car and part adds to the speed, by its id.
static const std::map<std::string, double>& Speeds() {
    static const std::map<std::string, double> speeds = [] {
        std::map<std::string, double> read;
        const auto add = [&](const Json& card) {
            if (card.Has("Id")) read[card["Id"].AsString()] = card["Speed"].AsNumber();
        };
        for (const std::string& file : engine::Files::List("cars"))
            add(engine::Files::ReadJson(engine::Files::Content() / (file + ".json")));
        const Json parts = engine::Files::ReadJson(engine::Files::Content() / "catalog/parts.json");
        for (const Json& part : parts.Items()) add(part);
        return read;
    }();
    return speeds;
}

// How much faster a member's bots are than a new player's: games tune them by his parts and by his car.
static double PaceOf(const RelayGuest& member) {
    // The `Speed` of a new player's car, and the share of pace that each further point of car and parts brings.
    constexpr double NewPlayersCar = 148, ByCar = 0.00126, ByParts = 0.0018;
    const auto speedOf = [](const Json& card, double unknown) {
        const auto found = Speeds().find(card["Id"].AsString());
        return found == Speeds().end() ? unknown : found->second;
    };
    const Json& build = member.ClientData.At("User.UserData.CarBuild");
    double parts = 0;
    for (const Json& part : build["Parts"].Items()) parts += speedOf(part, 0);
    return (1 + ByCar * (speedOf(build["Car"], NewPlayersCar) - NewPlayersCar)) * (1 + ByParts * parts);
}

const RelayGuest& RelayRace::Weakest(const RelayRoom& room) {
    return **std::ranges::min_element(room.Members, {}, [](const RelayGuest* member) { return PaceOf(*member); });
}

Json RelayRace::MakeBot(const RelayRoom& room, std::uint32_t id, const Json& model) {
    Random& random = Random::Shared();
    const Driver& driver = PickDriver(room);
    Json user = model["User"].IsObject() ? model["User"] : Json::Object();
    const auto weaker = [&](const char* rating) {
        return Json(user[rating].AsNumber() * random.Range(80, 101) / 100).AsInt();  // 0 for a rating that is too large
    };
    Json data = user["UserData"].IsObject() ? user["UserData"] : Json::Object();
    Json build = data["CarBuild"].IsObject() ? data["CarBuild"] : Json::Object();
    Json car = build["Car"].IsObject() ? build["Car"] : Json::Object();
    if (!BotCars().empty()) car.Set("Id", random.Pick(BotCars()));
    build.Set("Car", std::move(car));
    data.Set("CarBuild", std::move(build));
    data.Set("Avatar", driver.Avatar);
    data.Set("Team", "");
    user.Set("Id", static_cast<std::int64_t>(id));
    user.Set("UserName", "bot-" + std::to_string(id));
    user.Set("PublicUsername", driver.Name);
    user.Set("CountryCode", driver.CountryCode);
    user.Set("SkillRating", weaker("SkillRating"));
    user.Set("VeterancyRating", weaker("VeterancyRating"));
    user.Set("UserData", std::move(data));
    return Json::Object({{"username", driver.Name}, {"User", std::move(user)}});
}

bool RelayRace::MayDrive(const RelayRoom& room, double now) {
    return !IsForRaces(room) || (room.Course.Green && now >= *room.Course.Green);
}

void RelayRace::NotePlace(RelayRoom& room, std::uint32_t id, engine::Vector3 place, double now) {
    if (!room.Course.Green || !IsForRaces(room)) return;
    Roads::Drive& drive = room.Course.Drives.try_emplace(id, 0, *room.Course.Green).first->second;
    const std::size_t passed = drive.Passed;
    Roads::Shared().Follow(room.Data[RoomWords::TrackId].AsString(), drive, place, now);
    if (drive.Passed <= passed || !IsOnGrid(room, id)) return;
    room.Course.Moved = now;
    if (std::ranges::count(room.Bots, id, &RelayBot::Id) > 0) room.Course.BotsMoved = now;
}

static bool LetsBotsStand(const RelayRoom& room, double now) {
    constexpr double Longest = 10;  // seconds in which no bot has come to another mark
    const RelayCourse& course = room.Course;
    return now - std::max(*course.Green, course.BotsMoved) >= Longest &&
           !std::ranges::all_of(room.Bots, [&](const RelayBot& bot) { return course.Times.contains(bot.Id); });
}

const RelayGuest* RelayRace::NextMaster(const RelayRoom& room, double now) {
    const auto found = std::ranges::find(room.Members, room.Master, &RelayGuest::Id);
    if (!room.IsRacing() || !room.Course.Green || found == room.Members.end()) return nullptr;
    const RelayGuest& master = **found;
    const bool hasGivenUp = IsOnGrid(room, master.Id) && HasGone(master);
    const bool isAsleep = IsOfFriends(room) && !hasGivenUp && !TakesPart(room, master, now);
    if (!isAsleep && !LetsBotsStand(room, now)) return nullptr;
    // A sleeping master is followed by a driver at his own address, or by one who races against somebody at another
    // address. Else a stranger could take the room from friends who only talk: by racing alone, with two links.
    const auto hasCompany = [&](const RelayGuest& member) {
        return std::ranges::any_of(room.Members, [&](const RelayGuest* other) {
            return other->Address != member.Address && IsDriver(room, *other);
        });
    };
    for (const RelayGuest* member : room.Members) {
        const bool drives = HasDrivenOff(room.Course, *member) && IsDriver(room, *member);
        const bool isNeighbour = member->Address == master.Address;
        // A master who lets his bots stand may cheat, and so may everybody at his address.
        const bool mayFollow = isAsleep ? isNeighbour || hasCompany(*member) : !isNeighbour;
        if (drives && mayFollow) return member;
    }
    return nullptr;
}

static bool HasDriven(const RelayRoom& room, std::uint32_t id, int laps, double time) {
    const auto drive = room.Course.Drives.find(id);
    return room.Course.Green && Roads::Shared().CanBeRace(room.Data[RoomWords::TrackId].AsString(), laps, time,
                                                          drive == room.Course.Drives.end() ? 0 : drive->second.Passed);
}

bool RelayRace::CanTell(const RelayRoom& room, std::uint32_t id, const Json& member, const Json& delta, double now,
                        bool mayEndEarly) {
    constexpr double ShortestLap = 5, ClocksDiffer = 10;   // seconds
    if (!room.Data.Has(RoomWords::IsRanked)) return true;  // nobody races here, as in a chat
    const auto isTold = [&](const char* field) { return delta.Has(field) && member.Has(field); };
    const bool tellsStart = isTold(MemberWords::CanStartFrom), tellsLaps = isTold(MemberWords::LapTimes),
               tellsTotal = isTold(MemberWords::TotalTime);
    // Friends that only look on have no times to tell.
    if (room.IsRacing() && !IsOnGrid(room, id) && (tellsStart || tellsLaps || tellsTotal)) return false;
    if (member.Has(MemberWords::TotalTime) && !member[MemberWords::TotalTime].IsNumber()) return false;
    if (tellsStart) {
        // Nobody can know when he can start before the race has begun.
        const double ready = member[MemberWords::CanStartFrom].AsNumber();
        if (!room.IsRacing() || !(ready >= room.Course.Begun) || !(std::abs(ready - now) < ClocksDiffer)) return false;
    }
    const bool mustDrive = IsForRaces(room) && !mayEndEarly;
    const auto fits = [&](double time) {
        return time >= (mustDrive ? ShortestLap : 0) && time <= static_cast<double>(vexa::Limits::RaceSeconds) &&
               time <= now - room.Course.Begun;
    };
    if (tellsLaps) {
        if (!member[MemberWords::LapTimes].IsArray()) return false;
        int laps = 0;
        for (const Json& lap : member[MemberWords::LapTimes].Items()) {
            const double sinceStart = lap.AsNumber();
            ++laps;
            if (!fits(sinceStart) || (mustDrive && !HasDriven(room, id, laps, sinceStart))) return false;
        }
    }
    // A member who wants to race again has no times: with those of the last race he would seem ready, and keep the
    // others waiting.
    const bool hasTimes = member.Has(MemberWords::TotalTime) || member.Has(MemberWords::CanStartFrom);
    if (hasTimes && member[MemberWords::WantsToRace].AsBool()) return false;
    if (!tellsTotal) return true;
    const double total = member[MemberWords::TotalTime].AsNumber();
    const int laps = Roads::Shared().LapsOf(room.Data[RoomWords::TrackId].AsString());
    return fits(total) && (!mustDrive || HasDriven(room, id, laps, total));
}

double RelayRace::BotsTime(const RelayRoom& room) {
    const std::string& track = room.Data[RoomWords::TrackId].AsString();
    return Roads::Shared().UsualLap(track) * Roads::Shared().LapsOf(track) / PaceOf(Weakest(room));
}

// The least share of BotsTime in which the next bot can come in, after `before` others. In many races with real bots
// even the quickest took at least 1 % longer than this.
static double QuickestBot(std::size_t before) {
    static constexpr double Shares[] = {0.965, 0.99, 1, 1.015, 1.06};
    return Shares[std::min(before, std::size(Shares) - 1)];
}

double RelayRace::TakeTime(RelayRoom& room, std::uint32_t id, double time, double earliest, const std::string& home) {
    RelayCourse& course = room.Course;
    if (time <= 0 || !room.IsRacing()) return 0;
    if (const auto known = course.Times.find(id); known != course.Times.end()) return known->second;
    double believed = course.Green ? std::max(time, earliest - *course.Green) : time;
    // A player's game may cheat with bots that it drives, or with more links from his address. So only the first car of
    // an address may tell any time; of this machine, all players may. The others come in no sooner than good bots, so
    // that good places remain for other players.
    const bool isBot = home.empty();
    const bool mayTellAnyTime = !isBot && (IsThisMachine(home) || course.Homes.insert(home).second);
    const double goodBot = course.BotsTime;  // 0 in friends' rooms, which have no bots: no bound there
    if (!mayTellAnyTime) believed = std::max(believed, goodBot * QuickestBot(course.Bounded++));
    return course.Times[id] = believed;
}

double RelayRace::LongestFinish() {
    static const double longest = engine::Files::ReadJson(engine::Files::Content() / "config/DefaultShared.json")
                                      .At("Settings.FinishTimelimit")
                                      .AsNumber(83);
    return longest;
}

static bool Says(const RelayGuest& member, const char* flag) { return member.ClientData[flag].AsBool(); }
static bool AllSay(const RelayRoom& room, const char* flag) {
    return std::ranges::all_of(room.Members, [=](const RelayGuest* member) { return Says(*member, flag); });
}

static Json SpawnOrder(const RelayRoom& room) {
    Json::List ids;
    for (const RelayGuest* member : room.Members)
        if (!RelayRace::IsOfFriends(room) || Says(*member, MemberWords::WantsToRace))
            ids.emplace_back(static_cast<std::int64_t>(member->Id));
    for (const RelayBot& bot : room.Bots) ids.emplace_back(static_cast<std::int64_t>(bot.Id));
    if (IsForRaces(room)) Random::Shared().Shuffle(ids);
    return Json::Array(std::move(ids));
}

// False when a bot has come for a player that left: the bot has no place on the grid yet.
static bool AreAllOnGrid(const RelayRoom& room) {
    const auto has = [&](std::uint32_t id) { return IsOnGrid(room, id); };
    return std::ranges::all_of(room.Members, has, &RelayGuest::Id) &&
           std::ranges::all_of(room.Bots, has, &RelayBot::Id);
}

// What is left of the way, to compare cars: the smaller, the farther ahead.
static std::pair<double, float> WayLeft(const RelayCourse& course, std::uint32_t id) {
    const auto drive = course.Drives.find(id);
    const Roads::Drive driven = drive == course.Drives.end() ? Roads::Drive() : drive->second;
    return {-static_cast<double>(driven.Passed), driven.ToNext};
}

// True when the race must end without all cars: a friend that falls asleep would keep the others in it.
static bool IsTimeUp(const RelayRoom& room, double now) {
    const RelayCourse& course = room.Course;
    if (course.FirstFinish && now - *course.FirstFinish >= RelayRace::LongestFinish()) return true;
    const double begun = course.Green.value_or(course.Begun);
    if (now - begun < RelayRace::LongestStand || !IsForRaces(room)) return false;
    const std::string& track = room.Data[RoomWords::TrackId].AsString();
    if (!Roads::Shared().Has(track)) return false;
    const double usual = Roads::Shared().UsualLap(track) * Roads::Shared().LapsOf(track);
    return now - std::max(begun, course.Moved) >= RelayRace::LongestStand ||
           (!course.FirstFinish && now - begun >= usual * RelayRace::LongestRace);
}

// The result of the race; null while a car is on the road and the time isn't up. Notes when the first car came in.
static Json DecideResults(RelayRoom& room, double now) {
    RelayCourse& course = room.Course;
    // Asked of all rooms all the time, so the usual case comes first: nobody has come in. Only friends may all have
    // given up and still be in the room.
    if (course.Times.empty() && !RelayRace::IsOfFriends(room) && !IsTimeUp(room, now)) return {};
    std::vector<std::pair<double, std::uint32_t>> times;
    for (const auto& [id, time] : course.Times) times.emplace_back(time, id);
    std::ranges::sort(times);
    if (!course.FirstFinish && !times.empty())
        course.FirstFinish = std::max(now, course.Green.value_or(0) + times.front().first);
    std::vector<std::uint32_t> driving, gone;
    const auto hasNoTime = [&](std::uint32_t id) { return !course.Times.contains(id) && IsOnGrid(room, id); };
    for (const RelayGuest* member : room.Members)
        if (hasNoTime(member->Id)) (HasGone(*member) ? gone : driving).push_back(member->Id);
    for (const RelayBot& bot : room.Bots)
        if (hasNoTime(bot.Id)) driving.push_back(bot.Id);
    if (!driving.empty() && !IsTimeUp(room, now)) return {};
    // Cars that didn't come in share the last place, and are listed by the way that they have driven.
    std::ranges::stable_sort(driving, {}, [&](std::uint32_t id) { return WayLeft(course, id); });
    for (const std::uint32_t id : driving) times.emplace_back(0, id);
    for (const std::uint32_t id : gone) times.emplace_back(0, id);
    Json results = Json::Array();
    for (const auto& [time, id] : times)
        results.Add(
            Json::Object({{"ClientID", static_cast<std::int64_t>(id)},
                          {"TotalTime", time > 0 ? time : -1},
                          {"DeltaSkillRating", 0},
                          {"Placement", static_cast<std::int64_t>(time > 0 ? results.Size() + 1 : times.size())}}));
    return results;
}

// Ids of the cars whose places are certain, in order: no time that is still to be told can be earlier than theirs.
static Json CameIn(const RelayRoom& room, double now) {
    if (room.Course.Times.empty()) return {};
    double earliest = now;  // the earliest finish that may still be told
    for (const RelayGuest* member : room.Members) {
        const bool tellsOfBots = member->Id == room.Master && !room.Bots.empty();
        const bool isOnTheRoad = IsDriver(room, *member) && !room.Course.Times.contains(member->Id);
        if (tellsOfBots || isOnTheRoad) earliest = std::min(earliest, member->News.Oldest(now));
    }
    std::vector<std::pair<double, std::uint32_t>> times;
    for (const auto& [id, time] : room.Course.Times)
        if (room.Course.Green && time < earliest - *room.Course.Green) times.emplace_back(time, id);
    std::ranges::sort(times);
    Json ids = Json::Array();
    for (const auto& [time, id] : times) ids.Add(static_cast<std::int64_t>(id));
    return ids;
}

// Notes since when enough friends are ready. True when all are, or when enough of them have waited for long.
static bool GatherFriends(RelayRoom& room, double now) {
    const auto ready = std::ranges::count_if(
        room.Members, [](const RelayGuest* member) { return Says(*member, MemberWords::WantsToRace); });
    if (ready < vexa::Limits::FewestFriends || !room.Data.Has(RoomWords::TrackId)) {
        room.FriendsReadySince.reset();
        return false;
    }
    if (!room.FriendsReadySince) room.FriendsReadySince = now;
    return AllSay(room, MemberWords::WantsToRace) || now - *room.FriendsReadySince >= RelayRace::LongestSleep;
}

// Forgets the last race, and returns what the room's data says from now on.
static Json::Members BeginFriendsRace(RelayRoom& room, double now) {
    room.Course = {now};
    room.FriendsReadySince.reset();
    // The track is one that the relay knows, whatever the friends chose: on others it couldn't recognise false times.
    return {{RoomWords::TrackId, Roads::Shared().Known(room.Data[RoomWords::TrackId].AsString())},
            {RoomWords::SpawnOrder, SpawnOrder(room)},
            {RoomWords::CameIn, Json::Array()},
            {RoomWords::Results, Json::Array()},
            {RoomWords::GreenLight, 0},
            {RoomWords::AllPlayersReady, true}};
}

// When the lights turn green. Empty until all drivers are ready, or until the first one has waited for too long: then
// the others start later.
static std::optional<double> GreenLight(const RelayRoom& room, double now) {
    constexpr double Never = std::numeric_limits<double>::max();
    double first = Never, last = 0;
    for (const RelayGuest* member : room.Members) {
        if (!IsDriver(room, *member)) continue;
        const double ready = member->ClientData[MemberWords::IsReady].AsBool()
                                 ? member->ClientData[MemberWords::CanStartFrom].AsNumber(Never)
                                 : Never;
        first = std::min(first, ready);
        last = std::max(last, ready);
    }
    const double latest = first + RelayRace::LongestWait;
    if (last == Never && now < latest) return {};
    // All games must have heard of the green light before the lights begin.
    return std::max(std::min(last, latest), now + RelayRace::ToldAhead) + vexa::Limits::LightsSeconds;
}

static Json::Members DecideInRace(RelayRoom& room, double now) {
    if (!room.Course.Green && IsForRaces(room)) {
        room.Course.Green = GreenLight(room, now);
        if (room.Course.Green) return {{RoomWords::GreenLight, *room.Course.Green}};
    }
    Json results = DecideResults(room, now);
    // All drivers have left. With an empty result the room would seem to race on.
    if (results.IsArray() && results.Size() == 0) return {{RoomWords::AllPlayersReady, false}};
    if (!results.IsNull()) return {{RoomWords::Results, std::move(results)}};
    if (Json cameIn = CameIn(room, now); cameIn.Size() > 0) return {{RoomWords::CameIn, std::move(cameIn)}};
    return {};
}

// Gives out the places on the grid once all cars are there, and starts the race once all games know them.
static Json::Members DecideMatch(RelayRoom& room, double now) {
    if (CountCars(room) < RelayRace::Cars) return {};
    if (!AreAllOnGrid(room)) {
        if (!room.PlacesGivenAt) room.PlacesGivenAt = now;
        return {{RoomWords::SpawnOrder, SpawnOrder(room)}};
    }
    if (!AllSay(room, MemberWords::KnowsPlaces)) return {};
    room.Course = {now};
    room.Course.BotsTime = RelayRace::BotsTime(room);
    return {{RoomWords::GreenLight, 0}, {RoomWords::AllPlayersReady, true}};
}

// Rooms for trying things out start as they are, once all members are ready.
static Json::Members DecideTrial(const RelayRoom& room, double now) {
    Json::Members changes{{RoomWords::SpawnOrder, SpawnOrder(room)}};
    if (AllSay(room, MemberWords::IsReady)) changes.emplace_back(RoomWords::StartTime, now + RelayRace::Countdown);
    return changes;
}

Json::Members RelayRace::Decide(RelayRoom& room, double now) {
    if (!room.Data.Has(RoomWords::IsRanked) || room.Members.empty()) return {};
    if (room.IsRacing()) return DecideInRace(room, now);
    if (IsOfFriends(room)) return GatherFriends(room, now) ? BeginFriendsRace(room, now) : Json::Members();
    const bool isOver = room.Data[RoomWords::Results].Size() > 0;
    if (isOver) return {};
    return IsMatched(room) ? DecideMatch(room, now) : DecideTrial(room, now);
}

}  // namespace server
