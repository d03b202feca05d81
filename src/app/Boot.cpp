#include "app/Boot.h"

#include "backend/OrvelHTTPManager.h"
#include "core/flow/BackKey.h"
#include "core/flow/MainController.h"
#include "player/PlayerWalletManager.h"
#include "player/UIUpdateManager.h"
#include "player/services/PopupGameUpdateRequired.h"
#include "player/services/ServicesController.h"
#include "progression/PlayerProgressionManager.h"
#include "services/PopupTermsOfService.h"

namespace vexa {

static void StartServices(MainController& root, std::function<void()> onSuccess, std::function<void()> onError) {
    const Object* services = Instantiate("widgets/services", &root.Owner());
    auto* controller = services ? services->Get<ServicesController>() : nullptr;
    if (!controller) return onError();
    controller->Initialize(std::move(onSuccess), [onError](const std::exception& error) {
        LogError(error.what());
        onError();
    });
}

void ConnectRooms() {
    BootHooks& boot = MainController::Hooks;
    boot.IsPlayerKnown = [] { return !OrvelHTTPManager::PlayerId().empty(); };
    boot.ShowTermsOfService = [](std::function<void()> onAccept) { ShowTermsOfService(std::move(onAccept)); };
    boot.StartServices = StartServices;
    boot.ShowGameUpdateRequired = [](VersionType version, std::function<void()> update) {
        ShowGameUpdateRequired(version, std::move(update));
    };
    ConnectRaces();
    BackKey::TutorialAllows = [] { return true; };
    boot.InitializeUIUpdateManager = [] { UIUpdateManager::Instance().Initialize(); };
    boot.ClearSceneListeners = [] {
        PlayerProgressionManager::Instance().Events().RemoveAll();
        PlayerWalletManager::Instance().Events().RemoveAll();
        UIUpdateManager::Instance().ClearListerners();
    };
}

}  // namespace vexa
