/*
 * Drives whole game servers by calling their request handler directly, and checks what they
 * answer, store and refuse. The Server fixture joins players and sends requests for them, and Laps
 * adds the sending of recorded drives. A login gives the token that later requests need, so a test
 * joins a player before it asks anything for him, and takes the newer token once he has logged in
 * again. Days pass by changing Clock::Skipped, which servers and tests share. Several tests also
 * open the SQLite files beside a server, to damage them or to see what was stored. The Database
 * and World tests do without a server and use the classes below it.
 */
#include "server/calls/GameServer.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cstdlib>
#include <functional>
#include <set>
#include <sstream>
#include <thread>

#include "engine/base/Files.h"
#include "protocol/CompressData.h"
#include "protocol/Endpoints.h"
#include "protocol/EventRecords.h"
#include "protocol/GhostData.h"
#include "server/Clock.h"
#include "server/Countries.h"
#include "tests/server/DriveAgain.h"

using engine::Json;
using vexa::Endpoints;

namespace {

// Each test begins at the same time of the same day, with an empty data folder.
//
// Requests and answers carry player records with short names. Those that appear here often: PD.N is the player's name,
// P.T his trophies, I.C his cars and W.BD his crates. RN lists the runs of the game that have saved the record: W is a
// run's name, and N the number of its last save.
class Server : public testing::Test {
protected:
    // What a test needs to act as one player: the token goes with his requests, while id and
    // password log him in again. An empty Player stands for somebody without a login, as in the
    // tests that expect status 401 or that renew the login of an unknown owner.
    struct Player {
        std::string Id, Token, Password;
    };
    // `password` is the player's own, `key` opens the server.
    static std::string Login(const std::string& id, const std::string& password, const std::string& key = "key") {
        // With an empty id and an empty password, this login makes a new player. PPW and PW are
        // easily mixed up: the first belongs to the player, the second to the server.
        return Json::Object({{"D", Json::Object({{"_id", id}, {"PPW", password}, {"PW", key}})}}).Text();
    }
    // The password is read from the answer because a newcomer sends none: the server makes one up,
    // and he needs it for his next login.
    static Player Read(const server::GameServer::Answer& answer) {
        const Json json = engine::ParseJson(answer.Body).Value;
        return {json["_id"].AsString(), json["AD"]["T"].AsString(), json["A"]["PW"].AsString()};
    }
    // Each call makes another player. It passes no address, even while callerAddress is set, so
    // limits that count the logins from an address don't touch these players. Their later requests
    // through Ask do carry callerAddress.
    Player Join() { return Read(game.Handle(Endpoints::LOGIN, "", Login("", ""))); }
    // `data` must be JSON text already, as it is pasted into the request as D. A wrong status is
    // reported together with path and body, but the test goes on, so an unexpected refusal can
    // cause further failures below it.
    Json Ask(const Player& player, const char* path, const std::string& data, int status = 200) {
        const auto answer = game.Handle(path, player.Token, R"({"$id":"1","D":)" + data + "}", callerAddress);
        EXPECT_EQ(answer.Status, status) << path << answer.Body;
        return engine::ParseJson(answer.Body).Value;
    }

