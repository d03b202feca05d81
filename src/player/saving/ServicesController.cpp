#include "player/saving/ServicesController.h"

#include "engine/base/Files.h"
#include "engine/base/Preferences.h"
#include "engine/base/Random.h"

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

std::filesystem::path ServicesController::UserIdFile() const { return Files::Data() / KeyUserid; }

std::string ServicesController::GetActivePlayerId() {
    std::string id = LoadLastUserIdFromFile();
    if (id.empty()) id = NewGuid();
    SaveLastUserIdToFile(id);
    return id;
}

std::string ServicesController::LoadLastUserIdFromFile() const { return Files::Read(UserIdFile()).value_or(""); }
void ServicesController::SaveLastUserIdToFile(const std::string& id) const { Files::Write(UserIdFile(), id); }
std::string ServicesController::LoadLastUserIdFromPlayerPrefs() { return Preferences::GetString(KeyUserid); }
void ServicesController::SaveLastUserIdToPlayerPrefs(const std::string& id) {
    Preferences::Set(KeyUserid, id);
    Preferences::Save();
}

}  // namespace vexa
