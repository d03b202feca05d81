#include "backend/OrvelHTTPManager.h"

#include <algorithm>

#include "core/flow/MainController.h"
#include "core/popups/PopupNotification.h"
#include "core/ports/BuiltInServer.h"
#include "core/ports/SignedInPlayer.h"
#include "core/values/Constants.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/Gval.h"
#include "core/values/TheOne.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/base/Preferences.h"
#include "engine/ui/text/Text.h"

namespace vexa {

static const RegisterComponent<OrvelHTTPManager> registered("OrvelHTTPManager");

static constexpr double HandshakeTimeOut = 15;
static constexpr double LongestLastWait = 1;
static constexpr int Retries = 5;
static constexpr float PostRetryDelay = 0.2f;
static constexpr float GetRetryDelay = 0.1f;
static constexpr float CutOffDelay = 1;

// What the game asks by itself: nobody waits for an answer.
static constexpr std::string_view Unasked[] = {
    Endpoints::SYNC_PLAYER,       Endpoints::EVENT_GET_EVENTS,
    Endpoints::EVENT_SEND_GHOST,  Endpoints::RIVAL_GET,
    Endpoints::MAILBOX_CLAIM,     Endpoints::MAILBOX_PLAYER_GET,
    Endpoints::BOARD_UPDATE_TASK, Endpoints::CHAT_GET_CHAT,
    Endpoints::SERVICE_ACHIEVE,   Endpoints::SERVICE_ACHIEVEMENTS,
    Endpoints::SERVICE_SCORE,     Endpoints::STORE_RECEIPTS,
};

// What a login outside the game adds to it: when the server fails there, it counts as an empty answer.
static constexpr std::string_view Extras[] = {
    Endpoints::ORVEL_GET_ACCOUNT, Endpoints::ORVEL_UPDATE_ACCOUNT, Endpoints::ORVEL_UNLINK,
    Endpoints::SERVICE_ACHIEVE,   Endpoints::SERVICE_ACHIEVEMENTS, Endpoints::SERVICE_SCORE,
};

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

std::string OrvelHTTPManager::AuthenticationToken;
std::filesystem::path OrvelHTTPManager::TrustedCertificate;
Signal<bool> OrvelHTTPManager::OnConnectedEvent;
Signal<const std::string&> OrvelHTTPManager::OnFailedConnection;
Signal<> OrvelHTTPManager::OnCallsLost;
Signal<> OrvelHTTPManager::OnRecordRefused;

OrvelHTTPManager* OrvelHTTPManager::Instance() { return FindTheOne<OrvelHTTPManager>(); }

std::string OrvelHTTPManager::PlayerId() { return Preferences::GetString(PLAYERID); }
void OrvelHTTPManager::SetPlayerId(const std::string& id) { Preferences::Set(PLAYERID, id); }

std::string OrvelHTTPManager::Password() {
    // An earlier version kept it among the plain preferences.
    if (Preferences::Has(PASSWORD)) {
        SetPassword(Preferences::GetString(PASSWORD));
        Preferences::Delete(PASSWORD);
    }
    return Preferences::GetSecret(PASSWORD);
}
void OrvelHTTPManager::SetPassword(const std::string& password) { Preferences::SetSecret(PASSWORD, password); }

static void SoftReset() {
    if (MainController* controller = MainController::Instance()) controller->SoftReset();
}

void OrvelHTTPManager::SetTrouble(std::string title, std::string message, ServerErrorType code,
                                  std::function<void()> acknowledge) {
    PopupNotificationContent content;
    content.Type = PopupNotifications::Error;
    content.Title = std::move(title);
    content.Message = std::move(message);
    content.AcknowledgementAction = [self = Ref<OrvelHTTPManager>(this), acknowledge = std::move(acknowledge)] {
        if (self) self->_trouble.reset();
        if (acknowledge) acknowledge();
    };
    content.ErrorType = static_cast<int>(code);
    _trouble = {.Content = std::move(content)};
}

void OrvelHTTPManager::ShowError(std::string title, std::string message, ServerErrorType code,
                                 std::function<void()> acknowledge, std::function<void()> retry) {
    if (!Files::CanKeepData()) {
        title = Localization::Translate(DiskTitle);
        message = Localization::Translate(DiskDescription);
    }
    SetTrouble(title, message, code, std::move(acknowledge));
    _trouble->Content.RetryAction = std::move(retry);
    TellTrouble();
    if (!_trouble->ShownBy) LogError(title + ": " + message);
}

void OrvelHTTPManager::TellTrouble() {
    if (ShowPopupNotification(_trouble->Content, PopupPriority::Error)) _trouble->ShownBy = PopUpManager::Instance();
}

void OrvelHTTPManager::OnFrame() {
    if (!_trouble || _trouble->ShownBy || !PopUpManager::Instance()) return;
    const std::string& scene = World::Instance().SceneName();
    const bool isRacing = scene == Gval::RaceSceneName || scene == Gval::QuickRaceSceneName;
    if (_trouble->IsLost ? scene == Gval::MenuSceneName : !(_trouble->IsElsewhere && isRacing)) TellTrouble();
}

OrvelHTTPManager::Pending OrvelHTTPManager::Start(HttpRequest request) {
    request.TrustedCertificate = TrustedCertificate;
    request.LongestAnswer = LongestAnswer;
    auto answer = std::make_shared<std::optional<HttpAnswer>>();
    std::erase_if(_calls, [](const auto& call) { return call->IsDone(); });
    _calls.push_back(Http::Send(std::move(request), [answer](const HttpAnswer& came) { *answer = came; }));
    return answer;
}

void OrvelHTTPManager::Init() { Start(Initialize()); }

Routine OrvelHTTPManager::Initialize() {
    Pending answer;
    for (int attempt = 0; attempt <= Retries; ++attempt) {
        // A server may end just now, with the game that ran it, and another one take over.
        co_await Until([] { return Ask<BuiltInServer>().IsUp(); });
        if (const std::string why = Ask<BuiltInServer>().Trouble(); !why.empty()) {
            OnNoServer(why);
            co_return;
        }
        _server = EnvironmentSettings::Active().GameServerAddress();
        HttpRequest request;
        request.Url = _server + TEST_CONNECTION;
        request.TimeOut = request.ConnectTimeOut = HandshakeTimeOut;
        answer = Start(std::move(request));
        co_await Until([answer] { return answer->has_value(); });
        if ((*answer)->State != HttpState::Error) break;
        co_await RealSeconds(GetRetryDelay);
    }

    const ParsedJson json = ParseJson((*answer)->Body);
    if ((*answer)->State != HttpState::Finished)
        OnNotConnected(**answer);
    else if (!(*answer)->IsSuccess() || !json || !json.Value["time"].IsInt() || !json.Value["cv"].IsObject())
        OnNotConnected({.State = HttpState::Aborted});
    else
        OnConnected(json.Value);
}

void OrvelHTTPManager::OnConnected(const Json& answer) {
    Constants::SERVER_VERSION = answer["version"].AsString();
    TimeUtils::SaveServerTime(answer["time"].AsInt());
    // The second backend listens beside this server, at a port that only the server can know.
    EnvironmentSetting& settings = EnvironmentSettings::Active();
    const std::int64_t port = answer["backend"].AsInt();
    if (port > 0 && port < 65536 && settings.BackendHost == settings.GameServerHost)
        settings.BackendPort = static_cast<int>(port);
    const Json::List& allowed = answer["cv"]["android"].Items();
    if (std::ranges::any_of(allowed, [](const Json& v) { return v.AsString() == Constants::CLIENT_VERSION; })) {
        OnConnectedEvent(true);
        return;
    }
    if (TransitionManager* transition = TransitionManager::Instance()) transition->SetCanvasEnabled(false);
    HandleError({"", ServerErrorType::UPDATE_AVAILABLE});
}

void OrvelHTTPManager::OnNotConnected(const HttpAnswer& answer) {
    const bool unreachable = answer.State == HttpState::Error;
    const std::string title = Localization::Translate(unreachable ? MaintenanceTitle : GenericTitle);
    const std::string message =
        answer.IsUntrusted && !TrustedCertificate.empty()
            ? Localization::Translate(CertificateDescription, TrustedCertificate.string())
            : Localization::Translate(unreachable ? MaintenanceDescription : GenericDescription);
    if (TransitionManager* transition = TransitionManager::Instance()) transition->SetCanvasEnabled(false);
    ShowError(title, message,
              answer.State == HttpState::ConnectionTimedOut ? ServerErrorType::TIMEOUT : ServerErrorType::NONE,
              unreachable ? &Application::Quit : &SoftReset, unreachable ? &SoftReset : nullptr);
    OnFailedConnection(message);
}

void OrvelHTTPManager::OnNoServer(const std::string& why) {
    const std::string message = Localization::Translate(NoServerDescription) + "\n\n" + why;
    if (TransitionManager* transition = TransitionManager::Instance()) transition->SetCanvasEnabled(false);
    ShowError(Localization::Translate(NoServerTitle), message, ServerErrorType::NONE, &Application::Quit);
    OnFailedConnection(message);
}

// Every object of a record carries its number, in the order of writing.
static void NumberObjects(Json& json, int& last) {
    if (json.IsArray())
        for (Json& item : json.Items()) NumberObjects(item, last);
    if (!json.IsObject()) return;
    Json::Members& members = json.Fields();
    members.insert(members.begin(), {"$id", Json(std::to_string(++last))});
    for (auto& [name, value] : members) NumberObjects(value, last);
}

std::string OrvelHTTPManager::Body(Json wrapped, bool isRecord) {
    int last = 0;
    if (isRecord)
        NumberObjects(wrapped, last);
    else
        wrapped.Fields().insert(wrapped.Fields().begin(), {"$id", "1"});
    return wrapped.Text();
}

void OrvelHTTPManager::Send(Request request) {
    auto& lane = _lanes[request.Path];
    lane.push_back(std::make_shared<Request>(std::move(request)));
    if (lane.size() == 1) Start(RunLane(lane.front()->Path));
}

HttpRequest OrvelHTTPManager::Prepare(const Request& request) const {
    HttpRequest http;
    http.Url = _server + request.Path;
    http.Method = request.Method;
    http.Body = request.Body;
    http.TimeOut = CallTimeOut;
    http.Headers = {{"Content-Type", "application/json"}, {"x-client-version", std::string(Constants::CLIENT_VERSION)}};
    if (!AuthenticationToken.empty()) http.Headers.emplace_back("x-access-token", AuthenticationToken);
    return http;
}

bool OrvelHTTPManager::SendAndWait(const Request& request) {
    for (const auto& call : _calls) call->Wait(LongestLastWait);
    Start(Prepare(request));
    return _calls.back()->Wait(LongestLastWait);
}

Routine OrvelHTTPManager::RunLane(std::string path) {
    auto& lane = _lanes[path];
    while (!lane.empty()) {
        co_await Run(lane.front());
        lane.pop_front();
    }
}

Routine OrvelHTTPManager::Run(std::shared_ptr<Request> request) {
    const bool mayWait = request->Path != Endpoints::LOGIN && !Ask<SignedInPlayer>().Id().empty();
    bool wasRefused = false;
    for (int attempt = 0;; ++attempt) {
        const Pending answer = Start(Prepare(*request));
        co_await Until([answer] { return answer->has_value(); });
        if (mayWait && (*answer)->Status == static_cast<int>(StatusCode::UNAVAILABLE)) {
            if (!std::exchange(wasRefused, true)) RunOutOfRoom(*request);
            attempt = -1;
            co_await RealSeconds(CutOffDelay);
            continue;
        }
        const HttpState state = (*answer)->State;
        const bool isLate = state == HttpState::TimedOut || state == HttpState::ConnectionTimedOut;
        if (state != HttpState::Error && !(isLate && mayWait)) {
            if (wasRefused) _hasNoRoom = false;
            OnAnswer(*request, **answer);
            co_return;
        }
        if (attempt == Retries && !mayWait) break;
        if (attempt == Retries || (attempt == 0 && isLate))
            CutOff(*request, isLate ? ServerErrorType::TIMEOUT : ServerErrorType::MISC);
        co_await RealSeconds(attempt >= Retries          ? CutOffDelay
                             : request->Method == "POST" ? PostRetryDelay
                                                         : GetRetryDelay);
    }
    Fail({"Connection lost"});
}

// Told once, and again when something that the player asked for gets no answer.
void OrvelHTTPManager::CutOff(const Request& request, ServerErrorType code) {
    const bool isNew = !std::exchange(_isCutOff, true);
    if (isNew) LogWarning("The game server can't be reached: calls wait until it is back");
    TellThatCallsWait(request, isNew, GenericTitle, LostDescription, code);
}

void OrvelHTTPManager::RunOutOfRoom(const Request& request) {
    const bool isNew = !std::exchange(_hasNoRoom, true);
    if (isNew) LogWarning("The game server can't save: calls wait until it has room");
    TellThatCallsWait(request, isNew, DiskTitle, FullDescription, ServerErrorType::NONE);
}

void OrvelHTTPManager::TellThatCallsWait(const Request& request, bool isNew, const char* title, const char* message,
                                         ServerErrorType code) {
    if (_trouble || (!isNew && std::ranges::find(Unasked, request.Path) != std::end(Unasked))) return;
    SetTrouble(Localization::Translate(title), Localization::Translate(message), code, {});
    _trouble->IsLost = true;
}

void OrvelHTTPManager::Reconnect() {
    if (!std::exchange(_isCutOff, false)) return;
    Log("The game server is back");
    if (_trouble && _trouble->IsLost && !_trouble->ShownBy) _trouble.reset();
}

void OrvelHTTPManager::OnAnswer(Request& request, const HttpAnswer& answer) {
    if (answer.State == HttpState::Aborted) return;
    if (answer.State != HttpState::Finished) {
        Log("Connection timed out " + request.Path);
        return Fail({"", ServerErrorType::TIMEOUT, static_cast<int>(StatusCode::TIMEOUT)});
    }
    Reconnect();
    ParsedJson json = ParseJson(answer.Body);
    if (answer.IsSuccess() && json) try {
            if (request.Answered) request.Answered(std::move(json.Value));
            return;
        } catch (const std::exception& failure) {
            LogError(request.Path + ": " + failure.what());
            return Fail({failure.what()});
        }
    Error error{json.Value["message"].AsString(), ServerErrorType::MISC, answer.Status};
    if (json.Value["errorType"].IsInt())
        error.ErrorType = static_cast<ServerErrorType>(json.Value["errorType"].AsInt());
    LogWarning(request.Path + ": " + (json ? error.Message : "an answer that can't be read"));
    const bool isAboutHim =
        error.ErrorType == ServerErrorType::TOKEN_EXPIRED || error.ErrorType == ServerErrorType::UPDATE_AVAILABLE;
    if (!isAboutHim && std::ranges::find(Extras, request.Path) != std::end(Extras)) {
        if (request.Answered) request.Answered(Json());
        return;
    }
    if (error.ErrorType == ServerErrorType::PLAYER) OnRecordRefused();
    Fail(error);
}

void OrvelHTTPManager::Fail(const Error& error) {
    AbandonCalls();
    // What is tried again behind a notice needs no second one.
    const bool isTold = _trouble && !_trouble->IsLost && (!_trouble->ShownBy || _trouble->ShownBy->ActivePopup());
    if (!isTold) HandleError(error);
    OnCallsLost();
}

void OrvelHTTPManager::AbandonCalls() {
    StopAllRoutines();
    for (const auto& call : _calls) call->Abort();
    _lanes.clear();
}

void OrvelHTTPManager::OnDestroyed() { AbandonCalls(); }

void OrvelHTTPManager::HandleError(const Error& error) {
    if (error.ErrorType == ServerErrorType::TOKEN_EXPIRED) {
        SetTrouble(Localization::Translate(ElsewhereTitle), Localization::Translate(ElsewhereDescription),
                   ServerErrorType::NONE, &SoftReset);
        _trouble->IsElsewhere = true;
        return;
    }
    const int code = static_cast<int>(error.ErrorType);
    const std::string title = Localization::Translate(GenericTitle);
    if (error.ErrorType == ServerErrorType::UPDATE_AVAILABLE)
        ShowError(Localization::Translate(UpdateTitle), Localization::Translate(UpdateDescription),
                  ServerErrorType::NONE, [this] { VisitStore(); });
    else if (error.Status == static_cast<int>(StatusCode::UNAVAILABLE))
        ShowError(Localization::Translate(DiskTitle), Localization::Translate(DiskDescription), ServerErrorType::NONE,
                  &SoftReset);
    else if (error.Status == static_cast<int>(StatusCode::TOO_MANY))
        ShowError(Localization::Translate(CrowdTitle), Localization::Translate(CrowdDescription), ServerErrorType::NONE,
                  &Application::Quit, &SoftReset);
    else if (error.ErrorType == ServerErrorType::LOGIN)
        // The next try would end the same way.
        ShowError(Localization::Translate(LoginTitle), Localization::Translate(LoginDescription), error.ErrorType,
                  &Application::Quit);
    else if (error.ErrorType == ServerErrorType::PLAYER)
        ShowError(Localization::Translate(RefusedTitle), Localization::Translate(RefusedDescription), error.ErrorType,
                  &SoftReset);
    else if ((code > 0 && code < 19) || error.ErrorType == ServerErrorType::TIMEOUT)
        ShowError(title, title, error.ErrorType, &SoftReset);
    else
        ShowError(
            title,
            EnvironmentSettings::Active().IsProduction ? Localization::Translate(GenericDescription) : error.Message,
            error.ErrorType, &SoftReset);
}

static std::string StoreAddress() {
    return std::string(Constants::ORVEL_WEB_HOME) + "store?id=" + std::string(Constants::ANDROID_PACKAGE_NAME);
}

void OrvelHTTPManager::OpenStore() { Application::OpenUrl(StoreAddress()); }

// This version can't go on: the notice comes back when the store has been seen. It names the address then, because no
// browser may have opened, and the player may leave.
void OrvelHTTPManager::VisitStore() {
    OpenStore();
    ShowError(Localization::Translate(UpdateTitle),
              Localization::Translate(UpdateDescription) + "\n\n" + StoreAddress(), ServerErrorType::NONE,
              &Application::Quit, [this] { VisitStore(); });
}

}  // namespace vexa
