#include "relay/room/LevelHelper.h"

#include "core/UseEngine.h"

namespace vexa::relay {

// In spite of its name: whether the scene in which the game starts is open. The menu is another one.
bool LevelHelper::IsMainmenu() { return World::Instance().SceneName() == MainMenuScene; }

void LevelHelper::Load(const std::string& scene, GameType gameType) {
    World& world = World::Instance();
    if (world.IsLoading()) return LogError("Already loading level!");
    CurrentGameType = gameType;
    if (gameType != GameType::MULTIPLAYER) OnPlaysOffline();
    world.LoadScene(scene);
}

}  // namespace vexa::relay
