#include "services/accounts/PopupAccountRecovery.h"

#include "core/popups/PopUpManager.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/text/Text.h"

namespace vexa {

static const RegisterPopup<PopupAccountRecovery> registered("PopupAccountRecovery", "popups/account-recovery");
static const RegisterCall<&PopupAccountRecovery::Recover> recovers("PopupAccountRecovery.Recover");
static const RegisterCall<&PopupAccountRecovery::NewProgress> goesOn("PopupAccountRecovery.NewProgress");

// A garage is what a player owns and has reached. The login leads to one (`There`), and another one is open (`Here`).
void PopupAccountRecovery::Initialize(PopupBaseContent& content) {
    _content = ContentAs<PopupAccountRecoveryContent>(content);
    const auto line = [](const char* term, const std::string& garage) {
        return "<br>" + Localization::Translate(term) + ": <b>" + garage + "</b>";
    };
    Message->Value = Localization::Translate("Services/Recovery/Message", _content.Login) + "<br>" +
                     line("Services/Recovery/There", _content.There) + line("Services/Recovery/Here", _content.Here);
}

void PopupAccountRecovery::Deactivate() {
    _content = {};
    PopupBase::Deactivate();
}

// The popup stays open until the game restarts in the other garage. If that fails, the player can choose again.
void PopupAccountRecovery::Recover() {
    if (_content.RecoverAction) _content.RecoverAction();
}

// The player keeps the garage that he has here.
void PopupAccountRecovery::NewProgress() {
    const auto act = _content.NewProgressAction;
    Deactivate();
    if (act) act();
}

}  // namespace vexa
