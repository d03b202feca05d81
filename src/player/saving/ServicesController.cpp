/*
 * Keeps one controller and one record service for the whole program; SetInstance replaces both
 * together.
 */
#include "player/saving/ServicesController.h"

namespace vexa {

static Ref<ServicesController> instance;
static Ref<PlayerDataService> service;

ServicesController* ServicesController::Instance() { return instance; }

PlayerDataService& ServicesController::PlayerDataService() {
    static vexa::PlayerDataService savesNothing;
    return service ? *service.Get() : savesNothing;
}

void ServicesController::SetInstance(ServicesController* controller, vexa::PlayerDataService* used) {
    instance = controller;
    service = used;
}

void ServicesController::SetPlayer(std::shared_ptr<PlayerData> player) {
    PlayerData::Self = _player = std::move(player);
}

void ServicesController::OnCreated() {
    if (!Owner().Parent()) Owner().Persist();
}

}  // namespace vexa
