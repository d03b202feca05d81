#pragma once

#include <functional>
#include <string>

#include "core/UseEngine.h"

namespace vexa {

class MainController;

// Whether the game may go on with this version.
enum class VersionType { UPDATE_AVAILABLE = 0, UPDATE_REQUIRED = 1, UP_TO_DATE = 2 };

// What the main controller asks of the features above it, in the order in which start-up needs them. The
// application fills this in once; a hook that nobody sets is a step that does nothing.
struct BootHooks {
    // Start-up.
    std::function<bool()> IsPlayerKnown;  // a player id is stored on this device
    std::function<void(std::function<void()> onAccept)> ShowTermsOfService;
    // Handshake, login, configuration, player record. Failures reach the player by popups of their own.
    std::function<void(MainController& root, std::function<void()> onSuccess, std::function<void()> onError)>
        StartServices;
    // Calls back with the second backend's verdict; replaces an earlier listener.
    std::function<void(std::function<void(VersionType)> listener)> WatchVersion;
    std::function<void(VersionType, std::function<void()> updateAction)> ShowGameUpdateRequired;
    std::function<void()> SetTutorialFlagsForOldPlayers;
    std::function<void()> InitializeAds;
    std::function<void(const std::string& league)> InitializeCupManager;
    std::function<bool()> IsCupManagerInitialized;
    std::function<std::string()> ActiveLeagueId;
    std::function<void()> InitializeUIUpdateManager;
    // The player has won the tutorial cup: start-up ends in the menu instead of the first race.
    std::function<bool()> IsTutorialCupComplete;
    // Puts the active build's car into the race that comes next.
    std::function<void()> SelectActiveCar;

    // Scene switches.
    std::function<void()> ClearObjectiveListeners;  // daily objectives, before a race
    std::function<void()> ClearSceneListeners;      // progression, wallet and displayed values
    std::function<Routine()> ShowInterstitial;      // may show an advertisement before the menu opens
    // The menu stands uncovered; `first` for the first time since the start.
    std::function<void(bool first)> OnMenuOpened;
    std::function<void()> UnloadBundles;  // before a soft reset
};

}  // namespace vexa
