#include "career/RivalsManager.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>
#include <set>

#include "backend/ServerAPI.h"
#include "core/values/Constants.h"
#include "core/values/TheOne.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Preferences.h"
#include "engine/base/Random.h"
#include "gamedata/MasterCatalog.h"
#include "player/CatalogOpponents.h"
#include "player/record/PlayerData.h"
#include "player/record/RewardTracks.h"

namespace vexa {

RivalsManager& RivalsManager::Instance() { return TheOne<RivalsManager>("RivalsManager"); }

static const MultipleRewardTrack& Road() { return PlayerData::Self->RewardTracks->CareerTrack; }

// The trophies between which the player's stretch of the career lies.
static std::pair<int, int> Range() {
    const std::vector<int>& steps = Road().Config.UnlockRequirements;
    // The end of the career has no next step: there they stay around the player.
    const int own = PlayerData::Self->Progression.CareerTrophies;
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
    const std::string& road = Road().ProgressData.Id;
    const bool isNew = _group->Road != road;
    if (isNew) _group = RivalGroup{.Road = road, .GrowAt = TimeUtils::GetNextResetServerTime()};
    const bool isAnotherDay = IsAnotherDay(_group->GrowAt);
    if (isAnotherDay) Grow();
    if (isNew || isAnotherDay) {
        FillUp();
        _group->Ahead = WhoIsAhead();
        Save();
    }
    AskServer();
}

void RivalsManager::Grow() {
    static constexpr int gains[] = {3, 10, 20, 40};
    // Half of them have no time on a day, or whoever plays little would only see them leave.
    for (PlayerItemData& rival : _group->People)
        if (Random::Shared().Range(0, 2) == 0)
            for (int race = 0; race < 6; ++race) rival.Trophies += gains[Random::Shared().Range(0, std::ssize(gains))];
    const auto [low, high] = Range();
    std::erase_if(_group->People,
                  [=](const PlayerItemData& rival) { return rival.Trophies < low || rival.Trophies > high; });
    _group->GrowAt = TimeUtils::GetNextResetServerTime();
}

void RivalsManager::FillUp() {
    std::set<std::string> known;
    for (const PlayerItemData& rival : _group->People) known.insert(rival.Name);
    // Newcomers have something left to catch, and don't crowd together when the player nears the end of the stretch.
    const auto [start, high] = Range();
    const int low = std::clamp(PlayerData::Self->Progression.CareerTrophies, start, high - (high - start) / 4);
    for (const auto& driver : GetOpponents(2 * Amount)) {
        if (std::ssize(_group->People) >= Amount) break;
        if (!known.insert(driver->Profile.Name).second) continue;
        PlayerItemData& rival = _group->People.emplace_back(*driver);
        rival.Trophies = Random::Shared().Range(low, high);
        rival.Rank = PlayerData::Self->Progression.Rank;
    }
}

// Once for each group. Whether it answers or not, there is somebody to race against.
void RivalsManager::AskServer() {
    if (_group->AskedServer || PlayerData::Self->Progression.Rank < Constants::FAKED_RIVALS_RANK_LIMIT) return;
    _group->AskedServer = true;
    Save();
    ServerAPI::LeaderboardAPI::GetRivals([self = Ref(this), road = _group->Road](const Result<RivalDTO>& answer) {
        if (!self || !answer.Success() || self->_group->Road != road) return;
        std::vector<PlayerItemData> people;
        for (const auto* rivals : {&answer.Data.NewRivals, &answer.Data.OldRivals})
            for (const PlayerDTO& rival : *rivals) people.emplace_back(rival);
        const auto [low, high] = Range();
        std::erase_if(people,
                      [=](const PlayerItemData& rival) { return rival.Trophies < low || rival.Trophies > high; });
        if (people.empty()) return;
        std::ranges::move(self->_group->People, std::back_inserter(people));
        std::set<std::string> known{PlayerData::Self->Profile.Name};
        std::erase_if(people, [&](const PlayerItemData& rival) { return !known.insert(rival.Name).second; });
        if (people.size() > Amount) people.resize(Amount);
        self->_group->People = std::move(people);
        self->Save();
        self->Events().QueueEvent(RivalsUpdateEvent());
    });
}

// No two who are seen at once wear the same helmet; the first is seen beside all. Whoever is further from the player
// takes another one: those next to him are the ones whom he meets in races.
static void TellApart(std::vector<PlayerItemData>& rows, std::ptrdiff_t player) {
    constexpr int SeenAtOnce = 5;
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    std::vector<std::ptrdiff_t> fromPlayer(rows.size());
    std::iota(fromPlayer.begin(), fromPlayer.end(), 0);
    std::ranges::stable_sort(fromPlayer, {}, [player](std::ptrdiff_t row) {
        return row == 0 ? std::min<std::ptrdiff_t>(player, 1) : std::abs(row - player);
    });
    for (auto row = fromPlayer.begin(); row != fromPlayer.end(); ++row) {
        const auto isWorn = [&](const Sprite& helmet) {
            return std::any_of(fromPlayer.begin(), row, [&](std::ptrdiff_t other) {
                return (other == 0 || std::abs(other - *row) < SeenAtOnce) &&
                       sprites.GetPlayerAvatar(rows[other].Avatar) == helmet;
            });
        };
        std::string& helmet = rows[*row].Avatar;
        const auto own = std::ranges::find(sprites.Avatars, sprites.GetPlayerAvatar(helmet));
        auto free = std::find_if_not(own, sprites.Avatars.end(), isWorn);
        if (free == sprites.Avatars.end()) free = std::find_if_not(sprites.Avatars.begin(), own, isWorn);
        if (free != sprites.Avatars.end() && free != own) helmet = *free;
    }
}

std::vector<PlayerItemData> RivalsManager::Standings() {
    FetchRivals();
    std::vector<PlayerItemData> rows = _group ? _group->People : std::vector<PlayerItemData>();
    if (!PlayerData::Self) return rows;
    rows.emplace_back(*PlayerData::Self);
    std::ranges::stable_sort(rows, std::greater(), &PlayerItemData::Trophies);
    TellApart(rows, std::ranges::find(rows, PlayerData::Self->Profile.Id, &PlayerItemData::Id) - rows.begin());
    return rows;
}

std::vector<std::string> RivalsManager::WhoIsAhead() const {
    std::vector<std::string> ids;
    for (const PlayerItemData& rival : _group->People)
        if (rival.Trophies >= PlayerData::Self->Progression.CareerTrophies) ids.push_back(rival.Id);
    return ids;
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
    std::erase_if(people, [](const PlayerItemData& rival) { return !rival.Id.starts_with("driver "); });
    std::ranges::stable_sort(people, {}, [own](const auto& rival) { return std::abs(rival.Trophies - own); });
    std::vector<std::string> names;
    for (const PlayerItemData& rival : people)
        if (std::ssize(names) < amount) names.push_back(rival.Name);
    return names;
}

}  // namespace vexa
