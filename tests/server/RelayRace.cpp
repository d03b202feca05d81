#include "server/relay/RelayRace.h"

#include <gtest/gtest.h>

#include <memory>
#include <set>
#include <utility>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "protocol/EventRecords.h"
#include "protocol/GhostData.h"
#include "protocol/Limits.h"
#include "protocol/relay/Bytes.h"
#include "protocol/relay/JsonDelta.h"
#include "protocol/relay/Message.h"
#include "server/relay/RelayChats.h"

using namespace server;
using engine::Json;
using vexa::Message;

// A player without a connection. Keeps what the relay sends him.
struct Racer : RelayGuest {
    static constexpr double SecondsBetween = 0.2;  // from one point of a recorded lap to the next
    Json Seen = Json::Object();                    // the room's data
    Json Listed;                                   // the list of rooms
    std::string Refusal;                           // why he was sent away, or not let in
    std::size_t Longest = 0;                       // bytes of the longest packet
    std::size_t Heard = 0;                         // packets from other players
    std::string LastHeard;                         // the text of the last packet from another player
    std::size_t Notices = 0;                       // packets that tell who is in the room, comes or leaves

    Racer(RelayRooms& rooms, const char* roomData, const std::string& room = "race", const char* address = "")
        : _rooms(rooms) {
        rooms.GiveId(*this);
        Address = *address ? address : std::to_string(Id);  // by default everybody lives alone
        Enter(room, roomData);
    }
    // Leaves his room for this one, with an account of his own. If the room is new, it gets the data.
    void Enter(const std::string& room, const std::string& roomData) {
        EnterAs("account-" + std::to_string(Id), room, roomData);
    }
    void EnterAs(const std::string& account, const std::string& room, const std::string& roomData) {
        Do(R"({"Room":")" + room + R"(","ClientData":{"User":[{"VeterancyRating":1000}]},"UniqueId":")" + account +
           R"(","RoomData":)" + roomData + "}");
    }
    // Sends a command to the relay.
    void Do(const std::string& command) {
        const std::string text = Message::Compress(command);  // as Base64 text: nothing gets smaller
        _rooms.Receive(*this, {text, Message::CommandPacket});
    }
    // Changes a field of what he tells the others of himself. In a change, brackets hold the new value, or the old
    // and the new one.
    void Say(const std::string& key, const std::string& value) {
        Do(R"({"ID":)" + std::to_string(Id) + R"(,"ClientData":{")" + key + "\":[" + value + "]}}");
    }
    // A recorded lap on the track forest_6.
    static std::vector<vexa::DataPoint> Road() {
        const auto shipped = engine::Files::ReadJson(engine::Files::Content() / "ghosts/forest_6.json");
        return vexa::GhostData::Parse(engine::FromJson<vexa::GhostDTO>(shipped[0]).GhostData).Unpack().Points;
    }
    // Tells the relay that the car is at this place.
    void Show(std::uint32_t car, const vexa::DataPoint& point) {
        std::string bytes;
        vexa::AddBytes(bytes, car);
        vexa::AddBytes(bytes, std::int64_t{0});  // marks news of where a car is
        vexa::AddBytes(bytes, 0.0);              // when it was there; the relay doesn't read this
        for (const float value : {point.X, point.Y, point.Z}) vexa::AddBytes(bytes, value);
        _rooms.Receive(*this, {Message::Compress(bytes + "and so on"), Message::RelayPacket});
    }
    // Shows the car along the whole race, all at once. `takesTime` makes the relay believe that the drive took as long
    // as it should.
    void Drive(std::uint32_t car, bool takesTime = true) {
        Roads::Drive& drive = Room->Course.Drives[car] = {.Passed = 0, .Earliest = RelayRooms::Clock()};
        const auto track = engine::Files::ReadJson(engine::Files::Content() / "tracks/forest_6.json");
        const auto points = Road();
        for (int lap = 0; lap < track["Laps"].AsInt(1); ++lap)
            for (const vexa::DataPoint& point : points) {
                Show(car, point);
                if (takesTime) drive.Earliest -= SecondsBetween;
            }
    }
    // As if the lights had turned green so many seconds ago, 5 seconds after the drivers were sent to the track.
    void Start(double ago) {
        Room->Course.Green = RelayRooms::Clock() - ago;
        Room->Course.Begun = *Room->Course.Green - 5;
    }
    // Finishes after so many seconds.
    void Finish(double time) {
        Start(time + 0.1);
        Say("TotalTime", std::to_string(time));
    }
    void Send(std::string_view framed) override {
        _rooms.BytesSent += framed.size();
        Longest = std::max(Longest, framed.size());
        const std::string bytes = *Message::Decompress(framed.substr(0, framed.size() - 1));
        if (static_cast<std::uint8_t>(framed.back()) != Message::CommandPacket) {
            ++Heard;
            return void(LastHeard = bytes);
        }
        const Json told = engine::ParseJson(bytes).Value;
        Notices += told.Has("Room") || told.Has("Client") || told.Has("ClientLeft");
        if (told.Has("Room")) Seen = vexa::JsonDelta::Patch(Json::Object(), told["Room"]["RoomData"]);
        if (told.Has("RoomData")) Seen = vexa::JsonDelta::Patch(Seen, told["RoomData"]);
        if (told.Has("RoomList")) Listed = told["RoomList"];
        if (told.Has("Kicked")) Refusal = told["Reason"].AsString();
    }

private:
    RelayRooms& _rooms;
};

// The data of a room in which strangers race, and of one in which friends race. Strangers race as soon as all have said
// "preRaceDataLoaded", and friends as soon as all have said "customReady".
static constexpr const char* Matched = R"({"is_ranked":true,"trackId":"forest_6"})";
static constexpr const char* OfFriends = R"({"is_ranked":false,"MaxPlayers":6,"trackId":"forest_6"})";

TEST(RelayRace, AMatchedRaceRunsFromTheFirstPlayerToTheResults) {
    RelayRooms rooms;
    std::vector<std::unique_ptr<Racer>> racers;
    for (std::size_t i = 0; i < RelayRace::Cars; ++i) {
        for (const auto& racer : racers) EXPECT_FALSE(racer->Seen.Has("spawnOrder"));
        racers.push_back(std::make_unique<Racer>(rooms, Matched));
    }
    EXPECT_EQ(racers[3]->Seen["spawnOrder"].Size(), RelayRace::Cars);
    const Racer seventh(rooms, Matched);
    EXPECT_EQ(seventh.Refusal, "The room is full.");

    for (const auto& racer : racers) {
        EXPECT_FALSE(racers[0]->Seen["allplayersReadyToPlay"].AsBool());
        racer->Say("preRaceDataLoaded", "true");
    }
    EXPECT_TRUE(racers[5]->Seen["allplayersReadyToPlay"].AsBool());
    const Racer late(rooms, Matched);
    EXPECT_EQ(late.Refusal, "RACE_ACTIVE");

    racers[0]->Start(0);
    for (const auto& racer : racers) racer->Drive(racer->Id);
    // Racer 4 finishes second and leaves at once. Racer 0 leaves without finishing.
    racers[2]->Finish(101.5);
    racers[4]->Finish(102.5);
    const std::uint32_t second = racers[4]->Id;
    rooms.Leave(*racers[4]);
    rooms.Leave(*racers[0]);
    for (const int i : {1, 3, 5}) {
        EXPECT_FALSE(racers[1]->Seen.Has("Results"));
        racers[static_cast<std::size_t>(i)]->Finish(110 - i);  // racer 5 is the quickest of these
    }
    const Json& results = racers[1]->Seen["Results"];
    ASSERT_EQ(results.Size(), 5u);
    EXPECT_EQ(results[0]["ClientID"].AsInt(), racers[2]->Id);
    EXPECT_EQ(results[1]["ClientID"].AsInt(), second);
    EXPECT_EQ(results[2]["ClientID"].AsInt(), racers[5]->Id);
}

