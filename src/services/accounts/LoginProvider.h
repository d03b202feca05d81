#pragma once

#include <functional>

#include "core/UseEngine.h"
#include "protocol/ServiceRecords.h"

namespace vexa {

enum class LoginResult { LoggedIn, Cancelled, Failed };

// What a login service is told of something that was bought in the game.
struct PurchaseNote {
    float Price = 0;
    std::string Currency, ProductID;
    std::string ProductType;  // GemPack, Bundle or Subscription

    static void Describe(auto& type) {
        type.Field("Price", &PurchaseNote::Price);
        type.Field("Currency", &PurchaseNote::Currency);
        type.Field("ProductID", &PurchaseNote::ProductID);
        type.Field("ProductType", &PurchaseNote::ProductType);
    }
};

// What the game needs of a service at which players have an account outside the game.
class LoginProvider {
public:
    virtual ~LoginProvider() = default;
    // Lets the player log in. Calls back once, whatever happens.
    virtual void LogIn(std::function<void(LoginResult)> done) = 0;
    virtual void LogOut() = 0;
    // Keeps the login, so that the player is still logged in at later starts of the game. Call this only when it is
    // already settled to which player the login leads.
    virtual void Remember() = 0;
    // For services that also count what is bought in the game.
    virtual void LogPurchase(const PurchaseNote&) {}
    // The login, also from an earlier start; empty when nobody is logged in.
    virtual const LoginTokenDTO& Token() const = 0;
    bool IsLoggedIn() const { return !Token().UserId.empty(); }
};

// Stands in for an outside login service: the game's own server keeps the accounts.
class LocalLoginProvider : public LoginProvider {
public:
    explicit LocalLoginProvider(LoginService service);

    void LogIn(std::function<void(LoginResult)> done) override;
    void LogOut() override;
    void Remember() override;
    void LogPurchase(const PurchaseNote& purchase) override;
    const LoginTokenDTO& Token() const override { return _token; }

private:
    LoginService _service;
    LoginTokenDTO _token;
};

}  // namespace vexa
