/*
 * Sends hand-made HttpCalls straight into SecondBackend::Handle, with no network between, and
 * checks the status and the JSON of the replies. The fixture stacks the stores over one database
 * file and puts the backend on top, so a test can also change players or teams behind the
 * backend's back. A test logs players in first, because the session from LogIn is what Ask, Post
 * and List send as their cookie. Time is shared, too: tests move Clock::Skipped to reach other
 * events or days, and names of boards must be worked out from the clock as it stands at that
 * moment.
 */
#include "server/second/SecondBackend.h"

#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/base/text/Codec.h"
#include "engine/base/text/Json.h"
#include "protocol/IsoDate.h"
#include "server/Clock.h"

using engine::Json;
using namespace server;

namespace {

// Holds one backend with its stores, and the few calls that the tests repeat. LogIn also leaves
// its mark in `id`, so a test that needs the id of an earlier player must copy it before the next
// login.
class Backend : public testing::Test {
protected:
    // `session` is what LogIn returns. `status` is the status that the answer must have.
    Json Ask(const std::string& session, const std::string& path, const std::string& body = "", int status = 200,
             std::multimap<std::string, std::string> query = {}) {
        // The cookie is sent even for an empty session, as "session=" with nothing behind it. That
        // is how the tests play a caller who isn't logged in.
        const HttpCall call{.Path = path, .Body = body, .Cookie = "session=" + session, .Query = std::move(query)};
        const HttpReply reply = backend.Handle(call);
        // An EXPECT, since an ASSERT would need a function that returns nothing. After a wrong
        // status the reply is still parsed, so one failure here may cause others in the test.
        EXPECT_EQ(reply.Status, status) << path << " " << reply.Body;
        return engine::ParseJson(reply.Body).Value;
    }
    // Makes a new player and logs him in. Returns his session.
    std::string LogIn(const std::string& name, const std::string& country = "DE") {
        // The player is made directly in the store and not by a call. His token then serves as the
        // password of the login below.
        const Players::Login player = players.Register({}, Clock::Now());
        id = player.Record["_id"].AsString();
        // The country must be stored this way, as the body of the login has no field for it.
        players.Update(id, Json::Object({{"PD", Json::Object({{"CC", country}})}, {"I", Json::Object()}}));
        return LogInAs(id, player.Token, name);
    }
    // Returns the session; empty when the password is wrong.
    std::string LogInAs(const std::string& player, const std::string& password, const std::string& name = "") {
        const Json login = Json::Object({{"UserName", player}, {"Password", password}, {"PublicUsername", name}});
        const HttpCall call{.Path = "/user/login", .Body = login.Text(), .Address = home};
        // The status isn't checked here. A refused login shows itself by a reply without a cookie,
        // which becomes the empty session.
        const std::string cookie = backend.Handle(call).Cookie;
        // Cuts the value out of the cookie: from "session=abc; Path=/" it takes "abc", which
        // starts at 8. Without a semicolon, find returns npos, and the huge count makes substr
        // read to the end.
        const std::size_t start = std::string_view("session=").size();
        return cookie.empty() ? "" : cookie.substr(start, cookie.find(';') - start);
    }
    // The filter "1" is the same as in List. Scores posted with one filter and listed with another
    // might not meet.
    void Post(const std::string& session, const std::string& board, int score, int status = 200) {
        Ask(session, "/highscore/post",
            Json::Object({{"Leaderboard", board}, {"Filter", "1"}, {"Score", score}, {"Metadata", Json()}}).Text(),
            status);
    }
    // An empty country asks for players of all countries, as the test with Ann and Bo shows: both
    // are listed without one, and with "FI" just Bo.
    Json List(const std::string& session, const std::string& path, const std::string& board, int count = 100,
              const std::string& country = "") {
        return Ask(session, path, "", 200,
                   {{"leaderboard", board}, {"filter", "1"}, {"country", country}, {"count", std::to_string(count)}});
    }