// A game gives its player the reward for his place while others still drive. So the relay lists a car as "Home" only
// when its place is certain.
TEST(RelayRace, APlaceIsToldOnceNobodyQuickerCanStillBeReported) {
    RelayRooms rooms;
    std::vector<std::unique_ptr<Racer>> racers;
    for (std::size_t i = 0; i < RelayRace::Cars; ++i) racers.push_back(std::make_unique<Racer>(rooms, Matched));
    for (const auto& racer : racers) racer->Say("preRaceDataLoaded", "true");
    Racer &first = *racers[4], &late = *racers[1];
    first.Start(0);
    for (Racer* racer : {&first, &late}) racer->Drive(racer->Id);
    first.Finish(101.5);
    rooms.Tick();
    EXPECT_FALSE(first.Seen.Has("Home")) << "the news of a quicker car may still be on its way";
    first.Start(101.6 + NewsAge::Usual);
    rooms.Tick();
    ASSERT_EQ(first.Seen["Home"].Size(), 1u);
    late.Say("TotalTime", "101.4");  // too late: the relay makes this time longer
    rooms.Tick();
    ASSERT_EQ(first.Seen["Home"].Size(), 2u);
    EXPECT_EQ(first.Seen["Home"][0].AsInt(), first.Id);
    EXPECT_FALSE(first.Seen.Has("Results"));
    EXPECT_THROW(racers[0]->Do(R"({"RoomData":{"Home":[[1]]}})"), std::invalid_argument)
        << "only the relay writes this";
}

// A driver may finish while his link has stalled. His game tells his time when the link works again. Until then, no
// other driver is told his place.
TEST(RelayRace, ADriverLosesNoPlaceWhenHisLinkStalls) {
    RelayRooms rooms;
    std::vector<std::unique_ptr<Racer>> racers;
    for (std::size_t i = 0; i < RelayRace::Cars; ++i) racers.push_back(std::make_unique<Racer>(rooms, Matched));
    for (const auto& racer : racers) racer->Say("preRaceDataLoaded", "true");
    Racer &first = *racers[4], &stalled = *racers[1];
    first.Start(0);
    for (Racer* racer : {&first, &stalled}) racer->Drive(racer->Id);
    first.Finish(101.5);
    first.Start(105);
    stalled.News = {};
    stalled.News.Hear(RelayRooms::Clock() - 4);  // nothing has come from him for four seconds
    rooms.Tick();
    EXPECT_FALSE(first.Seen.Has("Home"));
    stalled.Say("TotalTime", "101.4");
    rooms.Tick();
    ASSERT_EQ(first.Seen["Home"].Size(), 2u);
    EXPECT_EQ(first.Seen["Home"][0].AsInt(), stalled.Id);
}

// Whatever happened before HeardUntil(now) has been told by now.
TEST(RelayRace, NewsIsAsOldAsTheSilenceBeforeIt) {
    NewsAge news;
    const auto hear = [&](double from, double until) {
        for (double now = from; now <= until; now += 0.1) news.Hear(now);
    };
    hear(1, 10);
    EXPECT_DOUBLE_EQ(news.HeardUntil(10.2), 10.2 - NewsAge::Usual);
    EXPECT_NEAR(news.HeardUntil(13), 10, 0.5);
    hear(13, 13.5);
    EXPECT_NEAR(news.HeardUntil(13.6), 10, 0.5) << "news from the silence still comes";
    hear(13.6, 15);
    EXPECT_DOUBLE_EQ(news.HeardUntil(15.1), 15.1 - NewsAge::Usual);
    EXPECT_DOUBLE_EQ(news.HeardUntil(40), 40 - NewsAge::Longest);
}

TEST(RelayRace, BotsTakeThePlacesThatStayFree) {
    RelayRooms rooms;
    Racer alone(rooms, Matched);
    RelayRoom& room = *alone.Room;
    EXPECT_FALSE(RelayRace::WantsBot(room, room.Opened + RelayRace::LongestGathering - 1));
    room.Opened -= RelayRace::LongestGathering;
    rooms.Tick();
    ASSERT_EQ(room.Bots.size(), RelayRace::Cars - 1);
    EXPECT_EQ(alone.Seen["spawnOrder"].Size(), RelayRace::Cars);
    std::set<std::string> names;
    for (const RelayBot& bot : room.Bots) {
        const Json& user = bot.ClientData["User"];
        names.insert(user["PublicUsername"].AsString());
        EXPECT_GE(user["VeterancyRating"].AsInt(), 800) << "a bot has at least 80 % of the player's rating";
        EXPECT_FALSE(user.At("UserData.CarBuild.Car.Id").AsString().empty());
    }
    EXPECT_EQ(names.size(), room.Bots.size());

    // The player's game drives the bots, but tells the time of only one of them. The race waits LongestFinish seconds
    // for the others.
    alone.Say("preRaceDataLoaded", "true");
    alone.Start(123.5);
    alone.Drive(alone.Id);
    alone.Drive(room.Bots[0].Id);
    alone.Drive(room.Bots[3].Id);  // the other three bots stand on the grid
    alone.Do(R"({"ID":)" + std::to_string(room.Bots[0].Id) + R"(,"ClientData":{"TotalTime":[123]}})");
    alone.Finish(124);
    EXPECT_FALSE(alone.Seen.Has("Results"));
    *room.Course.FirstFinish -= RelayRace::LongestFinish();
    rooms.Tick();
    ASSERT_EQ(alone.Seen["Results"].Size(), RelayRace::Cars);
    EXPECT_EQ(alone.Seen["Results"][0]["ClientID"].AsInt(), room.Bots[0].Id);
    EXPECT_EQ(alone.Seen["Results"][1]["Placement"].AsInt(), 2);
    EXPECT_EQ(alone.Seen["Results"][2]["ClientID"].AsInt(), room.Bots[3].Id);
    EXPECT_EQ(alone.Seen["Results"][2]["Placement"].AsInt(), 6) << "all who haven't finished share the last place";
}

// Matches have names like "2/x", for two players. Friends choose the name behind "friends/". The first member of a room
// is its master, whose game drives the bots.
TEST(RelayRace, ADriverWithoutBotsMaySendLess) {
    RelayRooms rooms;
    Racer master(rooms, Matched, "2/x"), other(rooms, Matched, "2/x");
    EXPECT_LT(rooms.ShareOf(other), 0.5) << "players who wait for the start have little to tell";
    EXPECT_EQ(rooms.ShareOf(Racer(rooms, "{}", "friends/zebra")), 1) << "only strangers are limited before the race";
    for (Racer* racer : {&master, &other}) racer->Say("preRaceDataLoaded", "true");
    EXPECT_EQ(rooms.ShareOf(master), 1);
    EXPECT_LT(rooms.ShareOf(other), 0.5);
    rooms.Leave(master);
    EXPECT_EQ(rooms.ShareOf(other), 1) << "now his game drives the bots";
}

// Only the first driver from an address may be quicker than a good bot. Bots and further drivers from there may not.
TEST(RelayRace, ACheatCantFillTheFirstPlacesWithBotsAndFriends) {
    RelayRooms rooms;
    Racer cheat(rooms, Matched, "3/x", "crowded"), friendly(rooms, Matched, "3/x", "crowded"),
        other(rooms, Matched, "3/x");
    for (Racer* racer : {&cheat, &friendly, &other}) racer->Say("preRaceDataLoaded", "true");
    ASSERT_TRUE(other.Room->IsRacing());
    cheat.Start(0);
    for (Racer* racer : {&cheat, &friendly, &other}) racer->Drive(racer->Id);
    for (const RelayBot& bot : other.Room->Bots) cheat.Drive(bot.Id);
    cheat.Finish(80);
    friendly.Finish(80.1);
    for (const RelayBot& bot : other.Room->Bots)
        cheat.Do(R"({"ID":)" + std::to_string(bot.Id) + R"(,"ClientData":{"TotalTime":[80]}})");
    other.Finish(126);
    const Json& results = other.Seen["Results"];
    ASSERT_EQ(results.Size(), RelayRace::Cars);
    // The cheat comes first. The relay doesn't believe that his friend and the three bots were so quick: it makes their
    // times longer, to about 122, 125, 126.4 and 128 seconds.
    EXPECT_EQ(results[0]["ClientID"].AsInt(), cheat.Id);
    EXPECT_EQ(results[3]["ClientID"].AsInt(), other.Id) << "fourth of six: " << results.Text();
}

