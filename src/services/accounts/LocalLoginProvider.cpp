#include "engine/base/Preferences.h"
#include "services/AnalyticsClient.h"
#include "services/accounts/LoginSheet.h"

namespace vexa {

static std::string KeyOf(LoginService service) { return "LOGIN " + std::to_string(static_cast<int>(service)); }

LocalLoginProvider::LocalLoginProvider(LoginService service) : _service(service) {
    const ParsedJson kept = ParseJson(Preferences::GetSecret(KeyOf(service)));
    if (kept) FromJson(kept.Value, _token);
}

void LocalLoginProvider::Remember() { Preferences::SetSecret(KeyOf(_service), ToJson(_token).Text()); }

// Called only for the social network: the device's game service isn't told of purchases.
void LocalLoginProvider::LogPurchase(const PurchaseNote& purchase) {
    LocalAnalyticsClient::KeepLine("social.jsonl", ToJson(purchase));
}

void LocalLoginProvider::LogOut() {
    _token = {};
    Preferences::SetSecret(KeyOf(_service), "");
}

void LocalLoginProvider::LogIn(std::function<void(LoginResult)> done) {
    Object* object = Instantiate("widgets/services/login-sheet");
    auto* sheet = object ? object->Get<LoginSheet>() : nullptr;
    if (!sheet) return done(LoginResult::Failed);
    sheet->Ask(_service, [this, done = std::move(done)](LoginResult result, const LoginTokenDTO& token) {
        if (result == LoginResult::LoggedIn) _token = token;  // lost at the game's end, unless Remember keeps it
        done(result);
    });
}

}  // namespace vexa
