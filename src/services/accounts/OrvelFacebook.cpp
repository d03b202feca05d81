#include "services/accounts/OrvelFacebook.h"

#include "backend/GameConfig.h"
#include "core/values/Constants.h"
#include "core/values/Gval.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/StatsManager.h"

namespace vexa {

OrvelFacebook& OrvelFacebook::Instance() {
    static OrvelFacebook one(std::make_unique<LocalLoginProvider>(LoginService::Social));
    return one;
}

void OrvelFacebook::Connect() {
    _link.Renew([](LoginResult result) {
        if (result == LoginResult::LoggedIn) GrantFirstConnection();
    });
}

void OrvelFacebook::Login(std::function<void(LoginResult)> done) {
    _link.LogIn([done = std::move(done)](LoginResult result) {
        if (result == LoginResult::LoggedIn) GrantFirstConnection();
        done(result);
    });
}

void OrvelFacebook::GrantFirstConnection() {
    StatsManager& stats = StatsManager::Instance();
    if (stats.IsCompleted(StatIds::DAILY_OBJECTIVE_FACEBOOK_CONNECT)) return;  // paid once, not daily
    stats.Complete(StatIds::DAILY_OBJECTIVE_FACEBOOK_CONNECT);
    PlayerWalletManager::Instance().IncrementBy(Gval::CURRENCY_SOFT,
                                                GameConfig::Economy.FacebookRewards.FacebookConnectedReward, SaveNow,
                                                Constants::RESOURCE_ITEM_TYPE_FBCONNECT, "reward");
}

}  // namespace vexa