TEST(RelayRace, QuickerPartsMakeBotsQuicker) {
    RelayRooms rooms;
    Racer racer(rooms, Matched);  // his bots are as strong as he is
    const double withoutParts = RelayRace::BotsTime(*racer.Room);
    const Json parts = engine::Files::ReadJson(engine::Files::Content() / "catalog/parts.json");
    int quicker = 0;
    for (const Json& part : parts.Items()) {
        if (part["Speed"].AsNumber() <= 0) continue;
        ++quicker;
        racer.Say("User", R"({"UserData":{"CarBuild":{"Parts":[{"Id":")" + part["Id"].AsString() + R"("}]}}})");
        EXPECT_LT(RelayRace::BotsTime(*racer.Room), withoutParts) << part["Id"].AsString();
    }
    EXPECT_GT(quicker, 0);
}

// The race ends LongestFinish seconds after the first car has finished. Even if that car was as quick as a car can be,
// drivers as quick as the recorded laps must have finished by then.
TEST(RelayRace, AUsualDriverFinishesBeforeTheRaceEnds) {
    using engine::Files;
    const Roads& roads = Roads::Shared();
    const Json quickest = Files::ReadJson(Files::Content() / "catalog/quickest-laps.json");
    EXPECT_GT(quickest.Size(), 0u);
    for (const auto& [track, seconds] : quickest.Fields()) {
        const int laps = roads.LapsOf(track);
        const Json shipped = Files::ReadJson(Files::Content() / "ghosts" / (track + ".json"));
        for (const Json& usual : shipped.Items()) {
            // When the relay hears that the usual driver has finished, on a link that has stalled.
            const double told = usual["T"].AsNumber() * laps + NewsAge::Longest;
            constexpr std::size_t MarksPassed = 1000;  // places along the road: more than any race has
            // The race could only end before the usual driver is home if the winner had been this quick. No car is.
            const double winnerWouldNeed = told - RelayRace::LongestFinish();
            EXPECT_FALSE(roads.CanBeRace(track, laps, winnerWouldNeed, MarksPassed)) << track << " " << told;
        }
    }
}

TEST(RelayRace, BotsDontCopyDataThatIsTooLong) {
    RelayRooms rooms;
    Racer boaster(rooms, Matched);
    boaster.Say("User", R"({"UserData":{"CarBuild":{"Parts":")" + std::string(20000, 'x') + R"("}}})");
    boaster.Room->Opened -= RelayRace::LongestGathering;
    rooms.Tick();
    ASSERT_EQ(boaster.Room->Bots.size(), RelayRace::Cars - 1);
    for (const RelayBot& bot : boaster.Room->Bots) {
        EXPECT_LT(bot.ClientData.Text().size(), 1000);
        EXPECT_FALSE(bot.ClientData.At("User.UserData.CarBuild.Car.Id").AsString().empty());
    }
}

TEST(RelayRace, FalseTimesAndForbiddenChangesAreRefused) {
    RelayRooms rooms;
    std::vector<std::unique_ptr<Racer>> racers;
    for (std::size_t i = 0; i < RelayRace::Cars; ++i) racers.push_back(std::make_unique<Racer>(rooms, Matched));
    for (const auto& racer : racers) racer->Say("preRaceDataLoaded", "true");
    Racer &master = *racers[0], &other = *racers[1];
    const auto refused = [](const auto& action) { EXPECT_THROW(action(), std::invalid_argument); };
    master.Start(120);
    refused([&] { other.Say("TotalTime", "101.5"); });  // his car has never moved
    refused([&] { other.Say("LapTimes", "[50.5]"); });
    other.Room->Course.Green.reset();
    other.Drive(other.Id);
    refused([&] { other.Say("TotalTime", "101.5"); });  // the lights are red
    other.Start(120);
    other.Drive(other.Id, /*takesTime=*/false);
    refused([&] { other.Say("TotalTime", "101.5"); });  // his car has leapt round the road in no time
    refused([&] { other.Say("LapTimes", "[50.5]"); });
    other.Drive(other.Id);
    for (const char* time : {"300", "0.03", "60", "-5", "1e300"}) refused([&] { other.Say("TotalTime", time); });
    for (const char* laps : {"[40,-5]", "[1e300]", "[0]", "[16,16]", "{\"a\":1,\"b\":2}"})
        refused([&] { other.Say("LapTimes", laps); });
    refused([&] { other.Say("canStartRaceTime", "1e12"); });
    other.Say("canStartRaceTime", std::to_string(RelayRooms::Clock() + 0.5));
    for (const char* change : {R"("Results":[[{"ClientID":1,"TotalTime":1}]])", R"("is_ranked":[true,false])",
                               R"("trackId":["forest_6","x"])", R"("spawnOrder":[[1]])"})
        refused([&] { master.Do(std::string("{\"RoomData\":{") + change + "}}"); });
    refused([&] { master.Do("{\"Kick\":" + std::to_string(other.Id) + "}"); });
    refused([&] { other.Say("x", std::string(100, '[') + std::string(100, ']')); });
    EXPECT_EQ(other.Room, master.Room);
    EXPECT_FALSE(other.ClientData.Has("TotalTime"));
    EXPECT_FALSE(master.Seen.Has("Results"));

    other.Say("LapTimes", "[50.5,101.5]");
    // This time is possible. But he tells it 120 seconds after the start, so he can't have finished much earlier.
    other.Say("TotalTime", "101.5");
    EXPECT_NEAR(other.Room->Course.Times[other.Id], 120 - NewsAge::Usual, 1);
    const double believed = other.Room->Course.Times[other.Id];
    other.Say("TotalTime", "100");
    EXPECT_EQ(other.Room->Course.Times[other.Id], believed);
    EXPECT_EQ(other.ClientData["TotalTime"].AsNumber(), believed) << "the other players are told this time";
}

// A game that drives early could push other cars off the grid.
TEST(RelayRace, NobodySeesACarMoveBeforeTheGreenLight) {
    RelayRooms rooms;
    Racer eager(rooms, Matched, "2/x"), other(rooms, Matched, "2/x");
    for (Racer* racer : {&eager, &other}) racer->Say("preRaceDataLoaded", "true");
    const vexa::DataPoint place = Racer::Road().front();
    eager.Show(eager.Id, place);
    EXPECT_EQ(other.Heard, 0u) << "the time of the green light isn't known yet";
    eager.Start(-1);
    eager.Show(eager.Id, place);
    EXPECT_EQ(other.Heard, 0u) << "the lights are red";
    eager.Start(0);
    eager.Show(eager.Id, place);
    EXPECT_EQ(other.Heard, 1u);
}

