#pragma once

#include <memory>

#include "backend/Result.h"
#include "protocol/PlayerRecords.h"
#include "services/accounts/LoginProvider.h"

namespace vexa {

// A login at a service outside the game, and the garage to which it leads: with it the player finds his cars again on
// any device.
class AccountLink {
public:
    using Done = std::function<void(LoginResult)>;

    AccountLink(std::unique_ptr<LoginProvider> provider, LoginService service)
        : _provider(std::move(provider)), _service(service) {}

    // True when the login leads to the garage that is played.
    bool IsConnected() const;
    // Logs in at the player's wish. When the login leads to another garage he is asked which one he wants, and nothing
    // changes until he has answered. If he wants the other garage, the game restarts there and `done` isn't called.
    void LogIn(Done done);
    // Takes up the login that was kept when the game ran before, if there is one. When the login leads to another
    // garage, the player is asked about it only if that garage has more trophies than his own. If he isn't asked, he
    // plays on, and `done` isn't called.
    void Renew(Done done);
    // Lets the player choose between two garages, if that question has waited for the menu to open.
    static void AskInMenu();
    // Ends the login on this device only.
    void LogOut();
    LoginProvider& Provider() { return *_provider; }

private:
    // Asks the server to which garage the login leads, and goes on from there.
    void FollowLogin(Done done, bool isRenewed);
    // The login leads to another garage: asks the player, now or in the menu.
    void OfferOtherGarage(const PlayerDTO& found, const Done& done, bool isRenewed);
    // Lets the player choose between his garage and the one that was found.
    void AskWhich(const PlayerDTO& found, const Done& done);
    // The player has chosen the other garage. If no login would lead him back to the garage that he leaves, he must
    // confirm his choice.
    void AskToLeave(const Done& done);
    // The player has chosen the garage that is played. Asks whether the login shall lead to it from now on.
    void AskToTakeOver(const PlayerDTO& found, const Done& done);
    // Restarts the game in the garage to which the login leads.
    void GoToOtherGarage(const Done& done);
    // Lets the login lead to the garage that is played.
    void LinkToThisGarage(const Done& done);
    // Notes to which player the login leads, and keeps the login for the next starts.
    void KeepLogin(const std::string& player);
    // Passes the answer of a call on, unless another step has begun meanwhile.
    template <class T>
    std::function<void(const Result<T>&)> IfLatest(std::function<void(const T&)> act);

    bool IsSocial() const { return _service == LoginService::Social; }

    std::unique_ptr<LoginProvider> _provider;
    const LoginService _service;
    std::string _player;  // the player to whom the login leads, as far as the server has told
    int _steps = 0;       // counted, so that only the latest call's answer is heard
};

}  // namespace vexa
