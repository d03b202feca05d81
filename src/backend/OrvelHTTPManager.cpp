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

static constexpr double HandshakeTimeOut = 15;  // seconds, for the first call to a server
static constexpr double LongestLastWait = 1;    // seconds for each open call when the game ends
// A call that gets no answer is sent again this often, after a short delay. Then the server counts as lost.
static constexpr int Retries = 5;
static constexpr float PostRetryDelay = 0.2f;  // seconds
static constexpr float GetRetryDelay = 0.1f;   // seconds
static constexpr float CutOffDelay = 1;        // seconds between attempts while the server is lost or can't save

// Calls that the game makes by itself: the player doesn't wait for their answers.
static constexpr std::string_view Unasked[] = {
    Endpoints::SYNC_PLAYER,       Endpoints::EVENT_GET_EVENTS,
    Endpoints::EVENT_SEND_GHOST,  Endpoints::RIVAL_GET,
    Endpoints::MAILBOX_CLAIM,     Endpoints::MAILBOX_PLAYER_GET,
    Endpoints::BOARD_UPDATE_TASK, Endpoints::CHAT_GET_CHAT,
    Endpoints::SERVICE_ACHIEVE,   Endpoints::SERVICE_ACHIEVEMENTS,
    Endpoints::SERVICE_SCORE,     Endpoints::STORE_RECEIPTS,
};

// Calls that only an account outside the game needs. The game can do without them: when the server refuses one, that
// counts as an empty answer.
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

static bool IsAmong(const auto& paths, const std::string& path) {
    return std::ranges::find(paths, path) != std::end(paths);
}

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

void OrvelHTTPManager::OnFrame() { _notice.OnFrame(); }

void OrvelHTTPManager::Init() { Start(Connect()); }

Routine OrvelHTTPManager::Connect() {
    Pending pending;
    for (int attempt = 0; attempt <= Retries; ++attempt) {
        // The games on one machine share a server. When the game that runs it ends, another game takes over.
        co_await Until([] { return Ask<BuiltInServer>().GoOnStarting(); });
        if (const std::string why = Ask<BuiltInServer>().Trouble(); !why.empty()) {
            OnFailedConnection(_notice.TellNoServer(why));
            co_return;
        }
        _server = EnvironmentSettings::Active().GameServerAddress();
        HttpRequest request;
        request.Url = _server + TEST_CONNECTION;
        request.TimeOut = request.ConnectTimeOut = HandshakeTimeOut;
        pending = StartTransfer(std::move(request));
        co_await Until([pending] { return pending->has_value(); });
        const bool isUnreachable = (*pending)->State == HttpState::Error;
        if (!isUnreachable) break;
        co_await RealSeconds(GetRetryDelay);
    }

    const HttpAnswer& answer = **pending;
    const ParsedJson json = ParseJson(answer.Body);
    const bool isFromGameServer =
        answer.IsSuccess() && json && json.Value["time"].IsInt() && json.Value["cv"].IsObject();
    if (isFromGameServer)
        OnConnected(json.Value);
    else
        OnFailedConnection(_notice.TellNotConnected(answer, TrustedCertificate.string()));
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

    // "cv" lists the versions of the game that may play. Its list "android" holds for all devices.
    const Json::List& allowed = answer["cv"]["android"].Items();
    const bool mayPlay = std::ranges::any_of(
        allowed, [](const Json& version) { return version.AsString() == Constants::CLIENT_VERSION; });
    if (mayPlay) {
        OnConnectedEvent(true);
        return;
    }
    // The notice mustn't lie behind the curtain.
    if (TransitionManager* transition = TransitionManager::Instance()) transition->SetCanvasEnabled(false);
    HandleError({"", ServerErrorType::UPDATE_AVAILABLE});
}

// Gives a number, "$id", to an object and to each object inside it, in the order in which they are written. The format
// of calls asks for these numbers. `last` is the last one that was given.
static void NumberObjects(Json& json, int& last) {
    if (json.IsArray())
        for (Json& item : json.Items()) NumberObjects(item, last);
    if (!json.IsObject()) return;
    Json::Members& members = json.Fields();
    members.insert(members.begin(), {"$id", Json(std::to_string(++last))});
    for (auto& [name, value] : members) NumberObjects(value, last);
}

// In a record, every object gets a number. In any other body, only the outermost object gets one.
std::string OrvelHTTPManager::Numbered(Json body, bool isRecord) {
    int last = 0;
    if (isRecord)
        NumberObjects(body, last);
    else
        body.Fields().insert(body.Fields().begin(), {"$id", "1"});
    return body.Text();
}

void OrvelHTTPManager::Send(Request request) {
    auto& lane = _lanes[request.Path];
    lane.push_back(std::make_shared<Request>(std::move(request)));
    const bool wasEmpty = lane.size() == 1;
    if (wasEmpty) Start(RunLane(lane.front()->Path));
}

Routine OrvelHTTPManager::RunLane(std::string path) {
    auto& lane = _lanes[path];
    while (!lane.empty()) {
        co_await Run(lane.front());
        lane.pop_front();
    }
}