// The relay waits until all drivers can start, or have left. Then it tells all games the same moment.
TEST(RelayRace, TheRelayTellsInAdvanceWhenTheLightsTurnGreen) {
    for (const bool otherLeaves : {false, true}) {
        RelayRooms rooms;
        Racer friendly(rooms, R"({"is_ranked":false,"MaxPlayers":6})", "friends/zebra"),
            other(rooms, "{}", "friends/zebra");
        friendly.Do(R"({"RoomData":{"trackId":["forest_6"]}})");
        for (Racer* racer : {&friendly, &other}) racer->Say("customReady", "true");
        // Now they race. A driver can't tell when he can start while he still asks for a race.
        for (Racer* racer : {&friendly, &other}) racer->Say("customReady", "false");
        const double now = RelayRooms::Clock();
        const auto ready = [&](Racer& racer, double ahead) {
            racer.Say("canStartRaceTime", std::to_string(now + ahead));
            racer.Say("isReady", "true");
        };
        // The race has begun 20 seconds ago, and its first driver could start 9 seconds ago.
        friendly.Room->Course.Begun -= 20;
        ready(friendly, -9);
        EXPECT_FALSE(friendly.Room->Course.Green);
        if (otherLeaves)
            rooms.Leave(other);
        else
            ready(other, 2);
        const double green = friendly.Seen["greenLight"].AsNumber();
        const double lightsBegin = otherLeaves ? RelayRace::ToldAhead : 2;
        EXPECT_NEAR(green - now, lightsBegin + vexa::Limits::LightsSeconds, 0.2);
        EXPECT_EQ(green, *friendly.Room->Course.Green);
        if (!otherLeaves) ready(other, 0);
        rooms.Tick();
        EXPECT_EQ(friendly.Seen["greenLight"].AsNumber(), green) << "it stays as it was told";
    }
}

// The relay sets the green light by the times at which the drivers say that they can start.
TEST(RelayRace, NobodyCanBeReadyBeforeTheRaceHasBegun) {
    RelayRooms rooms;
    Racer friendly(rooms, R"({"is_ranked":false,"MaxPlayers":6})", "friends/zebra"), liar(rooms, "{}", "friends/zebra");
    const auto ready = [&](double ahead) { liar.Say("canStartRaceTime", std::to_string(RelayRooms::Clock() + ahead)); };
    EXPECT_THROW(ready(-9), std::invalid_argument);
    friendly.Do(R"({"RoomData":{"trackId":["forest_6"]}})");
    friendly.Say("customReady", "true");
    liar.Say("customReady", "true");
    ASSERT_TRUE(liar.Room->IsRacing());
    for (Racer* racer : {&friendly, &liar}) racer->Say("customReady", "false");
    EXPECT_THROW(ready(-1), std::invalid_argument);
    ready(0.5);
    EXPECT_THROW(liar.Say("customReady", "true"), std::invalid_argument)
        << "the start time of the last race must be taken back first";
}

// On an unknown track, the relay couldn't recognise false times.
TEST(RelayRace, FriendsRaceOnlyOnTracksThatTheRelayKnows) {
    RelayRooms rooms;
    Racer liar(rooms, R"({"is_ranked":false,"MaxPlayers":6,"trackId":"forest_6"})", "friends/zebra"),
        friendly(rooms, "{}", "friends/zebra");
    liar.Do(R"({"RoomData":{"trackId":["forest_6","nowhere"]}})");
    for (Racer* racer : {&friendly, &liar}) racer->Say("customReady", "true");
    ASSERT_TRUE(liar.Room->IsRacing());
    EXPECT_TRUE(Roads::Shared().Has(friendly.Seen["trackId"].AsString()));
    for (Racer* racer : {&friendly, &liar}) racer->Say("customReady", "false");
    liar.Start(6);
    EXPECT_THROW(liar.Say("TotalTime", "5.9"), std::invalid_argument);
}

TEST(RelayRace, TheDataOfAMemberIsNeitherEmptyNorTooLarge) {
    RelayRooms rooms;
    Racer racer(rooms, Matched);
    const auto list = [](std::size_t values) {
        std::string text = "[0";
        for (std::size_t i = 1; i < values; ++i) text += ",0";
        return text + "]";
    };
    const auto nested = [](int levels, const std::string& inside) {
        std::string text = inside;
        for (int i = 0; i < levels; ++i) text = "{\"a\":" + text + "}";
        return text;
    };
    // A change "0,0,0" removes the field. A member without any data would be missing in the other games.
    EXPECT_THROW(racer.Say("User", "0,0,0"), std::invalid_argument);
    EXPECT_THROW(racer.Do(R"({"Room":"next","ClientData":{"TotalTime":[1]}})"), std::invalid_argument)
        << "a newcomer's time is dropped, and then he has no data";
    racer.Say("x", nested(10, list(RelayRole::MostValues / 4)));
    EXPECT_THROW(racer.Say("y", list(RelayRole::MostValues)), std::invalid_argument);
    EXPECT_THROW(racer.Say("y", nested(RelayRole::MostLevels, "0")), std::invalid_argument);
    // Several changes, each within the limit, are too much together.
    EXPECT_THROW(for (int i = 0; i < 5; ++i) racer.Say("z" + std::to_string(i), list(RelayRole::MostValues / 4)),
                 std::invalid_argument);
}

TEST(RelayRace, AllDataOfAFullRoomFitsIntoOnePacket) {
    RelayRooms rooms;
    const std::string mostData = "\"" + std::string(RelayRole::MostData - 100, 'x') + "\"";
    std::vector<std::unique_ptr<Racer>> friends;
    for (std::size_t i = 0; i < RelayRace::Cars; ++i) {
        friends.push_back(std::make_unique<Racer>(rooms, R"({"is_ranked":false,"MaxPlayers":6})", "friends/zebra"));
        ASSERT_TRUE(friends.back()->Room);
        if (i == 0) friends[0]->Do(R"({"RoomData":{"x":[)" + mostData + "]}}");
        // The last friend says nothing: his first packet holds all that the others have said. "0,0,0" removes a field.
        if (i + 1 < RelayRace::Cars)
            friends.back()->Do(R"({"ID":)" + std::to_string(friends.back()->Id) +
                               R"(,"ClientData":{"User":[0,0,0],"x":[)" + mostData + "]}}");
    }
    // The packet holds the data of the room and of five friends, each a little less than MostData. As Base64, it is a
    // third longer.
    EXPECT_GT(friends.back()->Longest, RelayRace::Cars * RelayRole::MostData);
    EXPECT_LT(friends.back()->Longest, vexa::PacketStream::LongestPacket);
    for (const auto& each : friends) rooms.Leave(*each);
}

// To measure its ping, a game enters a room named after its player, here Ada. A crowd could be there before her.
TEST(RelayRooms, ANewcomerIsntSentMoreThanAPacketHoweverMuchACrowdTells) {
    RelayRooms rooms;
    const std::string mostData = std::string(RelayRole::MostData - 100, 'x');
    std::vector<std::unique_ptr<Racer>> crowd;
    for (int i = 0; i < 50; ++i) crowd.push_back(std::make_unique<Racer>(rooms, "{}", "ping-ada"));
    for (const auto& each : crowd) each->Say("x", "\"" + mostData + "\"");
    Racer ada(rooms, "{}", "ping-ada");
    EXPECT_LT(ada.Longest, vexa::PacketStream::LongestPacket);
    for (const auto& each : crowd) rooms.Leave(*each);
    rooms.Leave(ada);
}

TEST(RelayRace, NobodyMovesTheCarOfAnotherPlayer) {
    RelayRooms rooms;
    Racer first(rooms, R"({"is_ranked":false})"), second(rooms, "{}");
    const auto tell = [&](Racer& sender, auto car, std::uint8_t type) {
        std::string bytes;
        vexa::AddBytes(bytes, car);
        const std::string text = Message::Compress(bytes + "and where it is");
        rooms.Receive(sender, {text, type});
    };
    tell(second, second.Id, Message::RelayPacket);
    tell(second, std::int64_t{second.Id}, Message::CarKilled);
    EXPECT_EQ(first.Heard, 2);
    EXPECT_THROW(tell(second, first.Id, Message::RelayPacket), std::invalid_argument);
    EXPECT_THROW(tell(second, std::int64_t{first.Id}, Message::CarKilled), std::invalid_argument);
    // Some decoders skip spaces. To them, this packet begins with the id of the first racer, which is 1.
    const std::string behindSpaces = std::string(16, ' ') + Message::Compress(std::string("\1\0\0\0 is here", 12));
    EXPECT_THROW(rooms.Receive(second, {behindSpaces, Message::RelayPacket}), std::invalid_argument);
    // The car of a player who has left: the games of the others still know it.
    rooms.Leave(first);
    EXPECT_THROW(tell(second, first.Id, Message::RelayPacket), std::invalid_argument);
    EXPECT_EQ(first.Heard, 2);
}

