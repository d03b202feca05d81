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
    // Goes on with the login that an earlier run of the game has kept, if there is one. When that login leads to
    // another garage with more trophies than the player's, he is asked which garage he wants. When the other garage has
    // no more trophies than his, he isn't asked: he plays on in his own, and `done` isn't called.
    void Renew(Done done);
    // To be called when the menu opens. The question which garage the player wants may have come up when he couldn't
    // answer it, such as in a race. Then it is asked now.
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
    // The player has chosen the other garage. He must confirm that if he would lose his present garage for good,
    // because no login leads to it.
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
