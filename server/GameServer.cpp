/*
 * Answers the game's calls over a table of paths, with records kept in one SQLite file. Handle
 * parses the body and answers a login at once; for other paths it first turns the token into a
 * player, then looks up the path in the table and runs the function found there. These functions
 * read or change the state through _players and _ghosts, which share one database, or give a fixed
 * reply. A Refusal thrown on the way becomes an error reply in Handle. KeepCopy writes the copy
 * that WholeRecords falls back on at a later start, before the database is opened.
 */
#include "server/GameServer.h"

#include <algorithm>
#include <chrono>

#include "backend/Result.h"
#include "backend/ServerAPI.h"
#include "core/values/Constants.h"
#include "engine/base/Codec.h"
#include "engine/base/Log.h"

namespace server {

using vexa::ServerAPI;
using vexa::ServerErrorType;
using vexa::StatusCode;

// Thrown to end a call from however deep inside it. Handle turns it into the reply, so its message
// reaches the caller and shouldn't hold internal details.
struct Refusal : std::runtime_error {
    Refusal(ServerErrorType type, StatusCode status, const std::string& message)
        : std::runtime_error(message), Type(type), Status(status) {}
    ServerErrorType Type;
    StatusCode Status;
};

// Seconds since 1970 by the system's clock, so the value can jump when that clock is set.
static std::int64_t Now() {
    return std::chrono::duration_cast<std::chrono::seconds>(std::chrono::system_clock::now().time_since_epoch())
        .count();
}

// The status goes out twice, as the status of the Answer and inside its JSON text, and both come
// from the same number.
static GameServer::Answer Refused(const Refusal& refusal) {
    const int status = static_cast<int>(refusal.Status);
    return {
        status,
        Json::Object({{"message", refusal.what()}, {"status", status}, {"errorType", static_cast<int>(refusal.Type)}})
            .Text()};
}

static constexpr const char* RecordsFile = "players.sqlite";
// KeepCopy writes this name and WholeRecords looks for it at the next start, so both must go on
// using the same one.
static constexpr const char* CopyFile = "players-copy.sqlite";

// Damaged records are kept aside, and the last copy takes their place, as it does when they are gone.
static std::filesystem::path WholeRecords(const std::filesystem::path& folder) {
    std::filesystem::path file = folder / RecordsFile;
    // Both facts are noted before anything is renamed or copied, because the steps below change
    // what exists and the warning still needs the state from the start.
    const bool hasCopy = std::filesystem::exists(folder / CopyFile), isLost = !std::filesystem::exists(file);
    // A missing file without a copy is a first start, and its path is returned as it is. A missing
    // file with a copy goes on below, and so does a damaged one, with or without a copy.
    if (isLost ? !hasCopy : !Database::IsDamaged(file)) return file;
    // The log has to leave together with its file. SQLite finds a log by its name, and would
    // otherwise take the old one for the log of the copy that is put here next.
    for (const char* part : {"", "-wal", "-shm"})
        if (std::filesystem::exists(file.string() + part))
            std::filesystem::rename(file.string() + part, file.string() + ".damaged" + part);
    // The copy itself stays where it is, so it can serve again until KeepCopy replaces it.
    if (hasCopy) std::filesystem::copy_file(folder / CopyFile, file);
    engine::LogWarning("The players' records " +
                       (isLost ? "are gone; " : "were damaged and are kept in " + file.string() + ".damaged; ") +
                       (hasCopy ? "the game goes on with their last copy" : "there is no copy of them yet"));
    return file;
}

// WholeRecords runs as the argument of _database, so its renaming and copying is over before
// SQLite opens the file.
GameServer::GameServer(const std::filesystem::path& folder, std::string loginPassword)
    : _folder(folder),
      _database(WholeRecords(folder)),
      _players(_database),
      _ghosts(_database),
      _loginPassword(std::move(loginPassword)) {}

// A failure is logged and goes no further, so the caller carries on without a new copy. CopyTo
// builds the new copy under another name first, so one that breaks off midway leaves the earlier
// copy intact.
void GameServer::KeepCopy() {
    try {
        _database.CopyTo(_folder / CopyFile);
    } catch (const std::exception& failure) {
        engine::LogWarning(std::string("The players' records can't be copied: ") + failure.what());
    }
}

GameServer::Answer GameServer::Test() const {
    const Json versions = Json::Object({{"android", Json::Array({vexa::Constants::CLIENT_VERSION})}});
    return {200, Json::Object({{"version", "1"}, {"cv", versions}, {"time", Now()}}).Text()};
}

// Two passwords are checked: "PW" must be the one this server was constructed with, and "PPW"
// belongs to the account and is judged by _players. The first check comes before _players is
// asked, so a call that fails it touches no record.
Json GameServer::LogIn(const Json& data) {
    if (!engine::SameSecret(data["PW"].AsString(), _loginPassword))
        throw Refusal(ServerErrorType::LOGIN, StatusCode::UNAUTHORIZED, "this game may not log in here");
    const auto login = _players.LogIn(data["_id"].AsString(), data["PPW"].AsString(), Now());
    if (!login) throw Refusal(ServerErrorType::LOGIN, StatusCode::UNAUTHORIZED, "wrong password for this account");
    Json record = login->Record;
    // This is a copy, so the password set in it reaches the reply only when the account is put
    // back into the record below.
    Json account = record["A"];
    account.Set("PW", login->Password);
    record.Set("A", std::move(account));
    record.Set("AD", Json::Object({{"T", login->Token}}));
    record.Set("NP", login->IsNew);
    return record;
}

// The id in the data must be that of the token's player, or one player could overwrite another's
// record.
Json GameServer::SyncPlayer(const Call& call) {
    if (call.Data["_id"].AsString() != call.Player)
        throw Refusal(ServerErrorType::PLAYER, StatusCode::UNAUTHORIZED, "only the player may change this record");
    engine::Problems problems;
    // The converted object is dropped; the conversion is run for the problems it reports, of which
    // the caller learns the first. Update then gets the JSON as it was sent.
    engine::FromJson<vexa::PlayerDTO>(call.Data, &problems);
    if (!problems.empty()) throw Refusal(ServerErrorType::PLAYER, StatusCode::BAD_REQUEST, problems.front());
    return _players.Update(call.Player, call.Data);
}

// Nobody learns another player's record by naming his id; he sees what is public.
struct Endpoint {
    using Call = GameServer::Call;
    using Run = Json (*)(GameServer& server, const Call& call);

