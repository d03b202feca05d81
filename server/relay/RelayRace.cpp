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

// People race in three kinds of rooms. In a matched room strangers meet for one race, and bots take the places that
// stay free. Friends name a room of their own and race there as often as they like, without bots. The third kind is for
// developers who try things out; it has no track.
//
// A room's `Data` is what all its members see; a member's `ClientData` is what he tells the others of himself. One
// member is the master, and his game drives the bots.
//
// A room's `Course` is what the relay knows of the race. A car's time counts from `Green`, the moment at which the
// lights turn green. The road has marks, one every few seconds: by them the relay knows how far each car has come.

static bool IsMatched(const RelayRoom& room) { return room.Data[RoomWords::IsRanked].AsBool(); }
// How many members a friends' room may have; 0 for other rooms.
static std::size_t MostFriends(const RelayRoom& room) {
    return static_cast<std::size_t>(std::max<std::int64_t>(room.Data[RoomWords::MaxPlayers].AsInt(), 0));
}
bool RelayRace::IsOfFriends(const RelayRoom& room) { return MostFriends(room) > 0; }
static bool IsForRaces(const RelayRoom& room) { return IsMatched(room) || RelayRace::IsOfFriends(room); }

static std::size_t CountCars(const RelayRoom& room) { return room.Members.size() + room.Bots.size(); }
static bool Says(const RelayGuest& member, const char* flag) { return member.ClientData[flag].AsBool(); }
static bool AllSay(const RelayRoom& room, const char* flag) {
    return std::ranges::all_of(room.Members, [=](const RelayGuest* member) { return Says(*member, flag); });
}

static Json JsonOf(std::uint32_t id) { return static_cast<std::int64_t>(id); }
// True for cars that have a place on the grid, also while they race and afterwards.
static bool IsOnGrid(const RelayRoom& room, std::uint32_t id) {
    return std::ranges::count(room.Data[RoomWords::SpawnOrder].Items(), JsonOf(id)) > 0;
}
// True for members who have a car in the race and haven't given up.
static bool IsDriver(const RelayRoom& room, const RelayGuest& member) {
    return IsOnGrid(room, member.Id) && !Says(member, MemberWords::HasGone);
}

bool RelayRace::IsNameOfMatch(const std::string& room) { return RelayTicket::PeopleSentTo(room) > 0; }

Json RelayRace::DataOfMatch(const Json& wanted) {
    // The wanted track, or another one if the relay doesn't know it.
    const std::string track = Roads::Shared().Known(wanted[RoomWords::TrackId].AsString());
    return Json::Object({{RoomWords::IsRanked, true}, {RoomWords::TrackId, track}});
}

Json RelayRace::DataOfFriends(Json wanted) {
    constexpr std::int64_t fewest = vexa::Limits::FewestFriends, most = Cars;
    wanted.Set(RoomWords::IsRanked, false);
    wanted.Set(RoomWords::MaxPlayers, std::clamp(wanted[RoomWords::MaxPlayers].AsInt(most), fewest, most));
    return wanted;
}

bool RelayRace::IsFull(const RelayRoom& room) {
    if (IsOfFriends(room) && room.Members.size() >= MostFriends(room)) return true;
    return IsMatched(room) && (CountCars(room) >= Cars || room.Data.Has(RoomWords::SpawnOrder));
}

bool RelayRace::WantsBot(const RelayRoom& room, double now) {
    const bool hasStarted = room.Data[RoomWords::AllPlayersReady].AsBool();
    if (!IsMatched(room) || hasStarted || CountCars(room) >= Cars) return false;
    // Once the places on the grid are given, no player may come in: a bot replaces each one who leaves.
    if (room.PlacesGivenAt) return true;
    const std::size_t expected = RelayTicket::PeopleSentTo(room.Name);
    const bool haveAllCome = expected > 0 && room.Members.size() >= expected;
    return haveAllCome || now - room.Opened >= LongestGathering;
}

