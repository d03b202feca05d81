#pragma once

#include "engine/ui/text/InputField.h"
#include "services/accounts/LoginProvider.h"

namespace vexa {

// The login service's own page, over everything that the game shows.
class LoginSheet : public Component {
public:
    Ref<Text> Title;
    Ref<InputField> UserName, Password;
    Ref<Object> Waiting;  // shown while the server is asked

    void Ask(LoginService service, std::function<void(LoginResult, const LoginTokenDTO&)> done);
    void LogIn();
    void Cancel() { Finish(LoginResult::Cancelled); }
    void OnFrame() override;  // the back key cancels
    // A new scene may destroy the page before the player has logged in. That counts as cancelling.
    void OnDestroyed() override { Finish(LoginResult::Cancelled); }

    static void Describe(auto& type) {
        type.Field("Title", &LoginSheet::Title);
        type.Field("UserName", &LoginSheet::UserName);
        type.Field("Password", &LoginSheet::Password);
        type.Field("Waiting", &LoginSheet::Waiting);
    }

private:
    void Finish(LoginResult result, const LoginTokenDTO& token = {});

    LoginService _service{};
    std::function<void(LoginResult, const LoginTokenDTO&)> _done;  // empty once it was called
};

}  // namespace vexa