    // This and the next three replies are fixed: they neither read nor store anything, and differ
    // in the shape of the JSON.
    static Json Acknowledge(GameServer&, const Call&) { return Json::Object({{"M", "ok"}}); }
    static Json EmptyList(GameServer&, const Call&) { return Json::Array(); }
    static Json Nothing(GameServer&, const Call&) { return Json::Object(); }
    static Json NoTeams(GameServer&, const Call&) { return Json::Object({{"TIM", false}, {"T", Json::Array()}}); }
    static Json Sync(GameServer& server, const Call& call) { return server.SyncPlayer(call); }
    // Uses the player found by the token and ignores an id in the data, unlike Card, which takes
    // the id from the data and so answers with Public.
    static Json Own(GameServer& server, const Call& call) { return server._players.Own(call.Player); }
    static Json Card(GameServer& server, const Call& call) {
        return server._players.Public(call.Data["_id"].AsString());
    }
    static Json SameName(GameServer& server, const Call& call) {
        return server._players.PublicByName(call.Data["N"].AsString());
    }
    static Json TopPlayers(GameServer& server, const Call& call) {
        // Keeps skip + limit below from overflowing, whatever number the call names.
        constexpr std::int64_t MostSkipped = 1 << 30;
        const std::int64_t limit = std::clamp<std::int64_t>(call.Data["L"].AsInt(), 0, server::Players::MostShown);
        const std::int64_t skip = std::clamp<std::int64_t>(call.Data["S"].AsInt(), 0, MostSkipped);
        const std::string country = call.Data["CC"].AsString();
        // True when players remain behind this page. With 120 players and a limit of 50, skipping
        // 50 gives 120 > 100, so there are more; skipping 100 gives 120 > 150, so this is the last
        // page.
        const bool more = server._players.Count(country) > skip + limit;
        return Json::Object({{"TIM", more}, {"P", Json::Array(server._players.Top(limit, skip, country))}});
    }
    static Json KeepGhost(GameServer& server, const Call& call) {
        const Json& ghost = call.Data["ghost"];
        // Keep runs before the leaderboard is read, so that the board is read with this lap
        // already handed in. A refused lap ends the call here.
        if (!server._ghosts.Keep(call.Player, ghost))
            throw Refusal(ServerErrorType::VEXAEVENT, StatusCode::BAD_REQUEST, "this lap can't be");
        // Without this wish the reply is still a list, but an empty one, and the board isn't read.
        const bool wanted = call.Data["sendLeaderboards"].AsBool();
        return Json::Array(wanted ? server._ghosts.Leaderboard(ghost["ED"]["PID"].AsString()) : Json::List());
    }
    static Json GhostBoard(GameServer& server, const Call& call) {
        return Json::Array(server._ghosts.Leaderboard(call.Data["PID"].AsString()));
    }
    static Json GhostsWithIds(GameServer& server, const Call& call) {
        return Json::Array(server._ghosts.WithIds(call.Data["PID"].AsString(), call.Data["GID"]));
    }
    static Json NoRivals(GameServer&, const Call&) {
        return Json::Object({{"oldRivals", Json::Array()},
                             {"newRivals", Json::Array()},
                             {"promotedRivals", Json::Array()},
                             {"demotedRivals", Json::Array()}});
    }
    // A freshly made object is written out, so the reply follows the type when its fields change.
    // NoBoards works the same way.
    static Json EmptyChat(GameServer&, const Call&) {
        return engine::ToJson(vexa::TeamChatDTO(), engine::JsonStyle::Wire);
    }
    static Json NoBoards(GameServer&, const Call&) {
        return engine::ToJson(vexa::TeamCollaborationDTO(), engine::JsonStyle::Wire);
    }

