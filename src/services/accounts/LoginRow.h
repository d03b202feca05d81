#pragma once

#include "engine/scene/Signal.h"
#include "services/accounts/LoginProvider.h"

namespace engine {
class Text;
}

namespace vexa {

class LocalizedButton;

// One of the player's accounts outside the game, with the button that connects or disconnects it.
class LoginRow : public Component {
public:
    LoginService Service = LoginService::Social;
    Ref<LocalizedButton> Button;
    Ref<Text> Reward;  // what the first connection pays
    Signal<> Changed;  // the account may have been connected or disconnected

    bool IsConnected() const;
    void Use();  // connects the account, or asks whether to disconnect it

    void OnEnabled() override { Refresh(); }

    static void Describe(auto& type) {
        type.Field("Service", &LoginRow::Service);
        type.Field("Button", &LoginRow::Button);
        type.Field("Reward", &LoginRow::Reward);
    }

private:
    void Refresh();
    void Connect();
    void AskToDisconnect();
};

}  // namespace vexa
