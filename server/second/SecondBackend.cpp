#include "server/second/SecondBackend.h"

#include <algorithm>
#include <cstdlib>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/text/Codec.h"
#include "protocol/IsoDate.h"
#include "protocol/RecordWords.h"
#include "protocol/Version.h"
#include "server/Caller.h"
#include "server/Clock.h"
#include "server/Names.h"

namespace server {

using engine::Json, engine::ToJson;
using vexa::RecordWords;

// Besides the game server, which keeps the players' garages, this one keeps what all may see: profiles, scores and
// rankings. A player's number here is his `user`; his id at the game server is his `account`.

static constexpr std::size_t LongestText = 200, LongestData = 8 << 10;  // bytes
// The most bytes in the body of a login, and in that of any other call. Reading a body takes a hundred times its size
// in memory, and anybody can send one.
static constexpr std::size_t LongestLogin = 4 << 10, LongestBody = 32 << 10;
static constexpr int FirstUser = 100000;  // lower numbers are those of made-up people

namespace {

// Thrown when a call is refused, with the HTTP status of the answer.
struct Wrong : std::runtime_error {
    Wrong(int status, const std::string& message) : std::runtime_error(message), Status(status) {}
    int Status;
};

template <class T>
T Read(const HttpCall& call) {
    const engine::ParsedJson parsed = engine::ParseJson(call.Body);
    engine::Problems problems;
    T record = engine::FromJson<T>(parsed.Value, &problems);
    if (!parsed || !problems.empty()) throw Wrong(400, parsed ? problems.front() : parsed.Error);
    return record;
}

// The file of the rankings. A damaged one is put aside first, and a new one begun: scores can be earned again.
std::filesystem::path ReadableFile(const std::filesystem::path& folder) {
    std::filesystem::path file = folder / "rankings.sqlite";
    if (DatabaseFile::RepairFails(file))
        engine::LogWarning("The rankings were damaged and begin anew; the old ones are kept in " +
                           DatabaseFile::SetAside(file).string());
    return file;
}

}  // namespace

SecondBackend::SecondBackend(const std::filesystem::path& folder, const People& madeUpPeople, Players& players,
                             Teams& teams, int relayPort)
    : _relays(folder / "relays.json"),
      _relayPort(relayPort),
      _players(players),
      _database(ReadableFile(folder)),
      _scores(_database, madeUpPeople, [this, &teams] { return TeamsOfUsers(teams); }) {
    // The column `password` stays empty: LogIn checks the player's token of the game server instead.
    _database.Run(
        "CREATE TABLE IF NOT EXISTS users (id INTEGER PRIMARY KEY, account TEXT UNIQUE NOT NULL, password TEXT NOT "
        "NULL, session TEXT, name TEXT DEFAULT '', country TEXT DEFAULT '', avatar TEXT DEFAULT '', trophies INTEGER "
        "DEFAULT 0, version TEXT DEFAULT '', data TEXT DEFAULT '{}')");
    _database.Run("CREATE INDEX IF NOT EXISTS by_session ON users (session)");
    _database.AddColumn("users", "ranked", "INTEGER NOT NULL DEFAULT 1");  // 0: stands in no ranking
    _database.AddColumn("users", "home", "TEXT NOT NULL DEFAULT ''");      // a hash of the last login's net address
    _database.Run(
        "CREATE INDEX IF NOT EXISTS users_listed ON users (ranked, id, name, country, avatar, trophies, account)");
    CorrectTrophies();
}

// An earlier version of the server believed whatever number of trophies a game sent. This corrects such numbers.
// Anybody may have up to Players::MostBrought trophies, even on his first day, so only players with more trophies are
// checked.
void SecondBackend::CorrectTrophies() {
    _database.Transaction([this] {
        for (const auto& row :
             _database.Run("SELECT id, trophies, account FROM users WHERE trophies > ?", {Players::MostBrought}))
            _database.Run("UPDATE users SET trophies = ? WHERE id = ?",
                          {Believed(NumberIn<std::int64_t>(row[1]), row[2]), NumberIn<std::int64_t>(row[0])});
    });
}

std::unordered_map<int, std::string> SecondBackend::TeamsOfUsers(Teams& teams) {
    const auto names = teams.NamesByPlayer();
    std::unordered_map<int, std::string> found;
    if (names.empty()) return found;
    for (const auto& row : _database.Run("SELECT id, account FROM users WHERE ranked"))
        if (const auto name = names.find(row[1]); name != names.end()) found[NumberIn<int>(row[0])] = name->second;
    return found;
}

std::string SecondBackend::AccountOf(int user) {
    return _database.Run("SELECT account FROM users WHERE id = ?", {user})[0][0];
}

std::string SecondBackend::CountryOf(const std::string& account) {
    return _players.RecordOf(account)[RecordWords::Profile][RecordWords::Country].AsString();
}

std::int64_t SecondBackend::Believed(std::int64_t trophies, const std::string& account) {
    return std::min(trophies, _players.MostTrophies(account, Clock::Now()));
}

// The text that LogIn has given to the game as a cookie; empty when the game hasn't logged in.
static std::string SessionOf(const HttpCall& call) {
    static const std::string name = "session=";
    const std::size_t at = call.Cookie.find(name);
    if (at == std::string::npos) return "";
    const std::size_t from = at + name.size();
    return call.Cookie.substr(from, call.Cookie.find(';', from) - from);
}

HttpReply SecondBackend::Handle(const HttpCall& call) try {
    using Answer = HttpReply (SecondBackend::*)(const HttpCall&);
    static constexpr std::pair<std::string_view, Answer> calls[] = {
        {"/user/me", &SecondBackend::Profile},
        {"/user/update", &SecondBackend::UpdateProfile},
        {"/highscore/post", &SecondBackend::PostScore},
        {"/highscore/list", &SecondBackend::ListScores},
        {"/highscore/list/me", &SecondBackend::ListScores},
        {"/highscore/rank/list", &SecondBackend::ListScores},
        {"/highscore/rank/list/me", &SecondBackend::ListScores},
        {"/events", &SecondBackend::Events},
        {"/servers", &SecondBackend::Servers},
    };
    if (call.Path == "/") return {200, "{}"};  // a game only checks whether it is online
    // As long as `caller` lives, all that is written to the database counts for this net address. There is a limit to
    // what one address may write.
    const Caller caller(call.Address);
    const bool isLogin = call.Path == "/user/login";
    if (call.Body.size() > (isLogin ? LongestLogin : LongestBody)) throw Wrong(413, "too long");
    if (isLogin) return LogIn(call);

    const std::string session = SessionOf(call);
    const auto user = session.empty()
                          ? std::vector<Database::Row>()
                          : _database.Run("SELECT id FROM users WHERE session = ?", {PlayerKeys::Hash(session)});
    if (user.empty()) throw Wrong(401, "log in first");
    HttpCall known = call;
    known.User = NumberIn<int>(user[0][0]);
    for (const auto& [path, answer] : calls)
        if (call.Path == path) return (this->*answer)(known);
    if (call.Path.starts_with("/highscore/metadata/")) return {200, "{}"};  // a game may ask, but scores have none
    throw Wrong(404, "nothing answers at " + call.Path);
} catch (const Wrong& wrong) {
    return {wrong.Status, ToJson(vexa::BackendError{wrong.what()}).Text()};
} catch (const AllowanceUsedUp&) {
    return {503, ToJson(vexa::BackendError{"no room to save"}).Text()};
} catch (const std::exception& failure) {
    engine::LogError(call.Path + ": " + failure.what());
    return {500, ToJson(vexa::BackendError{"the server failed"}).Text()};
}

// A player logs in with his account at the game server. Instead of a password he shows his token from there.
HttpReply SecondBackend::LogIn(const HttpCall& call) {
    const auto login = Read<vexa::BackendLogin>(call);
    for (const std::string* text : {&login.UserName, &login.Password, &login.PublicUsername, &login.Version})
        if (text->size() > LongestText) throw Wrong(400, "a login is shorter");
    const std::string &account = login.UserName, &token = login.Password;
    if (account.empty() || _players.Keys.WhoHolds(token) != account)
        throw Wrong(401, "log in at the game server first");
    const std::string session = PlayerKeys::NewSecret(), country = CountryOf(account);
    const bool isRanked = !_players.Unranked.Has(account);
    _database.Transaction([&] {
        // A new player's number is drawn by chance. Players of several servers may meet in one room on a relay, and
        // their numbers must differ there, too.
        if (_database.Run("SELECT 1 FROM users WHERE account = ?", {account}).empty())
            _database.Run("INSERT INTO users (id, account, password) VALUES (abs(random()) % 2000000000 + ?, ?, '')",
                          {FirstUser, account});
        _database.Run(
            "UPDATE users SET session = ?, name = ?, country = ?, version = ?, ranked = ?, home = ? WHERE account = ?",
            {PlayerKeys::Hash(session), CleanName(login.PublicUsername), country, login.Version, int{isRanked},
             Caller::AddressHash(), account});
    });
    HttpReply reply{200, "{}"};
    reply.Cookie = "session=" + session + "; Path=/; HttpOnly";
    return reply;
}

HttpReply SecondBackend::Profile(const HttpCall& call) {
    const auto row =
        _database.Run("SELECT account, name, country, trophies, version, data FROM users WHERE id = ?", {call.User})[0];
    vexa::ProfileResponse profile;
    profile.User.Id = call.User;
    profile.User.UserName = row[0];
    profile.User.PublicUsername = row[1];
    profile.User.CountryCode = row[2];
    profile.User.VeterancyRating = NumberIn<int>(row[3]);
    profile.User.Version = row[4];
    profile.User.UserData = engine::ParseJson(row[5]).Value;
    profile.Timestamp = vexa::IsoDate::Of(Clock::Now());
    // 2 stands for UP_TO_DATE: the game server has already turned older versions away.
    profile.Version = 2;
    return {200, ToJson(profile).Text()};
}

HttpReply SecondBackend::UpdateProfile(const HttpCall& call) {
    const auto sent = Read<vexa::ProfileUpdatePost>(call);
    const std::string data = sent.UserData.IsObject() ? sent.UserData.Text() : "{}";
    const std::string& avatar = sent.UserData["Avatar"].AsString();
    if (sent.PublicUsername.size() > LongestText || avatar.size() > LongestText || data.size() > LongestData ||
        sent.VeterancyRating < 0)
        throw Wrong(400, "this profile can't be");
    const std::string account = AccountOf(call.User);
    const std::int64_t trophies = Believed(sent.VeterancyRating, account);
    // A newcomer with doubtfully many trophies stands in no ranking for a day.
    _players.Unranked.CheckNewcomer(account, trophies, _players.ArrivalOf(account), Clock::Now());
    const std::string country = CountryOf(account);
    const bool isRanked = !_players.Unranked.Has(account);
    _database.Transaction([&] {
        _database.Run(
            "UPDATE users SET name = ?, trophies = ?, avatar = ?, data = ?, country = ?, ranked = ? WHERE id = ?",
            {CleanName(sent.PublicUsername), trophies, avatar, data, country, int{isRanked}, call.User});
    });
    return {200, "{}"};
}

HttpReply SecondBackend::PostScore(const HttpCall& call) {
    const std::int64_t arrival = _players.ArrivalOf(AccountOf(call.User));
    if (!_scores.Keep({call.User, arrival}, Read<vexa::HighscorePost>(call), Clock::Now()))
        throw Wrong(400, "this score can't be");
    return {200, "{}"};
}

HttpReply SecondBackend::ListScores(const HttpCall& call) {
    const auto text = [&](const char* name) {
        const auto found = call.Query.find(name);
        return found == call.Query.end() ? std::string() : found->second;
    };
    Scores::Wanted wanted;
    const bool isByTrophies = call.Path.starts_with("/highscore/rank");
    // There are many leaderboards, and the game must name one. There is only one ranking by trophies: for this ranking,
    // Board stays empty.
    if (!isByTrophies) {
        wanted.Board = text("leaderboard");
        if (wanted.Board.empty()) throw Wrong(400, "which leaderboard?");
    }
    wanted.Filter = text("filter");
    wanted.CountryCode = text("country");
    // The page usually begins at the top, or around the caller. `Start` moves it down the list by this number of
    // entries, or up when the number is negative.
    wanted.Start = std::clamp(std::atoi(text("start").c_str()), -1'000'000, 1'000'000);
    wanted.Count = std::atoi(text("count").c_str());
    if (call.Path.ends_with("/me")) wanted.Around = call.User;
    return {200, _scores.Page(wanted, Clock::Now())};
}

HttpReply SecondBackend::Events(const HttpCall&) {
    constexpr std::int64_t Announced = 3;  // the present event and the next two
    const std::int64_t now = Clock::Now();
    vexa::EventResponse events;
    for (std::int64_t i = 0; i < Announced; ++i)
        if (const auto event = _scores.Schedule().At(now + i * Schedule::Length))
            events.Events.push_back(Schedule::Describe(*event, now));
    if (!events.Events.empty()) events.CurrentEvent = events.Events.front();
    return {200, ToJson(events).Text()};
}

// Players meet in rooms on a relay. This tells a game where relays are: those in the list of the server's owner, or
// without a list the one on this machine. The empty host means the address at which the game has found the server.
HttpReply SecondBackend::Servers(const HttpCall&) {
    if (auto list = engine::Files::Read(_relays)) return {200, *std::move(list)};
    const Json beside = Json::Object({{"Id", 1},
                                      {"Host", ""},
                                      {"GamePort", _relayPort},
                                      {"MatchmakingPort", _relayPort + 1},
                                      {"Region", ""},
                                      {"IsEnabled", true},
                                      {"IsMatchmakingServer", true},
                                      {"Stats", Json::Object({})}});
    return {200, Json::Array({beside}).Text()};
}

}  // namespace server
