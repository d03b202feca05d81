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

namespace vexa {

static constexpr double SecondsBetweenTries = 1;

// Waits for the menu, also while the game starts again.
static struct {
    const char* Name = nullptr;
    std::string File;
} notice;

std::filesystem::path KeptRecord::FileOf(const std::string& player) {
    const std::string name = HexText(Sha256(player)).substr(0, 16) + ".json";
    const std::filesystem::path file = Files::Data() / ("record-" + name);
    // Earlier versions kept only what was unsaved, the last player's under a name without his id.
    std::error_code none;
    const std::filesystem::path last = Files::Data() / "unsaved-record.json",
                                others = Files::Data() / ("unsaved-record-of-" + name);
    if (std::filesystem::exists(last, none) && Files::ReadJson(last)["Player"].AsString() == player)
        std::filesystem::rename(last, file, none);
    if (std::filesystem::exists(others, none)) std::filesystem::rename(others, file, none);
    return file;
}

// Earlier versions of the game only kept the names of this run and the one before it.
static SavedRuns HistoryOf(const PlayerDTO& record, const std::string& writerBefore) {
    if (record.Runs) return record.History();
    return {{writerBefore, 0}, {record.Writer.value_or(""), 1}};
}

// Without what is the server's own.
static PlayerDTO Saved(PlayerDTO record) {
    record.AuthenticationData.reset();
    record.Account.reset();
    record.Messages.reset();
    record.TeamInformation.reset();
    record.Social.reset();
    return record;
}

// How surely the record was last kept on the present server.
static int NearnessOf(const Json& kept) {
    Logins::Login there{.Server = kept["Server"].AsString(), .Address = kept["Address"].AsString()};
    if (!there.IsOfKnownServer()) there = Logins::Of(kept["Record"]["_id"].AsString());  // of an earlier version
    return Logins::MayBeHere(there) ? 2 : there.IsOfKnownServer() ? 0 : 1;
}

static std::int64_t TrophiesOf(const Json& kept) { return kept["Record"]["P"]["T"].AsInt(-1); }

// Empty when none is that near and has more trophies.
static std::filesystem::path FindBest(int leastNearness, std::int64_t trophiesBefore) {
    std::filesystem::path best;
    std::tuple<int, std::int64_t, std::filesystem::file_time_type> most{-1, -1, {}};
    std::error_code none;
    for (const auto& file : std::filesystem::directory_iterator(Files::Data(), none)) {
        if (!file.path().filename().string().starts_with("record-")) continue;
        const Json kept = Files::ReadJson(file.path());
        const std::tuple found{NearnessOf(kept), TrophiesOf(kept), file.last_write_time(none)};
        if (std::get<0>(found) < leastNearness || std::get<1>(found) <= trophiesBefore) continue;
        if (found > most) best = file.path(), most = found;
    }
    return best;
}

std::string KeptRecord::WhoPlayedHere() {
    const std::filesystem::path best = FindBest(2, -1);
    return best.empty() ? "" : Files::ReadJson(best)["Record"]["_id"].AsString();
}

// Who has won something, or has a name, goes on with his own.
static std::filesystem::path FindFor(const PlayerDTO& answer) {
    const std::filesystem::path own = KeptRecord::FileOf(answer.Id);
    std::error_code none;
    const Json kept = std::filesystem::is_regular_file(own, none) ? Files::ReadJson(own) : Json();
    const std::int64_t mine = TrophiesOf(kept);
    const bool hasWon = mine > 0 || (answer.Progression && answer.Progression->CareerTrophies > 0);
    const bool hasName =
        !kept["Record"]["PD"]["N"].AsString().empty() || (answer.Profile && !answer.Profile->Name.empty());
    if (hasWon || hasName) return own;
    const std::filesystem::path best = FindBest(Logins::IsOnlyOne() ? 0 : 2, mine);
    return best.empty() ? own : best;
}

// The newest one that both went on from. Where its history has forgotten that, its cards tell.
static const PlayerDTO* FindBase(const std::vector<PlayerDTO>& served, const PlayerDTO& answer) {
    const SavedRuns there = answer.History();
    const auto found = std::find_if(served.rbegin(), served.rend(), [&](const PlayerDTO& record) {
        const SavedRuns runs = record.History();
        return !runs.empty() && FollowsFrom(there, runs);
    });
    if (found != served.rend()) return &*found;
    const bool mayFollow =
        !served.empty() && HasForgotten(there, served.back().History()) && HasAllCardsOf(answer, served.back());
    return mayFollow ? &served.back() : nullptr;
}

static std::filesystem::path NameAside() {
    return Files::Data() / ("unsaved-record-" + std::to_string(TimeUtils::CurrentTime()) + ".json");
}

static std::filesystem::path MoveAside(const std::filesystem::path& file) {
    const std::filesystem::path aside = NameAside();
    std::error_code none;
    std::filesystem::rename(file, aside, none);
    return aside;
}

static std::filesystem::path CopyAside(const std::filesystem::path& file) {
    const std::filesystem::path aside = NameAside();
    std::error_code none;
    std::filesystem::copy_file(file, aside, none);
    return aside;
}

// What the game saves; the rest of the answer is the server's.
static void TakeMembers(PlayerDTO& answer, PlayerDTO record) {
    if (answer.Profile && record.Profile) {
        record.Profile->IsCheater = answer.Profile->IsCheater;
        record.Profile->ShortId = answer.Profile->ShortId;
    }
    answer.NewPlayer = false;
    if (record.Profile) answer.Profile = std::move(record.Profile);
    answer.Inventory = std::move(record.Inventory);
    answer.Setups = std::move(record.Setups);
    answer.Progression = std::move(record.Progression);
    answer.Wallet = std::move(record.Wallet);
    answer.JSONData = std::move(record.JSONData);
    answer.ContentVersion = record.ContentVersion;
}

static int SavesIn(const Json& record) { return CountSaves(FromJson<SavedRuns>(record["RN"])); }

// With what it lacks from the other one.
static Json Filled(const Json& record, const Json& other) {
    Mending lacking;
    return record.IsNull() ? other : MendRecord(record, other, lacking);
}

bool KeptRecord::TakeInto(PlayerDTO& answer, const Json& sent, Mending& mending) {
    _player = answer.Id;
    if (FindExcess(sent)) answer = FromJson<PlayerDTO>(WithoutExcess(sent));
    const Json& copy = sent[LastCopy];
    const auto mend = [&](const Json& other) {
        const bool isCopyNewer = SavesIn(copy) > SavesIn(other);
        const Json whole = MendRecord(sent, isCopyNewer ? Filled(copy, other) : Filled(other, copy), mending);
        if (mending.IsNeeded()) TakeMembers(answer, FromJson<PlayerDTO>(whole));
        _served = {Saved(answer)};
        return mending.IsNeeded();
    };
    _served = {Saved(answer)};
    const std::filesystem::path file = FindFor(answer);
    std::error_code none;
    if (!std::filesystem::is_regular_file(file, none)) return mend({});
    const Json kept = Files::ReadJson(file);
    const Json& mine = kept["Record"];
    auto record = FromJson<PlayerDTO>(mine);
    if (!record.Inventory && !record.Progression && !record.Wallet) {
        const std::filesystem::path aside = MoveAside(file);
        LogWarning("The device's record can't be read and is kept in " + aside.string());
        if (answer.NewPlayer) TellLoss(aside);
        return mend({});
    }
    const SavedRuns here = HistoryOf(record, kept["WriterBefore"].AsString()), there = answer.History();
    const bool isOlder = FollowsFrom(there, here), hasParted = !isOlder && !FollowsFrom(here, there);
    const auto served = FromJson<std::vector<PlayerDTO>>(kept["Served"]);
    const PlayerDTO* base = hasParted ? FindBase(served, answer) : nullptr;
    const Json common = base ? ToJson(*base, JsonStyle::Wire) : Json();
    if (isOlder || hasParted) {
        const bool isMended = mend(base ? common : mine);
        if (isOlder) return isMended;
    }
    Mending lacking;
    const Json others = record.Id == answer.Id ? Filled(base ? common : sent, copy) : Json();
    record = FromJson<PlayerDTO>(MendRecord(mine, others, lacking));
    if (lacking.IsNeeded()) LogWarning("The device's record isn't whole and is kept in " + CopyAside(file).string());
    mending.Lost.insert(mending.Lost.end(), lacking.Lost.begin(), lacking.Lost.end());
    if (hasParted) record = MergeRecords(base, record, answer);
    answer.Writer.reset();
    answer.Runs = hasParted ? Joined(there, here) : here;
    TakeMembers(answer, std::move(record));
    return true;
}

void KeptRecord::Send(PlayerDTO record) {
    constexpr std::size_t MostKept = 4;
    _served.push_back(Saved(std::move(record)));
    if (_served.size() > MostKept) _served.erase(_served.begin() + 1);
}

void KeptRecord::Arrive() { _served.erase(_served.begin(), _served.end() - 1); }

bool KeptRecord::MayKeep() const { return Time::UnscaledNow() >= _nextTry; }

std::string KeptRecord::TextOf(PlayerDTO record) const {
    return Json::Object({{"Server", Logins::Server},
                         {"Address", Logins::Address},
                         {"Record", ToJson(Saved(std::move(record)), JsonStyle::Wire)},
                         {"Served", ToJson(_served, JsonStyle::Wire)}})
        .Text();
}

void KeptRecord::Keep(PlayerDTO record) {
    _isNewest = LastingFile::Write(FileOf(_player), TextOf(std::move(record)));
    if (!_isNewest && _nextTry == 0) {
        notice = {"Disk", ""};
        LogError("The player's record can't be kept in " + FileOf(_player).string());
    }
    _nextTry = _isNewest ? 0 : Time::UnscaledNow() + SecondsBetweenTries;
}

void KeptRecord::SetAside(PlayerDTO refused) {
    notice = {"Aside", ""};
    const std::filesystem::path aside = NameAside();
    if (LastingFile::Write(aside, TextOf(std::move(refused))))
        LogWarning("What the server won't take is kept in " + aside.string());
    _served.resize(1);
    Keep(_served.front());
}

void KeptRecord::TellLoss(const std::filesystem::path& earlier) { notice = {"Damaged", earlier.string()}; }

void KeptRecord::TellTrouble() {
    if (!notice.Name || World::Instance().SceneName() != Gval::MenuSceneName) return;
    PopupNotificationContent content;
    content.Type = PopupNotifications::Error;
    content.Title = Localization::Translate(std::string("Popup/Backend/") + notice.Name + " Title");
    content.Message =
        Localization::Translate(std::string("Popup/Backend/") + notice.Name + " Description", notice.File);
    if (ShowPopupNotification(std::move(content))) notice.Name = nullptr;
}

}  // namespace vexa