    const char* Path;
    Run Answer;
};

// Handle searches this from the top, and the first entry with the path wins. To answer a new path,
// add a line here. LOGIN is absent because Handle deals with it before it asks for a token, which
// each path in this table needs.
static constexpr Endpoint endpoints[] = {
    {ServerAPI::SYNC_PLAYER, &Endpoint::Sync},
    {ServerAPI::GET_PLAYER, &Endpoint::Own},
    {ServerAPI::PLAYERCARD, &Endpoint::Card},
    {ServerAPI::PLAYER_CHECK_DUPLICATE, &Endpoint::SameName},
    {ServerAPI::TOP_PLAYERS, &Endpoint::TopPlayers},
    {ServerAPI::GET_AI_OPPONENTS, &Endpoint::EmptyList},
    {ServerAPI::ORVEL_UPDATE_ACCOUNT, &Endpoint::Acknowledge},
    {ServerAPI::ORVEL_GET_ACCOUNT, &Endpoint::Nothing},
    {ServerAPI::ORVEL_UNLINK, &Endpoint::Acknowledge},
    {ServerAPI::EVENT_GET_EVENTS, &Endpoint::EmptyList},
    {ServerAPI::EVENT_GET, &Endpoint::Nothing},
    {ServerAPI::EVENT_JOIN, &Endpoint::Nothing},
    {ServerAPI::EVENT_SEND_GHOST, &Endpoint::KeepGhost},
    {ServerAPI::EVENT_GET_OPPONENTS, &Endpoint::EmptyList},
    {ServerAPI::EVENT_GET_LEADERBOARD, &Endpoint::GhostBoard},
    {ServerAPI::EVENT_GHOSTS_WITH_IDS, &Endpoint::GhostsWithIds},
    {ServerAPI::CHAT_GET_CHAT, &Endpoint::EmptyChat},
    {ServerAPI::CHAT_SEND_MESSAGE, &Endpoint::Acknowledge},
    {ServerAPI::CHAT_REQUEST_DONATION, &Endpoint::Acknowledge},
    {ServerAPI::CONFIGURATION, &Endpoint::Nothing},
    {ServerAPI::FRIEND_INVITE, &Endpoint::Acknowledge},
    {ServerAPI::HIGHSCORE_POST, &Endpoint::Acknowledge},
    {ServerAPI::HIGHSCORE_GET, &Endpoint::Nothing},
    {ServerAPI::LEAGUE_LEADERBOARDS, &Endpoint::EmptyList},
    {ServerAPI::TRACK_LEADERBOARD, &Endpoint::EmptyList},
    {ServerAPI::RIVAL_GET, &Endpoint::NoRivals},
    {ServerAPI::MAILBOX_CLAIM, &Endpoint::Acknowledge},
    {ServerAPI::MAILBOX_NEWSFEED, &Endpoint::EmptyList},
    {ServerAPI::MAILBOX_PLAYER_GET, &Endpoint::EmptyList},
    {ServerAPI::REPORT_SEND, &Endpoint::Acknowledge},
    {ServerAPI::SOCIAL_ORVEL_LIKED, &Endpoint::Acknowledge},
    {ServerAPI::SOCIAL_ADD_FB_FRIENDS, &Endpoint::EmptyList},
    {ServerAPI::SOCIAL_ADD_FRIENDS, &Endpoint::EmptyList},
    {ServerAPI::SOCIAL_REMOVE_FRIENDS, &Endpoint::Acknowledge},
    {ServerAPI::SOCIAL_GET_FRIENDS, &Endpoint::EmptyList},
    {ServerAPI::STATS_UPDATE, &Endpoint::Acknowledge},
    {ServerAPI::TEAM_CHECK_DUPLICATE, &Endpoint::Nothing},
    {ServerAPI::TEAM_GET_TEAM, &Endpoint::Nothing},
    {ServerAPI::TEAM_GET_TEAMS, &Endpoint::EmptyList},
    {ServerAPI::TEAM_GET_MEMBERS, &Endpoint::EmptyList},
    {ServerAPI::TEAM_CREATE, &Endpoint::Nothing},
    {ServerAPI::TEAM_DELETE, &Endpoint::Acknowledge},
    {ServerAPI::TEAM_UPDATE, &Endpoint::Acknowledge},
    {ServerAPI::TEAM_KICK, &Endpoint::Acknowledge},
    {ServerAPI::TEAM_KICK_INACTIVE, &Endpoint::Acknowledge},
    {ServerAPI::TEAM_UPDATE_MEMBER, &Endpoint::EmptyList},
    {ServerAPI::TEAM_INVITE, &Endpoint::Acknowledge},
    {ServerAPI::TEAM_DECLINE, &Endpoint::Acknowledge},
    {ServerAPI::TEAM_APPLY, &Endpoint::Acknowledge},
    {ServerAPI::TEAM_JOIN, &Endpoint::Nothing},
    {ServerAPI::TEAM_FIND, &Endpoint::NoTeams},
    {ServerAPI::TEAM_TOP, &Endpoint::NoTeams},
    {ServerAPI::TEAM_ADD_CHEST_WIN, &Endpoint::Acknowledge},
    {ServerAPI::BOARD_GET, &Endpoint::NoBoards},
    {ServerAPI::BOARD_CLAIM, &Endpoint::Acknowledge},
    {ServerAPI::BOARD_CLAIM_TASK, &Endpoint::Acknowledge},
    {ServerAPI::BOARD_UPDATE_TASK, &Endpoint::NoBoards},
    {ServerAPI::UNFINISHED_BY_TIMESTAMP, &Endpoint::EmptyList},
    {ServerAPI::UNFINISHED_POST, &Endpoint::Acknowledge},
    {ServerAPI::UNFINISHED_STATS, &Endpoint::EmptyList},
};

GameServer::Answer GameServer::Handle(const std::string& path, const std::string& token, const std::string& body) {
    try {
        // An empty body counts as an empty object, so a call without data isn't refused as bad
        // JSON.
        const engine::ParsedJson parsed = engine::ParseJson(body.empty() ? "{}" : body);
        if (!parsed) throw Refusal(ServerErrorType::MISC, StatusCode::BAD_REQUEST, parsed.Error);
        const Json& data = parsed.Value["D"];
        if (path == ServerAPI::LOGIN) return {200, LogIn(data).Text()};

        const std::string player = _players.WhoHolds(token);
        // An empty name means that nobody holds this token. The error type differs from that of a
        // wrong password, so the two cases can be told apart.
        if (player.empty()) throw Refusal(ServerErrorType::TOKEN_EXPIRED, StatusCode::UNAUTHORIZED, "log in again");
        for (const Endpoint& endpoint : endpoints)
            if (path == endpoint.Path) return {200, endpoint.Answer(*this, {player, data}).Text()};
        // Reached only with a valid token; without one, even an unknown path is answered with
        // TOKEN_EXPIRED.
        throw Refusal(ServerErrorType::MISC, StatusCode::BAD_REQUEST, "nothing answers at " + path);
    } catch (const Refusal& refusal) {
        // Refusal is itself a std::exception, so it must be caught first, or its type, status and
        // message would be lost in the general reply below.
        return Refused(refusal);
    } catch (const std::exception& failure) {
        // Other failures, such as a DatabaseFailure, land here. Their text goes to the log, and
        // the caller gets a general sentence instead.
        engine::LogError(path + ": " + failure.what());
        return Refused({ServerErrorType::MISC, StatusCode::BAD_REQUEST, "the server failed"});
    }
}

}  // namespace server