namespace {

// A made-up person, as whom a bot appears.
struct Driver {
    std::string Name, Avatar, CountryCode;
};

}  // namespace

static std::vector<Driver> ReadDrivers() {
    const auto catalog = engine::Files::Content() / "catalog";
    const Json people = engine::Files::ReadJson(catalog / "opponents.json");
    std::istringstream names(engine::Files::Read(catalog / "opponent-names.txt").value_or(""));
    std::vector<Driver> drivers;
    for (std::string name; std::getline(names, name);) {
        if (name.empty() || people.Size() == 0) continue;
        const Json& person = vexa::DriverByName::PersonOf(name, people.Items());
        drivers.push_back({name, vexa::DriverByName::FaceOf(name, Avatars()), person["CountryCode"].AsString()});
    }
    if (drivers.empty()) drivers.push_back({"Rival", "", ""});
    return drivers;
}

// Picks a driver whose name and face nobody in the room has. When all faces are taken, only the name is new.
static const Driver& PickDriver(const RelayRoom& room) {
    static const std::vector<Driver> all = ReadDrivers();
    std::set<std::string> names, faces;  // of everybody in the room
    const auto add = [&](const Json& user) {
        names.insert(user["PublicUsername"].AsString());
        faces.insert(user.At("UserData.Avatar").AsString());
    };
    for (const RelayBot& bot : room.Bots) add(bot.ClientData["User"]);
    for (const RelayGuest* member : room.Members) add(member->ClientData["User"]);
    std::vector<const Driver*> withNewName, withNewFace;  // those in withNewFace have a new name, too
    for (const Driver& driver : all) {
        if (names.contains(driver.Name)) continue;
        withNewName.push_back(&driver);
        if (!faces.contains(driver.Avatar)) withNewFace.push_back(&driver);
    }
    if (withNewName.empty()) return Random::Shared().Pick(all);
    return *Random::Shared().Pick(withNewFace.empty() ? withNewName : withNewFace);
}

// The ids of the cars that bots drive: common and rare ones.
static std::vector<std::string> ReadBotCars() {
    std::vector<std::string> cars;
    for (const std::string& file : engine::Files::List("cars")) {
        const Json car = engine::Files::ReadJson(engine::Files::Content() / (file + ".json"));
        const std::string rarity = car["Rarity"].AsString();
        const bool isForBots = car["BotsDriveIt"].AsBool(true);
        if (isForBots && (rarity == "Common" || rarity == "Rare")) cars.push_back(car["Id"].AsString());
    }
    return cars;
}

Json RelayRace::MakeBot(const RelayRoom& room, std::uint32_t id, const Json& memberData) {
    static const std::vector<std::string> cars = ReadBotCars();
    Random& random = Random::Shared();
    const Driver& driver = PickDriver(room);
    // The bot starts as a copy of the member. Where he has sent something else than an object, the copy is empty.
    const auto copyOf = [](const Json& sent) { return sent.IsObject() ? sent : Json::Object(); };
    Json user = copyOf(memberData["User"]);
    Json data = copyOf(user["UserData"]);
    Json build = copyOf(data["CarBuild"]);
    Json car = copyOf(build["Car"]);
    if (!cars.empty()) car.Set("Id", random.Pick(cars));
    build.Set("Car", std::move(car));
    data.Set("CarBuild", std::move(build));
    data.Set("Avatar", driver.Avatar);
    data.Set("Team", "");
    // Draws 80 to 100 % of the member's rating.
    const auto drawRating = [&](const char* rating) {
        const double drawn = user[rating].AsNumber() * random.Range(80, 101) / 100;
        return Json(drawn).AsInt();  // 0 when it is too large: a member may claim any rating
    };
    user.Set("Id", JsonOf(id));
    user.Set("UserName", "bot-" + std::to_string(id));
    user.Set("PublicUsername", driver.Name);
    user.Set("CountryCode", driver.CountryCode);
    user.Set("SkillRating", drawRating("SkillRating"));
    user.Set("VeterancyRating", drawRating("VeterancyRating"));
    user.Set("UserData", std::move(data));
    return Json::Object({{"username", driver.Name}, {"User", std::move(user)}});
}