    // Members are constructed in the order in which they stand here, and each later one is built
    // from some above it. Another order would hand over objects that don't exist yet.
    Database records{engine::Files::Data() / "players.sqlite"};
    Players players{records, ""};
    People people{engine::Files::Data()};
    Mail mail{records};
    Teams teams{records, people, mail};
    SecondBackend backend{engine::Files::Data(), people, players, teams};
    std::string id;    // of the player that LogIn has made last
    std::string home;  // the address from which the next player logs in
};

TEST_F(Backend, AnswersOnlyPlayersWithASessionAndCallsOfTheRightForm) {
    Ask("", "/events", "", 401);
    Ask("guessed", "/user/me", "", 401);
    const std::string ann = LogIn("ann");
    EXPECT_EQ(Ask(ann, "/user/me")["User"]["UserName"].AsString(), id);
    // Earlier games used this password, which anybody can compute from the id.
    const std::string oldPassword = engine::HexText(engine::Sha256("sk1d" + id + "m00r"));
    // None of the three may open a session: no password, the id itself, and the computed one.
    // LogInAs returns an empty text for a refusal.
    for (const std::string& guess : {std::string(), id, oldPassword}) EXPECT_EQ(LogInAs(id, guess), "");
    // This token is genuine, but belongs to another id. It must open neither Ann's account nor one
    // with an empty name.
    const std::string bensToken = players.Register({}, Clock::Now()).Token;
    EXPECT_EQ(LogInAs(id, bensToken), "") << "the token of another player";
    EXPECT_EQ(LogInAs("", bensToken), "");
    Ask(ann, "/user/update", "{", 400);
    // Thousands of open brackets aren't valid JSON either, but the answer is 413 and not 400: the
    // length decides before the form does.
    Ask("", "/user/login", std::string(5000, '['), 413);
    Ask(ann, "/highscore/post", std::string(100000, '['), 413);
    // Needs a valid session. Without one the answer would be 401, as above, and would tell nothing
    // about the path.
    Ask(ann, "/nothing", "", 404);
}

TEST_F(Backend, KeepsEverybodysBestScore) {
    const std::string ann = LogIn("ann"), bo = LogIn("bo", "FI");
    Post(ann, "lap", 40);
    // The lower score comes second on purpose: 30 must not replace 40.
    Post(ann, "lap", 30);
    Post(bo, "lap", 35);
    Post(bo, "lap", -1, 400);
    // A copy, because the answer of List is a temporary that is gone after this statement.
    const Json::List scores = List(bo, "/highscore/list", "lap")["Scores"].Items();
    // An ASSERT, as the next lines read the first row. Two rows also show that Ann's two posts
    // make one entry.
    ASSERT_EQ(scores.size(), 2u);
    EXPECT_EQ(scores[0]["User"]["PublicUsername"].AsString(), "ann");
    EXPECT_EQ(scores[0]["Score"].AsNumber(), 40);
    EXPECT_EQ(List(ann, "/highscore/list", "lap", 100, "FI")["Scores"].Size(), 1u) << "only Bo is from Finland";
}

TEST_F(Backend, ShowsThePageAroundThePlayer) {
    std::string session;  // of player 10
    for (int i = 0; i < 30; ++i) {
        const std::string sessionOfNext = LogIn("player" + std::to_string(i));
        Post(sessionOfNext, "lap", i);
        // Every round logs in another player, so the session of player 10 must be kept now.
        if (i == 10) session = sessionOfNext;
    }
    // Player i has i points, so players 11 to 29 stand above player 10. A page of 5 puts him in
    // the middle, at index 2, and Start counts from 0: 19 - 2 = 17.
    const Json page = List(session, "/highscore/list/me", "lap", 5);
    EXPECT_EQ(page["Start"].AsInt(), 17) << "19 players are better, and the last two of them are on the page";
    EXPECT_EQ(page["Scores"].Items()[2]["User"]["PublicUsername"].AsString(), "player10");
}

TEST_F(Backend, ShowsOthersOnlyTwoPlayersOfOneAddressAboveThem) {
    const std::string ann = LogIn("ann");
    Post(ann, "lap", 50);
    // Set after Ann's login, so that she doesn't share the address of the crowd.
    home = "1.2.3.4";
    std::string oneOfCrowd;
    // The scores are 100 down to 96, all above Ann's 50. The variable ends up with the session of
    // the last one, who has 96.
    for (int i = 0; i < 5; ++i) Post(oneOfCrowd = LogIn("crowd"), "lap", 100 - i);
    // The place of `name` on the page that the player with this session sees.
    const auto placeOf = [&](const std::string& session, const std::string& name) {
        // Places count from 1. A name that isn't on the page gets the number of rows plus 1, since
        // find then returns the end.
        const Json page = List(session, "/highscore/list/me", "lap");
        const auto& rows = page["Scores"].Items();
        return std::ranges::find(rows, name, [](const Json& row) { return row.At("User.PublicUsername").AsString(); }) -
               rows.begin() + 1;
    };
    EXPECT_EQ(placeOf(ann, "ann"), 3);
    EXPECT_EQ(placeOf(oneOfCrowd, "ann"), 6) << "players of the crowded address see each other";
    EXPECT_EQ(List(ann, "/highscore/list", "lap")["Scores"].Size(), 6u) << "the list from the top has everybody";
}

TEST_F(Backend, MadeUpPeopleOfEveryCountryWinMoreTrophiesEachDay) {
    const std::string ann = LogIn("ann");
    // Adds up the trophies of everybody on the ranking, real or made up.
    const auto allTrophies = [&] {
        double all = 0;
        const Json page = Ask(ann, "/highscore/rank/list", "", 200, {{"count", "10000"}});
        for (const Json& score : page["Scores"].Items()) all += score["Score"].AsNumber();
        return all;
    };
    const double today = allTrophies();
    const Json finns = Ask(ann, "/highscore/rank/list", "", 200, {{"count", "100"}, {"country", "FI"}});
    // Ann is the one real player here and comes from "DE", so whoever is listed for Finland is
    // made up.
    EXPECT_GT(finns["Scores"].Size(), 5u);
    const auto hasTeam = [](const Json& score) { return !score.At("User.UserData.Team").AsString().empty(); };
    EXPECT_TRUE(std::ranges::any_of(finns["Scores"].Items(), hasTeam));
    // Asking again at the same time must give the same sum: it may grow with the clock, but not
    // with the number of calls.
    EXPECT_EQ(allTrophies(), today);
    Clock::Skipped = 86400;  // a day later; each test begins at 0 again
    EXPECT_GT(allTrophies(), today);
}

TEST_F(Backend, ShowsEachPlayersTeamInTheRanking) {
    // Declarators are initialized from left to right, so LogIn has set `id` before it is copied.
    const std::string ann = LogIn("ann"), annsId = id;
    vexa::TeamDTO foxes;
    foxes.TeamName = "Foxes";
    ASSERT_FALSE(teams.Create(annsId, foxes, Clock::Now()).empty());
    const std::string bo = LogIn("bo");
    // Ann's own profile names no team. The ranking knows her team from `teams`.
    Ask(ann, "/user/update", R"({"PublicUsername":"ann","VeterancyRating":50,"UserData":{}})");
    const Json page = Ask(bo, "/highscore/rank/list", "", 200, {{"count", "10000"}});
    std::map<std::string, std::string> found;
    for (const Json& score : page["Scores"].Items())
        found[score["User"]["PublicUsername"].AsString()] = score.At("User.UserData.Team").AsString();
    // For Bo `at` is needed: it throws when he isn't listed, while [] would add an empty entry and
    // let the check pass.
    EXPECT_EQ(found["ann"], "Foxes");
    EXPECT_EQ(found.at("bo"), "") << "Bo is listed, but has no team";
}

// An event's number times Schedule::Length is its start, so a board's name can carry a number
// whose times overflow. Such a board must be answered like other future ones, with status 200 and
// no scores.
TEST_F(Backend, BoardsOfFutureEventsAreEmpty) {
    const std::string ann = LogIn("ann");
    // The times of the first event just fit into 64 bits, those of the second one don't.
    for (const char* number : {"26687997791824", "9223372036854775807", "90000"})
        EXPECT_EQ(List(ann, "/highscore/list", std::string("challenge_") + number)["Scores"].Size(), 0u);
}

TEST_F(Backend, TakesScoresOnlyWhileTheirEventRuns) {
    const std::string ann = LogIn("ann");
    constexpr int Refused = 400;
    const std::int64_t present = Clock::Now() / Schedule::Length;  // events have numbers, one after the other
    const auto board = [&](std::int64_t later) { return "challenge_" + std::to_string(present + later); };
    Post(ann, board(0), 500);
    Post(ann, board(0), 86401, Refused);  // one more than the highest score of any board
    Post(ann, "lap", 9999999, Refused);
    // The rest of the current event: with a length of 100 and a time of 250, this skips 50 and
    // lands on 300, the exact start of event 3. `present` keeps the old number, so board(1) is now
    // the running one.
    Clock::Skipped = Schedule::Length - Clock::Now() % Schedule::Length;  // the next event begins
    Post(ann, board(1), 500);
    Clock::Skipped = 0;
    Post(ann, board(-2), 500, Refused);  // the previous event, board(-1), may still take late scores
    // The clock is back, so the board that took a score a moment ago belongs to the future again.
    Post(ann, board(1), 500, Refused);
    Post(ann, "challenge_x", 500, Refused);
}

TEST_F(Backend, CountsNoMorePointsAndTrophiesThanAPlayerCanHaveWon) {
    constexpr int Hour = 3600;
    Clock::Skipped = Schedule::Length + Hour - Clock::Now() % Schedule::Length;  // an event has begun an hour ago
    // Must come after the clock has moved, or the name would be that of the event before.
    const std::string ann = LogIn("ann"), board = "challenge_" + std::to_string(Clock::Now() / Schedule::Length);
    // Ann's score in that list; -1 when she isn't there.
    const auto listed = [&](const std::string& path) {
        const Json page = List(ann, path, board, 10000);
        // Looks for the name and not for a place, since made-up people stand in the same lists.
        for (const Json& one : page["Scores"].Items())
            if (one["User"]["PublicUsername"].AsString() == "ann") return one["Score"].AsInt();
        // Has the type that AsInt returns: a lambda without a declared return type needs the same
        // one in each return.
        return std::int64_t{-1};
    };
    const auto claimTooMuch = [&] {
        Post(ann, board, 50000);
        Ask(ann, "/user/update", R"({"PublicUsername":"ann","VeterancyRating":2147483647,"UserData":{}})");
    };
    claimTooMuch();
    EXPECT_LT(listed("/highscore/list"), 40) << "less than one race brings";
    // A new player may bring 25000 trophies from elsewhere.
    EXPECT_LT(listed("/highscore/rank/list"), 25100);
    Clock::Skipped += Hour;
    // The same claims as before. What changes is the time that has passed, and with it the part
    // that is believed.
    claimTooMuch();
    // An hour has time for sixty quick races, and for some eighty at most. A race brings 40 to 80 points, and up to 55
    // trophies.
    EXPECT_GT(listed("/highscore/list"), 60 * 40);
    // Eighty races with 80 points each make 6400, which stays below this limit.
    EXPECT_LT(listed("/highscore/list"), 7000);
    EXPECT_GT(listed("/highscore/rank/list"), 25000 + 60 * 55);
    // Eighty races with 55 trophies each make 4400. With the 25000 that she may bring, that is
    // 29400.
    EXPECT_LT(listed("/highscore/rank/list"), 31000);
}

TEST_F(Backend, MadeUpPeopleDontWinPointsFasterThanPlayersCan) {
    Clock::Skipped = Schedule::Length - Clock::Now() % Schedule::Length + 30;  // an event has begun 30 seconds ago
    const std::string ann = LogIn("ann"), board = "challenge_" + std::to_string(Clock::Now() / Schedule::Length);
    // The list begins with the best score. Ann posts nothing in this test, so the score belongs to
    // a made-up person.
    const auto best = [&] { return List(ann, "/highscore/list", board)["Scores"][0]["Score"].AsNumber(); };
    EXPECT_LT(best(), 80) << "no race brings more, and there was no time for two";
    Clock::Skipped += 86400;
    EXPECT_GT(best(), 500);
}

TEST_F(Backend, AnEventWithItsOwnCarRunsAtAnyTime) {
    const std::string ann = LogIn("ann");
    std::set<std::string> ids, cars;
    for (int day = 0; day < 12; ++day) {
        // Set and not added, so that day 11 is eleven days from the real time. The clock stays
        // there for the list at the end.
        Clock::Skipped = day * 86400;
        const Json event = Ask(ann, "/events")["CurrentEvent"];
        // The start belongs to the event and the end doesn't, so events can follow each other
        // without a gap or an overlap.
        EXPECT_LE(vexa::IsoDate::Read(event["StartAt"].AsString()), Clock::Now());
        EXPECT_GT(vexa::IsoDate::Read(event["EndBefore"].AsString()), Clock::Now());
        ids.insert(event["Id"].AsString());
        cars.insert(event["Car"].AsString());
    }
    EXPECT_GE(ids.size(), 3u);
    // As long as an event keeps its car, equal numbers mean that no two events of these twelve
    // days have the same one.
    EXPECT_EQ(ids.size(), cars.size());
    // The id of an event is also the name of its board. This is the first id in the order of text,
    // which need not be the current event.
    const Json board = List(ann, "/highscore/list", *ids.begin());
    EXPECT_GT(board["Scores"].Size(), 50u) << "made-up people take part, too";
}

}  // namespace
