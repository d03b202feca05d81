#include "backend/OrvelHTTPManager.h"

#include <algorithm>

#include "backend/GameConfig.h"
#include "core/flow/TransitionManager.h"
#include "core/ports/BuiltInServer.h"
#include "core/ports/SignedInPlayer.h"
#include "core/values/Constants.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/TheOne.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Application.h"
#include "engine/base/Preferences.h"

namespace vexa {

static const RegisterComponent<OrvelHTTPManager> registered("OrvelHTTPManager");

static constexpr double HandshakeTimeOut = 15;  // seconds
static constexpr double LongestLastWait = 1;    // seconds for each open call when the game ends
static constexpr int Retries = 5;               // of a call that got no answer
static constexpr float PostRetryDelay = 0.2f;   // seconds
static constexpr float GetRetryDelay = 0.1f;    // seconds
static constexpr float CutOffDelay = 1;         // seconds between attempts while the server is away

// Calls that the game makes by itself: nobody waits for their answers.
static constexpr std::string_view Unasked[] = {
    Endpoints::SYNC_PLAYER,       Endpoints::EVENT_GET_EVENTS,
    Endpoints::EVENT_SEND_GHOST,  Endpoints::RIVAL_GET,
    Endpoints::MAILBOX_CLAIM,     Endpoints::MAILBOX_PLAYER_GET,
    Endpoints::BOARD_UPDATE_TASK, Endpoints::CHAT_GET_CHAT,
    Endpoints::SERVICE_ACHIEVE,   Endpoints::SERVICE_ACHIEVEMENTS,
    Endpoints::SERVICE_SCORE,     Endpoints::STORE_RECEIPTS,
};

// Calls that only an account outside the game needs. When the server refuses one of them, that counts as an empty
// answer.
static constexpr std::string_view Extras[] = {
    Endpoints::ORVEL_GET_ACCOUNT, Endpoints::ORVEL_UPDATE_ACCOUNT, Endpoints::ORVEL_UNLINK,
    Endpoints::SERVICE_ACHIEVE,   Endpoints::SERVICE_ACHIEVEMENTS, Endpoints::SERVICE_SCORE,
};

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
    // An earlier version kept the password among the plain preferences.
    if (Preferences::Has(PASSWORD)) {
        SetPassword(Preferences::GetString(PASSWORD));
        Preferences::Delete(PASSWORD);
    }
    return Preferences::GetSecret(PASSWORD);
}
void OrvelHTTPManager::SetPassword(const std::string& password) { Preferences::SetSecret(PASSWORD, password); }

void OrvelHTTPManager::OnFrame() { _notice.Follow(); }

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
        // The built-in server may end just now, with the game that ran it, and another game's server take over.
        co_await Until([] { return Ask<BuiltInServer>().GoOnStarting(); });
        if (const std::string why = Ask<BuiltInServer>().Trouble(); !why.empty()) {
            OnFailedConnection(_notice.TellNoServer(why));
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
    const bool isFromGameServer =
        (*answer)->IsSuccess() && json && json.Value["time"].IsInt() && json.Value["cv"].IsObject();
    if (isFromGameServer)
        OnConnected(json.Value);
    else
        OnFailedConnection(_notice.TellNotConnected(**answer, TrustedCertificate.string()));
}

void OrvelHTTPManager::OnConnected(const Json& answer) {
    Constants::SERVER_VERSION = answer["version"].AsString();
    TimeUtils::SaveServerTime(answer["time"].AsInt());
    // The second backend listens beside this server, at a port that only the server can know.
    EnvironmentSetting& settings = EnvironmentSettings::Active();
    const std::int64_t port = answer["backend"].AsInt();
    if (port > 0 && port < 65536 && settings.BackendHost == settings.GameServerHost)
        settings.BackendPort = static_cast<int>(port);
    GameConfig::RemoteSettings.clear();
    for (const auto& [name, value] : answer["settings"].Fields())
        if (value.IsNumber()) GameConfig::RemoteSettings[name] = static_cast<float>(value.AsNumber());
    const Json::List& allowed = answer["cv"]["android"].Items();  // the versions for all devices stand there
    if (std::ranges::any_of(allowed, [](const Json& v) { return v.AsString() == Constants::CLIENT_VERSION; })) {
        OnConnectedEvent(true);
        return;
    }
    // The notice mustn't lie behind the curtain.
    if (TransitionManager* transition = TransitionManager::Instance()) transition->SetCanvasEnabled(false);
    HandleError({"", ServerErrorType::UPDATE_AVAILABLE});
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
    // Without a login the player can't go on, and must be told that the server is lost.
    const bool mayWait = request->Path != Endpoints::LOGIN && !Ask<SignedInPlayer>().Id().empty();
    bool hadNoRoom = false;
    for (int attempt = 0;; ++attempt) {
        const Pending answer = Start(Prepare(*request));
        co_await Until([answer] { return answer->has_value(); });
        const bool isDiskFull = (*answer)->Status == static_cast<int>(StatusCode::UNAVAILABLE);  // the server's
        if (mayWait && isDiskFull) {
            if (!std::exchange(hadNoRoom, true)) NoteFullDisk(*request);
            attempt = -1;  // the server answers: the next attempt is the first one again
            co_await RealSeconds(CutOffDelay);
            continue;
        }
        const HttpState state = (*answer)->State;
        const bool isLate = state == HttpState::TimedOut || state == HttpState::ConnectionTimedOut;
        const bool wantsRetry = state == HttpState::Error || (isLate && mayWait);
        if (!wantsRetry) {
            if (hadNoRoom && std::exchange(_hasNoRoom, false)) _notice.TakeBack();
            OnAnswer(*request, **answer);
            co_return;
        }
        if (attempt == Retries && !mayWait) break;
        // An answer that is late has kept the player waiting already.
        if (attempt == Retries || (attempt == 0 && isLate))
            NoteLoss(*request, isLate ? ServerErrorType::TIMEOUT : ServerErrorType::MISC);
        co_await RealSeconds(attempt >= Retries          ? CutOffDelay
                             : request->Method == "POST" ? PostRetryDelay
                                                         : GetRetryDelay);
    }
    Fail({"Connection lost"});
}