// The `Speed` of each car and each part, by its id.
static std::map<std::string, double> ReadSpeeds() {
    std::map<std::string, double> speeds;
    const auto add = [&](const Json& card) {
        if (card.Has("Id")) speeds[card["Id"].AsString()] = card["Speed"].AsNumber();
    };
    for (const std::string& file : engine::Files::List("cars"))
        add(engine::Files::ReadJson(engine::Files::Content() / (file + ".json")));
    const Json parts = engine::Files::ReadJson(engine::Files::Content() / "catalog/parts.json");
    for (const Json& part : parts.Items()) add(part);
    return speeds;
}

// How fast bots drive when they are as strong as `member`: 1 for a new player, and more for better cars and parts.
static double PaceOf(const RelayGuest& member) {
    constexpr double NewPlayersCar = 148;  // its `Speed`
    // Each further point of `Speed`, of the car or of a part, makes the bots faster by this share.
    constexpr double ByCar = 0.00126, ByParts = 0.0018;
    static const std::map<std::string, double> speeds = ReadSpeeds();
    const auto speedOf = [](const Json& card, double ifUnknown) {
        const auto found = speeds.find(card["Id"].AsString());
        return found == speeds.end() ? ifUnknown : found->second;
    };
    const Json& build = member.ClientData.At("User.UserData.CarBuild");
    const double car = speedOf(build["Car"], NewPlayersCar);
    double parts = 0;
    for (const Json& part : build["Parts"].Items()) parts += speedOf(part, 0);
    return (1 + ByCar * (car - NewPlayersCar)) * (1 + ByParts * parts);
}

const RelayGuest& RelayRace::Weakest(const RelayRoom& room) {
    return **std::ranges::min_element(room.Members, {}, [](const RelayGuest* member) { return PaceOf(*member); });
}

bool RelayRace::IsLate(const RelayRoom& room, const RelayGuest& member, double now) {
    const bool hasStarted = room.Data[RoomWords::AllPlayersReady].AsBool();
    if (!IsMatched(room) || !room.PlacesGivenAt || hasStarted) return false;
    // When the room took long to fill, its members get less time to load.
    const double gathering = *room.PlacesGivenAt - room.Opened;
    const double longest = std::clamp(LongestLoading - gathering, ShortestLoading, LongestLoading);
    return now - *room.PlacesGivenAt >= longest && !Says(member, MemberWords::KnowsPlaces);
}

bool RelayRace::MayDrive(const RelayRoom& room, double now) {
    return !IsForRaces(room) || (room.Course.Green && now >= *room.Course.Green);
}

void RelayRace::NotePlace(RelayRoom& room, std::uint32_t id, engine::Vector3 place, double now) {
    RelayCourse& course = room.Course;
    if (!course.Green || !IsForRaces(room)) return;
    const Roads::Drive atStart{.Passed = 0, .Earliest = *course.Green};  // nobody drives before the green light
    Roads::Drive& drive = course.Drives.try_emplace(id, atStart).first->second;
    const std::size_t before = drive.Passed;
    Roads::Shared().Follow(room.Data[RoomWords::TrackId].AsString(), drive, place, now);
    const bool hasPassedMark = drive.Passed > before;
    if (!hasPassedMark || !IsOnGrid(room, id)) return;
    course.Moved = now;
    if (std::ranges::count(room.Bots, id, &RelayBot::Id) > 0) course.BotsMoved = now;
}

