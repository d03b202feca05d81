#include "backend/ServerNotice.h"

#include "core/flow/MainController.h"
#include "core/values/Constants.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/Gval.h"
#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"

namespace vexa {

static constexpr const char* GenericTitle = "Popup/Backend/Generic Error Title";
static constexpr const char* GenericDescription = "Popup/Backend/Generic Error Description";
static constexpr const char* MaintenanceTitle = "Popup/Backend/Server Maintenance Title";
static constexpr const char* MaintenanceDescription = "Popup/Backend/Server Maintenance Description";
static constexpr const char* CertificateDescription = "Popup/Backend/Certificate Description";
static constexpr const char* LostDescription = "Popup/Backend/Lost Description";
static constexpr const char* DiskTitle = "Popup/Backend/Disk Title";
static constexpr const char* DiskDescription = "Popup/Backend/Disk Description";
static constexpr const char* FullDescription = "Popup/Backend/Full Description";
static constexpr const char* NoServerTitle = "Popup/Start/Server Title";
static constexpr const char* NoServerDescription = "Popup/Start/Server Description";
static constexpr const char* LoginTitle = "Popup/Backend/Login Title";
static constexpr const char* LoginDescription = "Popup/Backend/Login Description";
static constexpr const char* CrowdTitle = "Popup/Backend/Crowd Title";
static constexpr const char* CrowdDescription = "Popup/Backend/Crowd Description";
static constexpr const char* ElsewhereTitle = "Popup/Backend/Elsewhere Title";
static constexpr const char* ElsewhereDescription = "Popup/Backend/Elsewhere Description";
static constexpr const char* RefusedTitle = "Popup/Backend/Refused Title";
static constexpr const char* RefusedDescription = "Popup/Backend/Refused Description";
static constexpr const char* UpdateTitle = "Popup/Backend/Update Required Title";
static constexpr const char* UpdateDescription = "Popup/Backend/Update Required Description";

static void SoftReset() {
    if (MainController* controller = MainController::Instance()) controller->SoftReset();
}

// A notice that tells why the game doesn't start mustn't lie behind the curtain.
static void OpenCurtain() {
    if (TransitionManager* transition = TransitionManager::Instance()) transition->SetCanvasEnabled(false);
}

void ServerNotice::Prepare(std::string title, std::string message, ServerErrorType code,
                           std::function<void()> acknowledge) {
    PopupNotificationContent content;
    content.Type = PopupNotifications::Error;
    content.Title = std::move(title);
    content.Message = std::move(message);
    content.AcknowledgementAction = [this, client = Ref<Component>(&_client), acknowledge = std::move(acknowledge)] {
        if (client) _trouble.reset();  // without the client, this notice is gone, too
        if (acknowledge) acknowledge();
    };
    content.ErrorType = static_cast<int>(code);
    _trouble = {.Content = std::move(content)};
}

void ServerNotice::Show(std::string title, std::string message, ServerErrorType code, std::function<void()> acknowledge,
                        std::function<void()> retry) {
    // A disk that is full or can't be written explains all other troubles.
    if (!Files::CanKeepData()) {
        title = Localization::Translate(DiskTitle);
        message = Localization::Translate(DiskDescription);
    }
    Prepare(title, message, code, std::move(acknowledge));
    _trouble->Content.RetryAction = std::move(retry);
    OpenPopup();
    if (!_trouble->ShownBy) LogError(title + ": " + message);  // else nobody would learn of it
}

void ServerNotice::OpenPopup() {
    if (ShowPopupNotification(_trouble->Content, PopupPriority::Error)) _trouble->ShownBy = PopUpManager::Instance();
}

void ServerNotice::Follow() {
    if (!_trouble || _trouble->ShownBy || !PopUpManager::Instance()) return;
    const std::string& scene = World::Instance().SceneName();
    const bool isRacing = scene == Gval::RaceSceneName || scene == Gval::QuickRaceSceneName;
    const TransitionManager* curtain = TransitionManager::Instance();
    const bool seesMenu = scene == Gval::MenuSceneName && !(curtain && curtain->IsCovering());
    // What lets the player go on is told in the menu. When his account is played elsewhere, he may end his race first.
    const bool mustWait = _trouble->LetsPlayOn ? !seesMenu : _trouble->IsElsewhere && isRacing;
    if (!mustWait) OpenPopup();
}

// A notice that still waits to be shown stops the player, too.
bool ServerNotice::StopsHim() const {
    return _trouble && !_trouble->LetsPlayOn && (!_trouble->ShownBy || _trouble->ShownBy->ActivePopup());
}

void ServerNotice::TakeBack() {
    if (!_trouble || !_trouble->LetsPlayOn) return;
    if (!_trouble->ShownBy) return _trouble.reset();
    auto* open = dynamic_cast<PopupNotification*>(_trouble->ShownBy->ActivePopup());
    if (open && open->inspPopUpMessage->Value == _trouble->Content.Message) open->OnOkClicked();
}

void ServerNotice::TellLost(ServerErrorType code) {
    Prepare(Localization::Translate(GenericTitle), Localization::Translate(LostDescription), code, {});
    _trouble->LetsPlayOn = true;
}

void ServerNotice::TellFull() {
    Prepare(Localization::Translate(DiskTitle), Localization::Translate(FullDescription), ServerErrorType::NONE, {});
    _trouble->LetsPlayOn = true;
}

std::string ServerNotice::TellNotConnected(const HttpAnswer& answer, const std::string& certificate) {
    const bool unreachable = answer.State == HttpState::Error;
    const std::string title = Localization::Translate(unreachable ? MaintenanceTitle : GenericTitle);
    const std::string message =
        answer.IsUntrusted && !certificate.empty()
            ? Localization::Translate(CertificateDescription, certificate)
            : Localization::Translate(unreachable ? MaintenanceDescription : GenericDescription);
    OpenCurtain();
    Show(title, message,
         answer.State == HttpState::ConnectionTimedOut ? ServerErrorType::TIMEOUT : ServerErrorType::NONE,
         unreachable ? &Application::Quit : &SoftReset, unreachable ? &SoftReset : nullptr);
    return message;
}

std::string ServerNotice::TellNoServer(const std::string& why) {
    const std::string message = Localization::Translate(NoServerDescription) + "\n\n" + why;
    OpenCurtain();
    Show(Localization::Translate(NoServerTitle), message, ServerErrorType::NONE, &Application::Quit);
    return message;
}

void ServerNotice::TellRefusal(const Error& error) {
    const auto show = [&](const char* title, const char* message, ServerErrorType shown, std::function<void()> then,
                          std::function<void()> retry = {}) {
        Show(Localization::Translate(title), Localization::Translate(message), shown, std::move(then),
             std::move(retry));
    };
    // These types name the part of the server that refused. The notice shows their number.
    const bool isFromPart = error.ErrorType >= ServerErrorType::MISC && error.ErrorType <= ServerErrorType::VEXAEVENT;
    if (error.ErrorType == ServerErrorType::TOKEN_EXPIRED) {
        Prepare(Localization::Translate(ElsewhereTitle), Localization::Translate(ElsewhereDescription),
                ServerErrorType::NONE, &SoftReset);
        _trouble->IsElsewhere = true;
    } else if (error.ErrorType == ServerErrorType::UPDATE_AVAILABLE) {
        show(UpdateTitle, UpdateDescription, ServerErrorType::NONE, [this] { VisitStore(); });
    } else if (error.Status == static_cast<int>(StatusCode::UNAVAILABLE)) {
        show(DiskTitle, DiskDescription, ServerErrorType::NONE, &SoftReset);  // the server can't save
    } else if (error.Status == static_cast<int>(StatusCode::TOO_MANY)) {
        show(CrowdTitle, CrowdDescription, ServerErrorType::NONE, &Application::Quit, &SoftReset);
    } else if (error.ErrorType == ServerErrorType::LOGIN) {
        // Quits, since the next try would end the same way.
        show(LoginTitle, LoginDescription, error.ErrorType, &Application::Quit);
    } else if (error.ErrorType == ServerErrorType::PLAYER) {
        show(RefusedTitle, RefusedDescription, error.ErrorType, &SoftReset);
    } else if (isFromPart || error.ErrorType == ServerErrorType::TIMEOUT) {
        show(GenericTitle, GenericTitle, error.ErrorType, &SoftReset);  // a few words: the number says more
    } else {
        const bool isProduction = EnvironmentSettings::Active().IsProduction;
        Show(Localization::Translate(GenericTitle),
             isProduction ? Localization::Translate(GenericDescription) : error.Message, error.ErrorType, &SoftReset);
    }
}

std::string StoreAddress() {
    return std::string(Constants::ORVEL_WEB_HOME) + "store?id=" + std::string(Constants::ANDROID_PACKAGE_NAME);
}

// A version that is too old can't go on: the notice comes back after the visit. Then it names the store's address,
// since no browser may have opened, and the player may leave.
void ServerNotice::VisitStore() {
    Application::OpenUrl(StoreAddress());
    Show(Localization::Translate(UpdateTitle), Localization::Translate(UpdateDescription) + "\n\n" + StoreAddress(),
         ServerErrorType::NONE, &Application::Quit, [this] { VisitStore(); });
}

}  // namespace vexa