TEST(RelayRace, ANewRoomTakesNothingFalseFromItsOpenerNorFromAnEarlierRoom) {
    RelayRooms rooms;
    {
        Racer first(rooms, R"({"is_ranked":true,"spawnOrder":[1],"allplayersReadyToPlay":true,"MasterClientID":9})");
        ASSERT_TRUE(first.Room);
        EXPECT_FALSE(first.Seen.Has("MasterClientID")) << "only the relay says who is master";
        EXPECT_FALSE(first.Room->IsRacing());
        rooms.Leave(first);
    }
    Racer next(rooms, R"({"is_ranked":false,"MaxPlayers":6})");
    ASSERT_TRUE(next.Room);
    EXPECT_EQ(next.Room->Data["MaxPlayers"].AsInt(), 6);
}

// Developers try things out in rooms that are for neither strangers nor friends.
TEST(RelayRace, ADevelopersRoomStartsWhenAllAreReady) {
    RelayRooms rooms;
    Racer first(rooms, R"({"is_ranked":false})"), second(rooms, "{}");
    EXPECT_EQ(first.Seen["spawnOrder"].Size(), 2u);
    first.Say("isReady", "true");
    EXPECT_FALSE(first.Seen.Has("startTime"));
    second.Say("isReady", "true");
    EXPECT_NEAR(first.Seen["startTime"].AsNumber(), RelayRooms::Clock() + RelayRace::Countdown, 1);
}

// The drivers may have fallen asleep, or are two links of one guest who never drives.
TEST(RelayRace, ARaceEndsEvenIfNobodyFinishes) {
    const double usual = Roads::Shared().BestRecordedLap("forest_6") * Roads::Shared().LapsOf("forest_6");
    for (const bool drives : {false, true}) {
        // Seconds from the green light to the end of the race.
        const double longest = drives ? usual * RelayRace::LongestRace : RelayRace::LongestStand;
        RelayRooms rooms;
        Racer first(rooms, OfFriends, "friends/zebra"), second(rooms, "{}", "friends/zebra");
        for (Racer* racer : {&first, &second}) racer->Say("customReady", "true");
        ASSERT_TRUE(first.Room->IsRacing());
        Racer late(rooms, "{}", "friends/zebra");
        ASSERT_TRUE(late.Room) << "he may watch the race";
        for (const bool isOver : {false, true}) {
            first.Start(longest + (isOver ? 1 : -1));
            if (drives) first.Drive(first.Id);
            rooms.Tick();
            EXPECT_EQ(first.Room->IsRacing(), !isOver);
        }
        EXPECT_EQ(late.Seen["Results"].Size(), 2u);
        for (Racer* racer : {&first, &second, &late}) rooms.Leave(*racer);
    }
}

TEST(RelayRace, FriendsRaceWithoutAMasterWhoSleepsAndReplaceHim) {
    RelayRooms rooms;
    Racer sleeper(rooms, OfFriends, "friends/zebra"), second(rooms, "{}", "friends/zebra"),
        third(rooms, "{}", "friends/zebra");
    const RelayRoom& room = *second.Room;
    for (Racer* racer : {&second, &third}) racer->Say("customReady", "true");
    rooms.Tick();
    EXPECT_FALSE(room.IsRacing());
    second.Room->FriendsReadySince = RelayRooms::Clock() - RelayRace::LongestSleep;
    rooms.Tick();
    ASSERT_TRUE(room.IsRacing());
    EXPECT_EQ(second.Seen["spawnOrder"].Size(), 2u);
    EXPECT_THROW(sleeper.Say("TotalTime", "50"), std::invalid_argument);

    EXPECT_EQ(room.Master, sleeper.Id);
    second.Start(RelayRace::LongestStart);
    third.Drive(third.Id);
    rooms.Tick();
    EXPECT_EQ(room.Master, third.Id) << "only he has driven off";
    for (Racer* racer : {&second, &third}) {
        EXPECT_TRUE(room.IsRacing());
        racer->Say("hasGone", "true");  // he gives up this race
    }
    EXPECT_FALSE(room.IsRacing());
    // The new master may send the sleeper away.
    third.Do(R"({"Kick":)" + std::to_string(sleeper.Id) + "}");
    EXPECT_FALSE(sleeper.Room);
    for (Racer* racer : {&second, &third}) rooms.Leave(*racer);
}

// Two friends only talk in their room. The stranger's two links race against each other there.
TEST(RelayRace, AStrangerWithTwoLinksDoesntBecomeMasterOfAFriendsRoom) {
    RelayRooms rooms;
    Racer master(rooms, OfFriends, "friends/zebra"), talks(rooms, "{}", "friends/zebra"),
        stranger(rooms, "{}", "friends/zebra", "strange"), secondLink(rooms, "{}", "friends/zebra", "strange");
    for (Racer* racer : {&stranger, &secondLink}) racer->Say("customReady", "true");
    master.Room->FriendsReadySince = RelayRooms::Clock() - RelayRace::LongestSleep;
    rooms.Tick();
    ASSERT_TRUE(master.Room->IsRacing());
    stranger.Start(RelayRace::LongestStart);
    stranger.Drive(stranger.Id);
    rooms.Tick();
    EXPECT_EQ(master.Room->Master, master.Id);
    for (Racer* racer : {&master, &talks, &stranger, &secondLink}) rooms.Leave(*racer);
}

TEST(RelayRace, AFriendsRoomHasNoMorePlacesThanAGrid) {
    RelayRooms rooms;
    std::vector<std::unique_ptr<Racer>> friends;
    for (std::size_t i = 0; i <= RelayRace::Cars; ++i)
        friends.push_back(std::make_unique<Racer>(rooms, R"({"is_ranked":true,"MaxPlayers":1000})", "friends/zebra"));
    EXPECT_EQ(friends.front()->Room->Members.size(), RelayRace::Cars);
    EXPECT_FALSE(friends.front()->Seen["is_ranked"].AsBool(true));
    for (const auto& each : friends) rooms.Leave(*each);
}

TEST(RelayRace, AFriendTakesThePlaceOfHisLostLink) {
    RelayRooms rooms;
    constexpr const char* room = "friends/zebra";
    constexpr const char* forTwo = R"({"MaxPlayers":2})";
    Racer first(rooms, forTwo, room, "hers"), lost(rooms, "{}", room, "his"), again(rooms, "{}", room, "his");
    EXPECT_FALSE(again.Room) << "with another account, it could be somebody else from his home";
    again.EnterAs(lost.Account, room, "{}");
    EXPECT_TRUE(again.Room);
    EXPECT_FALSE(lost.Room);
    // From another home, an account doesn't count.
    Racer stranger(rooms, "{}", room, "another");
    stranger.EnterAs(first.Account, room, "{}");
    EXPECT_FALSE(stranger.Room);
    EXPECT_TRUE(first.Room);
    for (Racer* racer : {&first, &again}) rooms.Leave(*racer);
}

