#pragma once

#include <string>
#include <string_view>

#include "engine/scene/Signal.h"

namespace vexa::relay {

enum class GameType { SINGLE_PLAYER, TIME_TRIAL, MULTIPLAYER, GHOST, CAREER, CHALLENGE, DRIFT_CHALLENGE };

// Where the game is, as online play sees it: at its start, or in a level. The menu counts as one.
struct LevelHelper {
    static constexpr std::string_view MainMenuScene = "MainScene";
    static inline std::string SelectedLevel = "Game";  // for rooms that name none
    static inline GameType CurrentGameType = GameType::SINGLE_PLAYER;
    static inline Signal<> OnPlaysOffline;  // in the scene that loads

    static bool IsMainmenu();
    static bool IsLevel() { return !IsMainmenu(); }
    // Refused, with everything as it was, while another scene loads.
    static void Load(const std::string& scene, GameType gameType);
};

}  // namespace vexa::relay