// How far a car has come. A car that the relay has never seen on the road has passed no mark.
static Roads::Drive DriveOf(const RelayCourse& course, std::uint32_t id) {
    const auto drive = course.Drives.find(id);
    return drive == course.Drives.end() ? Roads::Drive() : drive->second;
}
// The first mark stands so close to the grid that cars count as past it before they drive off.
static bool HasDrivenOff(const RelayCourse& course, std::uint32_t id) { return DriveOf(course, id).Passed > 1; }

bool RelayRace::TakesPart(const RelayRoom& room, const RelayGuest& member, double now) {
    const bool hasTimeToStart = !room.Course.Green || now < *room.Course.Green + LongestStart;
    return hasTimeToStart || HasDrivenOff(room.Course, member.Id);
}

// True for a friend who didn't drive off with the others: he sleeps, or is there only to talk. If he has given up the
// race, he is awake.
static bool IsAsleep(const RelayRoom& room, const RelayGuest& member, double now) {
    const bool hasGivenUp = IsOnGrid(room, member.Id) && Says(member, MemberWords::HasGone);
    return RelayRace::IsOfFriends(room) && !hasGivenUp && !RelayRace::TakesPart(room, member, now);
}

// True when some bots are still on the road, but none has passed a mark for long. Only asked after the green light.
static bool DoBotsStand(const RelayRoom& room, double now) {
    constexpr double Longest = 10;  // seconds
    const RelayCourse& course = room.Course;
    const bool haveAllComeIn =
        std::ranges::all_of(room.Bots, [&](const RelayBot& bot) { return course.Times.contains(bot.Id); });
    const double standSince = std::max(*course.Green, course.BotsMoved);
    return !haveAllComeIn && now - standSince >= Longest;
}

// True when the member races against somebody from another address.
static bool HasOpponent(const RelayRoom& room, const RelayGuest& member) {
    return std::ranges::any_of(room.Members, [&](const RelayGuest* other) {
        return other->Address != member.Address && IsDriver(room, *other);
    });
}

const RelayGuest* RelayRace::NextMaster(const RelayRoom& room, double now) {
    const auto found = std::ranges::find(room.Members, room.Master, &RelayGuest::Id);
    if (!room.IsRacing() || !room.Course.Green || found == room.Members.end()) return nullptr;
    const RelayGuest& master = **found;
    const bool isAsleep = IsAsleep(room, master, now);
    const bool mustBeReplaced = isAsleep || DoBotsStand(room, now);
    if (!mustBeReplaced) return nullptr;
    const auto mayReplaceMaster = [&](const RelayGuest& member) {
        const bool isNeighbour = member.Address == master.Address;
        // A master who is awake and lets his bots stand may cheat, and so may everybody at his address.
        if (!isAsleep) return !isNeighbour;
        // Neighbours of a sleeping master may replace him. Anybody else must race against somebody from another
        // address. Otherwise a stranger could take over the friends' room by racing against himself, with two links.
        return isNeighbour || HasOpponent(room, member);
    };
    for (const RelayGuest* member : room.Members) {
        const bool isRacing = IsDriver(room, *member) && HasDrivenOff(room.Course, member->Id);
        if (isRacing && mayReplaceMaster(*member)) return member;
    }
    return nullptr;
}

// False when the relay hasn't seen the car drive so many laps, or when no car can drive them in that time.
static bool HasDriven(const RelayRoom& room, std::uint32_t id, int laps, double time) {
    const std::string& track = room.Data[RoomWords::TrackId].AsString();
    return room.Course.Green && Roads::Shared().CanBeRace(track, laps, time, DriveOf(room.Course, id).Passed);
}

// Checks the moment from which a driver says that he can start.
static bool CanStartAt(const RelayRoom& room, double start, double now) {
    constexpr double ClocksDiffer = 10;  // seconds
    return room.IsRacing() && start >= room.Course.Begun && std::abs(start - now) < ClocksDiffer;
}