Routine OrvelHTTPManager::Run(std::shared_ptr<Request> request) {
    // A player who isn't logged in can't go on without the server. So his call fails when the server is lost.
    const bool mayWait = request->Path != Endpoints::LOGIN && !Ask<SignedInPlayer>().Id().empty();
    bool hasMetFullDisk = false;
    int failures = 0;  // attempts in a row that got no answer
    while (true) {
        const Pending pending = StartTransfer(Prepare(*request));
        co_await Until([pending] { return pending->has_value(); });
        const HttpAnswer& answer = **pending;

        const bool isServersDiskFull = answer.Status == static_cast<int>(StatusCode::UNAVAILABLE);
        if (isServersDiskFull && mayWait) {
            NoteReturn();  // the server has answered
            if (!hasMetFullDisk) NoteFullDisk(*request);
            hasMetFullDisk = true;
            failures = 0;
            co_await RealSeconds(CutOffDelay);
            continue;
        }

        const bool isLate = answer.State == HttpState::TimedOut || answer.State == HttpState::ConnectionTimedOut;
        const bool isToBeRepeated = answer.State == HttpState::Error || (isLate && mayWait);
        if (!isToBeRepeated) {
            if (hasMetFullDisk) NoteRoom();
            OnAnswer(*request, answer);
            co_return;
        }

        ++failures;
        const bool isServerLost = failures > Retries;
        if (isServerLost && !mayWait) {
            Fail({"Connection lost"});
            co_return;
        }
        // The player is told when the last retry has failed. He is told at once when the first attempt has timed out,
        // because that takes long already.
        const bool hasLastRetryFailed = failures == Retries + 1, hasFirstTimedOut = failures == 1 && isLate;
        if (hasLastRetryFailed || hasFirstTimedOut)
            NoteLoss(*request, isLate ? ServerErrorType::TIMEOUT : ServerErrorType::MISC);
        const float shortDelay = request->Method == "POST" ? PostRetryDelay : GetRetryDelay;
        co_await RealSeconds(isServerLost ? CutOffDelay : shortDelay);
    }
}

bool OrvelHTTPManager::SendAndWait(const Request& request) {
    for (const auto& call : _calls) call->Wait(LongestLastWait);
    StartTransfer(Prepare(request));
    const auto& lastCall = _calls.back();  // StartTransfer has just put it there
    return lastCall->Wait(LongestLastWait);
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

// Sends a request, and adds the call to `_calls`.
OrvelHTTPManager::Pending OrvelHTTPManager::StartTransfer(HttpRequest request) {
    request.TrustedCertificate = TrustedCertificate;
    request.LongestAnswer = LongestAnswer;
    auto answer = std::make_shared<std::optional<HttpAnswer>>();
    std::erase_if(_calls, [](const auto& call) { return call->IsDone(); });
    _calls.push_back(Http::Send(std::move(request), [answer](const HttpAnswer& came) { *answer = came; }));
    return answer;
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
    OnRefusal(request, error);
}

void OrvelHTTPManager::OnRefusal(Request& request, const Error& error) {
    const bool mayPlayOn =
        error.ErrorType != ServerErrorType::TOKEN_EXPIRED && error.ErrorType != ServerErrorType::UPDATE_AVAILABLE;
    if (mayPlayOn && IsAmong(Extras, request.Path)) {
        if (request.Answered) request.Answered(Json());
        return;
    }
    const bool isRecordRefused = error.ErrorType == ServerErrorType::PLAYER;
    if (isRecordRefused) OnRecordRefused();
    Fail(error);
}

void OrvelHTTPManager::Fail(const Error& error) {
    AbandonCalls();
    // Callers may ask again while a notice already stops the player. He needs no second one.
    if (!_notice.StopsHim()) HandleError(error);
    OnCallsLost();
}

void OrvelHTTPManager::AbandonCalls() {
    // This also stops the RunLane whose failed call has led here, so it doesn't touch its lane again.
    StopAllRoutines();
    for (const auto& call : _calls) call->Abort();
    _lanes.clear();
    _hasNoRoom = false;  // no call waits for room any more
}

void OrvelHTTPManager::NoteLoss(const Request& request, ServerErrorType code) {
    const bool isNew = !_isCutOff;
    _isCutOff = true;
    if (isNew) LogWarning("The game server can't be reached: calls wait until it is back");
    if (IsToBeTold(request, isNew)) _notice.TellLost(code);
}

void OrvelHTTPManager::NoteReturn() {
    if (!_isCutOff) return;
    _isCutOff = false;
    Log("The game server is back");
    _notice.TakeBack();
}

void OrvelHTTPManager::NoteFullDisk(const Request& request) {
    const bool isNew = !_hasNoRoom;
    _hasNoRoom = true;
    if (isNew) LogWarning("The game server can't save: calls wait until it has room");
    if (IsToBeTold(request, isNew)) _notice.TellFull();
}

void OrvelHTTPManager::NoteRoom() {
    if (!_hasNoRoom) return;
    _hasNoRoom = false;
    _notice.TakeBack();
}

// The player is told when the trouble begins, and again when he asks for something and gets no answer.
bool OrvelHTTPManager::IsToBeTold(const Request& request, bool isNew) const {
    const bool hasAskedForIt = !IsAmong(Unasked, request.Path);
    return !_notice.IsOpen() && (isNew || hasAskedForIt);
}

void OrvelHTTPManager::OnDestroyed() { AbandonCalls(); }

void OrvelHTTPManager::HandleError(const Error& error) { _notice.TellRefusal(error); }
void OrvelHTTPManager::OpenStore() { Application::OpenUrl(StoreAddress()); }

}  // namespace vexa