    // This server runs on the data folder itself until the test ends. Tests that stop a server and
    // start it again therefore use a folder of their own below it.
    server::GameServer game{engine::Files::Data(), "key"};
    std::string callerAddress;  // empty for the host's own game
};

TEST_F(Server, LetsInOnlyWithThePassword) {
    const Player ann = Join();
    // Two secrets are asked for. First the server's key is wrong, then the key is right but Ann's
    // password is absent, and at last it has one letter too many.
    EXPECT_EQ(game.Handle(Endpoints::LOGIN, "", Login("", "", "wrong")).Status, 401);
    EXPECT_EQ(game.Handle(Endpoints::LOGIN, "", Login(ann.Id, "")).Status, 401);
    EXPECT_EQ(game.Handle(Endpoints::LOGIN, "", Login(ann.Id, ann.Password + "x")).Status, 401);
    // A login keeps the password as it was but hands out a new token, so the requests below tell
    // the two tokens apart.
    const Player again = Read(game.Handle(Endpoints::LOGIN, "", Login(ann.Id, ann.Password)));
    EXPECT_EQ(again.Id, ann.Id);
    EXPECT_EQ(again.Password, ann.Password);
    Ask(ann, Endpoints::GET_PLAYER, "{}", 401);  // her first token ended with the new login
    Ask(again, Endpoints::GET_PLAYER, "{}");
}

TEST_F(Server, TellsGamesTheSettingsInItsFolder) {
    const auto settings = [](const server::GameServer& server) {
        return engine::ParseJson(server.Handshake(/*backendPort=*/0).Body).Value["settings"];
    };
    // The fixture's folder has no settings.json, and then the handshake has no settings either,
    // rather than an empty object.
    EXPECT_TRUE(settings(game).IsNull());
    const std::filesystem::path folder = engine::Files::Data() / "with-settings";
    std::filesystem::create_directories(folder);
    // The file is written before the server for this folder is made. So the test shows what a
    // start reads, not whether a running server notices a change.
    engine::Files::Write(folder / "settings.json", R"({"TutorialCupABTest": 1})");
    EXPECT_EQ(settings(server::GameServer(folder, "key"))["TutorialCupABTest"].AsInt(), 1);
}

TEST_F(Server, WritesToNewcomers) {
    constexpr int OnlyText = 1, WithReward = 3;  // types of letters
    const Json letters = Ask(Join(), Endpoints::MAILBOX_PLAYER_GET, "{}");
    // Without this line, an empty mailbox would pass, because the loop below would have nothing to
    // check.
    EXPECT_GT(letters.Size(), 0u);
    for (const Json& letter : letters.Items())
        EXPECT_EQ(letter["T"].AsInt(), letter["R"].IsObject() ? WithReward : OnlyText) << letter.Text();
}

TEST_F(Server, GoesOnWithTheCopyOfDamagedRecords) {
    const std::filesystem::path folder = engine::Files::Data() / "damaged";
    Player ann;
    {
        // The block ends the first server before its files are overwritten. While it ran, it would
        // hold them open and could write over the junk. Ann is declared outside because her login
        // is needed afterwards.
        server::GameServer first(folder, "key");
        ann = Read(first.Handle(Endpoints::LOGIN, "", Login("", "")));
        first.KeepCopy();
    }
    // After this, neither the database nor the index of its log begins as SQLite expects. The
    // start must put the database aside under another name and go on with the copy. That Ann gets
    // her own id back shows that her record came from there.
    engine::Files::Write(folder / "players.sqlite", std::string(20000, 'x'));
    engine::Files::Write(folder / "players.sqlite-shm", std::string(32768, 'x'));
    server::GameServer again(folder, "key");
    EXPECT_EQ(Read(again.Handle(Endpoints::LOGIN, "", Login(ann.Id, ann.Password))).Id, ann.Id);
    EXPECT_TRUE(std::filesystem::exists(folder / "players.sqlite.damaged"));
    EXPECT_FALSE(std::filesystem::exists(folder / "players.sqlite.damaged-shm"))
        << "only an index of SQLite's log, not worth keeping";
}

// The database finds players by an index of their ids. A single wrong bit in it hides a player whose record is whole.
TEST_F(Server, BuildsADamagedIndexAnew) {
    const std::filesystem::path folder = engine::Files::Data() / "index", file = folder / "players.sqlite";
    Player ann;
    {
        // The server must have ended before the file is edited. When the last connection closes,
        // SQLite moves what is in its log into the main file, and the id is searched for there.
        server::GameServer first(folder, "key");
        ann = Read(first.Handle(Endpoints::LOGIN, "", Login("", "")));
    }
    // SQLite itself gives this name to the index that it makes for a primary key or a unique
    // column. The table sqlite_master tells on which page the index begins.
    const auto page = server::DatabaseFile::FirstValue(
        file, "SELECT rootpage FROM sqlite_master WHERE name = 'sqlite_autoindex_players_1'");
    std::string text = *engine::Files::Read(file);
    constexpr std::size_t PageSize = 4096;  // bytes; the first page has the number 1
    // Page 5, for example, begins at byte (5 - 1) * 4096 = 16384. The search starts at the index's
    // page, because the id also stands in the table's row, which must stay whole.
    const std::size_t entry = text.find(ann.Id, (std::stoul(page.value()) - 1) * PageSize);
    ASSERT_NE(entry, std::string::npos);
    // Flips the lowest bit of the id's second character: a 5 (0x35) becomes a 4 (0x34). A search
    // by the true id then misses the entry, while the row in the table is still right.
    text[entry + 1] ^= 1;
    engine::Files::Write(file, text);
    server::GameServer again(folder, "key");
    EXPECT_EQ(Read(again.Handle(Endpoints::LOGIN, "", Login(ann.Id, ann.Password))).Id, ann.Id);
    // The database isn't put aside for this: the rows are whole, and an index can be made from
    // them again.
    EXPECT_FALSE(std::filesystem::exists(file.string() + ".damaged"));
}

TEST(Database, CanOnlyBeReadByItsOwner) {
    namespace fs = std::filesystem;
    const fs::path file = engine::Files::Data() / "records.sqlite", copy = engine::Files::Data() / "copy.sqlite";
    engine::Files::Write(file, "");  // as an earlier version made it: others may read it
    // The file exists before it is opened, so it isn't enough to choose the permissions when a
    // file is created. Those of an existing one must be narrowed, too.
    server::Database records(file);
    // A write makes sure that the log and its index exist, since the loop below asks for the
    // permissions of both.
    records.Run("CREATE TABLE players (id TEXT)");
    for (int time = 0; time < 2; ++time) records.CopyTo(copy);  // the second copy replaces the first
    for (const fs::path& each : {file, fs::path(file.string() + "-wal"), fs::path(file.string() + "-shm"), copy})
        EXPECT_EQ(fs::status(each).permissions(), fs::perms::owner_read | fs::perms::owner_write) << each;
}

// A server that starts while its database is write-protected leaves helper files that are write-protected, too.
TEST(Database, CanBeWrittenAgainAfterItsFileWasWriteProtected) {
    namespace fs = std::filesystem;
    const fs::path file = engine::Files::Data() / "locked.sqlite";
    {
        // Opened and closed at once, so that a real database lies there, and the two helper files
        // can be put beside it by hand.
        const server::Database made(file);
    }
    for (const char* kind : {"-wal", "-shm"}) {
        engine::Files::Write(file.string() + kind, "");
        fs::permissions(file.string() + kind, fs::perms::owner_read);
    }
    // Opening must give the write permission back. The check looks at the permission itself
    // instead of trying to write, which root could do even without it.
    const server::Database again(file);
    for (const char* kind : {"-wal", "-shm"})
        EXPECT_NE(fs::status(file.string() + kind).permissions() & fs::perms::owner_write, fs::perms::none) << kind;
}

// On a slow disk each write takes a while, and a page reads hundreds of rows.
TEST(Database, ReadersWaitForNoWriter) {
    server::Database records(engine::Files::Data() / "read.sqlite");
    records.Run("CREATE TABLE things (name TEXT)");
    const auto count = [&] { return records.Run("SELECT count(*) FROM things")[0][0]; };
    std::string before;
    records.Transaction([&] {
        records.Run("INSERT INTO things VALUES ('x')");
        // The count runs on another thread while the transaction is still open, and join waits for
        // it inside the transaction. If a reader had to wait for the writer, each would wait for
        // the other, and the test would hang or fail here.
        std::thread([&] { before = count(); }).join();
    });
    EXPECT_EQ(before, "0") << "the new row isn't written yet";
    EXPECT_EQ(count(), "1");
}

TEST(Database, KeepsItsLogShortWhileSomebodyReads) {
    const std::filesystem::path file = engine::Files::Data() / "read.sqlite";
    server::Database records(file);
    records.Run("CREATE TABLE things (name TEXT)");
    std::atomic<bool> isOver = false;
    std::thread reader([&] {
        // Keeps a read going almost without a break. The query pairs the table with 100,000
        // counted rows, so that it takes a while. SQLite can't begin its log anew while a reader
        // still needs what is in it, so the log would grow if nothing were done about that.
        while (!isOver)
            records.Run(
                "WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 100000) SELECT count(*) "
                "FROM things, n");
    });
    // 200 transactions of 50,000 bytes make 10,000,000 bytes, while the log must stay below 2 <<
    // 20 = 2,097,152. Each transaction replaces the row instead of adding one, so the table itself
    // stays small.
    for (int i = 0; i < 200; ++i)
        records.Transaction([&] {
            records.Run("DELETE FROM things");
            records.Run("INSERT INTO things VALUES (?)", {std::string(50'000, 'x')});
        });
    // Must come before join, since the reader goes on until it sees this flag.
    isOver = true;
    reader.join();
    EXPECT_LT(std::filesystem::file_size(file.string() + "-wal"), 2u << 20) << "of 10 MB that were written";
}

TEST_F(Server, OpensWithDamagedRecordsAndADamagedCopy) {
    const std::filesystem::path folder = engine::Files::Data() / "both", file = folder / "players.sqlite",
                                copy = folder / "players-copy.sqlite";
    // Gets four texts in the order in which they are damaged: database and copy of the first
    // round, then database and copy of the second. The checks at the end count on this order.
    std::vector<std::string> damaged;
    for (int time = 0; time < 2; ++time) {
        {
            server::GameServer first(folder, "key");
            first.Handle(Endpoints::LOGIN, "", Login("", ""));
            first.KeepCopy();
        }
        // Makes sure that the copy held a player before it is damaged. Otherwise the test would
        // say nothing about a copy that was worth keeping.
        ASSERT_TRUE(server::DatabaseFile::FirstValue(copy, "SELECT id FROM players"));
        for (const auto& each : {file, copy}) {
            std::string text = *engine::Files::Read(each);  // its start, with the players, can still be read
            // Zeros replace the second half, and the size stays the same: of 8192 bytes, those
            // from 4096 on are wiped. An SQLite file consists of whole pages, so its size is even.
            text.replace(text.size() / 2, text.size() / 2, std::string(text.size() / 2, '\0'));
            engine::Files::Write(each, text);
            damaged.push_back(text);
        }
        // Neither file can be used as it is, yet the server must start and let a newcomer in. The
        // second round then does the same to the files that this start has made.
        server::GameServer again(folder, "key");
        EXPECT_EQ(again.Handle(Endpoints::LOGIN, "", Login("", "")).Status, 200);
    }
    EXPECT_EQ(engine::Files::Read(file.string() + ".damaged"), damaged[0]);
    EXPECT_EQ(engine::Files::Read(copy.string() + ".damaged"), damaged[1]);
    // The second round finds the name .damaged taken. Its database gets a number, so that the one
    // kept from the first round isn't overwritten.
    EXPECT_EQ(engine::Files::Read(file.string() + ".damaged-2"), damaged[2]);
}

TEST_F(Server, TakesLostRecordsFromItsCopyInsteadOfStartingAnew) {
    const std::filesystem::path folder = engine::Files::Data() / "lost", file = folder / "players.sqlite";
    Player ann;
    {
        server::GameServer first(folder, "key");
        ann = Read(first.Handle(Endpoints::LOGIN, "", Login("", "")));
        first.KeepCopy();
    }
    // Four ways to lose the records: the file is emptied, the file is gone, the table is gone, or
    // the rows vanish while a server runs. None of them leaves a file full of junk, so a look for
    // damage alone wouldn't find them.
    const std::function<void()> losses[] = {
        [&] { engine::Files::Write(file, ""); },
        [&] { std::filesystem::remove(file); },
        [&] { server::Database(file).Run("DROP TABLE players"); },
        [&] {
            // The one loss that happens under a running server. Its KeepCopy comes after the rows
            // are gone, and yet Ann must come back at the next start. So a copy of the emptied
            // table mustn't cost her the record.
            server::GameServer running(folder, "key");
            server::Database(file).Run("DELETE FROM players");
            running.KeepCopy();
        },
    };
    // The losses follow each other in the same folder. Each recovery must therefore leave records
    // and a copy from which the next one can start.
    for (const auto& lose : losses) {
        lose();
        server::GameServer again(folder, "key");
        again.KeepCopy();
        EXPECT_EQ(again.Handle(Endpoints::LOGIN, "", Login(ann.Id, ann.Password)).Status, 200);
        // Status 200 alone doesn't say as whom she was let in, so the id is compared, too.
        EXPECT_EQ(Read(again.Handle(Endpoints::LOGIN, "", Login(ann.Id, ann.Password))).Id, ann.Id);
    }
}

TEST_F(Server, KeepsACopyThatCannotBeReadWhenItIsNeeded) {
    const std::filesystem::path folder = engine::Files::Data() / "busy", copy = folder / "players-copy.sqlite";
    Player ann;
    {
        server::GameServer first(folder, "key");
        ann = Read(first.Handle(Endpoints::LOGIN, "", Login("", "")));
        first.KeepCopy();
    }
    // Without the database, the start depends on the copy, which is locked just then.
    std::filesystem::remove(folder / "players.sqlite");
    server::SqlConnection other;  // another program holds the copy while the server starts
    other.Open(copy);
    other.Run("BEGIN EXCLUSIVE", {});
    // The lock is held during the whole start and released right after it. The server therefore
    // finds a copy but can't read it, and has to begin without Ann.
    server::GameServer again(folder, "key");
    other.Run("COMMIT", {});
    again.Handle(Endpoints::LOGIN, "", Login("", ""));
    again.KeepCopy();
    // By now a newcomer has joined and a new copy has been made. The copy with Ann must have been
    // put aside before that, as it could be read again once the other program let go.
    EXPECT_EQ(server::DatabaseFile::FirstValue(copy.string() + ".damaged", "SELECT id FROM players"), ann.Id);
}

TEST_F(Server, HealsARecordThatCannotBeRead) {
    const Player ann = Join();
    Ask(ann, Endpoints::SYNC_PLAYER, R"({"_id":")" + ann.Id + R"(","PD":{"N":"Ann"},"P":{"T":7}})");
    game.KeepCopy();
    // Ben joins after the first copy, so no good copy of his record exists when it is damaged.
    const Player ben = Join();
    server::Database records(engine::Files::Data() / "players.sqlite");
    // Cuts both players' records to their first 20 characters, which leaves JSON without an end.
    // The database itself is whole, so a check of the file finds nothing wrong.
    records.Run("UPDATE players SET record = substr(record, 1, 20)");
    game.KeepCopy();
    game.KeepCopy();  // for a damaged record, each new copy keeps what the copy before it had
    const auto trophies = [&](const Player& player) {
        const auto answer = game.Handle(Endpoints::LOGIN, "", Login(player.Id, player.Password));
        const Json record = engine::ParseJson(answer.Body).Value;
        EXPECT_EQ(record["_id"].AsString(), player.Id);
        // The -1 is what a record without trophies gives. It tells Ben, who begins anew, from a
        // player who really has 0.
        return record["P"]["T"].AsInt(-1);
    };
    EXPECT_EQ(trophies(ann), 7) << "from the copy";
    EXPECT_EQ(trophies(ben), -1) << "Ben came after the last good copy, and begins anew";
    // An empty record is another kind of damage than a cut one, and Ann must get her 7 trophies
    // back from it, too.
    records.Run("UPDATE players SET record = ''");
    EXPECT_EQ(trophies(ann), 7);
    // Unreadable records are put aside as their players log in. Ann logged in with a cut record
    // and again with an empty one, Ben just with the cut one: 2 + 1 = 3. His emptied record isn't
    // there, since he hasn't come back.
    EXPECT_EQ(records.Run("SELECT id FROM unreadable").size(), 3u) << "Ann's twice, Ben's once";
}

TEST_F(Server, OffersALostCarFromItsCopyUntilAGameSavesWithoutIt) {
    Player ann = Join();
    // `number` goes into RN as the number of this save within one run of the game. The second save
    // gets 2, so the server sees that it follows the first.
    const auto save = [&](const std::string& cars, int number) {
        Ask(ann, Endpoints::SYNC_PLAYER,
            R"({"_id":")" + ann.Id + R"(","I":{"C":)" + cars + R"(},"RN":[{"W":"run","N":)" + std::to_string(number) +
                "}]}");
    };
    // When a record is damaged, the answer to a login also holds the server's last copy of it, as LC.
    const auto isLostCarOffered = [&] {
        game.KeepCopy();
        const auto answer = game.Handle(Endpoints::LOGIN, "", Login(ann.Id, ann.Password));
        // The login ends Ann's earlier token, so she is replaced by what the answer says. With the
        // old token, the next save would be refused.
        ann = Read(answer);
        // Two cars in LC mean that the copy still holds the one that was lost. Without LC, the
        // count isn't 2.
        return engine::ParseJson(answer.Body).Value["LC"]["I"]["C"].Size() == 2;
    };
    save(R"(["a|1|1|0|","b|1|1|0|"])", 1);
    EXPECT_FALSE(isLostCarOffered());
    // Removes the second car, as SQLite counts from 0. What remains is well-formed JSON with one
    // car less, so parsing the record wouldn't show the loss.
    server::Database(engine::Files::Data() / "players.sqlite")
        .Run("UPDATE players SET record = json_remove(record, '$.I.C[1]')");
    EXPECT_TRUE(isLostCarOffered());
    EXPECT_TRUE(isLostCarOffered()) << "the next copy keeps it, too";
    // The game saves with the first car alone, as a newer save than the one before. From then on
    // this counts as what Ann owns, and the old copy isn't offered any more.
    save(R"(["a|1|1|0|"])", 2);
    EXPECT_FALSE(isLostCarOffered());
}

// RenewLogin is called as a server starts, for its owner: the player on whose machine it runs. With `isOwnFolder`, the
// server's folder lies in the folder of his game. Then the only player there must be the owner. Without `isOwnFolder`,
// all players who join until the next start are guests.
TEST_F(Server, AlwaysLetsItsOwnerIn) {
    const Player ann = Join();
    // An empty result means that there is nothing to renew, or nobody whom the server could take
    // for the owner. This call shows the first case, and the next one the second.
    EXPECT_FALSE(game.RenewLogin({{ann.Id, ann.Password}, /*isOwnFolder=*/true})) << "her login still works";
    EXPECT_FALSE(game.RenewLogin({{"somebody", ""}, /*isOwnFolder=*/false}));
    // True if the answer names Ann and the password in it really logs her in. A renewed login that
    // doesn't work would be of no use to the game.
    const auto isRenewed = [&](const std::string& id, const std::string& password) {
        const auto renewed = game.RenewLogin({{id, password}, true});
        return renewed && renewed->Id == ann.Id &&
               game.Handle(Endpoints::LOGIN, "", Login(ann.Id, renewed->Password)).Status == 200;
    };
    EXPECT_TRUE(isRenewed(ann.Id, "wrong"));
    // An empty login names nobody, and the next one somebody unknown here. Both lead to Ann
    // because she is the only player in the folder.
    EXPECT_TRUE(isRenewed("", ""));
    EXPECT_TRUE(isRenewed("known elsewhere", "password"));
    // With a second player, Ann's id still says who she is, even without a password. An empty
    // login no longer does.
    Join();
    EXPECT_TRUE(isRenewed(ann.Id, ""));
    EXPECT_FALSE(isRenewed("", "")) << "two players have garages here: any of them could be the owner";
}

TEST_F(Server, FindsItsOwnersGarageBesideEmptyOnes) {
    const Player ann = Join(), empty = Join();
    // True if the login leads to Ann's garage, whoever asks. False covers both a refusal and
    // another player's garage.
    const auto isFound = [&](const Player& player, bool isOwnFolder = true) {
        const auto renewed = game.RenewLogin({{player.Id, player.Password}, isOwnFolder});
        return renewed && renewed->Id == ann.Id;
    };
    EXPECT_FALSE(isFound(empty)) << "nobody has won anything: any garage could be the owner's";
    // Trophies mark Ann's garage as the one that was played in. The other is still empty, so from
    // here on the choice is clear.
    Ask(ann, Endpoints::SYNC_PLAYER, R"({"_id":")" + ann.Id + R"(","P":{"T":7}})");
    EXPECT_TRUE(isFound(empty));
    EXPECT_TRUE(isFound({}));
    // Ann's login has been renewed twice above, and this asks with the password from her first
    // one. It must still work, so there is nothing to renew.
    EXPECT_FALSE(isFound(ann)) << "her login still works";
    EXPECT_FALSE(isFound(empty, /*isOwnFolder=*/false)) << "a guest isn't the owner";
    // A name is enough to show that a garage is in use, even without trophies. Now there are two
    // such garages again, and neither can be chosen.
    Ask(empty, Endpoints::SYNC_PLAYER, R"({"_id":")" + empty.Id + R"(","PD":{"N":"Ben"}})");
    EXPECT_FALSE(isFound(empty)) << "Ben plays in the other garage now";
    EXPECT_FALSE(isFound({}));
}

TEST_F(Server, TakesNoGuestForItsOwner) {
    game.RenewLogin({{}, /*isOwnFolder=*/false});
    const Player ben = Join();
    // Ben joined after a start that made guests of those who join. He stays one at this start,
    // although he is the only player and the folder is now the owner's.
    EXPECT_FALSE(game.RenewLogin({{}, /*isOwnFolder=*/true})) << "only Ben, a guest, has joined";
    // The start just before was one in the owner's folder, so Ann is no guest. That leaves her as
    // the one candidate beside Ben.
    const Player ann = Join();
    const auto renewed = game.RenewLogin({{}, /*isOwnFolder=*/true});
    ASSERT_TRUE(renewed);
    EXPECT_EQ(renewed->Id, ann.Id);
}

TEST_F(Server, GivesItsOwnerHisGarageBackAfterAFriendLoggedInThere) {
    // Ann joins before the start that makes guests, Ben after it. This order alone tells the
    // server which of them may be the owner.
    const Player ann = Join();
    game.RenewLogin({{}, /*isOwnFolder=*/false});
    const Player ben = Join();
    Ask(ben, Endpoints::SYNC_PLAYER, R"({"_id":")" + ben.Id + R"(","PD":{"N":"Ben"}})");
    // Ben's id and password are right, and with a player who is no guest that would mean that
    // nothing has to be renewed. Here they belong to a guest, so they don't stop the search for
    // the owner.
    const auto renewed = game.RenewLogin({{ben.Id, ben.Password}, /*isOwnFolder=*/true});
    ASSERT_TRUE(renewed) << "Ben's login leads him back to his own garage, but Ann may have lost hers";
    EXPECT_EQ(renewed->Id, ann.Id);
}

// In a login, KN says that the player got his id from this server, and BR that he takes a new record when his password
// is wrong.
TEST_F(Server, LetsLostPlayersInPastACrowdOfNewOnes) {
    // Comes from one address each time, so that all these logins count together. KN is false just
    // for an empty id: a newcomer can't have got an id before.
    const auto come = [&](const std::string& id) {
        const Json login = Json::Object(
            {{"_id", id}, {"PPW", std::string(64, 'a')}, {"PW", "key"}, {"KN", !id.empty()}, {"BR", true}});
        return game.Handle(Endpoints::LOGIN, "", Json::Object({{"D", login}}).Text(), /*address=*/"here").Status;
    };
    constexpr int Ok = 200;            // an answer's status
    constexpr int MostInAnHour = 200;  // new players, and as many who say that they were here before
    // Stops at the first refusal, and the count is the number of logins before it. The end at 1000
    // makes a limit that doesn't work fail the test instead of running on forever.
    const auto countLetIn = [&](const std::string& id) {
        int count = 0;
        while (count < 1000 && come(id) == Ok) ++count;
        return count;
    };
    const std::string lost = "959180d9-3f2a-4a30-8a64-bc24f686f2ca";
    EXPECT_EQ(countLetIn(""), MostInAnHour);
    // The newcomers have used up their 200, but a player who says that he was here before is
    // counted apart from them. This login takes the first of those 200 places.
    EXPECT_EQ(come(lost), Ok);
    // Ann's id comes with a wrong password, so each login asks for a new record and takes a place.
    // The lost player has used one already, which leaves 200 - 1 = 199. Join gets in despite the
    // crowd because it sends no address.
    EXPECT_EQ(countLetIn(Join().Id), MostInAnHour - 1) << "anybody can say that he was here before";
    EXPECT_EQ(come(lost), Ok) << "the server knows this player by now";
}

TEST_F(Server, GivesNobodyAnotherPlayersId) {
    const Player ann = Join();
    const auto come = [&](const std::string& id, const std::string& password) {
        const Json known = Json::Object({{"_id", id}, {"PPW", password}, {"PW", "key"}, {"KN", true}, {"BR", true}});
        return Read(game.Handle(Endpoints::LOGIN, "", Json::Object({{"D", known}}).Text()));
    };
    // Ann's id exists, and the password isn't hers. Because of BR, the caller isn't turned away
    // but gets a new record under another id.
    EXPECT_NE(come(ann.Id, std::string(64, 'a')).Id, ann.Id);
    EXPECT_NE(come("driver Pia Moss", std::string(64, 'a')).Id, "driver Pia Moss")
        << "one of the game's own drivers has this id";
    const std::string lost = "959180d9-3f2a-4a30-8a64-bc24f686f2ca";
    EXPECT_NE(come(lost, "").Id, lost) << "without a password, anybody could use the id after him";
    // The server doesn't know this id, so the player may have it back, and the password that he
    // brings becomes the one for it.
    const Player again = come(lost, std::string(64, 'a'));
    EXPECT_EQ(again.Id, lost);
    EXPECT_EQ(again.Password, std::string(64, 'a'));
    // Since then the id belongs to whoever has the first password. Another one leads to a new id,
    // as it did with Ann's.
    EXPECT_NE(come(lost, std::string(64, 'b')).Id, lost);
}

TEST_F(Server, AsksForTheWholeRecordWhenItsOwnIsOlder) {
    const Player ann = Join();
    // A save without I, the inventory, is a partial one: it is of no use when the save before it is missing. An answer
    // without RN asks the game for its whole record.
    const auto isEnough = [&](const std::string& members) {
        return Ask(ann, Endpoints::SYNC_PLAYER, R"({"_id":")" + ann.Id + R"(",)" + members + "}").Has("RN");
    };
    // Save 1 is the first of run a, so nothing can be missing before it, and a partial save is
    // enough. Save 2 follows it without a gap.
    EXPECT_TRUE(isEnough(R"("W":{"BD":"1"},"RN":[{"W":"a","N":1}])"));
    EXPECT_TRUE(isEnough(R"("W":{"BD":"1"},"RN":[{"W":"a","N":2}])"));
    EXPECT_FALSE(isEnough(R"("W":{"BD":"2"},"RN":[{"W":"a","N":4}])")) << "save 3 is missing";
    EXPECT_EQ(Ask(ann, Endpoints::GET_PLAYER, "{}")["W"]["BD"].AsString(), "1")
        << "a part of a newer record changes nothing";
    EXPECT_TRUE(isEnough(R"("W":{"BD":"1"},"I":{},"RN":[{"W":"a","N":6}])"));
    EXPECT_FALSE(isEnough(R"("W":{"BD":"1"},"RN":[{"W":"a","N":6},{"W":"b","N":1},{"W":"c","N":1}])"))
        << "run c sends this save, but the save of run b before it is missing";
}

TEST_F(Server, LeavesOutSavesThatLaterOnesHaveOvertaken) {
    const Player ann = Join();
    // Crates is what a save sends, and Kept what the record must show afterwards. They differ
    // where the save is older than what the server already has.
    const struct {
        const char* Runs;
        int Crates, Kept;
    } saves[] = {
        {R"([{"W":"a","N":1}])", 1, 1},
        {R"([{"W":"a","N":3}])", 3, 3},
        {R"([{"W":"a","N":2}])", 2, 3},
        {R"([{"W":"a","N":3},{"W":"b","N":1}])", 4, 4},
        {R"([{"W":"a","N":3}])", 3, 4},
        {R"([{"W":"a","N":4}])", 5, 5},
        {"null", 6, 6},  // an earlier version of the game doesn't number its saves
        {"[]", 7, 7},
    };
    // The saves build on each other. Save 2 of run a comes after 3, so 3 crates remain. Then run b
    // saves on top of a's 3 and counts as newer, which also makes a repeated 3 of run a old. Save
    // 4 of run a is new again, although it doesn't list run b.
    for (const auto& [runs, crates, kept] : saves) {
        const std::string body = R"("I":{},"W":{"BD":")" + std::to_string(crates) + R"("},"RN":)" + runs;
        const Json record = Ask(ann, Endpoints::SYNC_PLAYER, R"({"_id":")" + ann.Id + R"(",)" + body + "}");
        EXPECT_EQ(record["W"]["BD"].AsString(), std::to_string(kept)) << runs;
    }
}

TEST_F(Server, RenewsAnEmptiedCopy) {
    Join();
    game.KeepCopy();
    const auto copy = engine::Files::Data() / "players-copy.sqlite";
    // Nothing in the records changes between the two calls of KeepCopy. The second one must still
    // see that the copy is empty, and not skip the work because there is no news.
    engine::Files::Write(copy, "");
    game.KeepCopy();
    EXPECT_GT(std::filesystem::file_size(copy), 0u);
}

TEST_F(Server, MergesPartsIntoTheRecord) {
    const Player ann = Join();
    // Left open at the end: each save below adds its own members and the closing bracket.
    const std::string id = R"({"_id":")" + ann.Id + R"(",)";
    Ask(ann, Endpoints::SYNC_PLAYER,
        id + R"("CV":12,"W":{"$id":"3","C":[{"$id":"4","T":"SC","A":5},{"T":"HC","A":1}],"BD":"1"}})");
    Ask(ann, Endpoints::SYNC_PLAYER,
        id + R"("W":{"BD":"2"},"JD":{"PS":"s"},"PD":{"N":"Ann","CC":"DE","IC":true,"I":99}})");
    Ask(ann, Endpoints::SYNC_PLAYER, id + R"("PD":{"CC":"<b>"}})");
    const Json record = Ask(ann, Endpoints::SYNC_PLAYER,
                            id + R"("W":{"C":[{"T":"SC","A":7}]},"JD":{"PS":null,"RT":"r"},"A":{"PW":"x"}})");
    // Objects are merged member by member, so BD comes from the second save. A list is replaced as
    // a whole: the HC entry is gone, not joined with the new list. The $id marks of the request
    // aren't kept.
    EXPECT_EQ(record["W"].Text(), R"({"C":[{"T":"SC","A":7}],"BD":"2"})");
    EXPECT_EQ(record["JD"].Text(), R"({"PS":"s","RT":"r"})") << "a null changes nothing";
    EXPECT_EQ(record["PD"]["N"].AsString(), "Ann");
    EXPECT_EQ(record["PD"]["CC"].AsString(), "DE") << "no country is called <b>";
    EXPECT_FALSE(record["PD"]["IC"].AsBool()) << "only the server says who cheats";
    EXPECT_EQ(record["PD"]["I"].AsInt(), 1) << "the server gives each player a number, by which friends find him";
    // A save can't set the password under A, and the answer doesn't repeat it.
    EXPECT_FALSE(record["A"].Has("PW"));
}

TEST_F(Server, RefusesSavesThatNobodyCouldHave) {
    const Player ann = Join();
    // Opens the request and its W, and each case below closes them after its own member.
    const std::string start = R"({"D":{"_id":")" + ann.Id + R"(","W":{)";
    constexpr int TooManyForAPart = 3000, TooManyForARequest = 60'000;  // values
    for (const int count : {TooManyForAPart, TooManyForARequest}) {
        // The list starts with one value, so it holds 3001 or 60,001 of them. The first number is
        // too many for W alone, the second for the whole request.
        std::string coins = "{}";
        for (int i = 0; i < count; ++i) coins += ",{}";
        const std::string many = start + R"("C":[)" + coins + "]}}}";
        EXPECT_EQ(game.Handle(Endpoints::SYNC_PLAYER, ann.Token, many).Status, 400) << count;
    }
    const std::string tooLong = start + R"("BD":")" + std::string(200'000, 'x') + R"("}}})";
    EXPECT_EQ(game.Handle(Endpoints::SYNC_PLAYER, ann.Token, tooLong).Status, 400);
    // None of the refused saves may have left a trace, so the record still has no BD.
    EXPECT_TRUE(Ask(ann, Endpoints::GET_PLAYER, "{}")["W"]["BD"].AsString().empty());
}

TEST_F(Server, KeepsPlayersApart) {
    const Player ann = Join(), bob = Join();
    // The token decides who is asking, not the id in the record. Bob's token with Ann's id is
    // refused.
    Ask(bob, Endpoints::SYNC_PLAYER, R"({"_id":")" + ann.Id + R"(","W":{"BD":"stolen"}})", 401);
    Ask(ann, Endpoints::SYNC_PLAYER,
        R"({"_id":")" + ann.Id + R"(","PD":{"N":"Ann"},"W":{"BD":"secret"},"A":{"FI":"secret"}})");
    // One body that serves all the paths below: it names Ann by id and by name, and has the
    // members with which a ranking is asked for. Paths ignore what they don't need, since Ask
    // expects status 200 from each.
    const std::string wanted =
        R"({"_id":")" + ann.Id + R"(","PI":")" + ann.Id + R"(","N":"ann","L":9,"S":0,"T":0,"CC":null})";
    for (const char* path : {Endpoints::PLAYERCARD, Endpoints::PLAYER_CHECK_DUPLICATE, Endpoints::TOP_PLAYERS,
                             Endpoints::GET_PLAYER, Endpoints::ORVEL_GET_ACCOUNT}) {
        const std::string seen = Ask(bob, path, wanted).Text();
        // Ann has put the word "secret" into her wallet and her account data. Neither it nor her
        // password or token may show up anywhere in Bob's answers.
        for (const std::string& secret : {std::string("secret"), ann.Password, ann.Token})
            EXPECT_EQ(seen.find(secret), seen.npos) << path << seen;
    }
    // Shows that the card really is about Ann. Empty answers would have passed the search for
    // secrets, too.
    EXPECT_EQ(Ask(bob, Endpoints::PLAYERCARD, wanted)["PD"]["N"].AsString(), "Ann");
    // While the server runs, its newest writes are in SQLite's log. Password and token mustn't
    // stand there in plain text, so that reading the file isn't enough to log in as Ann.
    const auto stored = engine::Files::Read(engine::Files::Data() / "players.sqlite-wal").value_or("");
    EXPECT_EQ(stored.find(ann.Password), stored.npos);
    EXPECT_EQ(stored.find(ann.Token), stored.npos);
}

TEST_F(Server, FindsRivalsAroundThePlayer) {
    const Player ann = Join();
    for (const int own : {0, 3000}) {
        Ask(ann, Endpoints::SYNC_PLAYER, R"({"_id":")" + ann.Id + R"(","P":{"T":)" + std::to_string(own) + "}}");
        // How far a rival's trophies are from Ann's, in either direction: with 3000 of her own,
        // 2900 and 3100 are both 100 away.
        const auto distance = [=](const Json& rival) { return std::abs(rival["P"]["T"].AsInt() - own); };
        const Json::List rivals = Ask(ann, Endpoints::RIVAL_GET, "{}")["newRivals"].Items();
        ASSERT_EQ(rivals.size(), 12);
        // Twelve different names, none of them empty. The loop below also needs this, since it
        // tells rivals from other players by name.
        std::set<std::string> names;
        for (const Json& rival : rivals) names.insert(rival["PD"]["N"].AsString());
        EXPECT_EQ(names.size(), rivals.size());
        EXPECT_FALSE(names.contains(""));
        // All other players in the ranking are at least as far away as the last rival.
        const Json best = Ask(ann, Endpoints::TOP_PLAYERS, R"({"L":100,"S":0})");
        for (const Json& other : best["P"].Items())
            if (other["_id"].AsString() != ann.Id && !names.contains(other["PD"]["N"].AsString()))
                EXPECT_GE(distance(other), distance(rivals.back()));
    }
}

TEST_F(Server, ListsOnlySomeOfManyNewcomersFromOneAddress) {
    constexpr int Month = 31 * 86400;
    const std::string sharedAddress = "1.2.3.4";
    // Counts the Eves on the first page. Each call joins another player to ask with, and as Join
    // sends no address, he doesn't take a place from the fifteen.
    const auto listed = [&] {
        const Json best = Ask(Join(), Endpoints::TOP_PLAYERS, R"({"L":100,"S":0})")["P"];
        return std::ranges::count(best.Items(), "Eve", [](const Json& one) { return one["PD"]["N"].AsString(); });
    };
    Player last;
    for (int i = 0; i < 15; ++i) {
        // The address counts at the login. The saves that follow go through Ask, with
        // callerAddress empty.
        last = Read(game.Handle(Endpoints::LOGIN, "", Login("", ""), sharedAddress));
        Ask(last, Endpoints::SYNC_PLAYER, R"({"_id":")" + last.Id + R"(","PD":{"N":"Eve"},"P":{"T":9000000}})");
    }
    EXPECT_EQ(listed(), 10);
    // The last Eve is one of the five who aren't listed. Coming back on the same day doesn't
    // change that, but the same login a month later does.
    game.Handle(Endpoints::LOGIN, "", Login(last.Id, last.Password), sharedAddress);
    EXPECT_EQ(listed(), 10);
    server::Clock::Skipped += Month;
    game.Handle(Endpoints::LOGIN, "", Login(last.Id, last.Password), sharedAddress);
    EXPECT_EQ(listed(), 11) << "a player who comes back after a month is listed like the others";
}

TEST_F(Server, ListsNoMoreTrophiesThanCanHaveBeenWon) {
    const Player eve = Join();
    const auto trophiesIn = [&](const Json& record) { return record["P"]["T"].AsInt(); };
    const std::string save = R"({"_id":")" + eve.Id + R"(","PD":{"N":"Eve"},"P":{"T":9000000}})";
    EXPECT_EQ(trophiesIn(Ask(eve, Endpoints::SYNC_PLAYER, save)), 9000000) << "Eve's own record keeps what she says";
    // Returns what the ranking shows for Eve, or -1 if she isn't on its first page. The lower
    // bounds below would then fail.
    const auto listed = [&] {
        const Json best = Ask(eve, Endpoints::TOP_PLAYERS, R"({"L":100,"S":0})")["P"];
        const auto own = std::ranges::find(best.Items(), eve.Id, [](const Json& one) { return one["_id"].AsString(); });
        return own == best.Items().end() ? -1 : trophiesIn(*own);
    };
    constexpr int AtFirst = 25000;  // trophies that a new player may bring along
    EXPECT_GE(listed(), AtFirst);
    EXPECT_LT(listed(), AtFirst + 100);
    EXPECT_EQ(trophiesIn(Ask(Join(), Endpoints::PLAYERCARD, R"({"_id":")" + eve.Id + R"("})")), listed());
    constexpr int Day = 86400, MostRacesADay = 400, TrophiesOfRace = 35;
    // The bounds for one day: more than 25,000 + 200 * 35 = 32,000 trophies and less than 25,000 +
    // 2 * 400 * 35 = 53,000. The extra day above leaves room for the one that has just begun.
    for (const int days : {1, 7, 30}) {
        // Set, not added, so the numbers count from the day on which Eve joined. She then claims
        // the same 9,000,000 again, so it is the time alone that raises what is listed.
        server::Clock::Skipped = days * Day;
        Ask(eve, Endpoints::SYNC_PLAYER, save);
        EXPECT_GT(listed(), AtFirst + days * MostRacesADay / 2 * TrophiesOfRace) << "an eager player can win so many";
        EXPECT_LT(listed(), AtFirst + (days + 1) * MostRacesADay * TrophiesOfRace) << "but nobody drives day and night";
    }
}

TEST_F(Server, CountsPlayersFromTheDayOnWhichAWrongClockIsPutRight) {
    for (const int wrong : {-8000, 365}) {
        // The player joins while the clock is 8000 days behind or a year ahead, and then the clock
        // is put right.
        server::Clock::Skipped = wrong * 86400LL;
        const std::string ann = Join().Id;
        server::Clock::Skipped = 0;
        const std::int64_t now = server::Clock::Now();
        // Taken at its word, a clock 8000 days behind would give this newcomer 8000 days in which
        // to win trophies. The low limit shows that he counts as having come just now.
        EXPECT_LT(game.Players().MostTrophies(ann, now), 50'000) << wrong << " days";
        // Tidy runs while the clock is right. A day later, the arrival must still be the day of
        // the correction, within 100 seconds, and not move on with the clock.
        game.Tidy();
        server::Clock::Skipped = 86400;  // on the next day, ArrivalOf must still be the same
        EXPECT_NEAR(static_cast<double>(game.Players().ArrivalOf(ann)), static_cast<double>(now), 100)
            << wrong << " days";
        server::Clock::Skipped = 0;
    }
}

// A page of the ranking holds a hundred players, so each of them must be short.
TEST_F(Server, ListsPlayersWithoutTheirCars) {
    const Player ann = Join();
    const std::string cars = R"(["street|v_str#3||:::||)" + std::string(5000, 'x') + R"("])";
    server::Clock::Skipped += 10 * 86400;  // time enough to win the trophies below
    Ask(ann, Endpoints::SYNC_PLAYER,
        R"({"_id":")" + ann.Id + R"(","PD":{"N":"Ann"},"P":{"T":90000,"M":)" + cars + R"(},"S":{"CB":)" + cars + "}}");
    const Json first = Ask(ann, Endpoints::TOP_PLAYERS, R"({"L":1,"S":0})")["P"][0];
    EXPECT_EQ(first["PD"]["N"].AsString(), "Ann");
    EXPECT_EQ(first["P"]["T"].AsInt(), 90000);
    // The car text of more than 5000 letters was sent twice, in P and in S, and neither may come
    // with the ranking. The player card below still has it, so it was left out, not lost.
    EXPECT_LT(first.Text().size(), 500);
    EXPECT_GT(Ask(ann, Endpoints::PLAYERCARD, R"({"_id":")" + ann.Id + R"("})").Text().size(), 5000);
}

TEST_F(Server, ListsTheBestPageByPage) {
    const std::string country = server::Countries().back();  // no made-up player comes from there
    Player last;
    // Saved in an order that isn't that of the ranking, so that a list in order of arrival would
    // fail.
    for (const int trophies : {10, 30, 20}) {
        last = Join();
        const std::string own = std::to_string(trophies);
        Ask(last, Endpoints::SYNC_PLAYER,
            R"({"_id":")" + last.Id + R"(","PD":{"N":"Driver )" + own + R"(","CC":")" + country + R"("},"P":{"T":)" +
                own + "}}");
    }
    // Asks for two players from place `from` on, and joins their names with what TIM says: whether
    // more follow.
    const auto page = [&](const std::string& from) {
        const Json answer = Ask(last, Endpoints::TOP_PLAYERS, R"({"L":2,"CC":")" + country + R"(","S":)" + from + "}");
        std::string shown;
        for (const Json& player : answer["P"].Items()) shown += player["PD"]["N"].AsString() + ", ";
        return shown + (answer["TIM"].AsBool() ? "more" : "end");
    };
    // With two players to a page, the first shows 30 and 20 trophies. The second skips these two
    // and has just the driver with 10.
    EXPECT_EQ(page("0"), "Driver 30, Driver 20, more");
    EXPECT_EQ(page("2"), "Driver 10, end");
}

TEST_F(Server, RefusesWhatMakesNoSense) {
    const Player ann = Join();
    const std::string id = R"({"_id":")" + ann.Id + R"(",)";
    Ask(ann, "/api/nowhere", "{}", 400);
    // The wallet must be an object and the trophies a number. Other kinds are refused, not turned
    // into something that fits.
    Ask(ann, Endpoints::SYNC_PLAYER, id + R"("W":"rich"})", 400);
    Ask(ann, Endpoints::SYNC_PLAYER, id + R"("P":{"T":"many"}})", 400);
    Ask({}, Endpoints::GET_PLAYER, "{}", 401);
    // No text at all, an object cut off, brackets nested 100,000 deep, and a list where an object
    // belongs. The deep one would exhaust the stack of a parser that calls itself without a limit.
    for (const std::string& body : {std::string(), std::string("{"), std::string(100000, '['), std::string("[1]")})
        EXPECT_GE(game.Handle(Endpoints::SYNC_PLAYER, ann.Token, body).Status, 400);
    EXPECT_EQ(engine::ParseJson(game.Handle("/api", "", "").Body).Value["errorType"].AsInt(), 1)
        << "without a token, the game must log in again";
}

TEST_F(Server, AnswersAtOnceWhateverNumberIsSent) {
    const Player ann = Join();
    constexpr const char* LastDay = "106751991167299";  // the last one whose seconds fit into 64 bits
    // Day 106751991167299 ends at second 106751991167300 * 86400 = 9223372036854720000, just below
    // the largest 64-bit number. That number itself is the next case, and as a day it would
    // overflow when turned into seconds. The others are far ahead and before the first day.
    for (const char* day : {LastDay, "9223372036854775807", "40000000", "-1"})
        for (const std::string pool : {"forest_6@hot-lap-", "forest_1@vip-lap-"}) {
            const std::string data = R"({"GID":["driver-1"],"PID":")" + pool + day + "\"}";
            EXPECT_EQ(Ask(ann, Endpoints::EVENT_GET_LEADERBOARD, data).Size(), 0u) << pool << day;
            EXPECT_EQ(Ask(ann, Endpoints::EVENT_GHOSTS_WITH_IDS, data).Size(), 0u) << pool << day;
        }
    // The first of these still fits into 32 bits, whose largest number is 2147483647. So it is
    // refused because nobody has so many, not because it overflows.
    for (const char* trophies : {"2000000000", "-5", "9e18"})
        Ask(ann, Endpoints::SYNC_PLAYER, R"({"_id":")" + ann.Id + R"(","P":{"T":)" + trophies + "}}", 400);
}

TEST(World, HasNobodyTwiceAndNoneOfTheGamesOwnDrivers) {
    const server::People people(engine::Files::Data());
    std::istringstream lines(*engine::Files::Read(engine::Files::Content() / "catalog/opponent-names.txt"));
    // Starts with the names of the game's own drivers. The insertion below then fails for a person
    // who has one of those, as well as for a name that two persons share.
    std::set<std::string> names;
    for (std::string line; std::getline(lines, line);) names.insert(line);
    for (const auto& person : people.All()) EXPECT_TRUE(names.insert(person.Name).second) << person.Name;
}

TEST(World, BeginsNowWhenAClockWasWrong) {
    const std::filesystem::path file = engine::Files::Data() / "world.json";
    // One world began eight years ahead, the other 100 seconds after the start of 1970. If the
    // first were believed, nobody would have joined yet. With the second, the first person would
    // have had decades to win trophies.
    for (const std::int64_t wrong : {server::Clock::Now() + 8 * 365 * 86400, std::int64_t{100}}) {
        engine::Files::Write(file, Json::Object({{"Began", wrong}}).Text());
        const server::People people(engine::Files::Data());
        const auto havingJoined =
            std::ranges::count_if(people.All(), [](const auto& one) { return one.Joined() < server::Clock::Now(); });
        EXPECT_GT(havingJoined, 300);
        constexpr int mostDays = 300;  // since the first of these people joined
        constexpr int mostSessionsADay = 5, mostTrophiesASession = 130;
        // At most 300 * 5 * 130 = 195,000 trophies for the one who has been there longest.
        EXPECT_LT(people.All().front().TrophiesAt(server::Clock::Now()),
                  mostDays * mostSessionsADay * mostTrophiesASession);
    }
}

TEST(World, StaysWhatItWasAfterAClockBehind) {
    // Starts the world, and returns when the first of its people joined.
    const auto startWithClock = [](int daysAhead) {
        server::Clock::Skipped = daysAhead * 86400LL;
        const server::People people(engine::Files::Data());
        // Only the start happens under the wrong clock. It is right again before the caller looks
        // at the result.
        server::Clock::Skipped = 0;
        return people.All().front().Joined();
    };
    std::filesystem::remove(engine::Files::Data() / "world.json");
    const std::int64_t joined = startWithClock(0);
    // A start with the clock behind, even by 2500 days, is followed by one with the right clock.
    // The world must then be as old as it was before.
    for (const int wrong : {-2500, -100, -1}) {
        startWithClock(wrong);
        EXPECT_EQ(startWithClock(0), joined) << wrong;
    }
    // Two starts, 100 and 90 days behind, are ten days apart by their own clock. That is long
    // enough for the earlier date to be kept.
    const std::int64_t earlier = startWithClock(-100);
    startWithClock(-90);
    EXPECT_EQ(startWithClock(0), earlier) << "the clock was still behind after more than a week, so it counts as right";
}

TEST_F(Server, TakesOnlyWhatBelongsIntoARecord) {
    const Player ann = Join();
    std::string junk;
    // Each of the 4000 members ends with a comma, so real ones can follow. The junk goes both
    // beside the parts of the record and into W, as unknown names must be dropped at both levels.
    for (int i = 0; i < 4000; ++i) junk += "\"x" + std::to_string(i) + "\":1,";
    const std::string id = R"({"_id":")" + ann.Id + R"(",)";
    const Json record = Ask(ann, Endpoints::SYNC_PLAYER, id + junk + R"("W":{)" + junk + R"("BD":"2"}})");
    EXPECT_EQ(record["W"].Text(), R"({"BD":"2"})");
    EXPECT_LT(record.Text().size(), 1000u);
    const std::string name(10000, 'n');
    // The name is too long, but BD would be fine by itself. It must not be taken either.
    Ask(ann, Endpoints::SYNC_PLAYER, id + R"("PD":{"N":")" + name + R"("},"W":{"BD":"3"}})", 400);
    EXPECT_EQ(Ask(ann, Endpoints::GET_PLAYER, "{}"), record) << "a save is taken as a whole or not at all";
}

// Earlier versions of the server took such a record, and it may still be kept.
TEST_F(Server, ShowsOthersNoPartThatNobodyCouldHave) {
    const Player ann = Join(), bob = Join();
    std::string builds = "\"a\"";
    for (int i = 0; i < 5000; ++i) builds += ",\"\"";
    const std::string record = R"({"_id":")" + ann.Id + R"(","PD":{"N":"Ann"},"S":{"CB":[)" + builds + "]}}";
    server::Database records(engine::Files::Data() / "players.sqlite");
    // Written straight into the database, as a save with so many builds wouldn't get past the
    // server's limits.
    records.Run("UPDATE players SET record = ? WHERE id = ?", {record, ann.Id});
    records.Run("DELETE FROM cards");  // what others see of each player; made anew from his record
    const Json card = Ask(bob, Endpoints::PLAYERCARD, R"({"_id":")" + ann.Id + R"("})");
    EXPECT_EQ(card["PD"]["N"].AsString(), "Ann");
    // Just the part that is too large is left out. The name above shows that the rest of the card
    // still comes.
    EXPECT_FALSE(card.Has("S"));
}

// The best lap that comes with the game.
vexa::GhostDTO Shipped(const std::string& track) {
    return engine::FromJson<vexa::GhostDTO>(
        engine::Files::ReadJson(engine::Files::Content() / "ghosts" / (track + ".json"))[0]);
}

// The way of the best lap that comes with the game, driven in `seconds`. `change` may alter its points.
std::string Lap(double seconds, const std::string& track = "desert_1",
                const std::function<void(std::vector<vexa::DataPoint>&)>& change = {}) {
    // The drive is unpacked, stretched or shortened to `seconds`, and packed again. `change` works
    // on the new points, so what it does to them is sent as it is. DriveAgain also moves each lap
    // aside by an amount that depends on its time: 1 m for 30.25 seconds, 1.5 m for 30.5.
    const vexa::GhostDTO best = Shipped(track);
    vexa::Data3D path =
        DriveAgain(vexa::GhostData::Parse(best.GhostData).Unpack(), static_cast<float>(seconds), best.Time);
    if (change) change(path.Points);
    return vexa::GhostData::Pack(path).Text();
}

// Adds the sending of laps to the server tests. Its Send returns the board from the answer, sorted
// by time, so that a test can look up places in it directly.
class Laps : public Server {
protected:
    Json Send(const Player& player, const char* pool, double time, const std::string& lap, int status = 200,
              const std::string& name = "Ann") {
        vexa::GhostWrapperDTO sent;
        sent.SendLeaderboards = true;
        sent.Ghost.Time = static_cast<float>(time);
        sent.Ghost.GhostData = lap;
        sent.Ghost.EventGhostData = {"", pool};
        // The lap claims another driver, a team and a wallet that aren't the sender's to give. The
        // tests below expect the driver to come from the token, and the name and team from the
        // server's own records.
        sent.Ghost.Player.emplace().Id = "somebody else";
        sent.Ghost.Player->Profile.emplace().Name = name;
        sent.Ghost.Player->TeamInformation = {"owls", "Owls", {}};
        sent.Ghost.Player->Wallet.emplace().LootBoxData = "not for others";
        return Ask(player, Endpoints::EVENT_SEND_GHOST, engine::ToJson(sent, engine::JsonStyle::Wire).Text(), status);
    }
};

TEST_F(Laps, AreKeptWhenTheyAreTheBest) {
    const Player ann = Join(), bob = Join();
    const std::size_t shipped = Ask(ann, Endpoints::EVENT_GET_LEADERBOARD, R"({"PID":"desert_1"})").Size();
    EXPECT_GT(shipped, 0u);
    const std::string best = Lap(30.25);
    // Bob's lap comes first and is beaten by Ann's. Her slower third lap then shows that a driver
    // keeps his best.
    Send(bob, "desert_1", 30.5, Lap(30.5));
    Send(ann, "desert_1", 30.25, best);
    const Json board = Send(ann, "desert_1", 31, Lap(31));
    ASSERT_GE(board.Size(), shipped + 2);
    EXPECT_EQ(board[0]["PD"]["_id"].AsString(), ann.Id);
    // 30.25 can be held exactly by a float and by a double, so the times can be compared without a
    // tolerance.
    EXPECT_EQ(board[0]["T"].AsNumber(), 30.25) << "a slower lap changes nothing";
    // A board has the times without the drives. A drive is asked for by its driver's id, as below,
    // and comes back letter for letter as it was sent.
    EXPECT_FALSE(board[0].Has("GD"));
    EXPECT_FALSE(board[0]["PD"].Has("W"));
    EXPECT_EQ(board[0]["PD"]["PD"]["N"].AsString(), "")
        << "Ann's record has no name yet, and the name in her lap doesn't count";
    const Json laps = Ask(bob, Endpoints::EVENT_GHOSTS_WITH_IDS, R"({"PID":"desert_1","GID":[")" + ann.Id + R"("]})");
    ASSERT_EQ(laps.Size(), 1u);
    EXPECT_EQ(laps[0]["GD"].AsString(), best);
}

TEST_F(Laps, NameTheTeamThatTheServerKnows) {
    const Player ann = Join(), bob = Join();
    Ask(ann, Endpoints::TEAM_CREATE, R"({"M":{"TN":"Foxes","TE":"emblem-paw","TS":{"A":0,"R":0}}})");
    Send(ann, "desert_1", 30.25, Lap(30.25));
    const Json board = Send(bob, "desert_1", 30.5, Lap(30.5));
    // Tells a lap without a team, which gives an empty text, from a driver who isn't on the board
    // at all, which gives "none".
    const auto teamOf = [&](const Player& player) {
        for (const Json& lap : board.Items())
            if (lap["PD"]["_id"].AsString() == player.Id) return lap["PD"]["TI"]["TN"].AsString();
        return std::string("none");
    };
    EXPECT_EQ(teamOf(ann), "Foxes");
    EXPECT_EQ(teamOf(bob), "") << "Bob isn't in the team that his lap names";
}

TEST_F(Laps, LeadForTheRestOfTheDay) {
    const Player ann = Join();
    const auto send = [&](double time) { return Send(ann, "desert_1", time, Lap(time)); };
    // Each round is quicker than the goal that the round before has set, so Ann leads again on
    // each of the three days.
    for (const double part : {0.9, 0.85, 0.8}) {
        const double time = static_cast<double>(Shipped("desert_1").Time) * part;
        EXPECT_EQ(send(time)[0]["PD"]["_id"].AsString(), ann.Id);
        server::Clock::Skipped += 86400;
        const double hardlyQuicker = time * 0.9995;
        // If Ann drove 30 seconds, she now drives 29.985. The new goal must be quicker than that
        // but slower than 30 * 0.97 = 29.1 seconds, which puts her second.
        const Json board = send(hardlyQuicker);
        EXPECT_LT(board[0]["T"].AsNumber(), hardlyQuicker) << "the next day sets a new goal";
        EXPECT_GT(board[0]["T"].AsNumber(), time * 0.97) << "within reach";
        EXPECT_EQ(board[1]["PD"]["_id"].AsString(), ann.Id);
        // The goal must be a lap that can be raced against, with the same time as on the board,
        // and not just a number.
        const std::string asked = R"({"PID":"desert_1","GID":[")" + board[0]["_id"].AsString() + R"("]})";
        const Json drive = Ask(ann, Endpoints::EVENT_GHOSTS_WITH_IDS, asked);
        ASSERT_EQ(drive.Size(), 1u);
        EXPECT_EQ(drive[0]["T"].AsNumber(), board[0]["T"].AsNumber());
    }
}

TEST_F(Laps, OfUnrankedPlayersSpurNobodyOn) {
    Player hidden;  // the eleventh newcomer from one address isn't ranked
    // Ten from one address are ranked, so the loop overwrites `hidden` until the eleventh is left.
    for (int i = 0; i < 11; ++i) hidden = Read(game.Handle(Endpoints::LOGIN, "", Login("", ""), "1.2.3.4"));
    const Player ann = Join();
    const auto listed = [&] { return Ask(ann, Endpoints::EVENT_GET_LEADERBOARD, R"({"PID":"desert_1"})").Size(); };
    const std::size_t before = listed();
    Send(hidden, "desert_1", 30.25, Lap(30.25));
    server::Clock::Skipped += 86400;
    // A day later, when new rivals could appear, the board is as long as before. Neither the
    // hidden player's lap nor a rival spurred on by it is there.
    EXPECT_EQ(listed(), before);
    Send(ann, "desert_1", 30.5, Lap(30.5));
    server::Clock::Skipped += 86400;
    // Ann's own lap accounts for one more entry. Anything beyond that is a rival.
    EXPECT_GT(listed(), before + 1) << "Ann's lap brings new rivals onto the board";
}

TEST_F(Laps, BringNobodyElseOntoTheBoardOfThatDay) {
    const Player ann = Join();
    // The ids of the board's drivers without Ann's own, so that her lap may come and move without
    // making a difference.
    const auto others = [&](const Json& board) {
        std::set<std::string> ids;
        for (const Json& lap : board.Items()) ids.insert(lap["PD"]["_id"].AsString());
        ids.erase(ann.Id);
        return ids;
    };
    const double best = static_cast<double>(Shipped("desert_1").Time);
    for (const double part : {1.1, 0.97, 0.9, 0.8}) {
        // Read anew in each round, because a new day may well bring new rivals. Within the day,
        // Ann's lap must not.
        const auto before = others(Ask(ann, Endpoints::EVENT_GET_LEADERBOARD, R"({"PID":"desert_1"})"));
        EXPECT_EQ(others(Send(ann, "desert_1", best * part, Lap(best * part))), before) << part;
        if (part < 0.95) server::Clock::Skipped += 86400;  // the first three laps are sent on the same day
    }
}

TEST_F(Laps, TakeAsLongAsTheirPathShows) {
    const Player ann = Join(), bob = Join();
    const auto cut = [](std::vector<vexa::DataPoint>& points) {
        constexpr std::ptrdiff_t Cut = 14;  // points at each end: 1.4 seconds
        points.erase(points.end() - Cut, points.end());
        points.erase(points.begin(), points.begin() + Cut);
        // A copy, not a reference: the first step of the loop sets that point's time to 0, and the
        // later ones would then subtract nothing. With the times starting at 0 again, the cut lap
        // looks like a complete one.
        const float from = points.front().TimeStamp;
        for (vexa::DataPoint& point : points) point.TimeStamp -= from;
    };
    Send(ann, "desert_1", 40, Lap(40));
    // Bob says that he needed 38.1 seconds. His lap shows that this is too short, even after he has cut off both ends.
    // So he gets the longest time that the lap can have taken.
    for (const std::string& lap : {Lap(40), Lap(40, "desert_1", cut)}) {
        const Json board = Send(bob, "desert_1", 38.1, lap);
        const auto timeOf = [&](const Player& player) {
            for (const Json& row : board.Items())
                if (row["PD"]["_id"].AsString() == player.Id) return row["T"].AsNumber();
            return 0.0;
        };
        // Bob sends the same line as Ann with a shorter time. As the server corrects that time to
        // more than 40 seconds, he ends up behind her.
        EXPECT_EQ(timeOf(ann), 40);
        EXPECT_GT(timeOf(bob), 40);
    }
}

TEST_F(Laps, ArentTakenFromOthersAndMadeQuicker) {
    const Player ann = Join(), bob = Join();
    const std::string lap = Lap(32);
    Send(ann, "desert_1", 32, lap);
    const vexa::Data3D path = vexa::GhostData::Parse(lap).Unpack();
    // Without the move to the side, the line is exactly that of Ann's lap, driven in `seconds`
    // instead of 32.
    const auto onTheSameLine = [&](float seconds) {
        return vexa::GhostData::Pack(DriveAgain(path, seconds, 32, /*isCopy=*/true)).Text();
    };
    // What is refused is the line of another player in less time. Ann herself may use her own line
    // for a quicker lap, as the next one shows.
    Send(bob, "desert_1", 31.5, onTheSameLine(31.5f), 400);
    Send(ann, "desert_1", 31.5, onTheSameLine(31.5f));
    Send(bob, "desert_1", 32, lap);                     // a copy, but not a quicker one
    Send(ann, "desert_1", 31.5, onTheSameLine(31.5f));  // once more, as when the answer was lost
    // DriveAgain moves a lap of 32 seconds 0.5 m aside and one of 30.5 seconds 1.5 m. So the two
    // lines are 1 m apart, which is enough to count as a drive of one's own.
    Send(bob, "desert_1", 30.5, Lap(30.5));             // not made from Ann's lap
}

TEST_F(Laps, HaveTheirPlaceHoweverManyAreFaster) {
    // A board names the drivers of the hundred best laps, and of the ten before and behind the player's own lap.
    constexpr std::size_t faster = 130, atTop = 95;
    const std::string lap = Lap(30.5), slower = Lap(31);
    // All these players send the same text. That is accepted because no copy is quicker than the
    // lap before it.
    for (std::size_t i = 0; i < atTop; ++i) Send(Join(), "desert_1", 30.5, lap);
    for (std::size_t i = atTop; i < faster; ++i) Send(Join(), "desert_1", 31, slower);
    // With 95 quicker laps, this one is at index 95. Index 105 is the tenth behind it and has a
    // name, while 115 is outside both the first hundred and the ten neighbours.
    const Json nearTop = Send(Join(), "desert_1", 30.75, Lap(30.75));
    EXPECT_TRUE(nearTop[atTop + 10].Has("PD")) << "the player sees who is right behind him";
    EXPECT_FALSE(nearTop[atTop + 20].Has("PD"));
    const Player ann = Join();
    const Json board = Send(ann, "desert_1", 60, Lap(60));
    ASSERT_GT(board.Size(), faster);
    const Json& last = board[board.Size() - 1];
    EXPECT_EQ(last["PD"]["_id"].AsString(), ann.Id);
    EXPECT_TRUE(board[99].Has("PD"));
    EXPECT_FALSE(board[105].Has("PD")) << "far from the top and from the player, only times are sent";
    // Indexes 0 to 94 took 30.5 seconds, 95 took 30.75, and the 35 laps from 96 to 130 took 31. So
    // 105 is one of the last group.
    EXPECT_EQ(board[105]["T"].AsNumber(), 31);
}

TEST_F(Laps, AreRefusedWhenNobodyCouldDriveThem) {
    const Player ann = Join();
    const std::string lap = Lap(30);
    Send(ann, "nowhere", 30, lap, 400);
    Send(ann, "desert_1", 0, lap, 400);
    Send(ann, "desert_1", 1e30, lap, 400);
    // The path takes 30 seconds and the claim is 10. A claim that is just a little short is
    // corrected, as with 38.1 for 40 seconds, but this one is refused.
    Send(ann, "desert_1", 10, lap, 400);
    Send(ann, "desert_1", 30, "x", 400);
    // Half of a lap's text can't be unpacked to a whole drive, and the server must answer that
    // with a refusal instead of failing.
    Send(ann, "desert_1", 30, lap.substr(0, lap.size() / 2), 400);
    // Spaces that take up 30 MB pack into a small text. The size of the request therefore says
    // little, and the limit has to hold while it is unpacked.
    Send(ann, "desert_1", 30,
         vexa::GhostData{{}, vexa::CompressData::CompressAndEncode(std::string(30 << 20, ' '))}.Text(), 400);
    Send(ann, "desert_1", 30, lap, 400, std::string(100000, 'n'));
    const Json board = Ask(ann, Endpoints::EVENT_GET_LEADERBOARD, R"({"PID":"desert_1"})");
    for (const Json& ghost : board.Items()) EXPECT_NE(ghost["PD"]["_id"].AsString(), ann.Id);
}

TEST_F(Laps, FollowTheRoad) {
    const Player ann = Join();
    using Points = std::vector<vexa::DataPoint>;
    // Each entry spoils one thing in a lap that would otherwise be accepted, so the refusal can be
    // traced to it.
    const std::function<void(Points&)> inventions[] = {
        [](Points& points) { points = {points.front(), points.back()}; },
        [](Points& points) { std::ranges::fill(points, points.back()); },
        [](Points& points) { points[9].X = 1e30f; },
        [](Points& points) { points[9].Y = 3e38f; },
        [](Points& points) { points.front().TimeStamp = -3e38f; },
        [](Points& points) {  // made quicker: the points are no longer a tenth of a second apart
            for (vexa::DataPoint& point : points) point.TimeStamp *= 0.97f;
        },
        [](Points& points) {
            // The car stays at the start for the first half and is then suddenly far along the
            // track.
            for (std::size_t i = 0; i < points.size() / 2; ++i) points[i].X = points[0].X, points[i].Z = points[0].Z;
        },
        [](Points& points) {
            for (vexa::DataPoint& point : points) point.Y += 25;
        },
        [](Points& points) {  // under the road
            // The depth grows by 1 with each point from either end, up to 30: 10 at point 10, and
            // 30 from point 30 on. So both ends lie on the road, and a look at them alone finds
            // nothing.
            for (std::size_t i = 0; i < points.size(); ++i)
                points[i].Y -= std::min(static_cast<float>(std::min(i, points.size() - i)), 30.0f);
        },
        [](Points& points) {  // leaps from place to place
            // The division drops the remainder, so point 37 takes its place from point 37 / 20 *
            // 20 = 20. The car stands for two seconds and then jumps.
            for (std::size_t i = 0; i < points.size(); ++i)
                points[i].X = points[i / 20 * 20].X, points[i].Z = points[i / 20 * 20].Z;
        },
    };
    for (const auto& invent : inventions) Send(ann, "desert_1", 40, Lap(40, "desert_1", invent), 400);
    // A car that can't go on stands for a second and is put back to where it has passed.
    const auto putBack = [](Points& points) {
        // The car drives to point 160, stands for 10 points and goes on from point 100. That adds
        // 10 + 60 points to the 400 of the lap, or 7 seconds, which is why the lap is sent with
        // 47.
        constexpr std::ptrdiff_t lost = 160, back = 100;
        // Copied before the resize below cuts off the points from 160 on, as the drive after the
        // stop needs them.
        Points rest(points.begin() + back, points.end());
        points.resize(lost);
        points.insert(points.end(), 10, points.back());
        points.insert(points.end(), rest.begin(), rest.end());
        for (std::size_t i = 0; i < points.size(); ++i) points[i].TimeStamp = static_cast<float>(i) * 0.1f;
    };
    Send(ann, "desert_1", 47, Lap(40, "desert_1", putBack));
    // The path and the claim agree here, but no car covers this track in 15 seconds. The next lap
    // is possible, but on another track than the one it is sent for.
    Send(ann, "desert_1", 15, Lap(15), 400);
    Send(ann, "forest_5", 40, Lap(40), 400);
    // The opposite check: whatever laps come with the game must pass the rules that turn down the
    // inventions above.
    for (const std::string& file : engine::Files::List("ghosts")) {
        const std::string track = std::filesystem::path(file).filename().string();
        const Json laps = engine::Files::ReadJson(engine::Files::Content() / (file + ".json"));
        for (const Json& lap : laps.Items()) {
            // The file's laps have five points a second. DriveAgain gives them ten, as the server expects.
            const auto seconds = static_cast<float>(lap["T"].AsNumber());
            const vexa::Data3D path = vexa::GhostData::Parse(lap["GD"].AsString()).Unpack();
            Send(ann, track.c_str(), lap["T"].AsNumber(),
                 vexa::GhostData::Pack(DriveAgain(path, seconds, seconds)).Text());
        }
    }
}

// After an event, each driver gets a letter. Its ER tells the result: P is his place, and PS the number of drivers.
TEST_F(Laps, EarnAPlaceWhenTheDayIsOver) {
    const Player ann = Join();
    const Json event = Ask(ann, Endpoints::EVENT_GET_EVENTS, "{}")[0];
    EXPECT_FALSE(event.Has("P"));
    const std::string id = event["E"]["EventId"].AsString();
    // Joining gives the player his pool, and laps for the event are sent to this pool instead of
    // to a track.
    const std::string pool = Ask(ann, Endpoints::EVENT_JOIN, R"({"EID":")" + id + R"("})")["P"]["PID"].AsString();
    const std::string track = event["E"]["TrackId"].AsString();
    // A fifth quicker than the best lap that comes with the game, so that Ann leads and her place
    // below is certain.
    const double time = static_cast<double>(Shipped(track).Time) * 0.8;
    const Json board = Send(ann, pool.c_str(), time, Lap(time, track));
    EXPECT_EQ(board[0]["PD"]["_id"].AsString(), ann.Id);
    EXPECT_GT(board.Size(), 10u) << "others take part";

    // Each of the others can be raced against.
    const std::string other = board[5]["_id"].AsString();
    const Json drive =
        Ask(ann, Endpoints::EVENT_GHOSTS_WITH_IDS, R"({"PID":")" + pool + R"(","GID":[")" + other + R"("]})");
    ASSERT_EQ(drive.Size(), 1u);
    const auto points = vexa::GhostData::Parse(drive[0]["GD"].AsString()).Unpack().Points;
    // The drive behind an entry must fit its time, so the last point may be at most 2 seconds off.
    EXPECT_NEAR(static_cast<double>(points.back().TimeStamp), drive[0]["T"].AsNumber(), 2);

    const auto mail = [&] { return Ask(ann, Endpoints::MAILBOX_PLAYER_GET, "{}"); };
    const auto take = [&](const Json& message) {
        // Claiming a letter takes it out of the mailbox. The counts below rely on this to see
        // whether a letter comes again.
        Ask(ann, Endpoints::MAILBOX_CLAIM, R"({"MI":")" + message["_id"].AsString() + R"("})");
    };
    ASSERT_EQ(mail().Size(), 1u) << "the letter that everybody gets, once";
    take(mail()[0]);
    EXPECT_EQ(mail().Size(), 0u);
    server::Clock::Skipped = 2 * 86400;
    // One second quicker than before, but sent after the end. The board must still show the
    // earlier time.
    const Json late = Send(ann, pool.c_str(), time - 1, Lap(time - 1, track));
    EXPECT_NEAR(late[0]["T"].AsNumber(), time, 0.01) << "the event is over";
    const Json message = mail()[0];
    EXPECT_EQ(message["ER"]["P"].AsInt(), 1);
    EXPECT_GT(message["ER"]["PS"].AsInt(), 10);
    EXPECT_EQ(mail().Size(), 1u) << "a place is told once";
    take(message);
    EXPECT_EQ(mail().Size(), 0u);
}

TEST_F(Laps, WinAPlaceAlthoughTheClockWasAheadForAMoment) {
    const Player ann = Join();
    const Json event = Ask(ann, Endpoints::EVENT_GET_EVENTS, "{}")[0]["E"];
    const std::string id = event["EventId"].AsString(), track = event["TrackId"].AsString();
    const std::string pool = Ask(ann, Endpoints::EVENT_JOIN, R"({"EID":")" + id + R"("})")["P"]["PID"].AsString();
    const auto hasPlace = [&] {
        const Json mail = Ask(ann, Endpoints::MAILBOX_PLAYER_GET, "{}");
        return std::ranges::any_of(mail.Items(), [](const Json& letter) { return letter.Has("ER"); });
    };
    // Ann has joined but not driven yet, so there is no place to tell, even though the event seems
    // long over.
    server::Clock::Skipped = 40 * 86400;
    EXPECT_FALSE(hasPlace());
    server::Clock::Skipped = 0;
    // Lets the server notice that the clock was set back. If it went on taking the event for
    // finished, the lap below would earn no letter.
    game.FollowClock();
    const double time = static_cast<double>(Shipped(track).Time);
    Send(ann, pool.c_str(), time, Lap(time, track));
    server::Clock::Skipped = 2 * 86400;
    EXPECT_TRUE(hasPlace());
}

TEST_F(Laps, OfACrowdTakeNoPrizesFromOthers) {
    const Player ann = Join();
    const Json event = Ask(ann, Endpoints::EVENT_GET_EVENTS, "{}")[0];
    const std::string track = event["E"]["TrackId"].AsString(), id = event["E"]["EventId"].AsString();
    const std::string pool = Ask(ann, Endpoints::EVENT_JOIN, R"({"EID":")" + id + R"("})")["P"]["PID"].AsString();
    const double time = static_cast<double>(Shipped(track).Time) * 0.8;
    const auto send = [&](const Player& player, double seconds) {
        Send(player, pool.c_str(), seconds, Lap(seconds, track));
    };
    send(ann, time);
    // Join itself passes no address, so it is the sending of the laps that ties these players to
    // this one.
    callerAddress = "1.2.3.4";
    // With steps of 0.1 s, some of these laps would have the same line, and the server refuses copies.
    for (int i = 0; i < 5; ++i) send(Join(), time - 0.13 * (i + 1));
    callerAddress = "5.6.7.8";
    send(Join(), time - 0.95);
    server::Clock::Skipped = 2 * 86400;
    // Stays 0 if no letter tells a place, which the check below reports as a failure.
    std::int64_t place = 0;
    const Json mail = Ask(ann, Endpoints::MAILBOX_PLAYER_GET, "{}");
    for (const Json& letter : mail.Items())
        if (letter.Has("ER")) place = letter["ER"]["P"].AsInt();
    // Six laps are quicker than Ann's, which would make her seventh. With two from the first
    // address and one from the second counted, she is 1 + 2 + 1 = fourth.
    EXPECT_EQ(place, 4) << "Two of the five players at the first address count, and the one at the second.";
}

TEST_F(Laps, MeetThoseWhoAreAsFarInTheirCareers) {
    const auto mean = [](const Json& board) {
        double sum = 0;
        for (const Json& lap : board.Items()) sum += lap["T"].AsNumber();
        return sum / static_cast<double>(board.Size());
    };
    const auto meet = [&](int trophies) {
        const Player player = Join();
        // Sets the player's trophies to `all`. It doesn't add to what he had.
        const auto win = [&](int all) {
            Ask(player, Endpoints::SYNC_PLAYER,
                R"({"_id":")" + player.Id + R"(","P":{"T":)" + std::to_string(all) + "}}");
        };
        win(trophies);
        const Json event = Ask(player, Endpoints::EVENT_GET_EVENTS, "{}")[0];
        const std::string id = event["E"]["EventId"].AsString();
        const Json joined = Ask(player, Endpoints::EVENT_JOIN, R"({"EID":")" + id + R"("})");
        // The jump comes after he has joined. His board must still be the one from that moment,
        // with a mean within one percent of it.
        win(40000);
        const std::string pool = R"({"PID":")" + joined["P"]["PID"].AsString() + R"("})";
        const double usual = mean(joined["L"]);
        EXPECT_NEAR(mean(Ask(player, Endpoints::EVENT_GET_LEADERBOARD, pool)), usual, usual * 0.01)
            << "a player who wins trophies on that day keeps his board";
        return usual;
    };
    const double newcomer = meet(0);
    // If the newcomer's rivals need 50 seconds on average, those of a player with 6000 trophies
    // must need less than 45.
    EXPECT_LT(meet(6000), newcomer * 0.9);
}

TEST_F(Laps, AreDeletedAfterTenDaysEvenIfTheirDriverHasntComeBack) {
    const Player ann = Join(), bob = Join();
    // One player's whole event: he finds it, joins, and sends a lap that is as quick as the best
    // one shipped. Returns the pool, by which the lap can be found in the database.
    const auto race = [&](const Player& player) {
        const Json event = Ask(player, Endpoints::EVENT_GET_EVENTS, "{}")[0];
        const std::string data = R"({"EID":")" + event["E"]["EventId"].AsString() + R"("})";
        const std::string pool = Ask(player, Endpoints::EVENT_JOIN, data)["P"]["PID"].AsString();
        const std::string track = event["E"]["TrackId"].AsString();
        const double time = static_cast<double>(Shipped(track).Time);
        Send(player, pool.c_str(), time, Lap(time, track));
        return pool;
    };
    const std::string first = race(bob);
    const auto kept = [&] {
        const std::string laps = "SELECT count(*) FROM ghosts WHERE pool = ?";
        // Reads the database file directly, since the question is whether the rows are gone, not
        // whether a board shows them.
        return server::DatabaseFile::FirstValue(engine::Files::Data() / "players.sqlite", laps, first);
    };
    // The day moves on after the check, so round 0 is the day of Bob's lap. In rounds 0 to 9 both
    // laps are there, and Tidy removes them in round 10.
    for (int day = 0; day < 12; ++day) {
        race(ann);
        game.Tidy();
        EXPECT_EQ(kept(), day < 10 ? "2" : "0") << day << ": Bob's lap, and Ann's from the same day";
        server::Clock::Skipped += 86400;
    }
    const Json mail = Ask(bob, Endpoints::MAILBOX_PLAYER_GET, "{}");
    int places = 0;
    for (const Json& letter : mail.Items()) places += letter.Has("ER");
    // His lap is gone by now, so his place must have been worked out before it was deleted.
    EXPECT_EQ(places, 1) << "Bob still learns his place when he comes back";
}

}  // namespace
