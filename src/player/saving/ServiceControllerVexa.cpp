#include "player/saving/ServiceControllerVexa.h"

#include "backend/GameConfig.h"
#include "core/flow/MainController.h"
#include "core/flow/TransitionManager.h"
#include "core/popups/PopupNotification.h"
#include "core/ports/GameService.h"
#include "core/ports/Purchases.h"
#include "core/values/Gval.h"
#include "engine/base/Application.h"
#include "engine/base/Localization.h"
#include "player/saving/OrvelAssetBundleLoader.h"

namespace vexa {

static const RegisterComponent<ServiceControllerVexa> registered("ServiceControllerVexa");

// The game starts in steps: connect, log in, read the configuration and the player's record, connect the services.
void ServiceControllerVexa::Initialize(std::function<void()> onSuccess, vexa::PlayerDataService::OnError onError) {
    _onSuccess = std::move(onSuccess);
    _onError = std::move(onError);
    if (!HttpManager) HttpManager = OrvelHTTPManager::Instance();
    OrvelHTTPManager::OnConnectedEvent.Add(this, [this](bool /*always true*/) { OnConnected(); });
    OrvelHTTPManager::OnFailedConnection.Add(
        this, [this](const std::string& message) { Fail("OrvelHTTPManager failed to connect: " + message); });
    HttpManager->Init();
}

void ServiceControllerVexa::Fail(const std::string& reason) {
    if (_onError) _onError(std::runtime_error(Name() + ": " + reason));
}

void ServiceControllerVexa::OnConnected() {
    // From now on, ServicesController::Instance() is this controller, and PlayerDataService() is its client.
    SetInstance(this, PlayerDataServiceClient);
    vexa::PlayerDataServiceClient::OnPlayerLogin.Add(this, [this] { OnLoginEvent(); });
    PlayerDataServiceClient->Login();
}

void ServiceControllerVexa::OnLoginEvent() {
    vexa::PlayerDataServiceClient::OnPlayerLogin.RemoveOwner(this);
    try {
        LoadGame();
    } catch (const std::exception& failure) {
        // The dialog mustn't lie behind the curtain.
        if (TransitionManager* transition = TransitionManager::Instance()) transition->SetCanvasEnabled(false);
        PopupNotificationContent content;
        content.Type = PopupNotifications::Error;
        content.Title = Localization::Translate("Popup/Start/Files Title");
        content.Message = Localization::Translate("Popup/Start/Files Description") + "\n\n" + failure.what();
        content.AcknowledgementAction = &Application::Quit;
        ShowPopupNotification(std::move(content), PopupPriority::Error);
        Fail(failure.what());
    }
}

void ServiceControllerVexa::LoadGame() {
    // The main scene may name other documents than those that the game brings.
    const MainController* controller = MainController::Instance();
    const bool hasOwnDocuments = controller && !controller->configs.empty();
    Problems problems;
    const ConfigDTO config =
        GameConfig::Load(hasOwnDocuments ? controller->configs : GameConfig::Documents(), problems);
    for (const std::string& problem : problems) LogError("Configuration: " + problem);
    InitializeConfigs(config);
}

void ServiceControllerVexa::InitializeConfigs(const ConfigDTO& config) {
    GameConfig::Initialize(config);
    SetPlayer(PlayerDataServiceClient->ParseDownloadedPlayerDataDTO());
    Ask<GameService>().Connect();
    Ask<Purchases>().Initialize();
    if (!Gval::assetBundlesEnabled) return _onSuccess();
    OrvelAssetBundleLoader::Instance().Init(GameConfig::GeneralConfig.AssetBundles, [this](bool loaded) {
        if (loaded)
            _onSuccess();
        else
            Fail("Loading asset bundles failed after LoadPlayerdata was successful.");
    });
}

// A restart makes a new controller: this one hears no more of the client's events.
void ServiceControllerVexa::OnDestroyed() {
    OrvelHTTPManager::OnConnectedEvent.RemoveOwner(this);
    OrvelHTTPManager::OnFailedConnection.RemoveOwner(this);
    vexa::PlayerDataServiceClient::OnPlayerLogin.RemoveOwner(this);
}

}  // namespace vexa
