#pragma once

#include "backend/ConfigDTO.h"
#include "backend/OrvelHTTPManager.h"
#include "player/saving/PlayerDataServiceClient.h"
#include "player/saving/ServicesController.h"

namespace vexa {

// Starts the game up with its server: handshake, login, configuration, player record, and then the other services.
class ServiceControllerVexa : public ServicesController {
public:
    Ref<OrvelHTTPManager> HttpManager;
    Ref<vexa::PlayerDataServiceClient> PlayerDataServiceClient;

    void Initialize(std::function<void()> onSuccess, vexa::PlayerDataService::OnError onError) override;
    // Everything that follows the login: with this configuration it makes the player, connects the services and loads
    // the bundles.
    void InitializeConfigs(const ConfigDTO& config);

    void OnDestroyed() override;

    static void Describe(auto& type) {
        type.Field("HttpManager", &ServiceControllerVexa::HttpManager);
        type.Field("PlayerDataServiceClient", &ServiceControllerVexa::PlayerDataServiceClient);
        type.Field("TrackService", &ServiceControllerVexa::TrackService);
    }

private:
    void OnConnected();
    void OnLoginEvent();
    void LoadGame();
    void Fail(const std::string& reason);

    std::function<void()> _onSuccess;
    vexa::PlayerDataService::OnError _onError;
};

}  // namespace vexa
