#include "services/accounts/PopupServices.h"

#include "backend/GameConfig.h"
#include "core/popups/PopUpManager.h"
#include "core/popups/PopupConfirmation.h"
#include "core/popups/PopupDocument.h"
#include "core/popups/PopupNotification.h"
#include "core/widgets/LocalizedButton.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/text/Text.h"
#include "player/record/StatsManager.h"
#include "services/NotificationManager.h"
#include "services/accounts/OrvelFacebook.h"
#include "services/accounts/OrvelGameService.h"
#include "services/accounts/PopupAchievements.h"
#include "services/accounts/PopupLeaderboards.h"

namespace vexa {

static const RegisterPopup<PopupServices> registered("PopupServices", "popups/services");
static const RegisterCall<&PopupServices::UseSocial> social("PopupServices.Social");
static const RegisterCall<&PopupServices::UseDevice> device("PopupServices.Device");
static const RegisterCall<&PopupServices::ShowAchievements> achievements("PopupServices.Achievements");
static const RegisterCall<&PopupServices::ShowLeaderboards> leaderboards("PopupServices.Leaderboards");
static const RegisterCall<&PopupServices::ShowTerms> terms("PopupServices.Terms");
static const RegisterCall<&PopupServices::ShowPrivacy> privacy("PopupServices.Privacy");

void PopupServices::OnCreated() {
    Notifications->Changed.Add([](bool on) { NotificationManager::SetNotificationsEnabled(on); });
}

void PopupServices::Initialize(PopupBaseContent& content) {
    PopupBase::Initialize(content);
    Refresh();
}

void PopupServices::Refresh() {
    const auto show = [](LocalizedButton& button, bool isIn) {
        button.Interactable = true;
        button.ChangeColor(isIn ? ButtonColorScheme::Confirm : ButtonColorScheme::Default);
        button.SetLocalizedText(
            Localization::Translate(isIn ? "Popup/Services/Connected" : "Popup/Services/Disconnected"));
    };
    show(*Social.Get(), OrvelFacebook::Instance().IsConnected());
    const bool isAtService = OrvelGameService::Instance().ConnectedToService();
    show(*Device.Get(), isAtService);
    Achievements->Interactable = Leaderboards->Interactable = isAtService;
    FacebookReward->Value =
        StatsManager::Instance().IsCompleted(StatIds::DAILY_OBJECTIVE_FACEBOOK_CONNECT)
            ? ""
            : "+" + std::to_string(GameConfig::Economy.FacebookRewards.FacebookConnectedReward) + "<sprite=0>";
    Notifications->Set(NotificationManager::NotificationsEnabled(), false);
}

// Whatever came of it, the buttons work again.
static std::function<void(LoginResult)> Answer(PopupServices& popup) {
    return [self = Ref<PopupServices>(&popup)](LoginResult result) {
        if (self) self->Refresh();
        if (result != LoginResult::Failed) return;
        PopupNotificationContent failed;
        failed.Message = Localization::Translate("Services/Failed");
        ShowPopupNotification(std::move(failed), PopupPriority::Top);
    };
}

void PopupServices::AskToDisconnect(std::function<void()> disconnect) {
    PopupConfirmationContent question;
    question.Type = PopupConfirmations::UnlinkAccount;
    question.Message = Localization::Translate("Popup/Settings/DisconnectDescription");
    question.ConfirmationAction = [self = Ref<PopupServices>(this), disconnect = std::move(disconnect)] {
        disconnect();
        if (self) self->Refresh();
    };
    question.MaskClosesPopup = false;
    ShowPopupConfirmation(std::move(question), PopupPriority::Top);
}

void PopupServices::UseSocial() {
    OrvelFacebook& account = OrvelFacebook::Instance();
    if (account.IsConnected()) return AskToDisconnect([&account] { account.Logout(); });
    Social->Interactable = false;
    account.Login(Answer(*this));
}

void PopupServices::UseDevice() {
    OrvelGameService& service = OrvelGameService::Instance();
    if (service.ConnectedToService()) return AskToDisconnect([&service] { service.Disconnect(); });
    Device->Interactable = false;
    service.SignIn(Answer(*this));
}

void PopupServices::ShowAchievements() { vexa::ShowAchievements(); }
void PopupServices::ShowLeaderboards() { vexa::ShowLeaderboards(); }
void PopupServices::ShowTerms() { ShowDocument("terms-of-service", "Popup/Terms/Terms of service"); }
void PopupServices::ShowPrivacy() { ShowDocument("privacy-policy", "Popup/Terms/Privacy policy"); }

void ShowServices() { PopUpManager::ShowPage<PopupServices>(); }

}  // namespace vexa
