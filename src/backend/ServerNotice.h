#pragma once

#include <functional>
#include <optional>
#include <string>

#include "core/popups/PopUpManager.h"
#include "core/popups/PopupNotification.h"
#include "engine/net/Http.h"
#include "protocol/ServerError.h"

namespace vexa {

// Tells the player what is wrong with the game server, in a popup whose button restarts the game, opens the store or
// quits; or, when he can play on, only once he is in the menu.
class ServerNotice {
public:
    explicit ServerNotice(Component& client) : _client(client) {}

    // Called in each frame: a popup goes with its scene, then the next scene shows it again.
    void Follow();

    void TellRefusal(const Error& error);
    // Both give the text that the player is told.
    std::string TellNotConnected(const HttpAnswer& answer, const std::string& certificate);
    std::string TellNoServer(const std::string& why);

    // The player goes on, while calls wait for the server, or for room to save.
    void TellLost(ServerErrorType code);
    void TellFull();
    // Called when no call waits any more: drops the notice, also while the player reads it.
    void TakeBack();

    bool IsOpen() const { return _trouble.has_value(); }
    // True while the player must acknowledge something before the game goes on.
    bool StopsHim() const;

private:
    struct Trouble {
        PopupNotificationContent Content;
        Ref<PopUpManager> ShownBy;
        bool IsLost = false;       // the notice lets the player go on, and waits for the menu
        bool IsElsewhere = false;  // another device plays his account: he may end his race first
    };

    void Set(std::string title, std::string message, ServerErrorType code, std::function<void()> acknowledge);
    void Show(std::string title, std::string message, ServerErrorType code, std::function<void()> acknowledge,
              std::function<void()> retry = {});
    void Open();
    void VisitStore();

    Component& _client;
    std::optional<Trouble> _trouble;
};

// The game's page in the store.
std::string StoreAddress();

}  // namespace vexa
