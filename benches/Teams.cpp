#include <unistd.h>

#include <filesystem>

#include "benches/Bench.h"
#include "engine/base/Files.h"
#include "protocol/Endpoints.h"
#include "server/Clock.h"
#include "server/calls/GameServer.h"

using engine::Json;
using vexa::Endpoints;

namespace {

// A server with 100,000 players and 10,000 teams. One player is logged in there, a member of team t50.
class CrowdedServer {
public:
    static constexpr int Teams = 10000;

    CrowdedServer() : _game(_folder) {
        server::Database records(_folder / "players.sqlite");
        records.Transaction([&] {
            records.Run(
                "CREATE TEMP TABLE numbers AS WITH RECURSIVE n (i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM n "
                "WHERE i + 1 < 100000) SELECT i FROM n");
            records.Run(
                "INSERT INTO players (id, password, name, country, trophies, record) SELECT 'p' || i, '', "
                "'Driver ' || i, 'FI', i * 7919 % 5000, '{\"_id\":\"p' || i || '\",\"PD\":{\"N\":\"Driver ' || i || "
                "'\",\"CC\":\"FI\"},\"P\":{\"T\":' || (i * 7919 % 5000) || '}}' FROM numbers");
            records.Run(
                "INSERT INTO teams (id, name, description, country, emblem, access, need) SELECT 't' || i, "
                "'Racers ' || i, 'Everybody drives.', 'FI', 'emblem-paw', i % 3, i % 1000 FROM numbers WHERE i < ?",
                {Teams});
            // Role 0 is a leader, and 2 a member.
            records.Run(
                "INSERT INTO team_members (player, team, role, joined) SELECT 'p' || i, 't' || (i % ?), "
                "(i >= ?) * 2, 0 FROM numbers",
                {Teams, Teams});
            // The first forty teams get some fifty members each, and a hundred teams get a chat.
            records.Run("UPDATE team_members SET team = 't' || (rowid / 50 % 40) WHERE rowid % 50 = 7 AND role = 2");
            records.Run(
                "INSERT INTO team_chat (team, time, event, item) SELECT 't' || (i % 100), 1 + i / 100, 0, "
                "'{\"S\":{\"SN\":\"Driver\"},\"M\":\"Hello\"}' FROM numbers");
        });
        const Json login =
            engine::ParseJson(_game.Handle(Endpoints::LOGIN, "", R"({"D":{"_id":"","PPW":"","PW":""}})").Body).Value;
        _token = login["AD"]["T"].AsString();
        records.Transaction([&] {
            records.Run("INSERT INTO team_members (player, team, role, joined) VALUES (?, 't50', 2, 0)",
                        {login["_id"].AsString()});
        });
    }
    ~CrowdedServer() { std::filesystem::remove_all(_folder); }

    // Makes the call `path` with each of these data. Returns how many milliseconds the slowest takes.
    double Ask(const char* path, const std::vector<std::string>& asked) {
        double slowest = 0;
        for (const std::string& data : asked) {
            const auto call = [&] {
                const auto answer = _game.Handle(path, _token, "{\"D\":" + data + "}");
                if (answer.Status != 200) std::abort();
            };
            slowest = std::max(slowest, 1000 * MedianOf(9, [&] { return SecondsOf(call); }));
        }
        return slowest;
    }

private:
    const std::filesystem::path _folder =
        std::filesystem::temp_directory_path() / ("skidmoor-bench-teams-" + std::to_string(getpid()));
    server::GameServer _game;
    std::string _token;
};

// Looks for teams that are open to the player, then by two names, then by country.
const Bench search("team-search-ms", "ms", "<20", [] {
    return CrowdedServer().Ask(Endpoints::TEAM_FIND,
                               {R"({"T":2,"L":20,"PT":500})", R"({"T":1,"L":20,"TN":"racers"})",
                                R"({"T":1,"L":20,"TN":"nobody"})", R"({"T":0,"L":20,"CC":"FI"})"});
});
// Asks for the lines that were written after a moment: there is none after 1000, and there are five after 995.
const Bench poll("chat-poll-ms", "ms", "<2", [] {
    return CrowdedServer().Ask(Endpoints::CHAT_GET_CHAT, {R"({"TI":"t50","LTS":1000})", R"({"TI":"t50","LTS":995})"});
});

}  // namespace