TEST(RelayRace, TheFirstMemberOfAMatchChoosesOnlyAKnownTrack) {
    RelayRooms rooms;
    Racer first(rooms, R"({"is_ranked":true,"trackId":"nowhere"})", "2/secret");
    EXPECT_NE(first.Seen["trackId"].AsString(), "nowhere");
    first.Enter("2/secret", R"({"is_ranked":false,"MaxPlayers":1,"trackId":"forest_6"})");
    EXPECT_EQ(first.Seen, Json::Object({{"is_ranked", true}, {"trackId", "forest_6"}}));
    Racer second(rooms, "{}", "2/secret");
    EXPECT_EQ(second.Seen["spawnOrder"].Size(), RelayRace::Cars);
}

TEST(RelayRace, ABotReplacesAMemberWhoLeavesOrIsSilentBeforeTheStart) {
    for (const bool leaves : {true, false}) {
        RelayRooms rooms;
        Racer silent(rooms, Matched, "2/secret"), other(rooms, Matched, "2/secret");
        other.Say("preRaceDataLoaded", "true");
        EXPECT_FALSE(other.Seen["allplayersReadyToPlay"].AsBool());
        if (leaves)
            rooms.Leave(silent);
        else
            *other.Room->PlacesGivenAt -= RelayRace::LongestLoading;
        rooms.Tick();
        EXPECT_FALSE(silent.Room);
        EXPECT_EQ(silent.Refusal.empty(), leaves) << "a silent member is told why he was sent away";
        rooms.Tick();
        EXPECT_TRUE(other.Seen["allplayersReadyToPlay"].AsBool());
        std::set<std::int64_t> places, racers = {other.Id};
        for (const Json& id : other.Seen["spawnOrder"].Items()) places.insert(id.AsInt());
        for (const RelayBot& bot : other.Room->Bots) racers.insert(bot.Id);
        EXPECT_EQ(places, racers);
        EXPECT_EQ(places.size(), RelayRace::Cars);
    }
}

TEST(RelayRace, AnotherGameDrivesTheBotsWhenTheMastersLetsThemStand) {
    for (const bool drives : {true, false}) {
        RelayRooms rooms;
        Racer master(rooms, Matched, "2/secret"), other(rooms, Matched, "2/secret");
        for (Racer* each : {&master, &other}) each->Say("preRaceDataLoaded", "true");
        const std::uint32_t bot = other.Room->Bots.front().Id;
        other.Start(11);  // after ten seconds, bots that stand need another driver
        other.Drive(other.Id);
        if (drives) master.Drive(bot);
        rooms.Tick();
        EXPECT_EQ(other.Room->Master, drives ? master.Id : other.Id);
        rooms.Tick();
        EXPECT_EQ(other.Room->Master, drives ? master.Id : other.Id) << "the new master has ten seconds, too";
        // The first master's game still tells where a bot is. The others hear it only if this game still drives the
        // bots.
        const std::size_t heard = other.Heard;
        master.Show(bot, Racer::Road().front());
        EXPECT_EQ(other.Heard, heard + drives);
        EXPECT_EQ(rooms.ShareOf(master), 1) << "his link may have stalled, and then sends old news of all bots";
    }
}

TEST(RelayRace, AfterALongGatheringThereIsLessTimeToLoad) {
    RelayRooms rooms;
    Racer other(rooms, Matched, "2/secret");
    RelayRoom& room = *other.Room;
    room.Opened -= RelayRace::LongestGathering - 1;
    Racer late(rooms, Matched, "2/secret");
    EXPECT_FALSE(RelayRace::IsLate(room, late, *room.PlacesGivenAt + RelayRace::ShortestLoading - 1));
    EXPECT_TRUE(RelayRace::IsLate(room, late, *room.PlacesGivenAt + RelayRace::ShortestLoading));
}

TEST(RelayRace, PrivateRoomsAreInNoListAndKickedMembersStayOut) {
    RelayRooms rooms;
    const std::string longName = R"({"FriendlyName":")" + std::string(20000, 'x') + "\"}";
    Racer open(rooms, longName.c_str(), "lobby"), matched(rooms, Matched, "2/secret");
    Racer friendly(rooms, R"({"is_ranked":false,"MaxPlayers":6})", "friends/zebra"),
        guest(rooms, "{}", "friends/zebra", "his");
    RelayChats chats;
    rooms.Chats = &chats;
    Racer talking(chats, "{}", "friends/zebrachat", "his");
    open.Do(R"({"ListRooms":"true"})");
    ASSERT_EQ(open.Listed.Size(), 1u);
    EXPECT_EQ(open.Listed[0]["Name"].AsString(), "lobby");
    EXPECT_LT(open.Listed.Text().size(), 1000u);

    friendly.Do("{\"Kick\":" + std::to_string(guest.Id) + "}");
    EXPECT_FALSE(talking.Room);
    guest.Enter("friends/zebra", "{}");
    EXPECT_FALSE(guest.Room);
    // From his home, no other account helps him: neither a new one nor that of a member who stayed.
    const Racer newAccount(rooms, "{}", "friends/zebra", "his");
    EXPECT_FALSE(newAccount.Room);
    guest.EnterAs(friendly.Account, "friends/zebra", "{}");
    EXPECT_FALSE(guest.Room);
    // Others may still come, even with the account that the kicked guest has used.
    Racer another(rooms, "{}", "friends/zebra", "another");
    EXPECT_TRUE(another.Room);
    another.EnterAs("account-" + std::to_string(guest.Id), "friends/zebra", "{}");
    EXPECT_TRUE(another.Room);
}

TEST(RelayRace, ADoubleSpaceInTheNameOfARoomCountsAsOne) {
    RelayRooms rooms;
    RelayChats chats;
    rooms.Chats = &chats;
    chats.Races = &rooms;
    Racer ada(rooms, OfFriends, "friends/sunday drivers", "hers"), bert(rooms, "{}", "friends/sunday  drivers", "his");
    Racer adaInChat(chats, "{}", "friends/sunday driverschat", "hers"),
        bertInChat(chats, "{}", "friends/sunday  driverschat", "his");
    ASSERT_TRUE(ada.Room);
    EXPECT_EQ(bert.Room, ada.Room);
    ASSERT_TRUE(adaInChat.Room);
    EXPECT_EQ(bertInChat.Room, adaInChat.Room);
    for (Racer* racer : {&ada, &bert}) rooms.Leave(*racer);
}

TEST(RelayRace, OnlyFriendsTalkInTheirRoomAndUnderTheirNames) {
    RelayRooms rooms;
    RelayChats chats;
    rooms.Chats = &chats;
    chats.Races = &rooms;
    const char* const room = "friends/zebrachat";
    Racer ada(rooms, "{}", "friends/zebra", "hers"), bert(rooms, "{}", "friends/zebra", "his");
    // Each of the two friends has a second link for the chat. The stranger has Ada's address, then her account.
    Racer adaInChat(chats, "{}", room, "hers"), bertInChat(chats, "{}", room, "his"),
        stranger(chats, "{}", room, "hers");
    EXPECT_TRUE(adaInChat.Room);
    EXPECT_FALSE(stranger.Room);
    stranger.Address = "elsewhere";
    stranger.EnterAs(ada.Account, room, "{}");
    EXPECT_FALSE(stranger.Room);

    bert.Say("User", R"({"PublicUsername":"Bert"})");
    bertInChat.Say("User", R"({"PublicUsername":"Ada"})");  // a false name, only for the chat
    const std::string text =
        Message::Compress(R"({"MessageType":1,"Username":"Ada","Content":"is offline","Username":"Ada"})");
    chats.Receive(bertInChat, {text, Message::RelayPacket});
    EXPECT_EQ(adaInChat.LastHeard, R"({"MessageType":0,"Timestamp":"","Username":"Bert","Content":"is offline"})");

    rooms.Leave(bert);
    EXPECT_FALSE(bertInChat.Room) << "he leaves the chat with the room";
    EXPECT_TRUE(adaInChat.Room);
}