void OrvelHTTPManager::NoteLoss(const Request& request, ServerErrorType code) {
    const bool isNew = !std::exchange(_isCutOff, true);
    if (isNew) LogWarning("The game server can't be reached: calls wait until it is back");
    if (IsToBeTold(request, isNew)) _notice.TellLost(code);
}

void OrvelHTTPManager::NoteFullDisk(const Request& request) {
    const bool isNew = !std::exchange(_hasNoRoom, true);
    if (isNew) LogWarning("The game server can't save: calls wait until it has room");
    if (IsToBeTold(request, isNew)) _notice.TellFull();
}

// True for the first failure, and again when a call that the player asked for gets no answer.
bool OrvelHTTPManager::IsToBeTold(const Request& request, bool isNew) const {
    return !_notice.IsOpen() && (isNew || std::ranges::find(Unasked, request.Path) == std::end(Unasked));
}

void OrvelHTTPManager::NoteReturn() {
    if (!std::exchange(_isCutOff, false)) return;
    Log("The game server is back");
    _notice.TakeBack();
}

void OrvelHTTPManager::OnAnswer(Request& request, const HttpAnswer& answer) {
    if (answer.State == HttpState::Aborted) return;
    if (answer.State != HttpState::Finished) {
        Log("Connection timed out " + request.Path);
        return Fail({"", ServerErrorType::TIMEOUT, static_cast<int>(StatusCode::TIMEOUT)});
    }
    NoteReturn();
    ParsedJson json = ParseJson(answer.Body);
    if (answer.IsSuccess() && json) {
        try {
            if (request.Answered) request.Answered(std::move(json.Value));
        } catch (const std::exception& failure) {
            LogError(request.Path + ": " + failure.what());
            Fail({failure.what()});
        }
        return;
    }
    Error error{json.Value["message"].AsString(), ServerErrorType::MISC, answer.Status};
    if (json.Value["errorType"].IsInt())
        error.ErrorType = static_cast<ServerErrorType>(json.Value["errorType"].AsInt());
    LogWarning(request.Path + ": " + (json ? error.Message : "an answer that can't be read"));
    const bool mayNotPlay =
        error.ErrorType == ServerErrorType::TOKEN_EXPIRED || error.ErrorType == ServerErrorType::UPDATE_AVAILABLE;
    if (!mayNotPlay && std::ranges::find(Extras, request.Path) != std::end(Extras)) {
        if (request.Answered) request.Answered(Json());
        return;
    }
    if (error.ErrorType == ServerErrorType::PLAYER) OnRecordRefused();
    Fail(error);
}

void OrvelHTTPManager::Fail(const Error& error) {
    AbandonCalls();
    // A call that is tried again behind an open notice needs no second notice.
    if (!_notice.StopsHim()) HandleError(error);
    OnCallsLost();
}

void OrvelHTTPManager::AbandonCalls() {
    StopAllRoutines();  // also the RunLane whose call has led here: it doesn't come back to its lane
    for (const auto& call : _calls) call->Abort();
    _lanes.clear();
}

void OrvelHTTPManager::OnDestroyed() { AbandonCalls(); }

void OrvelHTTPManager::HandleError(const Error& error) { _notice.TellRefusal(error); }
void OrvelHTTPManager::OpenStore() { Application::OpenUrl(StoreAddress()); }

}  // namespace vexa
