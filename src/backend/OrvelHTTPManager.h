#pragma once

#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>

#include "backend/Result.h"
#include "backend/ServerNotice.h"
#include "engine/net/Http.h"
#include "engine/scene/Signal.h"
#include "protocol/Endpoints.h"

namespace vexa {

// Both are the same server today, so `Post` ignores which one it gets.
enum class ServerToUse { GAME, ACCOUNT };

// The one client of the game server. Every refusal ends in a ServerNotice, unless the game can do without the answer;
// callbacks only see successes, on the main thread. When the server is lost, or can't save, the player goes on: his
// calls wait until it is back.
class OrvelHTTPManager : public Component {
public:
    static constexpr const char* TEST_CONNECTION = Endpoints::TEST_CONNECTION;
    // The names under which Preferences keep the player's id and password.
    static constexpr const char* PLAYERID = "PLAYERID";
    static constexpr const char* PASSWORD = "PASSWORD";

    static std::string AuthenticationToken;  // of the last login; sent with every call
    // The only certificate that the game server may show; the system's authorities when this is empty.
    static std::filesystem::path TrustedCertificate;
    static inline double CallTimeOut = 20;               // seconds
    static inline std::size_t LongestAnswer = 16 << 20;  // bytes
    // One of these two follows on Init. The first is always sent with true, the second with the reason, as the player
    // reads it.
    static Signal<bool> OnConnectedEvent;
    static Signal<const std::string&> OnFailedConnection;
    // Sent when a call was refused. All other calls on their way are given up then: their callbacks never run.
    static Signal<> OnCallsLost;
    // Sent before OnCallsLost when the server finds fault with the player's record, which it would never take.
    static Signal<> OnRecordRefused;

    // Null when no scene with a client is loaded.
    static OrvelHTTPManager* Instance();

    // True while the server can't be reached, and calls wait for it.
    bool IsCutOff() const { return _isCutOff; }
    // True while the server answers, but can't save.
    bool HasNoRoom() const { return _hasNoRoom; }

    // Asks the server for its time and whether this version may play.
    void Init();

    template <class TRequest, class TResponse>
    void Post(const std::string& path, const TRequest& item, std::function<void(const Result<TResponse>&)> callback,
              ServerToUse = ServerToUse::GAME) {
        constexpr bool IsRecord = !std::is_same_v<TRequest, Json>;
        Send({"POST", path, Body(ToJson(PostDataDTO<TRequest>{item}, JsonStyle::Wire), IsRecord),
              Reader<TResponse>(std::move(callback))});
    }
    template <class TResponse>
    void Get(const std::string& path, std::function<void(const Result<TResponse>&)> callback) {
        Send({"GET", path, "", Reader<TResponse>(std::move(callback))});
    }

    // Sends the last call of a session. The game stands still until this call and those on their way are through, or a
    // short while has passed. True when this one was answered.
    template <class TRequest>
    bool PostAndWait(const std::string& path, const TRequest& item) {
        constexpr bool IsRecord = true;
        return SendAndWait({"POST", path, Body(ToJson(PostDataDTO<TRequest>{item}, JsonStyle::Wire), IsRecord), {}});
    }

    void HandleError(const Error& error);  // shows a ServerNotice about it
    void OpenStore();                      // the game's page, in the browser

    // The account that this device plays; empty when there is none yet.
    static std::string PlayerId();
    static void SetPlayerId(const std::string& id);
    static std::string Password();
    static void SetPassword(const std::string& password);

    void OnFrame() override;
    void OnDestroyed() override;

    static void Describe(auto&) {}

private:
    struct Request {
        std::string Method, Path, Body;
        std::function<void(Json)> Answered;
    };

    template <class TResponse>
    static std::function<void(Json)> Reader(std::function<void(const Result<TResponse>&)> callback) {
        if (!callback) return {};
        return [callback = std::move(callback)](Json json) {
            Result<TResponse> result;
            FromJson(json, result.Data, &result.Unreadable);
            result.Answer = std::move(json);
            callback(result);
        };
    }
    // The text of the wrapped item. Each object in a record gets a number, "$id".
    static std::string Body(Json wrapped, bool isRecord);

    void Send(Request request);
    bool SendAndWait(const Request& request);
    HttpRequest Prepare(const Request& request) const;
    Routine Initialize();
    Routine RunLane(std::string path);  // see `_lanes`
    // Sends the request until it gets an answer, or may wait no longer for one.
    Routine Run(std::shared_ptr<Request> request);
    void OnConnected(const Json& answer);
    void OnAnswer(Request& request, const HttpAnswer& answer);
    void Fail(const Error& error);
    // The server is lost, can't save, or is back: what that changes here, and what the player is told.
    void NoteLoss(const Request& request, ServerErrorType code);
    void NoteFullDisk(const Request& request);
    bool IsToBeTold(const Request& request, bool isNew) const;  // `isNew`: the trouble has just begun
    void NoteReturn();
    void AbandonCalls();
    // An answer that arrives in a later frame.
    using Pending = std::shared_ptr<std::optional<HttpAnswer>>;
    Pending Start(HttpRequest request);
    using Component::Start;  // for routines

    ServerNotice _notice{*this};
    std::string _server;
    bool _isCutOff = false;
    bool _hasNoRoom = false;
    // Calls on their way, by path: each waits for the one before it, so that an earlier save never replaces a later
    // one.
    std::map<std::string, std::deque<std::shared_ptr<Request>>> _lanes;
    std::vector<std::shared_ptr<HttpCall>> _calls;  // open transfers, to be waited for or broken off
};

}  // namespace vexa
