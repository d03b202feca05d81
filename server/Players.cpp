#include "server/Players.h"

#include <algorithm>
#include <utility>

#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/base/text/Codec.h"
#include "protocol/KnownMembers.h"
#include "protocol/Limits.h"
#include "protocol/PlayerRecords.h"
#include "protocol/RecordWords.h"
#include "protocol/SavedRecord.h"
#include "server/Clock.h"
#include "server/Countries.h"
#include "server/Names.h"
#include "server/Refusal.h"

namespace server {

using namespace engine;
using vexa::Limits, vexa::RecordWords;

Players::Players(Database& database, std::filesystem::path copy)
    : Keys(database), Unranked(database), _database(database), _playerCards(database), _copyFile(std::move(copy)) {
    _database.Run(
        "CREATE TABLE IF NOT EXISTS players (number INTEGER PRIMARY KEY AUTOINCREMENT, id TEXT UNIQUE NOT NULL, "
        "password TEXT NOT NULL, token TEXT, name TEXT, country TEXT, trophies INTEGER DEFAULT 0, record TEXT)");
    _database.Run("CREATE TABLE IF NOT EXISTS unreadable (id TEXT NOT NULL, date TEXT NOT NULL, record TEXT)");
    // The owner is the player whose game runs the server. When the server's folder lies outside the folder of that
    // game, it may belong to another player. So players who register then are guests, and stand in this table. All
    // others are residents: among them, RenewLogin looks for an owner who has lost his login.
    _database.Run("CREATE TABLE IF NOT EXISTS guests (player TEXT NOT NULL)");
    _database.Run("CREATE INDEX IF NOT EXISTS by_token ON players (token)");
    _database.Run("CREATE INDEX IF NOT EXISTS by_name ON players (name COLLATE NOCASE)");
    // With this index, lists leave out unranked players without reading their long records.
    _database.Run("CREATE INDEX IF NOT EXISTS players_listed ON players (trophies DESC, number, name, country, id)");
    _database.Run("DROP INDEX IF EXISTS by_trophies");  // of an earlier version
    AddArrivals();
}

// Adds the column for the time at which a player came here. In an earlier version, only his record told it.
void Players::AddArrivals() {
    if (_database.HasColumn("players", "since")) return;
    _database.Transaction([this] {
        _database.AddColumn("players", "since", "INTEGER NOT NULL DEFAULT 0");
        // $.A.RD is the account's RegisterDate.
        _database.Run("UPDATE players SET since = ifnull(json_extract(record, '$.A.RD'), 0) WHERE json_valid(record)");
        // The earlier version believed any number of trophies that a game sent. Now nobody keeps more than
        // MostTrophies. Any newcomer may bring MostBrought trophies, so only players with more are checked.
        for (const auto& row : _database.Run("SELECT id, trophies FROM players WHERE trophies > ?", {MostBrought}))
            _database.Run("UPDATE players SET trophies = ? WHERE id = ?",
                          {std::min(NumberIn<std::int64_t>(row[1]), MostTrophies(row[0], Clock::Now())), row[0]});
    });
}

bool Players::HasAny() const { return !_database.Run("SELECT id FROM players LIMIT 1").empty(); }

bool Players::IsKnown(const std::string& id) {
    return !_database.Run("SELECT id FROM players WHERE id = ?", {id}).empty();
}

static Json NewRecord(const std::string& id, std::int64_t number, const std::string& name, std::int64_t now) {
    vexa::PlayerDTO record;
    record.Id = id;
    record.Profile = {.Name = name, .ShortId = static_cast<int>(number)};
    record.Account = {.RegisterDate = now, .LastLogin = now};
    record.Messages.emplace();  // an empty mailbox
    Json written = ToJson(record, JsonStyle::Wire);
    Json account = written[RecordWords::Account];
    account.Remove(RecordWords::Password);  // PlayerKeys keeps it
    written.Set(RecordWords::Account, std::move(account));
    return written;
}

// True for a key in the form that this server gives. A player whom the server has lost may keep such a key. If it isn't
// really his, no harm is done: the lost player's record is gone.
static bool MayBeKept(const PlayerKeys::Key& key) {
    return IsGuid(key.Id) && key.Password.size() == 64 &&
           key.Password.find_first_not_of("0123456789abcdef") == std::string::npos;
}

Players::Login Players::Register(const PlayerKeys::Key& wanted, std::int64_t now, bool isRanked) {
    return _database.Transaction([&] {
        const bool keepsKey = MayBeKept(wanted) && !IsKnown(wanted.Id);
        const PlayerKeys::Key key = keepsKey ? wanted : PlayerKeys::Key{NewGuid(), PlayerKeys::NewSecret()};
        _database.Run("INSERT INTO players (id, password, since) VALUES (?, ?, ?)",
                      {key.Id, PlayerKeys::Hash(key.Password), now});
        if (_areNewcomersGuests) _database.Run("INSERT INTO guests (player) VALUES (?)", {key.Id});
        if (!isRanked) Unranked.Add(key.Id);
        const std::int64_t number =
            NumberIn<std::int64_t>(_database.Run("SELECT number FROM players WHERE id = ?", {key.Id})[0][0]);
        Json record = NewRecord(key.Id, number, "", now);
        Write(key.Id, record);
        return Login{
            .Record = std::move(record), .Token = Keys.GiveToken(key), .Password = key.Password, .IsNew = true};
    });
}

// A game's first save brings all of these parts. A record without any of them is a new player's.
static bool IsUnplayed(const Json& record) {
    return !record.Has(RecordWords::Wallet) && !record.Has(RecordWords::Inventory) &&
           !record.Has(RecordWords::Progression);
}

Players::Login Players::LogInUnwritten(const PlayerKeys::Key& key) {
    Json record = RecordOf(key.Id);
    // A damaged record can't be healed while nothing can be written to the disk.
    if (!record.IsObject()) throw NotWritten("a record that must be mended first");
    const bool isNew = IsUnplayed(record);
    return {std::move(record), Keys.GiveUnwrittenToken(key.Id), key.Password, isNew};
}

Players::Login Players::LogIn(const PlayerKeys::Key& key, std::int64_t now) try {
    Login login = _database.Transaction([&] {
        Json record = ReadOrHeal(key.Id);
        const bool isNew = IsUnplayed(record);
        Json account = record[RecordWords::Account];
        account.Set(RecordWords::LastLogin, now);
        record.Set(RecordWords::Account, std::move(account));
        Write(key.Id, record);
        return Login{std::move(record), Keys.GiveToken(key), key.Password, isNew};
    });
    Keys.ForgetUnwrittenToken(key.Id);
    return login;
} catch (const NotWritten&) {  // the disk is full, or may not be written
    return LogInUnwritten(key);
}

std::string Players::FindOnlyResident() {
    const std::string residents = "SELECT id FROM players WHERE id NOT IN (SELECT player FROM guests) ";
    const auto firstTwo = _database.Run(residents + "ORDER BY number LIMIT 2");
    if (firstTwo.empty()) return "";
    const std::string first = firstTwo[0][0];
    if (firstTwo.size() == 1) return first;
    // When the owner's game has lost his login, it may register him once more, with an empty record. So residents with
    // neither trophies nor a name don't count here.
    const auto played = _database.Run(residents + "AND (trophies > 0 OR name != '') LIMIT 2");
    const bool hasOnlyFirstPlayed = played.size() == 1 && played[0][0] == first;
    return hasOnlyFirstPlayed ? first : "";
}

std::optional<PlayerKeys::Key> Players::RenewLogin(const Owner& owner) {
    _areNewcomersGuests = !owner.IsOwnFolder;
    // In the folder of the owner's game, the only resident is the owner, whatever id his game has kept.
    const std::string onlyResident = owner.IsOwnFolder ? FindOnlyResident() : "";
    const std::string id = onlyResident.empty() ? owner.Login.Id : onlyResident;
    const bool isLockedOut = IsKnown(id) && !Keys.Opens({id, owner.Login.Password});
    if (!isLockedOut) return std::nullopt;
    return PlayerKeys::Key{id, Keys.AddPassword(id)};
}

Json Players::RecordOf(const std::string& id) {
    const auto found = _database.Run("SELECT record FROM players WHERE id = ?", {id});
    return found.empty() ? Json() : ParseJson(found[0][0]).Value;
}

void Players::Write(const std::string& id, const Json& record) {
    _database.Run("UPDATE players SET record = ? WHERE id = ?", {record.Text(), id});
    _playerCards.Keep(id, record);  // what others see of him
}

Json Players::ReadOrHeal(const std::string& id) {
    const auto found = _database.Run("SELECT record, number, name FROM players WHERE id = ?", {id});
    if (found.empty()) return Json();
    const std::string &text = found[0][0], &number = found[0][1], &name = found[0][2];
    Json record = ParseJson(text).Value;
    const bool isReadable = record.IsObject() && record.Size() > 0;
    if (!isReadable) return Heal(id, NumberIn<std::int64_t>(number), name, text);
    record.Set(RecordWords::Id, id);  // a readable record may still have a damaged id
    return record;
}

Json Players::Heal(const std::string& id, std::int64_t number, const std::string& name, const std::string& damaged) {
    _database.Run("INSERT INTO unreadable (id, date, record) VALUES (?, datetime('now'), ?)", {id, damaged});
    const auto copied = DatabaseFile::FirstValue(_copyFile, "SELECT record FROM players WHERE id = ?", id);
    // A copy that can't be read now, but isn't damaged beyond repair, can be read later. So the player's call fails,
    // and he can try again. With a new record, he would lose the garage that the copy still has.
    const bool isBeyondRepair = !copied && DatabaseFile::RepairFails(_copyFile);
    if (!copied && !isBeyondRepair) throw std::runtime_error("the copy of the records can't be read now");
    Json record = ParseJson(copied.value_or("")).Value;
    const bool hasCopy = record.IsObject() && record[RecordWords::Id].AsString() == id;
    if (!hasCopy) record = NewRecord(id, number, name, Clock::Now());
    LogWarning("The record of player " + id + " can't be read and is kept in the table \"unreadable\"; " +
               (hasCopy ? "the game goes on with its last copy" : "there is no copy of it, so it begins anew"));
    return record;
}

// True when `record` was damaged since `copy` was made.
static bool WasDamaged(const Json& record, const Json& copy) {
    engine::Problems unreadable, unreadableBefore;
    vexa::OnlyReadable(record, unreadable);
    vexa::OnlyReadable(copy, unreadableBefore);
    if (unreadable.size() > unreadableBefore.size()) return true;
    // A run of the game lasts from its start to its end. A record lists the runs that have saved it, and each save
    // changes this list.
    const Json& runs = record[RecordWords::Runs];
    const bool maybeSaved = runs.Size() == 0 || runs != copy[RecordWords::Runs];
    // A save may change a part, but never removes it. Without a save, nothing may change.
    return std::ranges::any_of(vexa::PlayedParts, [&](std::string_view part) {
        if (!copy.Has(part)) return false;
        return maybeSaved ? !record.Has(part) : record[part] != copy[part];
    });
}

Json Players::CopyOfDamaged(const Json& record) const {
    const std::string& id = record[RecordWords::Id].AsString();
    const auto copied = DatabaseFile::FirstValue(_copyFile, "SELECT record FROM players WHERE id = ?", id);
    Json copy = ParseJson(copied.value_or("")).Value;
    const bool hasCopy = copy[RecordWords::Id].AsString() == id;
    return hasCopy && WasDamaged(record, copy) ? copy : Json();
}

static std::string KeepWhole(const std::string& record, const std::string& copy) {
    return WasDamaged(ParseJson(record).Value, ParseJson(copy).Value) ? copy : record;
}

// This SQL runs on a new copy of the database. `before` is the earlier copy, and Mended calls KeepWhole.
const DatabaseFile::Mending Players::KeepReadable{
    "UPDATE players SET record = Mended(players.record, kept.record) FROM before.players AS kept "
    "WHERE kept.id = players.id AND kept.record IS NOT players.record",
    &KeepWhole};

// Objects are merged member by member; everything else is replaced.
static void Merge(Json& record, const Json& changes) {
    for (const auto& [name, value] : changes.Fields()) {
        if (value.IsNull()) continue;  // KnownMembers has put null for a value that doesn't fit
        if (!value.IsObject() || !record[name].IsObject()) {
            record.Set(name, value);
            continue;
        }
        Json member = record[name];
        Merge(member, value);
        record.Set(name, std::move(member));
    }
}

// The profile that a game has sent, as others may see it. A name or a country that can't be shown stays as it was
// `before`.
static Json Checked(Json profile, const Json& before) {
    constexpr std::size_t LongestAvatar = 64;  // bytes of the picture's name, which goes with each chat line
    // Only the server sets these.
    for (const auto name : {RecordWords::IsCheater, RecordWords::ShortId}) profile.Set(name, before[name]);
    const std::string name = CleanName(profile[RecordWords::Name].AsString());
    profile.Set(RecordWords::Name, name.empty() ? before[RecordWords::Name].AsString() : name);
    if (profile[RecordWords::Avatar].AsString().size() > LongestAvatar) profile.Set(RecordWords::Avatar, "");
    if (!std::ranges::count(Countries(), profile[RecordWords::Country].AsString()))
        profile.Set(RecordWords::Country, before[RecordWords::Country].AsString());
    return profile;
}

Json Players::Update(const std::string& id, const Json& changes) {
    const Json sent = vexa::KnownMembers<vexa::PlayerDTO>(changes);
    // Checked outside of the transaction, where no other player waits for it.
    if (const auto excess = vexa::FindExcess(sent)) throw Refusal(ServerErrorType::PLAYER, excess->Why);
    // The lists of runs tell which of two records is the newer one.
    const auto sentRuns = engine::FromJson<vexa::SavedRuns>(sent[RecordWords::Runs]);
    // A newcomer with doubtfully many trophies stands in no ranking for a day.
    Unranked.CheckNewcomer(id, sent[RecordWords::Progression][RecordWords::Trophies].AsInt(), ArrivalOf(id),
                           Clock::Now());
    return _database.Transaction([&] {
        Json record = ReadOrHeal(id);
        const auto keptRuns = engine::FromJson<vexa::SavedRuns>(record[RecordWords::Runs]);
        // A save that was held up on its way may arrive after later saves, or for the second time. It changes nothing.
        const bool isOutdated = !sentRuns.empty() && vexa::FollowsFrom(keptRuns, sentRuns);
        if (isOutdated) return record;
        // A partial save tells only what has changed since the save before it. It is of no use when that save is
        // missing.
        const bool isPartial = !sent.Has(RecordWords::Inventory);
        const bool isSaveMissing = isPartial && !vexa::FollowsFrom(keptRuns, vexa::BeforeLastSave(sentRuns));
        if (isSaveMissing) {
            record.Remove(RecordWords::Runs);  // asks the game to send the whole record
            return record;
        }
        const Json before = record[RecordWords::Profile];
        for (const vexa::SavedPart& part : vexa::SavedParts)
            if (sent.Has(part.Name)) Merge(record, Json::Object({{std::string(part.Name), sent[part.Name]}}));
        // An excess that the record had before this save is dropped: the save isn't refused for it.
        record = vexa::WithoutExcess(std::move(record));
        const Json profile = Checked(record[RecordWords::Profile], before);
        record.Set(RecordWords::Profile, profile);
        _database.Run(
            "UPDATE players SET record = ?, name = ?, country = ?, trophies = ? WHERE id = ?",
            {record.Text(), profile[RecordWords::Name].AsString(), profile[RecordWords::Country].AsString(),
             std::min(record[RecordWords::Progression][RecordWords::Trophies].AsInt(), MostTrophies(id, Clock::Now())),
             id});
        _playerCards.Keep(id, record);
        return record;
    });
}

std::int64_t Players::MostTrophies(const std::string& id, std::int64_t now) {
    constexpr std::int64_t Day = 86400;                                          // seconds
    const std::int64_t passed = std::max<std::int64_t>(now - ArrivalOf(id), 0);  // seconds since the player came here
    const std::int64_t withoutPause = Limits::TrophiesOfRace * passed / Limits::ShortestRace;
    constexpr std::int64_t TrophiesOfDay = 7000;  // won in eight hours
    constexpr std::int64_t Advance = 2 * Day;     // somebody may play longer than eight hours at first
    const std::int64_t dayByDay = TrophiesOfDay * (passed + Advance) / Day;
    const std::int64_t wonHere = std::min(withoutPause, dayByDay);
    return MostBrought + wonHere;
}

int Players::Trophies(const std::string& id) {
    const auto found = _database.Run("SELECT trophies FROM players WHERE id = ?", {id});
    return found.empty() ? 0 : NumberIn<int>(found[0][0]);
}

std::int64_t Players::ArrivalOf(const std::string& id) {
    const auto found = _database.Run("SELECT since FROM players WHERE id = ?", {id});
    const std::int64_t since = found.empty() ? 0 : NumberIn<std::int64_t>(found[0][0]);
    // Until MendArrivals has corrected an impossible date, he counts as having come just now.
    return since < Clock::Earliest ? Clock::Now() : since;
}

void Players::MendArrivals() {
    const std::int64_t now = Clock::Now();
    if (now < Clock::Earliest) return;
    const auto wrong =
        _database.Run("SELECT id, trophies FROM players WHERE since NOT BETWEEN ? AND ?", {Clock::Earliest, now});
    if (wrong.empty()) return;
    _database.Transaction([&] {
        for (const auto& row : wrong) {
            _database.Run("UPDATE players SET since = ? WHERE id = ?", {now, row[0]});
            // While the clock was wrong, MostTrophies may have been too high.
            _database.Run("UPDATE players SET trophies = ? WHERE id = ?",
                          {std::min(NumberIn<std::int64_t>(row[1]), MostTrophies(row[0], now)), row[0]});
        }
    });
}

Json Players::Public(const std::string& id) {
    Json card = _playerCards.Of(id);
    if (card.IsNull()) return card;
    card.Remove(RecordWords::Account);
    // The card has all trophies that the player's game has sent. Others see no more than MostTrophies.
    if (Json career = card[RecordWords::Progression]; career.Has(RecordWords::Trophies)) {
        career.Set(RecordWords::Trophies, Trophies(id));
        card.Set(RecordWords::Progression, std::move(career));
    }
    return card;
}

Json Players::PublicByName(const std::string& name) {
    const auto found = _database.Run("SELECT id FROM players WHERE name = ? COLLATE NOCASE LIMIT 1", {name});
    return found.empty() ? Json() : Public(found[0][0]);
}

std::string Players::WhoHasNumber(std::int64_t number) {
    const auto found = _database.Run("SELECT id FROM players WHERE number = ?", {number});
    return found.empty() ? "" : found[0][0];
}

std::vector<Players::Ranked> Players::Top(std::int64_t limit, const std::string& countryCode) {
    std::vector<Ranked> all;
    for (const Database::Row& row :
         _database.Run("SELECT trophies, id FROM players WHERE name != '' AND (? = '' OR country = ?) "
                       "AND id NOT IN (SELECT player FROM unranked) ORDER BY trophies DESC, number LIMIT ?",
                       {countryCode, countryCode, limit}))
        all.push_back({NumberIn<std::int64_t>(row[0]), row[1]});
    return all;
}

}  // namespace server