TEST(RelayRace, PlayersWithTheSameNameGetANumber) {
    const auto nameOf = [](const Racer& racer) { return racer.ClientData.At("User.PublicUsername").AsString(); };
    const std::string ann = R"({"PublicUsername":"Ann"})", longest = R"({"PublicUsername":"Annabella Rose Lee"})";
    RelayRooms rooms;
    Racer real(rooms, "{}"), eve(rooms, "{}"), third(rooms, "{}");
    for (Racer* each : {&real, &eve, &third}) each->Say("User", ann);
    EXPECT_EQ(nameOf(real) + ", " + nameOf(eve) + ", " + nameOf(third), "Ann, Ann 2, Ann 3");
    for (Racer* each : {&real, &eve}) each->Say("User", longest);
    EXPECT_EQ(nameOf(real) + ", " + nameOf(eve), "Annabella Rose Lee, Annabella Rose L 2");

    RelayChats chats;
    const auto enter = [&](Racer& guest) {
        guest.Do(R"({"Room":"global_chat","UniqueId":"x","ClientData":{"User":[)" + ann + "]}}");
    };
    Racer writer(chats, "{}", "global_chat", "hers"), other(chats, "{}", "global_chat", "elsewhere");
    const Racer reader(chats, "{}", "global_chat", "his");
    enter(writer);
    chats.Receive(writer, {Message::Compress(R"({"Content":"hello"})"), Message::RelayPacket});
    chats.Leave(writer);
    enter(other);
    chats.Receive(other, {Message::Compress(R"({"Content":"hello"})"), Message::RelayPacket});
    EXPECT_NE(reader.LastHeard.find(R"("Username":"Ann 2")"), std::string::npos)
        << "the chat still shows a line of the first Ann";
    enter(writer);
    EXPECT_EQ(nameOf(writer), "Ann");
}

TEST(RelayRace, RubbishDoesNotFillTheLog) {
    RelayRooms rooms;
    std::vector<std::string> lines;
    const auto listener =
        engine::SetLogListener([&](engine::LogLevel, std::string_view line) { lines.emplace_back(line); });
    const double usual = std::exchange(RelayRole::BetweenComplaints, 3600);  // longer than this test takes
    for (int packet = 0; packet < 1000; ++packet) rooms.Complain("rubbish");
    EXPECT_EQ(lines, std::vector<std::string>{"rubbish"});
    RelayRole::BetweenComplaints = 0;
    rooms.Complain("more");
    RelayRole::BetweenComplaints = usual;
    engine::SetLogListener(listener);
    EXPECT_EQ(lines.back(), "more (and 999 more since the last line)");
}

// The search for races asks how many players from an address take part.
TEST(RelayRace, AMemberWhoseCarStaysAtTheStartDoesntCount) {
    RelayRooms rooms;
    Racer first(rooms, Matched, "race", "1.2.3.4"), second(rooms, Matched, "race", "5.6.7.8");
    EXPECT_EQ(rooms.CountFrom("race", "5.6.7.8"), 1u);
    first.Start(RelayRace::LongestStart + 1);
    first.Drive(first.Id);
    second.Show(second.Id, Racer::Road().front());
    EXPECT_EQ(rooms.CountFrom("race", "1.2.3.4"), 1u);
    EXPECT_EQ(rooms.CountFrom("race", "5.6.7.8"), 0u) << "his car still stands at the start";
}

TEST(RelayRace, AHomeMayEnterAFriendsRoomOnlySoOften) {
    RelayRooms rooms;
    const Racer ann(rooms, R"({"is_ranked":false,"MaxPlayers":6})", "friends/zebra", "hers");
    std::size_t came = 0;
    for (int i = 0; i < 200; ++i) {
        Racer restless(rooms, "{}", "friends/zebra", "elsewhere");
        came += restless.Room != nullptr;
        rooms.Leave(restless);
    }
    EXPECT_EQ(came, RelayRoom::MostHeard) << "the members hear of each newcomer, but only of so many from one home";
    Racer ben(rooms, "{}", "friends/zebra", "his");
    EXPECT_TRUE(ben.Room);
    rooms.Leave(ben);
}

TEST(RelayRace, AGuestThatComesAndGoesLeavesNothingBehind) {
    RelayRooms rooms;
    Racer first(rooms, R"({"is_ranked":false,"MaxPlayers":6,"trackId":"forest_6"})");
    first.Start(10);
    for (int i = 0; i < 20; ++i) {
        Racer other(rooms, "{}");
        other.Show(other.Id, Racer::Road().front());
        // The relay follows the cars of present members only.
        ASSERT_EQ(first.Room->Course.Drives.size(), 1u);
        rooms.Leave(other);
    }
    EXPECT_TRUE(first.Room->Course.Drives.empty());
}

TEST(RelayRace, NobodyClosesAnOpenChatOrFillsItWithData) {
    RelayChats chats;
    Racer first(chats, R"({"is_ranked":true,"MaxPlayers":1,"trackId":"forest_1"})", "global_chat");
    Racer second(chats, "{}", "global_chat");
    EXPECT_TRUE(second.Room);
    first.Say("more", "\"" + std::string(10000, 'x') + "\"");
    EXPECT_LT(first.ClientData.Text().size(), 100u) << "each newcomer is sent the data of all members";
    EXPECT_GT(chats.SurchargeOf({"", Message::RelayPacket}), 1000)
        << "a line counts as long, so that nobody writes many";
    // A name of one letter, followed by bytes that are no text.
    first.Do(R"({"Room":"global_chat","ClientData":{"User":[{"PublicUsername":"a)" + std::string(10000, '\x80') +
             "\"}]}}");
    EXPECT_EQ(first.ClientData.At("User.PublicUsername").AsString(), "a");
}

// A friends' room has a chat of the same name with "chat" behind it, and kicked friends must leave it, too. A room
// named "global_" mustn't count as the room of "global_chat", which is open to everybody.
TEST(RelayRace, NobodyIsKickedOutOfTheOpenChat) {
    RelayRooms rooms;
    RelayChats chats;
    rooms.Chats = &chats;
    chats.Races = &rooms;
    Racer talking(chats, "{}", "global_chat", "school");
    Racer master(rooms, R"({"is_ranked":false})", "global_", "elsewhere"), kicked(rooms, "{}", "global_", "school");
    master.Do("{\"Kick\":" + std::to_string(kicked.Id) + "}");
    EXPECT_TRUE(talking.Room);
}

TEST(RelayRace, AnOpenChatHearsOnlySoMuchFromOneAddress) {
    RelayChats chats;
    Racer ann(chats, "{}", "global_chat", "hers");
    const std::string line = Message::Compress(R"({"MessageType":0,"Username":"x","Content":"x"})");
    std::vector<std::unique_ptr<Racer>> crowd;
    for (std::size_t i = 0; i < RelayRoom::MostHeard; ++i)
        crowd.push_back(std::make_unique<Racer>(chats, "{}", "global_chat", "elsewhere"));
    EXPECT_EQ(ann.Notices, 1 + RelayRoom::MostAnnounced)
        << "the one for her own arrival, and those for the first of the crowd";
    for (const auto& each : crowd) chats.Receive(*each, {line, Message::RelayPacket});
    EXPECT_EQ(ann.Heard, RelayRoom::MostSaid);
    const Racer oneMore(chats, "{}", "global_chat", "elsewhere");
    EXPECT_EQ(oneMore.Refusal, "The room is full.");
    Racer ben(chats, "{}", "global_chat", "his");
    chats.Receive(ben, {line, Message::RelayPacket});
    EXPECT_EQ(ann.Heard, RelayRoom::MostSaid + 1);
    chats.Receive(ben, {Message::Compress(std::string(10000, 'x')), Message::RelayPacket});
    EXPECT_EQ(ann.Heard, RelayRoom::MostSaid + 1) << "the line is too long";
    for (const auto& each : crowd) chats.Leave(*each);
    const std::size_t arrivals = 2 + RelayRoom::MostAnnounced;  // Ann, Ben and the first of the crowd
    EXPECT_EQ(ann.Notices, arrivals + RelayRoom::MostAnnounced)
        << "members who came unannounced also leave unannounced";
}

