#pragma once

#include <functional>

#include "core/UseEngine.h"
#include "core/ports/Port.h"

namespace vexa {

// Whether the game may go on with this version.
enum class VersionType { UPDATE_AVAILABLE = 0, UPDATE_REQUIRED = 1, UP_TO_DATE = 2 };

// What the main controller needs from rooms above this one: most of it when the game starts, the rest when the scene
// changes.
class StartUp : public Port<StartUp> {
public:
    // True when this device holds a player's id.
    virtual bool IsPlayerKnown() { return false; }
    virtual void ShowTermsOfService(std::function<void()> onAccept) { onAccept(); }
    // Handshake, login, configuration, player record. The services are made below `root`. Failures reach the player by
    // popups of their own.
    virtual void StartServices(Object& root, std::function<void()> onSuccess) {}
    // Tells the listener what the second backend says of this version; replaces an earlier listener.
    virtual void WatchVersion(std::function<void(VersionType)> listener) {}
    // Shows the player that there is a newer version, required or not.
    virtual void ShowGameUpdateRequired(VersionType version, std::function<void()> updateAction) {}
    // Shows balances and level as the record has them.
    virtual void InitializeDisplayedValues() {}
    // Called before a scene is left: forgets all listeners to the player's values.
    virtual void ClearSceneListeners() {}
    // Called when the curtain has opened on the menu; `first` is true for the first time since the start.
    virtual void OnMenuOpened(bool first) {}
};

}  // namespace vexa
