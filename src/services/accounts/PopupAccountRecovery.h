#pragma once

#include <functional>

#include "core/popups/PopupBase.h"

namespace vexa {

struct PopupAccountRecoveryContent : PopupBaseContent {
    std::string Login;  // the name of the login service
    // A garage is what a player owns and has reached. These texts name its owner and his trophies.
    std::string There;                        // of the garage to which the login leads
    std::string Here;                         // of the garage that is open
    std::function<void()> RecoverAction;      // opens the garage to which the login leads
    std::function<void()> NewProgressAction;  // keeps the garage that is open
};

// Opens when the player has logged in, and the login leads to another garage than the one that is open. He chooses in
// which of the two he plays on.
class PopupAccountRecovery : public PopupBase {
public:
    Ref<Text> Message;

    void Initialize(PopupBaseContent& content) override;
    void Deactivate() override;
    void OnBackPressed() override {}  // only its buttons close it
    void Recover();
    void NewProgress();

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("Message", &PopupAccountRecovery::Message);
    }

private:
    PopupAccountRecoveryContent _content;
};

}  // namespace vexa
