#include "services/accounts/OrvelGameService.h"

#include <algorithm>

#include "backend/ServerAPI.h"
#include "core/values/TheOne.h"
#include "engine/base/Files.h"
#include "player/record/Statistics.h"
#include "player/record/StatsManager.h"

namespace vexa {

static const RegisterComponent<GameServiceProgressionManager> registered("GameServiceProgressionManager");

OrvelGameService& OrvelGameService::Instance() {
    static OrvelGameService one(std::make_unique<LocalLoginProvider>(LoginService::Device));
    return one;
}

OrvelGameService::OrvelGameService(std::unique_ptr<LoginProvider> provider)
    : _link(std::move(provider), LoginService::Device),
      _achievements(
          FromJson<std::vector<Achievement>>(Files::ReadJson(Files::Content() / "catalog/achievements.json"))) {}

void OrvelGameService::Connect() {
    _link.Renew([this](LoginResult result) {
        if (result == LoginResult::LoggedIn) SyncAchievements();
    });
}

void OrvelGameService::SignIn(std::function<void(LoginResult)> done) {
    _link.LogIn([this, done = std::move(done)](LoginResult result) {
        if (result == LoginResult::LoggedIn) SyncAchievements();
        done(result);
    });
}

void OrvelGameService::SyncAchievements() {
    ServerAPI::AccountAPI::GetAchievements([this](const auto& result) {
        _loaded = result.Data;
        for (const Achievement& achievement : _achievements)
            if (GameServiceProgressionManager::ProgressOf(achievement) >= achievement.Amount)
                OpenAchievement(achievement.Id);
    });
}

bool OrvelGameService::IsAchieved(const std::string& id) const {
    const auto found = std::ranges::find(_loaded, id, &AchievementDTO::Id);
    return found != _loaded.end() && found->Percent >= 100;
}

void OrvelGameService::OpenAchievement(const std::string& id) {
    if (!ConnectedToService() || IsAchieved(id)) return;
    // The game reports an achievement only when it is complete. So `_loaded` has no entry for this one yet.
    _loaded.push_back({id, 100});
    ServerAPI::AccountAPI::Achieve({}, _loaded.back());
}

void OrvelGameService::SubmitLeaderboardScore(int score) {
    if (ConnectedToService()) ServerAPI::AccountAPI::SubmitScore({}, score);
}

GameServiceProgressionManager& GameServiceProgressionManager::Instance() {
    return TheOne<GameServiceProgressionManager>("GameServiceProgressionManager");
}

// What the player has reached in a statistic: for a league's statistic that is the number of trophies he has won, for
// any other statistic its amount.
static int ReachedIn(const std::string& statId) {
    const auto& all = StatsManager::Instance().StatDictionary;
    const auto found = all.find(statId);
    if (found == all.end()) return 0;
    const auto* league = dynamic_cast<const LeagueStat*>(found->second);
    return league ? league->TrophiesEarned : static_cast<int>(found->second->Amount);
}

int GameServiceProgressionManager::ProgressOf(const Achievement& achievement) { return ReachedIn(achievement.StatId); }

void GameServiceProgressionManager::Initialize(StatsManager& stats) {
    // These pointers may come from an earlier login, whose statistics no longer exist.
    Stats.clear();
    for (const char* id : {StatIds::OVERALL_LEAGUE_STATS, StatIds::CARS_UNLOCKED, StatIds::PARTS_UNLOCKED})
        Stats.push_back(stats.StatDictionary.at(id));
    ResponseAction = [this](const Stat& change, const Stat&) { OnCounted(change); };
    // If Initialize was already called with these same statistics, they still have this listener. Registered a second
    // time, it would hear of each change twice.
    UnRegisterListeners();
    RegisterListeners();
}

void GameServiceProgressionManager::OnCounted(const Stat& change) {
    OrvelGameService& service = OrvelGameService::Instance();
    if (const auto* league = dynamic_cast<const LeagueStat*>(&change)) {
        if (league->TrophiesEarned <= 0) return;  // trophies were lost
        service.SubmitLeaderboardScore(ReachedIn(StatIds::OVERALL_LEAGUE_STATS));
    }
    for (const Achievement& achievement : service.Achievements())
        if (achievement.StatId == change.Id && ProgressOf(achievement) >= achievement.Amount)
            service.OpenAchievement(achievement.Id);
}

}  // namespace vexa
