#include "spare/player/ServicesControllerLocal.h"

#include "backend/GameConfig.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/RewardTracks.h"
#include "player/record/StatsManager.h"

namespace vexa {

static const RegisterComponent<ServicesControllerLocal> registered("ServicesControllerLocal");

void ServicesControllerLocal::Initialize(std::function<void()> onSuccess, vexa::PlayerDataService::OnError onError) {
    if (Instance())
        return onError(std::runtime_error("ServicesController already instantiated: " + Instance()->Name()));
    Owner().SetActive(true);
    Problems problems;
    try {
        GameConfig::Initialize(GameConfig::Load(GameConfig::Documents(), problems));
    } catch (const std::exception& failure) {
        return onError(failure);
    }
    for (const std::string& problem : problems) LogError("Configuration: " + problem);

    const auto onLoaded = [this, onSuccess](const vexa::PlayerDataService::Record& player) {
        if (!player->RewardTracks) player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
        player->PlayerStatistics =
            StatsManager::Instance().Initialize(*player->PlayerStatistics, player->RewardTracks->DailyObjectives);
        PlayerWalletManager::Instance().Initialize(player->Wallet);
        PlayerData::OnLoaded(*player, false);
        SetPlayer(player);
        TrackService = TrackServiceLocal;
        SetInstance(this, PlayerServiceLocal);
        onSuccess();
    };
    PlayerServiceLocal->LoadPlayerData(GetActivePlayerId(), onLoaded, onError);
}

}  // namespace vexa
