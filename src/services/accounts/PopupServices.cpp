/*
 * Connects the popup's switch and buttons to the notification setting, the achievements, the
 * leaderboards and the two legal documents. OnCreated attaches the listeners, and Initialize then
 * brings the switch to the current setting. The button methods are registered by name and merely
 * pass the call on to free functions.
 */
#include "services/accounts/PopupServices.h"

#include "core/popups/PopUpManager.h"
#include "core/popups/PopupDocument.h"
#include "core/widgets/LocalizedButton.h"
#include "engine/scene/Call.h"
#include "engine/ui/Toggle.h"
#include "services/NotificationManager.h"
#include "services/accounts/LoginRow.h"
#include "services/accounts/PopupAchievements.h"
#include "services/accounts/PopupLeaderboards.h"

namespace vexa {

static const RegisterPopup<PopupServices> registered("PopupServices", "popups/services");
static const RegisterCall<&PopupServices::ShowAchievements> achievements("PopupServices.Achievements");
static const RegisterCall<&PopupServices::ShowLeaderboards> leaderboards("PopupServices.Leaderboards");
static const RegisterCall<&PopupServices::ShowTerms> terms("PopupServices.Terms");
static const RegisterCall<&PopupServices::ShowPrivacy> privacy("PopupServices.Privacy");

void PopupServices::OnCreated() {
    // Captures nothing and so needs no owner, whereas the listener on `Device` uses `this` and
    // hands it over along with the callback.
    Notifications->Changed.Add([](bool on) { NotificationManager::SetNotificationsEnabled(on); });
    // Achievements and leaderboards lie at the service where the row `Device` logs in.
    Device->Changed.Add(this,
                        [this] { Achievements->Interactable = Leaderboards->Interactable = Device->IsConnected(); });
}

void PopupServices::Initialize(PopupBaseContent& content) {
    PopupBase::Initialize(content);
    // Listeners stay silent here; otherwise the one from OnCreated would hand the value just read
    // straight back to NotificationManager.
    Notifications->Set(NotificationManager::NotificationsEnabled(), /*tellsListeners=*/false);
}

// The `vexa::` is needed: inside the class the bare name finds the method itself, which would then
// call itself without end. The same holds for ShowLeaderboards.
void PopupServices::ShowAchievements() { vexa::ShowAchievements(); }
void PopupServices::ShowLeaderboards() { vexa::ShowLeaderboards(); }
void PopupServices::ShowTerms() { ShowDocument("terms-of-service", "Popup/Terms/Terms of service"); }
void PopupServices::ShowPrivacy() { ShowDocument("privacy-policy", "Popup/Terms/Privacy policy"); }

void ShowServices() { PopUpManager::ShowPage<PopupServices>(); }

}  // namespace vexa
