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
static constexpr const char* ServerCantSaveDescription = "Popup/Backend/Full Description";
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

void ServerNotice::Prepare(std::string title, std::string message, ServerErrorType code, Opening opens,
                           std::function<void()> acknowledge) {
    PopupNotificationContent content;
    content.Type = PopupNotifications::Error;
    content.Title = std::move(title);
    content.Message = std::move(message);
    content.ErrorType = static_cast<int>(code);
    // The popup may outlive the client, and this object is a part of the client.
    content.AcknowledgementAction = [this, client = Ref<Component>(&_client), acknowledge = std::move(acknowledge)] {
        if (client) _trouble.reset();
        if (acknowledge) acknowledge();
    };
    _trouble = {.Content = std::move(content), .Opens = opens};
}

void ServerNotice::Show(std::string title, std::string message, ServerErrorType code, std::function<void()> acknowledge,
                        std::function<void()> retry) {
    // When this device's disk is full or can't be written, that explains all other troubles.
    if (!Files::CanKeepData()) {
        title = Localization::Translate(DiskTitle);
        message = Localization::Translate(DiskDescription);
    }
    Prepare(title, message, code, Opening::AtOnce, std::move(acknowledge));
    _trouble->Content.RetryAction = std::move(retry);
    OpenPopup();
    if (!_trouble->ShownBy) LogError(title + ": " + message);  // no popup could open
}

void ServerNotice::OpenPopup() {
    if (ShowPopupNotification(_trouble->Content, PopupPriority::Error)) _trouble->ShownBy = PopUpManager::Instance();
}

void ServerNotice::OnFrame() {
    // When the popup has gone with its scene, ShownBy is null again, and the next scene opens the notice once more.
    if (!_trouble || _trouble->ShownBy || !PopUpManager::Instance()) return;
    if (MayOpen(_trouble->Opens)) OpenPopup();
}

bool ServerNotice::MayOpen(Opening opens) {
    const std::string& scene = World::Instance().SceneName();
    const TransitionManager* curtain = TransitionManager::Instance();
    switch (opens) {
        case Opening::AfterRace:
            return scene != Gval::RaceSceneName && scene != Gval::QuickRaceSceneName;
        case Opening::InMenu:
            return scene == Gval::MenuSceneName && !(curtain && curtain->IsCovering());
        default:
            return true;
    }
}

// A notice that opens only in the menu lets the player go on.
bool ServerNotice::StopsHim() const {
    if (!_trouble || _trouble->Opens == Opening::InMenu) return false;
    const bool isYetToOpen = !_trouble->ShownBy;
    // Another popup may cover the notice. So the notice counts as open while any popup is open.
    return isYetToOpen || _trouble->ShownBy->ActivePopup();
}

// The server is there again, or can save again: drops the notice that told otherwise.
void ServerNotice::TakeBack() {
    if (!_trouble || _trouble->Opens != Opening::InMenu) return;
    if (!_trouble->ShownBy) return _trouble.reset();
    // When another popup lies over the notice, the notice stays until the player closes it.
    auto* open = dynamic_cast<PopupNotification*>(_trouble->ShownBy->ActivePopup());
    if (open && open->inspPopUpMessage->Value == _trouble->Content.Message) open->OnOkClicked();
}

void ServerNotice::TellLost(ServerErrorType code) {
    Prepare(Localization::Translate(GenericTitle), Localization::Translate(LostDescription), code, Opening::InMenu);
}

void ServerNotice::TellFull() {
    Prepare(Localization::Translate(DiskTitle), Localization::Translate(ServerCantSaveDescription),
            ServerErrorType::NONE, Opening::InMenu);
}

std::string ServerNotice::TellNotConnected(const HttpAnswer& answer, const std::string& certificateFile) {
    const bool isUnreachable = answer.State == HttpState::Error;
    const bool doesntMatchFile = answer.IsUntrusted && !certificateFile.empty();
    const bool isLate = answer.State == HttpState::ConnectionTimedOut;
    const std::string title = Localization::Translate(isUnreachable ? MaintenanceTitle : GenericTitle);
    std::string message = Localization::Translate(isUnreachable ? MaintenanceDescription : GenericDescription);
    if (doesntMatchFile) message = Localization::Translate(CertificateDescription, certificateFile);
    const ServerErrorType code = isLate ? ServerErrorType::TIMEOUT : ServerErrorType::NONE;
    OpenCurtain();
    // When the server can't be reached, the player may quit or try again. In all other cases he can only try again.
    if (isUnreachable)
        Show(title, message, code, &Application::Quit, &SoftReset);
    else
        Show(title, message, code, &SoftReset);
    return message;
}