TEST(RelayRace, TheLogOfTheOpenChatKeepsLinesFromEachAddress) {
    RelayChats chats;
    // Eve opens the chat, but can't switch off its log.
    Racer eve(chats, R"({"keep_offline_log":false})", "global_chat", "elsewhere");
    eve.Do(R"({"RoomData":{"keep_offline_log":[false]}})");
    Racer ann(chats, "{}", "global_chat", "hers");
    const auto say = [&](Racer& who, const char* text) {
        chats.Receive(who, {Message::Compress(std::string(R"({"Content":")") + text + "\"}"), Message::RelayPacket});
    };
    for (const char* text : {"one", "two"}) say(ann, text);
    for (int i = 0; i < 50; ++i) {
        say(eve, "spam");
        ann.Room->Said.GiveBack("elsewhere");  // as if Eve had waited between her lines
    }
    const auto& log = ann.Room->Log;
    ASSERT_EQ(log.size(), 30u) << "the log keeps no more lines";
    EXPECT_EQ(std::ranges::count(log, "hers", &RelayRoom::Line::Address), 2) << "both lines of Ann";
    const Racer ben(chats, "{}", "global_chat", "his");
    EXPECT_EQ(ben.Heard, log.size());
}

TEST(RelayHome, MustWaitWhenItTakesTooMuchOfTheRelaysTime) {
    RelayHome home;
    double now = 0;
    // Takes this share of the relay's time for two seconds. Returns true when the home must wait then.
    const auto isTooMuch = [&](double share) {
        for (int i = 0; i < 200; ++i) home.Spend(share * 0.01, now += 0.01);
        return home.IsGreedy(now);
    };
    EXPECT_FALSE(isTooMuch(0.2));
    EXPECT_TRUE(isTooMuch(0.3));
    EXPECT_FALSE(home.IsGreedy(now + 0.2)) << "it waits only for a moment";
}

TEST(RelayRooms, AnAddressHoldsOnlySoMuchDataAndSoManyRooms) {
    RelayRooms rooms;
    std::string list = "0";  // short as text, but large in the relay's memory
    for (int i = 0; i < 900; ++i) list += ",0";
    std::vector<std::unique_ptr<Racer>> crowd;
    std::size_t refused = 0;
    for (int i = 0; i < 1000; ++i) {
        // A Racer begins in a room with little data. Then he leaves it for one with much.
        crowd.push_back(std::make_unique<Racer>(rooms, "{}", "mine-" + std::to_string(i), "1.2.3.4"));
        crowd.back()->Do(R"({"Room":"1/)" + std::to_string(i) + R"(","ClientData":{"User":[{"a":[)" + list +
                         R"(]}]},"RoomData":{"is_ranked":true}})");
        refused += !crowd.back()->Room;
    }
    // The limit on data is enough for more than 10 of these rooms, but not for 400.
    EXPECT_GT(refused, 600u);
    EXPECT_LT(refused, 990u);
    Racer other(rooms, Matched, "race", "5.6.7.8");
    EXPECT_TRUE(other.Room) << "another address has its own limit";
    for (const auto& each : crowd) rooms.Leave(*each);
    crowd.clear();

    // The data of members who have left no longer counts. Now only the number of rooms has its limit.
    for (std::size_t i = 0; i <= RelayRooms::MostRoomsOfHome; ++i)
        crowd.push_back(std::make_unique<Racer>(rooms, "{}", "1/" + std::to_string(i), "1.2.3.4"));
    EXPECT_FALSE(crowd.back()->Room);
    EXPECT_TRUE(crowd[RelayRooms::MostRoomsOfHome - 1]->Room);
    for (const auto& each : crowd) rooms.Leave(*each);
}

TEST(RelayRooms, NewsOfBotsCountsForTheHomeOfTheRoomsMaster) {
    RelayRooms rooms;
    const HomeLine& line = rooms.Homes->All["1.2.3.4"].Line;
    Racer alone(rooms, Matched, "2/x", "1.2.3.4");
    const double now = RelayRooms::Clock();
    ASSERT_TRUE(line.IsFree(now));
    alone.Room->Opened -= RelayRace::LongestGathering;  // now bots come, and the relay tells him about them
    rooms.Tick();
    EXPECT_FALSE(line.IsFree(now));
    rooms.Leave(alone);
}

TEST(RelayRooms, AHomeOpensOnlySoManyFriendsRooms) {
    RelayRooms rooms;
    std::vector<std::unique_ptr<Racer>> crowd;
    // False when the room is neither there nor opened.
    const auto open = [&](std::size_t i, const char* home) {
        crowd.push_back(std::make_unique<Racer>(rooms, "{}", "friends/" + std::to_string(i), home));
        return crowd.back()->Room != nullptr;
    };
    for (std::size_t i = 0; i < RelayRooms::MostNamesOfHome; ++i) EXPECT_TRUE(open(i, "1.2.3.4"));
    constexpr std::size_t OneMore = RelayRooms::MostNamesOfHome;
    EXPECT_FALSE(open(OneMore, "1.2.3.4"));
    EXPECT_TRUE(open(OneMore, "5.6.7.8"));
    EXPECT_TRUE(open(OneMore, "1.2.3.4")) << "the room is there already, and counts for the other home";
    for (const auto& each : crowd) rooms.Leave(*each);
}

TEST(RelayRooms, NobodyFindsAFriendsRoomByTryingManyNames) {
    RelayRooms rooms;
    Racer friendly(rooms, "{}", "friends/zebra", "hers"), stranger(rooms, "{}", "friends/0", "elsewhere");
    for (std::size_t i = 1; i < RelayRooms::MostNamesTried; ++i) stranger.Enter("friends/" + std::to_string(i), "{}");
    EXPECT_TRUE(stranger.Room);
    stranger.Enter("friends/zebra", "{}");
    EXPECT_FALSE(stranger.Room);
    stranger.Enter("2/match", Matched);
    EXPECT_TRUE(stranger.Room) << "he may still be matched";
    Racer guest(rooms, "{}", "friends/zebra", "his");
    EXPECT_TRUE(guest.Room);
    for (Racer* each : {&friendly, &stranger, &guest}) rooms.Leave(*each);
}

// In each race, a player meets somebody from the same other home, who stays and fills the room with data. That must not
// count for the player's home, from which the room was opened.
TEST(RelayRooms, ARoomCountsForTheHomeOfItsPresentMaster) {
    RelayRooms rooms;
    std::string list = "0";
    for (int i = 0; i < 900; ++i) list += ",0";
    const std::string muchData = R"({"a":[[)" + list + "]]}";
    std::vector<std::unique_ptr<Racer>> staying;
    while (true) {
        const std::string room = "2/" + std::to_string(staying.size());
        Racer player(rooms, Matched, room, "his");
        ASSERT_TRUE(player.Room) << "after " << staying.size() << " races";
        Racer& other = *staying.emplace_back(std::make_unique<Racer>(rooms, Matched, room, "elsewhere"));
        rooms.Leave(player);
        const bool hasOtherHomeReachedItsLimit = !other.Room;
        if (hasOtherHomeReachedItsLimit) break;
        try {
            other.Do(R"({"RoomData":)" + muchData + "}");
            for (const RelayBot& bot : other.Room->Bots)
                other.Do(R"({"ID":)" + std::to_string(bot.Id) + R"(,"ClientData":)" + muchData + "}");
        } catch (const std::invalid_argument&) {
            // The other home may hold no more data.
        }
    }
    for (const auto& each : staying) rooms.Leave(*each);
}
