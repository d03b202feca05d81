/*
 * Keeps the player's record in a file while the server lacks it, and carries it into the answer of
 * a later login. TakeInto has to come first, because it sets the player under whose name Write
 * stores the record. Troubles on the way are left in one file-wide notice, which TellTrouble shows
 * in the menu.
 */
#include "player/services/UnsavedRecord.h"

#include "core/popups/PopupNotification.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Codec.h"
#include "engine/base/Files.h"
#include "engine/base/LastingFile.h"
#include "engine/base/Localization.h"

namespace vexa {

static constexpr double SecondsBetweenTries = 1;

static const char* notice = nullptr;  // waits for the menu, also while the game starts again

static std::filesystem::path KeptFile() { return Files::Data() / "unsaved-record.json"; }

// Another player's waits under another name until he is back.
static std::filesystem::path FileOf(const std::string& player) {
    // The hash gives a short name that is valid for a file whatever characters the player's id
    // contains.
    return Files::Data() / ("unsaved-record-of-" + HexText(Sha256(player)).substr(0, 16) + ".json");
}

static Json ReadKept() { return ParseJson(Files::Read(KeptFile()).value_or("")).Value; }

// Earlier versions of the game only kept the names of this run and the one before it.
static SavedRuns HistoryOf(const PlayerDTO& record, const std::string& writerBefore) {
    // Without run numbers, the earlier writer counts as run 0 and the record's own writer as run
    // 1.
    if (record.Runs) return record.History();
    return {{writerBefore, 0}, {record.Writer.value_or(""), 1}};
}

bool UnsavedRecord::TakeInto(PlayerDTO& answer) {
    _player = answer.Id;
    std::error_code none;
    const std::string owner = ReadKept()["Player"].AsString();
    // The other player's file has to move away before this player's takes its place, or the second
    // rename would overwrite it. When B logs in after A, A's record goes to A's own name, then B's
    // comes back. Often there is no file to rename, so errors are ignored.
    if (!owner.empty() && owner != _player) std::filesystem::rename(KeptFile(), FileOf(owner), none);
    if (owner != _player) std::filesystem::rename(FileOf(_player), KeptFile(), none);
    if (!std::filesystem::is_regular_file(KeptFile(), none)) return false;
    const Json kept = ReadKept();
    auto record = FromJson<PlayerDTO>(kept["Record"]);
    const SavedRuns here = HistoryOf(record, kept["WriterBefore"].AsString()), there = answer.History();
    const bool isReadable = kept["Player"].AsString() == _player && record.Profile;
    // The server's history continues the kept one, so the file has nothing to add.
    if (isReadable && FollowsFrom(there, here)) {
        Drop();
        return false;
    }
    // Neither history continues the other, or the file is unreadable or another player's. It is
    // renamed rather than deleted, so nothing is lost.
    if (!isReadable || !FollowsFrom(here, there)) {
        SetAside();
        return false;
    }
    answer.Writer.reset();
    answer.Runs = here;
    if (answer.Profile) {
        // These two stay as the server has them; the rest of the profile comes from the file.
        record.Profile->IsCheater = answer.Profile->IsCheater;
        record.Profile->ShortId = answer.Profile->ShortId;
    }
    answer.NewPlayer = false;
    answer.Profile = std::move(record.Profile);
    answer.Inventory = std::move(record.Inventory);
    answer.Setups = std::move(record.Setups);
    answer.Progression = std::move(record.Progression);
    answer.Wallet = std::move(record.Wallet);
    answer.JSONData = std::move(record.JSONData);
    answer.ContentVersion = record.ContentVersion;
    return true;
}

bool UnsavedRecord::MayKeep() const { return Time::UnscaledNow() >= _nextTry; }

void UnsavedRecord::Keep(PlayerDTO record) {
    record.Account.reset();
    record.TeamInformation.reset();  // the server's word counts
    // Outdate clears this flag when the record changes, and only a successful write sets it again.
    _isWhole = Write(record);
    // A `_nextTry` of 0 means that the last write worked or none was tried, so a series of
    // failures is reported once. A failure at second 10 allows the next try at 11; if that fails
    // too, it stays silent.
    if (!_isWhole && _nextTry == 0) {
        notice = "Disk";
        LogError("What waits for the server can't be written to " + KeptFile().string());
    }
    _nextTry = _isWhole ? 0 : Time::UnscaledNow() + SecondsBetweenTries;
}

bool UnsavedRecord::Write(const PlayerDTO& record) const {
    return LastingFile::Write(KeptFile(),
                              Json::Object({{"Player", _player}, {"Record", ToJson(record, JsonStyle::Wire)}}).Text());
}

void UnsavedRecord::Drop() {
    std::error_code none;
    std::filesystem::remove(KeptFile(), none);
}

void UnsavedRecord::SetAside() {
    const std::filesystem::path aside =
        Files::Data() / ("unsaved-record-" + std::to_string(TimeUtils::CurrentTime()) + ".json");
    std::error_code none;
    std::filesystem::rename(KeptFile(), aside, none);
    notice = "Aside";
    LogWarning("What the server doesn't hold no longer fits the record and is kept in " + aside.string());
}

void UnsavedRecord::TellTrouble() {
    if (!notice || World::Instance().SceneName() != Gval::MenuSceneName) return;
    PopupNotificationContent content;
    content.Type = PopupNotifications::Error;
    content.Title = Localization::Translate(std::string("Popup/Backend/") + notice + " Title");
    content.Message = Localization::Translate(std::string("Popup/Backend/") + notice + " Description");
    // A popup that couldn't be shown leaves the notice in place, so the next call tries again.
    if (ShowPopupNotification(std::move(content))) notice = nullptr;
}

}  // namespace vexa