std::string ServerNotice::TellNoServer(const std::string& why) {
    const std::string message = Localization::Translate(NoServerDescription) + "\n\n" + why;
    OpenCurtain();
    Show(Localization::Translate(NoServerTitle), message, ServerErrorType::NONE, &Application::Quit);
    return message;
}

void ServerNotice::TellRefusal(const Error& error) {
    const auto show = [&](const char* title, const char* message, ServerErrorType code, std::function<void()> then,
                          std::function<void()> retry = {}) {
        Show(Localization::Translate(title), Localization::Translate(message), code, std::move(then), std::move(retry));
    };
    // The types from MISC to VEXAEVENT name the part of the server that refused. Two of them, LOGIN and PLAYER, have
    // notices of their own.
    const bool namesPart = error.ErrorType >= ServerErrorType::MISC && error.ErrorType <= ServerErrorType::VEXAEVENT;
    if (error.ErrorType == ServerErrorType::TOKEN_EXPIRED) {
        // Another device has taken over the player's account. He may end his race before the game restarts.
        Prepare(Localization::Translate(ElsewhereTitle), Localization::Translate(ElsewhereDescription),
                ServerErrorType::NONE, Opening::AfterRace, &SoftReset);
    } else if (error.ErrorType == ServerErrorType::UPDATE_AVAILABLE) {
        // This version of the game is too old to play on.
        show(UpdateTitle, UpdateDescription, ServerErrorType::NONE, ThenVisitStore());
    } else if (error.Status == static_cast<int>(StatusCode::UNAVAILABLE)) {
        // The server can't save, and the player isn't logged in yet. ServerCantSaveDescription would tell him to keep
        // racing. The text about a full disk doesn't say whose disk it is, so it fits here, too.
        show(DiskTitle, DiskDescription, ServerErrorType::NONE, &SoftReset);
    } else if (error.Status == static_cast<int>(StatusCode::TOO_MANY)) {
        show(CrowdTitle, CrowdDescription, ServerErrorType::NONE, &Application::Quit, &SoftReset);
    } else if (error.ErrorType == ServerErrorType::LOGIN) {
        // Quits, since the next try would end the same way.
        show(LoginTitle, LoginDescription, error.ErrorType, &Application::Quit);
    } else if (error.ErrorType == ServerErrorType::PLAYER) {
        show(RefusedTitle, RefusedDescription, error.ErrorType, &SoftReset);
    } else if (namesPart || error.ErrorType == ServerErrorType::TIMEOUT) {
        // The title is also the message. The notice shows the type's number, too, which says more than words.
        show(GenericTitle, GenericTitle, error.ErrorType, &SoftReset);
    } else {
        const bool isProduction = EnvironmentSettings::Active().IsProduction;
        Show(Localization::Translate(GenericTitle),
             isProduction ? Localization::Translate(GenericDescription) : error.Message, error.ErrorType, &SoftReset);
    }
}

std::string StoreAddress() {
    return std::string(Constants::ORVEL_WEB_HOME) + "store?id=" + std::string(Constants::ANDROID_PACKAGE_NAME);
}

// A version that is too old can't go on, so the notice comes back after the visit to the store. This time it names the
// store's address, in case no browser has opened, and the player can also quit the game.
void ServerNotice::VisitStore() {
    Application::OpenUrl(StoreAddress());
    Show(Localization::Translate(UpdateTitle), Localization::Translate(UpdateDescription) + "\n\n" + StoreAddress(),
         ServerErrorType::NONE, &Application::Quit, ThenVisitStore());
}

std::function<void()> ServerNotice::ThenVisitStore() {
    return [this, client = Ref<Component>(&_client)] {
        if (client) VisitStore();
    };
}

}  // namespace vexa
