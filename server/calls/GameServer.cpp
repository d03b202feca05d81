#include "server/calls/GameServer.h"

#include "engine/base/Files.h"
#include "engine/base/LastingFile.h"
#include "engine/base/Log.h"
#include "engine/base/text/Codec.h"
#include "engine/base/text/ForeignJson.h"
#include "protocol/Endpoints.h"
#include "protocol/LoginWords.h"
#include "protocol/RecordWords.h"
#include "protocol/SavedRecord.h"
#include "protocol/Version.h"
#include "server/Clock.h"
#include "server/calls/Calls.h"

namespace server {

using vexa::Endpoints, vexa::LoginWords, vexa::RecordWords;

static GameServer::Answer Refused(const Refusal& refusal) {
    const int status = static_cast<int>(refusal.Status);
    return {
        status,
        Json::Object({{"message", refusal.what()}, {"status", status}, {"errorType", static_cast<int>(refusal.Type)}})
            .Text()};
}

static constexpr const char* RecordsFile = "players.sqlite";
static constexpr const char* CopyFile = "players-copy.sqlite";

enum class RecordsIn { None, Some, Unreadable };

// Looks whether the file holds records of players. A missing file holds none. Unreadable means that the file can't be
// read now.
static RecordsIn LookInto(const std::filesystem::path& file) {
    const std::optional<std::string> player = DatabaseFile::FirstValue(file, "SELECT id FROM players LIMIT 1");
    if (!player) return RecordsIn::Unreadable;
    return player->empty() ? RecordsIn::None : RecordsIn::Some;
}

static void RestoreFrom(const std::filesystem::path& copy, const std::filesystem::path& file) {
    const std::filesystem::path beside = file.string() + ".new";
    std::filesystem::copy_file(copy, beside, std::filesystem::copy_options::overwrite_existing);
    if (!engine::LastingFile::Replace(beside, file)) throw DatabaseFailure(file.string() + " can't be written");
}

// Returns whether the copy holds records. An unreadable copy is set aside: otherwise the next copy would overwrite it.
static bool CheckCopy(const std::filesystem::path& copy) {
    const RecordsIn found = DatabaseFile::RepairFails(copy) ? RecordsIn::Unreadable : LookInto(copy);
    if (found == RecordsIn::Unreadable)
        engine::LogWarning("The copy of the players' records is damaged and kept in " +
                           DatabaseFile::SetAside(copy).string());
    return found == RecordsIn::Some;
}

// Returns the file with the players' records, ready to be opened. Damaged or lost records are replaced by their last
// copy. Without a good copy the server begins with no records: each player's game still has his own.
static std::filesystem::path HealRecords(const std::filesystem::path& folder) {
    const std::filesystem::path file = folder / RecordsFile, copy = folder / CopyFile;
    const bool isDamaged = DatabaseFile::RepairFails(file);
    // Players are never deleted. So a file without players is new, or the players' records were lost.
    const bool isEmpty = LookInto(file) == RecordsIn::None;
    if (!isDamaged && !isEmpty) return file;
    const bool hasGoodCopy = CheckCopy(copy);
    if (!isDamaged && !hasGoodCopy) return file;  // nobody has played here yet, or no copy is left
    const std::filesystem::path aside = DatabaseFile::SetAside(file);
    if (hasGoodCopy) RestoreFrom(copy, file);
    engine::LogWarning("The players' records " +
                       (isDamaged ? "were damaged and are kept in " + aside.string() + "; " : "are gone; ") +
                       (hasGoodCopy ? "the game goes on with their last copy" : "there is no copy of them"));
    return file;
}

// The values that the host has set for all players. Null when there is no settings.json, as nobody has to write one.
static Json SettingsIn(const std::filesystem::path& folder) {
    const std::filesystem::path file = folder / "settings.json";
    return std::filesystem::exists(file) ? engine::Files::ReadJson(file) : Json();
}

GameServer::GameServer(const std::filesystem::path& folder, std::string loginPassword)
    : _folder(folder),
      _kept(folder, HealRecords(folder), folder / CopyFile),
      _loginPassword(std::move(loginPassword)),
      _settings(SettingsIn(folder)) {
    for (const std::span<const Endpoint>& area :
         {PlayerCalls(), EventCalls(), StoreCalls(), TeamCalls(), AccountCalls(), OtherCalls()})
        for (const Endpoint& endpoint : area) _endpoints[endpoint.Path] = endpoint.Answer;
}

void GameServer::KeepCopy() {
    try {
        const std::filesystem::path copy = _folder / CopyFile;
        // When no players are left, their records may have been lost: the copy still has them.
        if (std::filesystem::exists(copy) && !_kept.Players.HasAny()) return;
        // Where a record is damaged now, KeepReadable puts the earlier copy's record into the new copy. It can't read
        // an earlier copy without players: such a copy may even lack the table of records.
        const bool isWithoutPlayers = LookInto(copy) == RecordsIn::None;
        constexpr DatabaseFile::Mending none{};
        _kept.Base.CopyTo(copy, isWithoutPlayers ? none : Players::KeepReadable);
    } catch (const std::exception& failure) {
        engine::LogWarning(std::string("The players' records can't be copied: ") + failure.what());
    }
}

void GameServer::FollowClock() {
    const std::lock_guard lock(_following);
    try {
        _kept.People.FollowClock();
        _kept.Events.FollowClock();
        _kept.Teams.FollowClock();
    } catch (const DatabaseFailure& failure) {
        engine::LogWarning(std::string("Dates of a wrong clock can't be corrected: ") + failure.what());
    }
}

void GameServer::Tidy() {
    FollowClock();
    try {
        _kept.Players.MendArrivals();  // the dates of players who came while the clock was wrong
        // A newcomer who brings many trophies is unranked for a day. When the day is over, the rankings show him.
        _kept.Players.Unranked.RemoveAfterWait(Clock::Now());
        _kept.Events.ForgetOldDays();
    } catch (const DatabaseFailure& failure) {
        engine::LogWarning(std::string("The records can't be tidied: ") + failure.what());
    }
}

std::optional<PlayerKeys::Key> GameServer::RenewLogin(const Players::Owner& owner) {
    return _kept.Players.RenewLogin(owner);
}

GameServer::Answer GameServer::Handshake(int backendPort) const {
    // All games look for their version under "android".
    const Json versions = Json::Object({{"android", Json::Array({vexa::ClientVersion})}});
    return {200, Json::Object({{"version", "1"},
                               {"cv", versions},
                               {"time", Clock::Now()},
                               {"backend", backendPort},
                               {"settings", _settings}})
                     .Text()};
}

GameServer::Answer GameServer::DeveloperValues() const {
    return {200, engine::Files::Read(_folder / "dev-config.json").value_or("{}")};
}

GameServer::Answer GameServer::Handle(const std::string& path, const std::string& token, const std::string& body,
                                      const std::string& address) {
    const Caller caller(address);  // while it lives, whatever this thread writes counts for that address
    try {
        return {200, AnswerCall(path, token, body, address).Text()};
    } catch (const Refusal& refusal) {
        return Refused(refusal);
    } catch (const NotWritten& failure) {
        // When an address has used up its allowance, the class Allowance has already logged that.
        if (!dynamic_cast<const AllowanceUsedUp*>(&failure)) engine::LogWarning(path + ": " + failure.what());
        return Refused({ServerErrorType::MISC, "no room to save", StatusCode::UNAVAILABLE});
    } catch (const std::exception& failure) {
        engine::LogError(path + ": " + failure.what());
        return Refused({ServerErrorType::MISC, "the server failed"});
    }
}

Json GameServer::AnswerCall(const std::string& path, const std::string& token, const std::string& body,
                            const std::string& address) {
    constexpr std::size_t LongestLogin = 4096;
    constexpr std::size_t MostValues = 10'000;  // a whole record has hundreds
    const bool isLogin = path == Endpoints::LOGIN;
    // Anybody can send a login. So only a short one is parsed: parsing takes many times its size in memory.
    if (isLogin && body.size() > LongestLogin) throw Refusal(ServerErrorType::LOGIN, "this is no login");
    const std::string player = isLogin ? "" : _kept.Players.Keys.WhoHolds(token);
    if (!isLogin && player.empty())
        throw Refusal(ServerErrorType::TOKEN_EXPIRED, "log in again", StatusCode::UNAUTHORIZED);
    const engine::ParsedJson parsed = engine::ParseForeignJson(body.empty() ? "{}" : body, MostValues);
    if (!parsed) throw Refusal(ServerErrorType::MISC, parsed.Error);
    const Json& data = parsed.Value["D"];
    if (isLogin) return LogIn(data, address);

    const auto endpoint = _endpoints.find(path);
    if (endpoint == _endpoints.end()) throw Refusal(ServerErrorType::MISC, "nothing answers at " + path);
    return endpoint->second({_kept, player, data, address});
}

Json GameServer::LogIn(const Json& data, const std::string& address) {
    CheckGamePassword(data[LoginWords::GamePassword].AsString(), address);
    const PlayerKeys::Key key{data[LoginWords::PlayerId].AsString(), data[LoginWords::Password].AsString()};
    const bool mayEnter = _kept.Players.Keys.Opens(key);
    const bool isLockedOut = !mayEnter && _kept.Players.IsKnown(key.Id);  // his password is wrong
    if (isLockedOut && !data[LoginWords::BeginsAnew].AsBool())
        throw Refusal(ServerErrorType::LOGIN, "wrong password for this account", StatusCode::UNAUTHORIZED);
    const Players::Login login = mayEnter
                                     ? _kept.Players.LogIn(key, Clock::Now())
                                     : Register(key, data[LoginWords::IsOfThisServer].AsBool(), isLockedOut, address);
    return AnswerLogin(login, isLockedOut, address);
}

// `_guesses` limits how many wrong passwords an address may send. Each login is first counted as a wrong password. When
// the password proves right, GiveBack takes that back.
void GameServer::CheckGamePassword(const std::string& password, const std::string& address) {
    if (!_guesses.Take(address, Clock::Now()))
        throw Refusal(ServerErrorType::LOGIN, "too many wrong passwords, wait some minutes", StatusCode::TOO_MANY);
    if (!engine::SameSecret(password, _loginPassword))
        throw Refusal(ServerErrorType::LOGIN, "this game may not log in here", StatusCode::UNAUTHORIZED);
    _guesses.GiveBack(address);
}

Players::Login GameServer::Register(const PlayerKeys::Key& key, bool wasHere, bool isLockedOut,
                                    const std::string& address) {
    // Anybody can claim that he was here before. So there is a brake for returning players, too.
    Brake& brake = isLockedOut || wasHere ? _returning : _newcomers;
    if (!brake.Take(address, Clock::Now()) || !_allRegistrations.Take(address, Clock::Now()))
        throw Refusal(ServerErrorType::LOGIN, "too many new players, wait some minutes", StatusCode::TOO_MANY);
    // A player whom this server has lost keeps his id and password. If the id is known here, Players::Register gives
    // him new ones.
    const PlayerKeys::Key wanted = wasHere ? key : PlayerKeys::Key();
    return _kept.Players.Register(wanted, Clock::Now(), TakeRankedPlace(address));
}

bool GameServer::TakeRankedPlace(const std::string& address) {
    const bool isHostsGame = address.empty();  // it may take as many places as it needs
    return isHostsGame || _ranked.Take(address, Clock::Now());
}

// The answer is the player's record, together with other things that his game needs at its start, such as his letters.
Json GameServer::AnswerLogin(const Players::Login& login, bool isLockedOut, const std::string& address) {
    Json record = login.Record;
    // When the record is damaged, the game also gets the last copy of it, to restore what is missing.
    if (Json copy = _kept.Players.CopyOfDamaged(record); !copy.IsNull()) record.Set(vexa::LastCopy, std::move(copy));
    Json account = record[RecordWords::Account];
    account.Set(RecordWords::Password, login.Password);
    record.Set(RecordWords::Account, std::move(account));
    const std::string player = record[RecordWords::Id].AsString();  // a copy, since setting members moves the others
    // The record comes from the player's game, which may have missed a change of his team.
    Json team = record[RecordWords::Team];
    _kept.Teams.WriteLink(player, team);
    record.Set(RecordWords::Team, std::move(team));
    CatchUp(player, address);
    // Only the answer to a login has these parts of a PlayerDTO.
    static constexpr const char *Messages = "M", *IsNewPlayer = "NP";
    static constexpr const char *LastReceived = "LMR", *Letters = "ML";  // in `Messages`, a MailboxWrapperDTO
    record.Set(Messages, Json::Object({{LastReceived, 0}, {Letters, Json::Array(_kept.Mail.Of(player))}}));
    record.Set(RecordWords::AuthenticationData, Wire(vexa::PlayerAuthenticationDTO{login.Token, isLockedOut}));
    record.Set(IsNewPlayer, login.IsNew);
    return record;
}

void GameServer::CatchUp(const std::string& player, const std::string& address) try {
    // A newcomer stays out of the rankings when his address has no ranked place left. A later login may find one.
    UnrankedPlayers& unranked = _kept.Players.Unranked;
    const bool needsPlace = unranked.Has(player) && !unranked.IsWaiting(player);  // Tidy ranks those who wait
    if (needsPlace && TakeRankedPlace(address)) unranked.Remove(player);
    _kept.Events.TellPlaces(player, Clock::Now());
    _kept.Teams.SendPastRewards(player, Clock::Now());
} catch (const NotWritten&) {
    // The next login does it.
}

}  // namespace server