bool RelayRace::CanTell(const RelayRoom& room, std::uint32_t id, const Json& member, const Json& delta, double now,
                        bool mayEndEarly) {
    if (!room.Data.Has(RoomWords::IsRanked)) return true;  // nobody races here, as in a chat

    // `delta` is the change, and `member` is the data after it. A field that only `delta` has was removed.
    const auto isTold = [&](const char* field) { return delta.Has(field) && member.Has(field); };
    const bool tellsStart = isTold(MemberWords::CanStartFrom), tellsLaps = isTold(MemberWords::LapTimes),
               tellsTotal = isTold(MemberWords::TotalTime);
    const bool onlyLooksOn = room.IsRacing() && !IsOnGrid(room, id);
    if (onlyLooksOn && (tellsStart || tellsLaps || tellsTotal)) return false;

    // A member who wants to race again must remove the times of his last race: they would count in the next one.
    const bool hasTimes = member.Has(MemberWords::TotalTime) || member.Has(MemberWords::CanStartFrom);
    if (hasTimes && member[MemberWords::WantsToRace].AsBool()) return false;

    if (tellsStart && !CanStartAt(room, member[MemberWords::CanStartFrom].AsNumber(), now)) return false;

    constexpr double ShortestLap = 5;  // seconds
    // A developer can end the race by pressing a key, before his car has driven all laps.
    const bool mustDrive = IsForRaces(room) && !mayEndEarly;
    // True when the car may have finished `laps` laps within `time` seconds after the start.
    const auto canHaveDriven = [&](int laps, double time) {
        const double longest = std::min(static_cast<double>(vexa::Limits::RaceSeconds), now - room.Course.Begun);
        const bool isPossible = time >= 0 && time <= longest;
        if (!mustDrive) return isPossible;
        return isPossible && time >= ShortestLap && HasDriven(room, id, laps, time);
    };
    if (tellsLaps) {
        const Json& lapEnds = member[MemberWords::LapTimes];  // each in seconds since the start of the race
        if (!lapEnds.IsArray()) return false;
        int laps = 0;
        for (const Json& lapEnd : lapEnds.Items()) {
            ++laps;
            if (!canHaveDriven(laps, lapEnd.AsNumber())) return false;
        }
    }
    if (tellsTotal) {
        const Json& total = member[MemberWords::TotalTime];
        const int laps = Roads::Shared().LapsOf(room.Data[RoomWords::TrackId].AsString());
        if (!total.IsNumber() || !canHaveDriven(laps, total.AsNumber())) return false;
    }
    return true;
}

// The seconds of a whole race on `track`, when each lap is as quick as the best one that comes with the game.
static double UsualTime(const std::string& track) {
    return Roads::Shared().BestRecordedLap(track) * Roads::Shared().LapsOf(track);
}

double RelayRace::BotsTime(const RelayRoom& room) {
    return UsualTime(room.Data[RoomWords::TrackId].AsString()) / PaceOf(Weakest(room));
}

// The least time in which a bot can finish after `before` others, as a share of BotsTime. In many measured races, every
// bot took at least 1 % longer than this least time.
static double QuickestBot(std::size_t before) {
    static constexpr double Shares[] = {0.965, 0.99, 1, 1.015, 1.06};
    return Shares[std::min(before, std::size(Shares) - 1)];
}

double RelayRace::TakeTime(RelayRoom& room, std::uint32_t id, double time, double earliest,
                           const std::string& address) {
    RelayCourse& course = room.Course;
    if (time <= 0 || !room.IsRacing()) return 0;
    if (const auto known = course.Times.find(id); known != course.Times.end()) return known->second;
    // The car can't have finished before `earliest`, so a time that ends sooner is made longer.
    double believed = course.Green ? std::max(time, earliest - *course.Green) : time;
    // Only the first player from each address may be faster than good bots. Otherwise a cheat could take all good
    // places, with the bots that his game drives or with more links. Players on the relay's own machine aren't limited.
    const bool isBot = address.empty();  // players have an address
    const bool isFirstFromAddress = !isBot && course.Homes.insert(address).second;
    const bool mayBeatGoodBots = isFirstFromAddress || (!isBot && IsThisMachine(address));
    if (!mayBeatGoodBots) {
        const double timeOfGoodBot = course.BotsTime * QuickestBot(course.CarsWithLeastTime);  // 0 in friends' rooms
        ++course.CarsWithLeastTime;
        believed = std::max(believed, timeOfGoodBot);
    }
    return course.Times[id] = believed;
}

