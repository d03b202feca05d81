#pragma once

#include <memory>

#include "services/accounts/LoginProvider.h"

namespace vexa {

// The player's account among his friends: with it he finds his progress again on another machine. The first login pays
// some coins.
class OrvelFacebook {
public:
    static OrvelFacebook& Instance();
    explicit OrvelFacebook(std::unique_ptr<LoginProvider> provider) : _provider(std::move(provider)) {}

    bool IsConnected() const { return _provider->IsLoggedIn(); }
    void Login(std::function<void(LoginResult)> done);
    // On this device only: with the same login the player finds his cars again.
    void Logout() { _provider->LogOut(); }

private:
    void GrantFirstConnection();

    std::unique_ptr<LoginProvider> _provider;
};

}  // namespace vexa
