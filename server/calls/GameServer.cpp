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

// Players are never deleted: records without any are new, or lost. Missing when the file can't be read now.
static std::optional<bool> HoldsPlayers(const std::filesystem::path& file) {
    const auto first = Database::Look(file, "SELECT id FROM players LIMIT 1");
    if (!first) return std::nullopt;
    return !first->empty();
}

// Damaged records are kept aside, and the last copy takes their place, as it does for lost ones. When the copy is
// damaged, too, the records begin anew: each player's game still has his own.
static std::filesystem::path WholeRecords(const std::filesystem::path& folder) {
    const std::filesystem::path file = folder / RecordsFile, copy = folder / CopyFile;
    const bool isDamaged = Database::IsDamaged(file), isLost = HoldsPlayers(file) == false;
    if (!isDamaged && !isLost) return file;
    const bool isCopyDamaged = Database::IsDamaged(copy), hasCopy = !isCopyDamaged && HoldsPlayers(copy) == true;
    if (isCopyDamaged)
        engine::LogWarning("The copy of the players' records is damaged and kept in " +
                           Database::SetAside(copy).string());
    if (!isDamaged && !hasCopy) return file;
    const std::filesystem::path aside = Database::SetAside(file);
    if (hasCopy) {
        const std::filesystem::path beside = file.string() + ".new";
        std::filesystem::copy_file(copy, beside, std::filesystem::copy_options::overwrite_existing);
        if (!engine::LastingFile::Replace(beside, file)) throw DatabaseFailure(file.string() + " can't be written");
    }
    engine::LogWarning("The players' records " +
                       (isDamaged ? "were damaged and are kept in " + aside.string() + "; " : "are gone; ") +
                       (hasCopy ? "the game goes on with their last copy" : "there is no copy of them"));
    return file;
}

// Null without a file: a host needs no settings.
static Json SettingsIn(const std::filesystem::path& folder) {
    const std::filesystem::path file = folder / "settings.json";
    return std::filesystem::exists(file) ? engine::Files::ReadJson(file) : Json();
}

GameServer::GameServer(const std::filesystem::path& folder, std::string loginPassword)
    : _folder(folder),
      _kept(folder, WholeRecords(folder), folder / CopyFile),
      _loginPassword(std::move(loginPassword)),
      _settings(SettingsIn(folder)) {
    for (const auto& area : {PlayerCalls(), EventCalls(), StoreCalls(), TeamCalls(), AccountCalls(), OtherCalls()})
        for (const Endpoint& endpoint : area) _endpoints[endpoint.Path] = endpoint.Answer;
}

void GameServer::KeepCopy() {
    try {
        if (std::filesystem::exists(_folder / CopyFile) && !_kept.Players.HasAny()) return;
        const bool isEmptied = HoldsPlayers(_folder / CopyFile) == false;
        _kept.Base.CopyTo(_folder / CopyFile, isEmptied ? Database::Mending() : Players::KeepReadable);
    } catch (const std::exception& failure) {
        engine::LogWarning(std::string("The players' records can't be copied: ") + failure.what());
    }
}

void GameServer::Tidy() {
    try {
        _kept.Players.RankSettled(Clock::Now());
        _kept.Events.ForgetOldDays();
    } catch (const DatabaseFailure& failure) {
        engine::LogWarning(std::string("Old laps can't be forgotten: ") + failure.what());
    }
}

std::optional<Players::Key> GameServer::RenewLogin(const Players::Owner& owner) {
    return _kept.Players.RenewLogin(owner);
}

