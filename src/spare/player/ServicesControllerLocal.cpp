/*
 * Starts a game that runs on the record kept on this device. Initialize loads the configuration,
 * then asks PlayerServiceLocal for the record of the id stored in UserIdFile. The rest happens in
 * the callback: it prepares statistics and wallet, fills in the service fields, makes this
 * controller the instance and reports success last, so onSuccess finds all of that in place.
 */
#include "spare/player/ServicesControllerLocal.h"

#include "backend/GameConfig.h"
#include "engine/base/Files.h"
#include "engine/base/Preferences.h"
#include "engine/base/Random.h"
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
        // Without a configuration the start ends here, before an id is read or made. Problems that
        // Load merely lists are logged below, and the start goes on.
        return onError(failure);
    }
    for (const std::string& problem : problems) LogError("Configuration: " + problem);

    const auto onLoaded = [this, onSuccess](const vexa::PlayerDataService::Record& player) {
        // Must come before the statistics, which take their daily objectives from these tracks.
        if (!player->RewardTracks) player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
        player->PlayerStatistics =
            StatsManager::Instance().Initialize(*player->PlayerStatistics, player->RewardTracks->DailyObjectives);
        PlayerWalletManager::Instance().Initialize(player->Wallet);
        // The flag is false for a new player, too: no listener reads it.
        PlayerData::OnLoaded(*player, /*isNewPlayer=*/false);
        SaveLastUserIdToFile(player->Profile.Id);  // a new player's record comes with another id than the one asked for
        SetPlayer(player);
        TrackService = TrackServiceLocal;
        RaceDataService = RaceDataServiceLocal;
        OpponentService = OpponentServiceLocal;
        SetInstance(this, PlayerServiceLocal);
        onSuccess();
    };
    PlayerServiceLocal->LoadPlayerData(GetActivePlayerId(), onLoaded, onError);
}

std::filesystem::path ServicesControllerLocal::UserIdFile() { return Files::Data() / KeyUserid; }

// With no stored id, a new one is made. It is written back at once, so the next call returns the
// same id even if no record has been loaded by then.
std::string ServicesControllerLocal::GetActivePlayerId() {
    std::string id = LoadLastUserIdFromFile();
    if (id.empty()) id = NewGuid();
    SaveLastUserIdToFile(id);
    return id;
}

// A read that yields nothing becomes an empty text, which GetActivePlayerId takes as "no id yet".
std::string ServicesControllerLocal::LoadLastUserIdFromFile() { return Files::Read(UserIdFile()).value_or(""); }
void ServicesControllerLocal::SaveLastUserIdToFile(const std::string& id) { Files::Write(UserIdFile(), id); }

// GetActivePlayerId doesn't use these two.
std::string ServicesControllerLocal::LoadLastUserIdFromPlayerPrefs() { return Preferences::GetString(KeyUserid); }
void ServicesControllerLocal::SaveLastUserIdToPlayerPrefs(const std::string& id) {
    Preferences::Set(KeyUserid, id);
    Preferences::Save();
}

}  // namespace vexa