double RelayRace::LongestFinish() {
    static const double longest = engine::Files::ReadJson(engine::Files::Content() / "config/DefaultShared.json")
                                      .At("Settings.FinishTimelimit")
                                      .AsNumber(83);
    return longest;
}

// True when the race must end although some cars are still on the road. Without this limit, one friend who falls asleep
// would keep all his friends in the race.
static bool IsTimeUp(const RelayRoom& room, double now) {
    const RelayCourse& course = room.Course;
    if (course.FirstFinish && now - *course.FirstFinish >= RelayRace::LongestFinish()) return true;
    if (!IsForRaces(room)) return false;
    const double start = course.Green.value_or(course.Begun);
    if (now - start < RelayRace::LongestStand) return false;  // too early to say that no car moves
    const std::string& track = room.Data[RoomWords::TrackId].AsString();
    if (!Roads::Shared().Has(track)) return false;
    const bool doAllStand = now - std::max(start, course.Moved) >= RelayRace::LongestStand;
    const bool isFirstTooSlow = !course.FirstFinish && now - start >= UsualTime(track) * RelayRace::LongestRace;
    return doAllStand || isFirstTooSlow;
}

// The seconds and ids of the cars that have come in, the quickest first.
static std::vector<std::pair<double, std::uint32_t>> Finishers(const RelayCourse& course) {
    std::vector<std::pair<double, std::uint32_t>> finishers;
    for (const auto& [id, time] : course.Times) finishers.emplace_back(time, id);
    std::ranges::sort(finishers);
    return finishers;
}

static bool IsAhead(const Roads::Drive& one, const Roads::Drive& other) {
    return one.Passed == other.Passed ? one.ToNext < other.ToNext : one.Passed > other.Passed;
}

// `driving` are the cars that are still on the road, `gone` those whose drivers have given up.
static Json ListResults(const RelayCourse& course, std::vector<std::uint32_t> driving,
                        const std::vector<std::uint32_t>& gone) {
    Json results = Json::Array();
    const auto add = [&](std::uint32_t id, double time, std::size_t placement) {
        results.Add(Json::Object({{"ClientID", JsonOf(id)},
                                  {"TotalTime", time},
                                  {"DeltaSkillRating", 0},  // the relay changes no ratings
                                  {"Placement", static_cast<std::int64_t>(placement)}}));
    };
    for (const auto& [time, id] : Finishers(course)) add(id, time, results.Size() + 1);
    // All cars that haven't finished share the last place. Those still on the road are listed first, the one that has
    // come farthest at the top.
    constexpr double NoTime = -1;
    const std::size_t last = course.Times.size() + driving.size() + gone.size();
    std::ranges::stable_sort(driving, IsAhead, [&](std::uint32_t id) { return DriveOf(course, id); });
    for (const std::uint32_t id : driving) add(id, NoTime, last);
    for (const std::uint32_t id : gone) add(id, NoTime, last);
    return results;
}

