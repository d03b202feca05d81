#pragma once

#include <string>
#include <string_view>

#include "engine/scene/Signal.h"

namespace vexa::relay {

enum class GameType { SINGLE_PLAYER, TIME_TRIAL, MULTIPLAYER, GHOST, CAREER, CHALLENGE, DRIFT_CHALLENGE };

// Where the game is, as online play sees it: starting, or in a level.
struct LevelHelper {
    // The scene in which the game starts. In spite of its name, the menu isn't in there: the menu counts as a level.
    static constexpr std::string_view MainMenuScene = "MainScene";
    // Developers enter rooms from a lobby of their own. This is the scene that opens in such a room.
    static inline std::string SelectedLevel = "Game";
    static inline GameType CurrentGameType = GameType::SINGLE_PLAYER;
    static inline Signal<> OnPlaysOffline;  // sent before a scene for offline play loads

    static bool IsMainmenu();  // whether MainMenuScene is open
    static bool IsLevel() { return !IsMainmenu(); }
    // Does nothing while another scene loads.
    static void Load(const std::string& scene, GameType gameType);
};

}  // namespace vexa::relay
