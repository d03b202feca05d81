#pragma once

#include <functional>

#include "core/popups/PopupBase.h"

namespace vexa {

struct PopupAccountRecoveryContent : PopupBaseContent {
    std::string Who;  // the player that was found, with his trophies
    std::function<void()> RecoverAction, NewProgressAction;
};

// Another player belongs to this login: play on as him, or take the login over?
class PopupAccountRecovery : public PopupBase {
public:
    Ref<Text> Message;

    void Initialize(PopupBaseContent& content) override;
    void Deactivate() override;
    void OnBackPressed() override {}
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