// The result of the race; null while it goes on. Notes when the first car came in.
static Json DecideResults(RelayRoom& room, double now) {
    RelayCourse& course = room.Course;
    // A friends' race ends when all have given up. Any other race goes on until a car comes in or the time is up.
    if (course.Times.empty() && !RelayRace::IsOfFriends(room) && !IsTimeUp(room, now)) return {};
    if (!course.FirstFinish && !course.Times.empty()) {
        // TakeTime may have made the first car's time longer. Then the car counts as finished only when that time is
        // over.
        const double quickest = Finishers(course).front().first;
        course.FirstFinish = std::max(now, course.Green.value_or(0) + quickest);
    }
    std::vector<std::uint32_t> driving, gone;
    const auto isMissing = [&](std::uint32_t id) { return IsOnGrid(room, id) && !course.Times.contains(id); };
    for (const RelayGuest* member : room.Members) {
        if (!isMissing(member->Id)) continue;
        if (Says(*member, MemberWords::HasGone))
            gone.push_back(member->Id);
        else
            driving.push_back(member->Id);
    }
    for (const RelayBot& bot : room.Bots)
        if (isMissing(bot.Id)) driving.push_back(bot.Id);
    if (!driving.empty() && !IsTimeUp(room, now)) return {};
    return ListResults(course, std::move(driving), gone);
}

// The ids of the cars whose places are certain, in order. A place is certain once no news of a quicker car can come.
static Json CameIn(const RelayRoom& room, double now) {
    const RelayCourse& course = room.Course;
    if (course.Times.empty() || !course.Green) return {};
    double allHeardUntil = now;  // the relay has heard of every finish before this moment
    for (const RelayGuest* member : room.Members) {
        const bool tellsOfBots = member->Id == room.Master && !room.Bots.empty();
        const bool isOnTheRoad = IsDriver(room, *member) && !course.Times.contains(member->Id);
        const bool mayTellOfFinish = tellsOfBots || isOnTheRoad;
        if (mayTellOfFinish) allHeardUntil = std::min(allHeardUntil, member->News.HeardUntil(now));
    }
    Json ids = Json::Array();
    for (const auto& [time, id] : Finishers(course))
        if (time < allHeardUntil - *course.Green) ids.Add(JsonOf(id));
    return ids;
}

// When the lights turn green; empty while the race waits for drivers who aren't ready. It waits for at most LongestWait
// after the first driver could start.
static std::optional<double> GreenLight(const RelayRoom& room, double now) {
    constexpr double Never = std::numeric_limits<double>::max();
    bool areAllReady = true;
    double first = Never, last = 0;  // when the first and the last of the drivers who are ready can start
    for (const RelayGuest* member : room.Members) {
        if (!IsDriver(room, *member)) continue;
        const Json& start = member->ClientData[MemberWords::CanStartFrom];
        if (Says(*member, MemberWords::IsReady) && start.IsNumber()) {
            first = std::min(first, start.AsNumber());
            last = std::max(last, start.AsNumber());
        } else {
            areAllReady = false;
        }
    }
    const double latest = first + RelayRace::LongestWait;
    if (!areAllReady && now < latest) return {};
    const double start = areAllReady ? std::min(last, latest) : latest;
    // The start lights need LightsSeconds until they are green. All games must hear of them before they begin.
    const double lightsBegin = std::max(start, now + RelayRace::ToldAhead);
    return lightsBegin + vexa::Limits::LightsSeconds;
}

// Returns the fields of the room's data that change now. So do DecideFriends, DecideMatch and DecideTrial.
static Json::Members DecideInRace(RelayRoom& room, double now) {
    if (!room.Course.Green && IsForRaces(room)) {
        room.Course.Green = GreenLight(room, now);
        if (room.Course.Green) return {{RoomWords::GreenLight, *room.Course.Green}};
    }
    Json results = DecideResults(room, now);
    // When all drivers have left, the results are empty, and empty results don't end a race (IsRacing). So
    // AllPlayersReady ends it.
    const bool haveAllLeft = results.IsArray() && results.Size() == 0;
    if (haveAllLeft) return {{RoomWords::AllPlayersReady, false}};
    if (!results.IsNull()) return {{RoomWords::Results, std::move(results)}};
    if (Json cameIn = CameIn(room, now); cameIn.Size() > 0) return {{RoomWords::CameIn, std::move(cameIn)}};
    return {};
}

