#pragma once

#include <filesystem>

#include "player/saving/ServicesController.h"
#include "spare/player/PlayerDataServiceLocal.h"

namespace vexa {

// Plays without a server, with the record that this device keeps.
class ServicesControllerLocal : public ServicesController {
public:
    // The player's id is kept under this name, as a file and in the Preferences.
    static constexpr std::string_view KeyUserid = "userid";

    Ref<PlayerDataServiceLocal> PlayerServiceLocal;
    Ref<Component> TrackServiceLocal, RaceDataServiceLocal, OpponentServiceLocal;

    // The services in use. Both are null until the player's record is loaded. Then they are set to RaceDataServiceLocal
    // and OpponentServiceLocal.
    Ref<Component> RaceDataService, OpponentService;

    void Initialize(std::function<void()> onSuccess, vexa::PlayerDataService::OnError onError) override;

    // The id of the player whose record is kept on this device; made on first use.
    static std::string GetActivePlayerId();
    static std::filesystem::path UserIdFile();
    static std::string LoadLastUserIdFromFile();
    static void SaveLastUserIdToFile(const std::string& id);
    // These two keep the id in the Preferences instead of UserIdFile. GetActivePlayerId reads only the file.
    static std::string LoadLastUserIdFromPlayerPrefs();
    static void SaveLastUserIdToPlayerPrefs(const std::string& id);

    static void Describe(auto& type) {
        type.Field("PlayerServiceLocal", &ServicesControllerLocal::PlayerServiceLocal);
        type.Field("TrackServiceLocal", &ServicesControllerLocal::TrackServiceLocal);
        type.Field("RaceDataServiceLocal", &ServicesControllerLocal::RaceDataServiceLocal);
        type.Field("OpponentServiceLocal", &ServicesControllerLocal::OpponentServiceLocal);
    }
};

}  // namespace vexa
