#include "services/accounts/LoginRow.h"

#include "backend/GameConfig.h"
#include "core/popups/PopupConfirmation.h"
#include "core/popups/PopupNotification.h"
#include "core/values/TextIcons.h"
#include "core/widgets/LocalizedButton.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/text/Text.h"
#include "player/record/StatsManager.h"
#include "services/accounts/OrvelFacebook.h"
#include "services/accounts/OrvelGameService.h"

namespace vexa {

static const RegisterComponent<LoginRow> registered("LoginRow");
static const RegisterCall<&LoginRow::Use> uses("LoginRow.Use");

bool LoginRow::IsConnected() const {
    return Service == LoginService::Social ? OrvelFacebook::Instance().IsConnected()
                                           : OrvelGameService::Instance().ConnectedToService();
}

void LoginRow::Refresh() {
    const bool isIn = IsConnected();
    Button->Interactable = true;
    Button->ChangeColor(isIn ? ButtonColorScheme::Confirm : ButtonColorScheme::Default);
    Button->SetLocalizedText(
        Localization::Translate(isIn ? "Popup/Services/Connected" : "Popup/Services/Disconnected"));
    if (Reward)
        Reward->Value =
            StatsManager::Instance().IsCompleted(StatIds::DAILY_OBJECTIVE_FACEBOOK_CONNECT)
                ? ""
                : "+" + std::to_string(GameConfig::Economy.FacebookRewards.FacebookConnectedReward) + TextIcons::Coin;
    Changed();
}

void LoginRow::Use() {
    if (IsConnected())
        AskToDisconnect();
    else
        Connect();
}

void LoginRow::Connect() {
    Button->Interactable = false;
    // Whatever comes of the login, the button works again.
    auto answer = [self = Ref<LoginRow>(this)](LoginResult result) {
        if (self) self->Refresh();
        if (result != LoginResult::Failed) return;
        PopupNotificationContent failed;
        failed.Message = Localization::Translate("Services/Failed");
        ShowPopupNotification(std::move(failed), PopupPriority::Top);
    };
    if (Service == LoginService::Social)
        OrvelFacebook::Instance().Login(std::move(answer));
    else
        OrvelGameService::Instance().SignIn(std::move(answer));
}

void LoginRow::AskToDisconnect() {
    PopupConfirmationContent question;
    question.Type = PopupConfirmations::UnlinkAccount;
    question.ConfirmIsRed = true;
    question.Message = Localization::Translate("Popup/Settings/DisconnectDescription");
    question.ConfirmationAction = [self = Ref<LoginRow>(this), service = Service] {
        if (service == LoginService::Social)
            OrvelFacebook::Instance().Logout();
        else
            OrvelGameService::Instance().Disconnect();
        if (self) self->Refresh();
    };
    question.MaskClosesPopup = false;
    ShowPopupConfirmation(std::move(question), PopupPriority::Top);
}

}  // namespace vexa
