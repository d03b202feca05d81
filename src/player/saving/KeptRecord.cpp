#include "player/saving/KeptRecord.h"

#include <algorithm>
#include <tuple>

#include "backend/Logins.h"
#include "core/popups/PopupNotification.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Files.h"
#include "engine/base/LastingFile.h"
#include "engine/base/Localization.h"
#include "engine/base/text/Codec.h"
#include "player/saving/MergeRecords.h"
#include "protocol/RecordWords.h"
#include "protocol/SavedRecord.h"

namespace vexa {

// A player's record is all that he has. The server holds one state of it, and this device keeps another one in a file.
//
// A run is one start of the game. A record lists the runs that have saved it (SavedRuns), each with the number of its
// last save. The numbers go on from run to run.
//
// Of two states, the newer one lists the last save of the older one. If neither state does so, two devices have played
// on from the same state. Then the two states are merged.

// The notice that the player has to read in the menu. It waits until he is there, even if the game restarts itself
// first.
static struct {
    // A part of its texts' keys, such as "Disk" in "Popup/Backend/Disk Title". Null while there is no notice.
    const char* Name = nullptr;
    std::string File;  // a file that the text names; mostly empty
} notice;

std::filesystem::path KeptRecord::FileOf(const std::string& player) {
    const std::string name = HexText(Sha256(player)).substr(0, 16) + ".json";
    const std::filesystem::path file = Files::Data() / ("record-" + name);
    // Earlier versions had one file for the last player, and a file for each player before him. Such a file gets
    // today's name.
    const std::filesystem::path fileOfLastPlayer = Files::Data() / "unsaved-record.json";
    const std::filesystem::path ownFile = Files::Data() / ("unsaved-record-of-" + name);
    std::error_code ignored;
    const bool wasLastPlayer = std::filesystem::exists(fileOfLastPlayer, ignored) &&
                               Files::ReadJson(fileOfLastPlayer)["Player"].AsString() == player;
    if (wasLastPlayer) std::filesystem::rename(fileOfLastPlayer, file, ignored);
    if (std::filesystem::exists(ownFile, ignored)) std::filesystem::rename(ownFile, file, ignored);
    return file;
}

static bool Exists(const std::filesystem::path& file) {
    std::error_code ignored;
    return std::filesystem::is_regular_file(file, ignored);
}

// Below, `kept` is the content of the file in which this device keeps a player's record. "Record" is the record itself,
// and "Server" and "Address" tell where it was played. "Served" are earlier states that the server has, or may have.
// "Others" is the last state that came from another device.

// The runs that have saved a kept record. A file of an earlier version names only the last two runs.
static SavedRuns HistoryOf(const Json& kept) {
    const auto record = FromJson<PlayerDTO>(kept["Record"]);
    if (record.Runs) return record.History();
    return {{.Writer = kept["WriterBefore"].AsString(), .Saves = 0},
            {.Writer = record.Writer.value_or(""), .Saves = 1}};
}

// The record without the parts that only the server writes, and without the team: the server knows who is in it.
static PlayerDTO OnlySavedParts(PlayerDTO record) {
    record.AuthenticationData.reset();
    record.Account.reset();
    record.Messages.reset();
    record.TeamInformation.reset();
    record.Social.reset();
    return record;
}

// Where a record was last played, the farthest origin first: on another server than the present one, on an unknown
// server, or probably on the present one.
enum class Origin { Elsewhere, Unknown, Here };

static Origin OriginOf(const Json& kept) {
    Logins::Login there{.Server = kept["Server"].AsString(), .Address = kept["Address"].AsString()};
    if (!there.IsOfKnownServer())
        there = Logins::Of(kept["Record"][RecordWords::Id].AsString());  // earlier versions kept no server
    if (Logins::MayBeHere(there)) return Origin::Here;
    return there.IsOfKnownServer() ? Origin::Elsewhere : Origin::Unknown;
}

static constexpr std::int64_t NoRecord = -1;  // fewer trophies than any record has

static std::int64_t TrophiesOf(const Json& kept) {
    return kept["Record"][RecordWords::Progression][RecordWords::Trophies].AsInt(NoRecord);
}

// The file of the best record on this device, of any player. Records from farther away than `farthest` don't count, and
// neither do those without more trophies than `trophiesToBeat`. Empty when no record is left.
static std::filesystem::path FindBest(Origin farthest, std::int64_t trophiesToBeat) {
    std::filesystem::path best;
    // The nearest origin wins, then the most trophies, then the newest file.
    std::tuple<Origin, std::int64_t, std::filesystem::file_time_type> bestRank{Origin::Elsewhere, NoRecord, {}};
    std::error_code ignored;
    for (const auto& file : std::filesystem::directory_iterator(Files::Data(), ignored)) {
        if (!file.path().filename().string().starts_with("record-")) continue;
        const Json kept = Files::ReadJson(file.path());
        const Origin origin = OriginOf(kept);
        const std::int64_t trophies = TrophiesOf(kept);
        const bool isTooFar = origin < farthest;
        if (isTooFar || trophies <= trophiesToBeat) continue;
        const std::tuple rank{origin, trophies, file.last_write_time(ignored)};
        if (rank <= bestRank) continue;
        best = file.path();
        bestRank = rank;
    }
    return best;
}

std::string KeptRecord::WhoPlayedHere() {
    const std::filesystem::path best = FindBest(Origin::Here, NoRecord);
    return best.empty() ? "" : Files::ReadJson(best)["Record"][RecordWords::Id].AsString();
}

// The file of the record with which the player goes on. `answer` is the server's record of him.
static std::filesystem::path FindFor(const PlayerDTO& answer) {
    const std::filesystem::path own = KeptRecord::FileOf(answer.Id);
    const Json kept = Exists(own) ? Files::ReadJson(own) : Json();
    const std::int64_t trophies = TrophiesOf(kept);
    const bool hasWon = trophies > 0 || (answer.Progression && answer.Progression->CareerTrophies > 0);
    const bool hasName = !kept["Record"][RecordWords::Profile][RecordWords::Name].AsString().empty() ||
                         (answer.Profile && !answer.Profile->Name.empty());
    if (hasWon || hasName) return own;
    // He may have lost his login and begun anew. Then he goes on with his best record from before. When only one player
    // has played on this device, that may be any record.
    const Origin farthest = Logins::IsOnlyOne() ? Origin::Elsewhere : Origin::Here;
    const std::filesystem::path best = FindBest(farthest, trophies);
    return best.empty() ? own : best;
}

// Called when two devices have played on from the same state, the base. Finds the base among `states`; null when it
// isn't there. `here` and `there` are the runs of the two records.
static const PlayerDTO* FindBase(const std::vector<PlayerDTO>& states, const SavedRuns& here, const SavedRuns& there) {
    int lastShared = 0;  // number of the last save that both records list
    for (const SavedRun& mine : here)
        for (const SavedRun& theirs : there)
            if (mine.Writer == theirs.Writer) lastShared = std::max(lastShared, std::min(mine.Saves, theirs.Saves));
    // An older state won't do: what was won between it and the base would count twice.
    const auto isBase = [&](const PlayerDTO& state) {
        const SavedRuns runs = state.History();
        return !runs.empty() && runs.back().Saves == lastShared && FollowsFrom(there, runs);
    };
    const auto found = std::ranges::find_if(states, isBase);
    return found == states.end() ? nullptr : &*found;
}

static std::filesystem::path NewFileAside() {
    return Files::Data() / ("unsaved-record-" + std::to_string(TimeUtils::CurrentTime()) + ".json");
}

static std::filesystem::path CopyAside(const std::filesystem::path& file) {
    const std::filesystem::path aside = NewFileAside();
    std::error_code ignored;
    std::filesystem::copy_file(file, aside, ignored);
    LogWarning("The player's record wasn't whole; what the device had is kept in " + aside.string());
    return aside;
}

// Merges the kept record with that of the server, after two devices have gone on from the same state.
static Json MergeParted(const Json& kept, const Json& answerJson, const SavedRuns& here, const SavedRuns& there,
                        Mending& mending) {
    auto earlier = FromJson<std::vector<PlayerDTO>>(kept["Served"]);
    earlier.push_back(FromJson<PlayerDTO>(kept["Others"]));
    const PlayerDTO* base = FindBase(earlier, here, there);
    // Before they are merged, both states get from the base what they lack.
    const Json common = base ? ToJson(*base, JsonStyle::Wire) : Json();
    const auto whole = [&](const Json& state) { return FromJson<PlayerDTO>(MendRecord(state, common, mending)); };
    return ToJson(MergeRecords(base, whole(kept["Record"]), whole(answerJson)), JsonStyle::Wire);
}

static int SavesIn(const Json& record) { return CountSaves(FromJson<SavedRuns>(record[RecordWords::Runs])); }

// Fills in the parts that a record lacks. Each part comes from the newest of the states that have it.
static Json Complete(Json record, std::vector<Json> states, Mending& mending) {
    std::ranges::stable_sort(states, std::greater(), SavesIn);
    for (const Json& state : states) record = MendRecord(record, state, mending);
    return record;
}

bool KeptRecord::TakeInto(PlayerDTO& answer, const Json& answerJson, Mending& mending) {
    _player = answer.Id;
    _served = {OnlySavedParts(answer)};
    const std::filesystem::path file = FindFor(answer);
    const bool isThere = Exists(file);
    const Json kept = isThere ? Files::ReadJson(file) : Json();
    const Json& mine = kept["Record"];
    const bool isReadable = mine[RecordWords::Inventory].IsObject() || mine[RecordWords::Progression].IsObject() ||
                            mine[RecordWords::Wallet].IsObject();
    if (isThere && !isReadable) {
        const std::filesystem::path aside = CopyAside(file);
        if (answer.NewPlayer) NoteLoss(aside);  // the server has nothing of him either
    }

    const SavedRuns here = HistoryOf(kept), there = answer.History();
    const bool isServersNewer = !isReadable || FollowsFrom(there, here);  // also when both are the same
    const bool isKeptNewer = FollowsFrom(here, there);                    // also when both are the same
    const bool haveParted = !isServersNewer && !isKeptNewer;
    // If this device's record lacks saves of the server's state, another device has made them.
    const bool hasOtherDeviceSaved = !isKeptNewer;
    _fromOtherDevice = hasOtherDeviceSaved ? ToJson(_served[0], JsonStyle::Wire) : kept["Others"];

    // Together with a damaged record, the server sends the last copy that it has made of the record.
    const Json& copy = answerJson[LastCopy];
    Json newest;
    if (haveParted) {
        // MergeParted leaves out some things on purpose, such as cards from a reward that the other device has claimed,
        // too. The records that it has merged mustn't bring them back, so only the copy may fill gaps.
        newest = Complete(MergeParted(kept, answerJson, here, there, mending), {copy}, mending);
    } else {
        newest = Complete(isServersNewer ? answerJson : mine, {answerJson, mine, copy}, mending);
    }
    // The calls above have noted in `mending` which parts were missing or damaged.
    const bool wasWhole = !mending.IsNeeded();
    if (isServersNewer && wasWhole) return false;  // `answer` is the newest record already

    if (isReadable && !wasWhole) CopyAside(file);
    TakeSaved(answer, newest);
    if (isServersNewer) {
        _served = {OnlySavedParts(answer)};  // now with the mended parts
        return true;
    }
    // Writer names the run that saved the server's state. But `answer` holds another state now.
    answer.Writer.reset();
    // A merged record goes on from both states.
    answer.Runs = haveParted ? WithSave(there, here.back().Writer, here.back().Saves) : here;
    return true;
}

void KeptRecord::NoteSent(PlayerDTO record) {
    constexpr std::size_t MostKept = 4;
    _served.push_back(OnlySavedParts(std::move(record)));
    // The first state stays, since the server surely has it. Of the others, the oldest goes.
    if (_served.size() > MostKept) _served.erase(_served.begin() + 1);
}

// Records are sent one at a time, so what has arrived is the last of them.
void KeptRecord::NoteArrived() { _served.erase(_served.begin(), _served.end() - 1); }

bool KeptRecord::MayKeep() const { return Time::UnscaledNow() >= _nextTry; }

std::string KeptRecord::TextOf(PlayerDTO record) const {
    return Json::Object({{"Server", Logins::Server},
                         {"Address", Logins::Address},
                         {"Record", ToJson(OnlySavedParts(std::move(record)), JsonStyle::Wire)},
                         {"Served", ToJson(_served, JsonStyle::Wire)},
                         {"Others", _fromOtherDevice}})
        .Text();
}

void KeptRecord::Keep(PlayerDTO record) {
    constexpr double SecondsBetweenTries = 1;
    const bool isWritten = LastingFile::Write(FileOf(_player), TextOf(std::move(record)));
    _isFileUpToDate = isWritten;
    const bool wentWellBefore = _nextTry == 0;
    const bool isFirstFailure = !isWritten && wentWellBefore;
    if (isFirstFailure) {
        notice = {"Disk", ""};
        LogError("The player's record can't be kept in " + FileOf(_player).string());
    }
    _nextTry = isWritten ? 0 : Time::UnscaledNow() + SecondsBetweenTries;
}

void KeptRecord::SetAside(PlayerDTO refused) {
    notice = {"Aside", ""};
    const std::filesystem::path aside = NewFileAside();
    if (LastingFile::Write(aside, TextOf(std::move(refused))))
        LogWarning("What the server won't take is kept in " + aside.string());
    _served.resize(1);  // the state that the server surely has: the next start goes on with it
    Keep(_served.front());
}

void KeptRecord::NoteLoss(const std::filesystem::path& earlier) { notice = {"Damaged", earlier.string()}; }

void KeptRecord::ShowNotice() {
    if (!notice.Name || World::Instance().SceneName() != Gval::MenuSceneName) return;
    PopupNotificationContent content;
    content.Type = PopupNotifications::Error;
    content.Title = Localization::Translate(std::string("Popup/Backend/") + notice.Name + " Title");
    content.Message =
        Localization::Translate(std::string("Popup/Backend/") + notice.Name + " Description", notice.File);
    if (ShowPopupNotification(std::move(content))) notice.Name = nullptr;
}

}  // namespace vexa
