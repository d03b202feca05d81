#include "player/saving/KeptRecord.h"

#include "core/popups/PopupNotification.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Files.h"
#include "engine/base/LastingFile.h"
#include "engine/base/Localization.h"
#include "engine/base/text/Codec.h"
#include "player/record/Statistics.h"
#include "protocol/CompressData.h"

namespace vexa {

static constexpr double SecondsBetweenTries = 1;

static const char* notice = nullptr;  // waits for the menu, also while the game starts again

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

static std::filesystem::path NewFileAside() {
    return Files::Data() / ("unsaved-record-" + std::to_string(TimeUtils::CurrentTime()) + ".json");
}

// Earlier versions of the game only kept the names of this run and the one before it.
static SavedRuns HistoryOf(const PlayerDTO& record, const std::string& writerBefore) {
    if (record.Runs) return record.History();
    return {{writerBefore, 0}, {record.Writer.value_or(""), 1}};
}

static double Played(const PlayerDTO& record) {
    try {
        const std::string text = record.JSONData.value_or(JSONData()).PlayerStats.value_or("");
        const Json statistics = ParseJson(CompressData::DecompressAndDecode(text)).Value;
        return statistics[StatIds::RACE_COUNT]["Amount"].AsNumber() +
               statistics[StatIds::CARDS_EARNED]["Amount"].AsNumber();
    } catch (const std::exception&) {
        return 0;
    }
}

bool KeptRecord::Exists(const std::string& player) {
    std::error_code none;
    return std::filesystem::is_regular_file(FileOf(player), none);
}

void KeptRecord::HandOver(const std::string& former, const std::string& player) {
    std::error_code none;
    std::filesystem::copy_file(FileOf(former), FileOf(player), none);
}

bool KeptRecord::TakeInto(PlayerDTO& answer) {
    _player = answer.Id;
    if (!Exists(_player)) return false;
    const Json kept = Files::ReadJson(FileOf(_player));
    auto record = FromJson<PlayerDTO>(kept["Record"]);
    const SavedRuns here = HistoryOf(record, kept["WriterBefore"].AsString()), there = answer.History();
    if (record.Profile && FollowsFrom(there, here)) return false;
    const bool hasParted = !FollowsFrom(here, there);
    if (!record.Profile || (hasParted && Played(record) <= Played(answer))) {
        SetAside();
        return false;
    }
    if (hasParted) {
        PlayerDTO other = answer;
        other.AuthenticationData.reset();
        other.Account.reset();
        LastingFile::Write(NewFileAside(), Json::Object({{"Record", ToJson(other, JsonStyle::Wire)}}).Text());
    }
    answer.Writer.reset();
    answer.Runs = here;
    if (answer.Profile) {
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

bool KeptRecord::MayKeep() const { return Time::UnscaledNow() >= _nextTry; }

void KeptRecord::Keep(PlayerDTO record) {
    record.Account.reset();
    record.TeamInformation.reset();  // the server's word counts
    _isNewest = LastingFile::Write(FileOf(_player), Json::Object({{"Record", ToJson(record, JsonStyle::Wire)}}).Text());
    if (!_isNewest && _nextTry == 0) {
        notice = "Disk";
        LogError("The player's record can't be kept in " + FileOf(_player).string());
    }
    _nextTry = _isNewest ? 0 : Time::UnscaledNow() + SecondsBetweenTries;
}

void KeptRecord::SetAside() {
    const std::filesystem::path aside = NewFileAside();
    std::error_code none;
    std::filesystem::rename(FileOf(_player), aside, none);
    notice = "Aside";
    LogWarning("What the server doesn't hold no longer fits the record and is kept in " + aside.string());
}

void KeptRecord::TellTrouble() {
    if (!notice || World::Instance().SceneName() != Gval::MenuSceneName) return;
    PopupNotificationContent content;
    content.Type = PopupNotifications::Error;
    content.Title = Localization::Translate(std::string("Popup/Backend/") + notice + " Title");
    content.Message = Localization::Translate(std::string("Popup/Backend/") + notice + " Description");
    if (ShowPopupNotification(std::move(content))) notice = nullptr;
}

}  // namespace vexa
