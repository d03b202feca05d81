#include "career/RivalsManager.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <set>

#include "backend/ServerAPI.h"
#include "core/values/Constants.h"
#include "core/values/TheOne.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Preferences.h"
#include "engine/base/Random.h"
#include "player/CatalogOpponents.h"
#include "player/record/PlayerData.h"
#include "player/record/RewardTracks.h"

namespace vexa {

RivalsManager& RivalsManager::Instance() { return TheOne<RivalsManager>("RivalsManager"); }

static const MultipleRewardTrack& CareerTrack() { return PlayerData::Self->RewardTracks->CareerTrack; }

// The career is cut into stretches, and each is a reward track of its own. Returns the trophies with which the player's
// present stretch begins and ends.
static std::pair<int, int> Stretch() {
    const std::vector<int>& steps = CareerTrack().Config.UnlockRequirements;
    const int own = PlayerData::Self->Progression.CareerTrophies;
    // At the end of the career there is no next step. There the rivals stay within a tenth of the player's trophies.
    if (steps.size() < 2) return {own * 9 / 10, own * 11 / 10 + 1};
    return {steps.front(), steps.back()};
}

void RivalsManager::Read() {
    if (_group) return;
    _group.emplace();
    const std::string stored = Preferences::GetString(PREFS_RIVAL_JSON);
    if (stored.empty()) return;
    if (const ParsedJson json = ParseJson(stored))
        _group = FromJson<RivalGroup>(json.Value);
    else
        LogError("The rivals can't be read: " + json.Error);
}

void RivalsManager::Save() const { Preferences::Set(PREFS_RIVAL_JSON, ToJson(*_group).Text()); }

void RivalsManager::FetchRivals() {
    if (!PlayerData::Self || !PlayerData::Self->RewardTracks) return;
    Read();
    const std::string& stretch = CareerTrack().ProgressData.Id;
    const bool isNew = _group->StretchId != stretch;
    if (isNew) _group = RivalGroup{.StretchId = stretch, .GrowAt = TimeUtils::GetNextResetServerTime()};
    const bool isAnotherDay = IsAnotherDay(_group->GrowAt);
    if (isAnotherDay) Grow();
    if (isNew || isAnotherDay) {
        FillUp();
        NoteWhoIsAhead();
        Save();
    }
    AskServer();
}

// True when the player never sees the rival together with somebody who has the same avatar. The player sees five rows
// of the list at once, and he always sees the first row. So two people with the same avatar need four others between
// them, and neither may be the first in the list.
static bool StandsApart(const PlayerItemData& rival, const std::vector<PlayerItemData>& people) {
    constexpr int SeenAtOnce = 5;
    const auto isSeenWithRival = [&](const PlayerItemData& other) {
        if (&other == &rival || other.Avatar != rival.Avatar) return false;
        const auto [low, high] = std::minmax(rival.Trophies, other.Trophies);
        const auto isAbove = [&](const PlayerItemData& each) { return each.Trophies > high; };
        const auto isBetween = [&](const PlayerItemData& each) { return each.Trophies > low && each.Trophies < high; };
        const bool isOneOfThemFirst = std::ranges::none_of(people, isAbove);
        const bool areClose = std::ranges::count_if(people, isBetween) < SeenAtOnce - 1;
        return isOneOfThemFirst || areClose;
    };
    return std::ranges::none_of(people, isSeenWithRival);
}

// Draws the rival's trophies until he stands apart, and returns true. After too many draws it gives up and returns
// false. The rival then keeps the trophies of the last draw.
static bool DrawTrophies(PlayerItemData& rival, const std::vector<PlayerItemData>& people,
                         const std::function<int()>& draw) {
    constexpr int Tries = 20;
    for (int i = 0; i < Tries; ++i) {
        rival.Trophies = draw();
        if (StandsApart(rival, people)) return true;
    }
    return false;
}

void RivalsManager::Grow() {
    static constexpr int Gains[] = {3, 10, 20, 40};  // trophies for a race
    static constexpr int RacesADay = 6;
    // Each day half of the rivals don't race, so that a player who races little can keep up.
    for (PlayerItemData& rival : _group->People) {
        if (Random::Shared().Range(0, 2) != 0) continue;
        DrawTrophies(rival, _group->People, [before = rival.Trophies] {
            int trophies = before;
            for (int race = 0; race < RacesADay; ++race)
                trophies += Gains[Random::Shared().Range(0, std::ssize(Gains))];
            return trophies;
        });
    }
    const auto [low, high] = Stretch();
    std::erase_if(_group->People,
                  [=](const PlayerItemData& rival) { return rival.Trophies < low || rival.Trophies > high; });
    _group->GrowAt = TimeUtils::GetNextResetServerTime();
}

void RivalsManager::FillUp() {
    std::set<std::string> known;
    for (const PlayerItemData& rival : _group->People) known.insert(rival.Name);
    // New rivals are ahead of the player, for him to catch. Near the end of the stretch some may be behind him, lest
    // they crowd together.
    const auto [start, high] = Stretch();
    const int low = std::clamp(PlayerData::Self->Progression.CareerTrophies, start, high - (high - start) / 4);
    const auto draw = [low, high] { return Random::Shared().Range(low, high); };
    // The first round leaves out a driver who has the player's avatar, or who would stand close to a rival with the
    // same avatar. If the list isn't full then, the second round takes any driver.
    for (const bool mayBeAlike : {false, true})
        for (const auto& driver : GetOpponents(4 * Amount)) {  // more than needed: some won't do
            if (std::ssize(_group->People) >= Amount) return;
            if (known.contains(driver->Profile.Name)) continue;
            PlayerItemData rival(*driver);
            const bool isApart = DrawTrophies(rival, _group->People, draw);
            if (!mayBeAlike && (!isApart || rival.Avatar == PlayerData::Self->Profile.Avatar)) continue;
            known.insert(rival.Name);
            // Somebody who has left the group may come back with fewer trophies. The player hasn't overtaken him.
            std::erase(_group->Ahead, rival.Id);
            rival.Rank = PlayerData::Self->Progression.Rank;
            _group->People.push_back(std::move(rival));
        }
}

// Asks once for each group. Whether the server answers or not, there is somebody to race against.
void RivalsManager::AskServer() {
    if (_group->AskedServer || PlayerData::Self->Progression.Rank < Constants::FAKED_RIVALS_RANK_LIMIT) return;
    _group->AskedServer = true;
    Save();
    ServerAPI::LeaderboardAPI::GetRivals([self = Ref(this), id = _group->StretchId](const Result<RivalDTO>& answer) {
        if (!self || self->_group->StretchId != id) return;
        std::vector<PlayerItemData> people;
        for (const auto* rivals : {&answer.Data.NewRivals, &answer.Data.OldRivals})
            for (const PlayerDTO& rival : *rivals) people.emplace_back(rival);
        const auto [low, high] = Stretch();
        std::erase_if(people,
                      [=](const PlayerItemData& rival) { return rival.Trophies < low || rival.Trophies > high; });
        if (people.empty()) return;
        // The server's rivals come first. The rivals that the group has had so far fill the places that are left.
        std::ranges::move(self->_group->People, std::back_inserter(people));
        std::set<std::string> known{PlayerData::Self->Profile.Name};
        std::erase_if(people, [&](const PlayerItemData& rival) { return !known.insert(rival.Name).second; });
        if (people.size() > Amount) people.resize(Amount);
        self->_group->People = std::move(people);
        self->NoteWhoIsAhead();
        self->Save();
        self->Events().QueueEvent(RivalsUpdateEvent());
    });
}

std::vector<PlayerItemData> RivalsManager::Standings() {
    FetchRivals();
    std::vector<PlayerItemData> rows = _group ? _group->People : std::vector<PlayerItemData>();
    if (!PlayerData::Self) return rows;
    rows.emplace_back(*PlayerData::Self);
    std::ranges::stable_sort(rows, std::greater(), &PlayerItemData::Trophies);
    return rows;
}

std::vector<std::string> RivalsManager::WhoIsAhead() const {
    std::vector<std::string> ids;
    for (const PlayerItemData& rival : _group->People)
        if (rival.Trophies >= PlayerData::Self->Progression.CareerTrophies) ids.push_back(rival.Id);
    return ids;
}

// Adds to `Ahead`, and takes nobody out: the player may have overtaken a rival, and TakePassed must still tell of it.
void RivalsManager::NoteWhoIsAhead() {
    for (const std::string& id : WhoIsAhead())
        if (!std::ranges::count(_group->Ahead, id)) _group->Ahead.push_back(id);
}

std::vector<std::string> RivalsManager::TakePassed() {
    FetchRivals();
    if (!_group) return {};
    const std::vector<std::string> before = std::exchange(_group->Ahead, WhoIsAhead());
    if (before == _group->Ahead) return {};
    std::vector<std::string> names;
    for (const PlayerItemData& row : Standings())
        if (std::ranges::count(before, row.Id) && !std::ranges::count(_group->Ahead, row.Id)) names.push_back(row.Name);
    Save();
    return names;
}

PlayerItemData* RivalsManager::Find(const std::string& id) {
    FetchRivals();
    if (!_group) return nullptr;
    const auto found = std::ranges::find(_group->People, id, &PlayerItemData::Id);
    return found == _group->People.end() ? nullptr : &*found;
}

std::optional<int> RivalsManager::LeadOf(const std::string& id) {
    const PlayerItemData* rival = Find(id);
    return rival ? std::optional(rival->Trophies - PlayerData::Self->Progression.CareerTrophies) : std::nullopt;
}

void RivalsManager::Pay(const std::string& id, int trophies) {
    PlayerItemData* rival = Find(id);
    if (!rival) return;
    rival->Trophies = std::max(0, rival->Trophies + trophies);
    Save();
}

std::vector<std::string> RivalsManager::Nearest(int amount) {
    FetchRivals();
    if (!_group) return {};
    const int own = PlayerData::Self->Progression.CareerTrophies;
    std::vector<PlayerItemData> people = _group->People;
    // Rivals from the server can't join a cup. Only the game's own drivers can, and their ids begin with "driver ".
    std::erase_if(people, [](const PlayerItemData& rival) { return !rival.Id.starts_with("driver "); });
    std::ranges::stable_sort(people, {}, [own](const auto& rival) { return std::abs(rival.Trophies - own); });
    std::vector<std::string> names;
    std::set<std::string> faces{PlayerData::Self->Profile.Avatar};
    for (const PlayerItemData& rival : people)
        if (std::ssize(names) < amount && faces.insert(rival.Avatar).second) names.push_back(rival.Name);
    return names;
}

}  // namespace vexa
