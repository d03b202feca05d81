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
// quits. A notice that lets him play on waits until he is in the menu.
class ServerNotice {
public:
    explicit ServerNotice(Component& client) : _client(client) {}

    // Called in each frame. A popup vanishes with its scene, and the next scene shows it again.
    void Follow();

    void TellRefusal(const Error& error);
    // Both tell the player why the game can't start, and return that text: the server gave no usable answer, or the
    // built-in one can't run.
    std::string TellNotConnected(const HttpAnswer& answer, const std::string& certificate);
    std::string TellNoServer(const std::string& why);

    // The server is gone: the player goes on, and calls wait until it is back.
    void TellLost(ServerErrorType code);
    // The server can't save: the player goes on, and calls wait until it can.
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
        bool LetsPlayOn = false;   // the notice waits for the menu
        bool IsElsewhere = false;  // another device plays his account: he may end his race first
    };

    // Makes a notice that Follow opens, as soon as it may disturb the player.
    void Prepare(std::string title, std::string message, ServerErrorType code, std::function<void()> acknowledge);
    // Makes the notice, and opens it at once.
    void Show(std::string title, std::string message, ServerErrorType code, std::function<void()> acknowledge,
              std::function<void()> retry = {});
    void OpenPopup();
    void VisitStore();

    Component& _client;
    std::optional<Trouble> _trouble;
};

// The game's page in the store.
std::string StoreAddress();

}  // namespace vexa
