#pragma once

#include <functional>
#include <optional>
#include <string>

#include "core/popups/PopUpManager.h"
#include "core/popups/PopupNotification.h"
#include "engine/net/Http.h"
#include "protocol/ServerError.h"

namespace vexa {

// Tells the player what is wrong with the game server, one trouble at a time. Mostly he can't play on: then the popup's
// button restarts the game, opens the store or quits.
class ServerNotice {
public:
    explicit ServerNotice(Component& client) : _client(client) {}

    // Called in each frame. A popup vanishes with its scene, and the next scene shows it again.
    void OnFrame();

    // Tells the player that the server has refused a call, and why.
    void TellRefusal(const Error& error);
    // Tells the player that the game can't start because the server gave no usable answer. Returns the text that he
    // reads. `certificateFile` holds the only certificate that the game accepts from the server. It is empty when the
    // game accepts every certificate that the system trusts.
    std::string TellNotConnected(const HttpAnswer& answer, const std::string& certificateFile);
    // Tells the player that the game can't start because its built-in server can't run. Returns the text that he reads.
    std::string TellNoServer(const std::string& why);

    // The server is gone: the player goes on, and calls wait until it is back.
    void TellLost(ServerErrorType code);
    // The server can't save: the player goes on, and calls wait until it can.
    void TellFull();
    // Called when no call waits any more. Drops the notice of TellLost or TellFull, also while the player reads it. Any
    // other notice stays.
    void TakeBack();

    bool IsOpen() const { return _trouble.has_value(); }  // also true while the notice waits to open
    // True while there is a notice that the player must acknowledge before he can play on, even if the notice hasn't
    // opened yet.
    bool StopsHim() const;

private:
    // When a notice opens. AfterRace means as soon as no race runs. An InMenu notice lets the player play on, the
    // others stop him.
    enum class Opening { AtOnce, AfterRace, InMenu };
    struct Trouble {
        PopupNotificationContent Content;
        Opening Opens = Opening::AtOnce;
        Ref<PopUpManager> ShownBy;  // null before the popup has opened, and again when its scene is gone
    };

    static bool MayOpen(Opening opens);
    // Makes a notice that OnFrame opens when its time has come.
    void Prepare(std::string title, std::string message, ServerErrorType code, Opening opens,
                 std::function<void()> acknowledge = {});
    // Makes a notice, and opens it. With `retry` it has a second button.
    void Show(std::string title, std::string message, ServerErrorType code, std::function<void()> acknowledge,
              std::function<void()> retry = {});
    void OpenPopup();
    void VisitStore();
    // Returns a function for a popup's button: it calls VisitStore, or does nothing when the client is gone by then.
    std::function<void()> ThenVisitStore();

    Component& _client;
    std::optional<Trouble> _trouble;
};

// The game's page in the store.
std::string StoreAddress();

}  // namespace vexa
