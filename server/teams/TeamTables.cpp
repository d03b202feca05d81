#include "server/teams/TeamTables.h"

namespace server {

// Triggers of the database keep each team's number of members and sum of trophies. Unranked members add no trophies:
// anybody could make such players up.
static void KeepSums(Database& database) {
    database.Transaction([&] {
        for (const char* sql : {
                 "CREATE VIEW IF NOT EXISTS worth AS SELECT id, ifnull(trophies, 0) AS trophies FROM players "
                 "WHERE id NOT IN (SELECT player FROM unranked)",
                 // An earlier version counted unranked members, too.
                 "DROP TRIGGER IF EXISTS member_came",
                 "DROP TRIGGER IF EXISTS member_went",
                 "DROP TRIGGER IF EXISTS member_raced",
                 "CREATE TRIGGER member_came AFTER INSERT ON team_members BEGIN "
                 "UPDATE teams SET members = members + 1, "
                 "trophies = trophies + ifnull((SELECT trophies FROM worth WHERE id = new.player), 0) "
                 "WHERE id = new.team; END",
                 "CREATE TRIGGER member_went AFTER DELETE ON team_members BEGIN "
                 "UPDATE teams SET members = members - 1, "
                 "trophies = trophies - ifnull((SELECT trophies FROM worth WHERE id = old.player), 0) "
                 "WHERE id = old.team; END",
                 "CREATE TRIGGER member_raced AFTER UPDATE OF trophies ON players "
                 "WHEN ifnull(new.trophies, 0) != ifnull(old.trophies, 0) AND "
                 "new.id NOT IN (SELECT player FROM unranked) BEGIN UPDATE teams SET "
                 "trophies = trophies + ifnull(new.trophies, 0) - ifnull(old.trophies, 0) "
                 "WHERE id = (SELECT team FROM team_members WHERE player = new.id); END",
                 "CREATE TRIGGER IF NOT EXISTS member_ranked AFTER DELETE ON unranked BEGIN UPDATE teams SET "
                 "trophies = trophies + ifnull((SELECT trophies FROM players WHERE id = old.player), 0) "
                 "WHERE id = (SELECT team FROM team_members WHERE player = old.player); END",
                 "CREATE TRIGGER IF NOT EXISTS member_unranked AFTER INSERT ON unranked BEGIN UPDATE teams SET "
                 "trophies = trophies - ifnull((SELECT trophies FROM players WHERE id = new.player), 0) "
                 "WHERE id = (SELECT team FROM team_members WHERE player = new.player); END",
                 "UPDATE teams SET trophies = (SELECT ifnull(sum(trophies), 0) FROM team_members JOIN worth "
                 "ON id = player WHERE team = teams.id)",
             })
            database.Run(sql);
    });
}

void MakeTeamTables(Database& database) {
    for (const char* sql : {
             // `need` is the number of trophies that a player needs to join.
             "CREATE TABLE IF NOT EXISTS teams (id TEXT PRIMARY KEY, name TEXT NOT NULL, description TEXT, "
             "country TEXT, emblem TEXT, access INTEGER DEFAULT 0, need INTEGER DEFAULT 0, "
             "members INTEGER DEFAULT 0, trophies INTEGER DEFAULT 0)",
             "CREATE INDEX IF NOT EXISTS teams_by_trophies ON teams (trophies)",
             "CREATE TABLE IF NOT EXISTS team_members (player TEXT PRIMARY KEY, team TEXT NOT NULL, "
             "role INTEGER NOT NULL, donations INTEGER DEFAULT 0, joined INTEGER NOT NULL)",
             "CREATE INDEX IF NOT EXISTS members_by_team ON team_members (team)",
             "CREATE TABLE IF NOT EXISTS team_leavers (player TEXT PRIMARY KEY, time INTEGER NOT NULL)",
             // Players that a team has invited (`invited` is 1) or that have applied to it (0).
             "CREATE TABLE IF NOT EXISTS team_guests (team TEXT NOT NULL, player TEXT NOT NULL, "
             "invited INTEGER NOT NULL, PRIMARY KEY (team, player))",
         })
        database.Run(sql);
    // `home` is the address from which the team was founded, the member came or the guest has applied.
    database.AddColumn("teams", "home", "TEXT NOT NULL DEFAULT ''");
    database.AddColumn("team_members", "home", "TEXT NOT NULL DEFAULT ''");
    database.AddColumn("team_guests", "home", "TEXT NOT NULL DEFAULT ''");
    // `came` is when a member came to the team; it is 0 for members from before this column. `joined` is the time from
    // which the member counts for the team's boards. That is mostly the Monday before he came.
    database.AddColumn("team_members", "came", "INTEGER NOT NULL DEFAULT 0");
    database.Run("CREATE INDEX IF NOT EXISTS guests_by_player ON team_guests (player)");
    // Lists show only the best few teams of one home. Nobody knows at which address older teams were founded, so each
    // gets a home of its own. So does each team that was founded on the server's own machine: its home was '', too.
    database.Run("UPDATE teams SET home = id WHERE home = ''");
    database.Run("CREATE INDEX IF NOT EXISTS teams_by_home ON teams (home, trophies)");
    KeepSums(database);
}

}  // namespace server