// The ids of the cars on the grid, the first place first.
static Json SpawnOrder(const RelayRoom& room) {
    Json::List ids;
    for (const RelayGuest* member : room.Members) {
        const bool onlyTalks = RelayRace::IsOfFriends(room) && !Says(*member, MemberWords::WantsToRace);
        if (!onlyTalks) ids.push_back(JsonOf(member->Id));
    }
    for (const RelayBot& bot : room.Bots) ids.push_back(JsonOf(bot.Id));
    if (IsForRaces(room)) Random::Shared().Shuffle(ids);
    return Json::Array(std::move(ids));
}

// Starts a race when all friends are ready, or when enough of them have waited for the others for long.
static Json::Members DecideFriends(RelayRoom& room, double now) {
    const auto ready = std::ranges::count_if(
        room.Members, [](const RelayGuest* member) { return Says(*member, MemberWords::WantsToRace); });
    if (ready < vexa::Limits::FewestFriends || !room.Data.Has(RoomWords::TrackId)) {
        room.FriendsReadySince.reset();
        return {};
    }
    if (!room.FriendsReadySince) room.FriendsReadySince = now;
    const bool haveWaited = now - *room.FriendsReadySince >= RelayRace::LongestSleep;
    if (!haveWaited && !AllSay(room, MemberWords::WantsToRace)) return {};

    room.FriendsReadySince.reset();
    room.Course = {.Begun = now};
    // The track is one that the relay knows, whatever the friends chose: on others it couldn't recognise false times.
    return {{RoomWords::TrackId, Roads::Shared().Known(room.Data[RoomWords::TrackId].AsString())},
            {RoomWords::SpawnOrder, SpawnOrder(room)},
            {RoomWords::CameIn, Json::Array()},
            {RoomWords::Results, Json::Array()},
            {RoomWords::GreenLight, 0},
            {RoomWords::AllPlayersReady, true}};
}

// Gives out the places on the grid once all cars are there, and starts the race once all games know them. When a bot
// has come for a player that left, the places are given out anew.
static Json::Members DecideMatch(RelayRoom& room, double now) {
    if (CountCars(room) < RelayRace::Cars) return {};
    const auto hasPlace = [&](std::uint32_t id) { return IsOnGrid(room, id); };
    const bool haveAllPlaces = std::ranges::all_of(room.Members, hasPlace, &RelayGuest::Id) &&
                               std::ranges::all_of(room.Bots, hasPlace, &RelayBot::Id);
    if (!haveAllPlaces) {
        if (!room.PlacesGivenAt) room.PlacesGivenAt = now;
        return {{RoomWords::SpawnOrder, SpawnOrder(room)}};
    }
    if (!AllSay(room, MemberWords::KnowsPlaces)) return {};
    room.Course = {.Begun = now, .BotsTime = RelayRace::BotsTime(room)};
    return {{RoomWords::GreenLight, 0}, {RoomWords::AllPlayersReady, true}};
}

// Rooms for trying things out start as they are, once all members are ready. With a StartTime the room is racing
// (IsRacing), so this function isn't called again.
static Json::Members DecideTrial(const RelayRoom& room, double now) {
    Json::Members changes{{RoomWords::SpawnOrder, SpawnOrder(room)}};
    if (AllSay(room, MemberWords::IsReady)) changes.emplace_back(RoomWords::StartTime, now + RelayRace::Countdown);
    return changes;
}

Json::Members RelayRace::Decide(RelayRoom& room, double now) {
    const bool isForTalk = !room.Data.Has(RoomWords::IsRanked);
    if (isForTalk || room.Members.empty()) return {};
    if (room.IsRacing()) return DecideInRace(room, now);
    if (IsOfFriends(room)) return DecideFriends(room, now);
    const bool isOver = room.Data[RoomWords::Results].Size() > 0;
    if (isOver) return {};
    return IsMatched(room) ? DecideMatch(room, now) : DecideTrial(room, now);
}

}  // namespace server
