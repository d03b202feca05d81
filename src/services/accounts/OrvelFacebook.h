#pragma once

#include <memory>

#include "services/accounts/AccountLink.h"

namespace vexa {

// The player's login at the social service: with it he finds his progress again on another machine. The first login
// pays some coins.
class OrvelFacebook {
public:
    static OrvelFacebook& Instance();
    explicit OrvelFacebook(std::unique_ptr<LoginProvider> provider)
        : _link(std::move(provider), LoginService::Social) {}

    bool IsConnected() const { return _link.IsConnected(); }
    // At the start of the game: goes on with an earlier login.
    void Connect();
    void Login(std::function<void(LoginResult)> done);
    // Ends the login on this device only. When the player logs in with the same account again, he finds his cars.
    void Logout() { _link.LogOut(); }
    // The service also counts what is bought in the game.
    void LogPurchase(const PurchaseNote& purchase) { _link.Provider().LogPurchase(purchase); }

private:
    static void GrantFirstConnection();

    AccountLink _link;
};

}  // namespace vexa
