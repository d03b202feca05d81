#pragma once

#include <functional>

#include "core/popups/PopupBase.h"

namespace vexa {

struct PopupAccountRecoveryContent : PopupBaseContent {
    std::string Login;                        // the service's name
    std::string There, Here;                  // the other garage and this one: owner and trophies
    std::function<void()> RecoverAction;      // plays on in the other garage
    std::function<void()> NewProgressAction;  // keeps this one
};

// A login leads to another garage: play on there, or keep this one?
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