GameServer::Answer GameServer::Test(int backendPort) const {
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

Json GameServer::LogIn(const Json& data, const std::string& address) {
    if (!_guesses.Take(address, Clock::Now()))
        throw Refusal(ServerErrorType::LOGIN, "too many wrong passwords, wait some minutes", StatusCode::TOO_MANY);
    if (!engine::SameSecret(data[LoginWords::GamePassword].AsString(), _loginPassword))
        throw Refusal(ServerErrorType::LOGIN, "this game may not log in here", StatusCode::UNAUTHORIZED);
    _guesses.GiveBack(address);
    const Players::Key key{data[LoginWords::PlayerId].AsString(), data[LoginWords::Password].AsString()};
    const bool isKnown = _kept.Players.Opens(key), isLockedOut = !isKnown && _kept.Players.IsKnown(key.Id);
    if (isLockedOut && !data[LoginWords::BeginsAnew].AsBool())
        throw Refusal(ServerErrorType::LOGIN, "wrong password for this account", StatusCode::UNAUTHORIZED);
    // Anybody can claim that he was here before, so returning players have a brake, too.
    Brake& brake = isLockedOut || data[LoginWords::IsOfThisServer].AsBool() ? _returning : _newcomers;
    if (!isKnown && !(brake.Take(address, Clock::Now()) && _ofDay.Take(address, Clock::Now())))
        throw Refusal(ServerErrorType::LOGIN, "too many new players, wait some minutes", StatusCode::TOO_MANY);
    const bool isRanked = isKnown || address.empty() || _ranked.Take(address, Clock::Now());
    const Players::Login login =
        isKnown ? _kept.Players.LogIn(key, Clock::Now())
                : _kept.Players.Register(data[LoginWords::IsOfThisServer].AsBool() ? key : Players::Key(), Clock::Now(),
                                         isRanked);
    Json record = login.Record;
    if (Json copy = _kept.Players.CopyOfDamaged(record); !copy.IsNull()) record.Set(vexa::LastCopy, std::move(copy));
    Json account = record[RecordWords::Account];
    account.Set(RecordWords::Password, login.Password);
    record.Set(RecordWords::Account, std::move(account));
    const std::string player = record[RecordWords::Id].AsString();  // a copy, since setting members moves the others
    // The record may name an old team, since the answer to a call that changed it may have been lost.
    Json team = record[RecordWords::Team];
    _kept.Teams.TellLink(player, team);
    record.Set(RecordWords::Team, std::move(team));
    try {
        // An unranked player may be ranked after all: a month later, or from another address.
        if (!_kept.Players.IsRanked(player) && !_kept.Players.IsSettling(player) && _ranked.Take(address, Clock::Now()))
            _kept.Players.Rank(player);
        _kept.Events.TellPlaces(player, Clock::Now());
        _kept.Teams.SendRewards(player, Clock::Now());
    } catch (const NotWritten&) {
        // The next login tells the places and sends the rewards.
    }
    // In PlayerDTO these are Messages, AuthenticationData and NewPlayer.
    record.Set("M", Json::Object({{"LMR", 0}, {"ML", Json::Array(_kept.Mail.Of(player))}}));
    record.Set("AD", Json::Object({{"T", login.Token}, {"LO", isLockedOut}}));
    record.Set("NP", login.IsNew);
    return record;
}

GameServer::Answer GameServer::Handle(const std::string& path, const std::string& token, const std::string& body,
                                      const std::string& address) {
    constexpr std::size_t LongestLogin = 4096;
    constexpr std::size_t MostValues = 10'000;  // a whole record has hundreds
    const bool isLogin = path == Endpoints::LOGIN;
    const Guest guest(address);
    try {
        // The bodies of strangers aren't parsed: that may take a hundred times their size in memory.
        if (isLogin && body.size() > LongestLogin) throw Refusal(ServerErrorType::LOGIN, "this is no login");
        const std::string player = isLogin ? "" : _kept.Players.WhoHolds(token);
        if (!isLogin && player.empty())
            throw Refusal(ServerErrorType::TOKEN_EXPIRED, "log in again", StatusCode::UNAUTHORIZED);
        const engine::ParsedJson parsed = engine::ParseForeignJson(body.empty() ? "{}" : body, MostValues);
        if (!parsed) throw Refusal(ServerErrorType::MISC, parsed.Error);
        const Json& data = parsed.Value["D"];
        if (isLogin) return {200, LogIn(data, address).Text()};

        const auto endpoint = _endpoints.find(path);
        if (endpoint == _endpoints.end()) throw Refusal(ServerErrorType::MISC, "nothing answers at " + path);
        return {200, endpoint->second({_kept, player, data, address}).Text()};
    } catch (const Refusal& refusal) {
        return Refused(refusal);
    } catch (const NotWritten& failure) {
        if (!dynamic_cast<const TooMuchLeft*>(&failure)) engine::LogWarning(path + ": " + failure.what());
        return Refused({ServerErrorType::MISC, "no room to save", StatusCode::UNAVAILABLE});
    } catch (const std::exception& failure) {
        engine::LogError(path + ": " + failure.what());
        return Refused({ServerErrorType::MISC, "the server failed"});
    }
}

}  // namespace server
