#pragma once

#include <memory>

#include "core/ports/GameService.h"
#include "player/record/Stat.h"
#include "services/accounts/AccountLink.h"

namespace vexa {

class StatsManager;

// What a player can achieve, once and for good: he has it when the statistic `StatId` reaches `Amount`.
struct Achievement {
    std::string Id, StatId;
    int Amount = 0;
    std::string Icon;

    static void Describe(auto& type) {
        type.Field("Id", &Achievement::Id);
        type.Field("StatId", &Achievement::StatId);
        type.Field("Amount", &Achievement::Amount);
        type.Field("Icon", &Achievement::Icon);
    }
};

// The device's game service: a login of its own, achievements and the board of trophies.
class OrvelGameService : public GameService {
public:
    static OrvelGameService& Instance();
    explicit OrvelGameService(std::unique_ptr<LoginProvider> provider);

    // At the start of the game: goes on with an earlier login.
    void Connect() override;
    void SignIn(std::function<void(LoginResult)> done);
    void Disconnect() { _link.LogOut(); }
    bool ConnectedToService() const { return _link.IsConnected(); }

    const std::vector<Achievement>& Achievements() const { return _achievements; }
    bool IsAchieved(const std::string& id) const;
    // Tells the service that the player has reached the achievement with this id.
    void OpenAchievement(const std::string& id);
    // Tells the service how many trophies the player has won, for the board of trophies.
    void SubmitLeaderboardScore(int score);

private:
    // Loads what the service knows of the player, and tells it what he has reached before the login.
    void SyncAchievements();

    AccountLink _link;
    std::vector<Achievement> _achievements;
    std::vector<AchievementDTO> _loaded;  // what the service knows of this player
};

// Turns what the player does into achievements and scores.
class GameServiceProgressionManager : public GameEventListener {
public:
    static GameServiceProgressionManager& Instance();
    // Called each time the game loads a player's record. Listens to `stats`, which count what this player does.
    void Initialize(StatsManager& stats);
    // What the player has reached in the achievement's statistic. This can be more than `achievement.Amount`.
    static int ProgressOf(const Achievement& achievement);

private:
    void OnCounted(const Stat& change);
};

}  // namespace vexa
