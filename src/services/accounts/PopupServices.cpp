#include "services/accounts/PopupServices.h"

#include "core/popups/PopUpManager.h"
#include "core/popups/PopupDocument.h"
#include "core/popups/PopupNotification.h"
#include "core/widgets/LocalizedButton.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Toggle.h"
#include "services/NotificationManager.h"
#include "services/accounts/OrvelFacebook.h"
#include "services/accounts/OrvelGameService.h"
#include "services/accounts/PopupAchievements.h"
#include "services/accounts/PopupLeaderboards.h"

namespace vexa {

static const RegisterPopup<PopupServices> registered("PopupServices", "popups/services");
static const RegisterCall<&PopupServices::Deactivate> closes("PopupServices.Close");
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
        button.SetLocalizedText(Localization::Translate(isIn ? "Services/Log Out" : "Services/Log In"));
    };
    show(*Social.Get(), OrvelFacebook::Instance().IsConnected());
    show(*Device.Get(), OrvelGameService::Instance().ConnectedToService());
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

void PopupServices::UseSocial() {
    OrvelFacebook& account = OrvelFacebook::Instance();
    Social->Interactable = false;
    if (!account.IsConnected()) return account.Login(Answer(*this));
    account.Logout();
    Refresh();
}

void PopupServices::UseDevice() {
    OrvelGameService& service = OrvelGameService::Instance();
    Device->Interactable = false;
    if (!service.ConnectedToService()) return service.SignIn(Answer(*this));
    service.Disconnect();
    Refresh();
}

void PopupServices::ShowAchievements() { vexa::ShowAchievements(); }
void PopupServices::ShowLeaderboards() { vexa::ShowLeaderboards(); }
void PopupServices::ShowTerms() { ShowDocument("terms-of-service", "Popup/Terms/Terms of service"); }
void PopupServices::ShowPrivacy() { ShowDocument("privacy-policy", "Popup/Terms/Privacy policy"); }

void ShowServices() { PopUpManager::ShowPage<PopupServices>(); }

}  // namespace vexa
