#include "relay/room/LevelHelper.h"

#include "core/UseEngine.h"

namespace vexa::relay {

// True while the scene in which the game starts is open. In spite of the function's name, the menu is another scene.
bool LevelHelper::IsMainmenu() { return World::Instance().SceneName() == MainMenuScene; }

void LevelHelper::Load(const std::string& scene, GameType gameType) {
    World& world = World::Instance();
    if (world.IsLoading()) return LogError("Already loading level!");
    CurrentGameType = gameType;
    if (gameType != GameType::MULTIPLAYER) OnPlaysOffline();
    world.LoadScene(scene);
}

}  // namespace vexa::relay
