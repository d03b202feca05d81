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

// The server to which a call goes. Today one server does the work of both, so `Post` ignores this.
enum class ServerToUse { GAME, ACCOUNT };

// The one client of the game server. A call's callback gets the answer, on the main thread. When the server refuses a
// call, a ServerNotice tells the player, and the callback isn't called. But when the game can do without the answer, no
// notice opens, and the callback gets an empty answer.
//
// When the server can't be reached, or can't save, the player goes on. His calls wait until the server takes them.
class OrvelHTTPManager : public Component {
public:
    static constexpr const char* TEST_CONNECTION = Endpoints::TEST_CONNECTION;
    // The names under which Preferences keep the player's id and password.
    static constexpr const char* PLAYERID = "PLAYERID";
    static constexpr const char* PASSWORD = "PASSWORD";

    static std::string AuthenticationToken;  // of the last login; sent with every call
    // The file with the only certificate that the game accepts from the game server. When this is empty, the game
    // accepts every certificate that the system trusts.
    static std::filesystem::path TrustedCertificate;
    static inline double CallTimeOut = 20;               // seconds
    static inline std::size_t LongestAnswer = 16 << 20;  // bytes
    // One of these two follows on Init, unless this version of the game is too old: then only a notice opens.
    static Signal<bool> OnConnectedEvent;                  // always sent with true
    static Signal<const std::string&> OnFailedConnection;  // sent with the reason, as the player reads it
    // Sent when a call has failed for good: the server has refused it, or has given no answer to a player who isn't
    // logged in yet. All other open calls are given up, too, and their callbacks never run.
    static Signal<> OnCallsLost;
    // Sent before OnCallsLost when the player's record has a fault, for which the server would refuse it each time.
    static Signal<> OnRecordRefused;

    // Null when no scene with a client is loaded.
    static OrvelHTTPManager* Instance();

    // True while the server can't be reached, and calls wait for it.
    bool IsCutOff() const { return _isCutOff; }
    // True while the server answers, but can't save because its disk is full.
    bool HasNoRoom() const { return _hasNoRoom; }

    // Asks the server for its time and whether this version may play.
    void Init();

    template <class TRequest, class TResponse>
    void Post(const std::string& path, const TRequest& item, std::function<void(const Result<TResponse>&)> callback,
              ServerToUse = ServerToUse::GAME) {
        Send({"POST", path, BodyOf(item), Reader<TResponse>(std::move(callback))});
    }
    template <class TResponse>
    void Get(const std::string& path, std::function<void(const Result<TResponse>&)> callback) {
        Send({"GET", path, "", Reader<TResponse>(std::move(callback))});
    }

    // Sends the last call of a session. Waits a short while for the open calls, then for this one. Returns whether the
    // server has answered this one.
    template <class TRequest>
    bool PostAndWait(const std::string& path, const TRequest& item) {
        return SendAndWait({"POST", path, BodyOf(item), {}});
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
        std::function<void(Json)> Answered;  // called with a good answer; null when nobody asks for it
    };

    // The item as the text that a POST sends. The item is either one of the game's records, or a Json object with a few
    // values.
    template <class TRequest>
    static std::string BodyOf(const TRequest& item) {
        const bool isRecord = !std::is_same_v<TRequest, Json>;
        return Numbered(ToJson(PostDataDTO<TRequest>{item}, JsonStyle::Wire), isRecord);
    }
    // Returns the body as text, with a number, "$id", in its outermost object. In a record, every object gets a number.
    // The format of calls asks for them, but the server ignores them.
    static std::string Numbered(Json body, bool isRecord);

    // Turns an answer into the type that the callback takes.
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

    Routine Connect();
    void OnConnected(const Json& answer);

    // Calls to the same path stand in a lane: each waits until the one before it is through. So an earlier save never
    // replaces a later one.
    void Send(Request request);
    Routine RunLane(std::string path);
    // Sends the request, again and again if need be, until the server answers. If the player isn't logged in yet, this
    // gives up after a while.
    Routine Run(std::shared_ptr<Request> request);
    bool SendAndWait(const Request& request);
    HttpRequest Prepare(const Request& request) const;
    // An answer that arrives in a later frame.
    using Pending = std::shared_ptr<std::optional<HttpAnswer>>;
    Pending StartTransfer(HttpRequest request);

    void OnAnswer(Request& request, const HttpAnswer& answer);
    void OnRefusal(Request& request, const Error& error);
    void Fail(const Error& error);
    void AbandonCalls();

    // These set _isCutOff and _hasNoRoom, and open or close the notice about it.
    void NoteLoss(const Request& request, ServerErrorType code);  // the server can't be reached
    void NoteReturn();                                            // the server can be reached again
    void NoteFullDisk(const Request& request);                    // the server can't save, as its disk is full
    void NoteRoom();                                              // the server can save again
    // Whether a notice should open about a trouble that `request` has met. `isNew`: no earlier request has met it.
    bool IsToBeTold(const Request& request, bool isNew) const;

    ServerNotice _notice{*this};
    std::string _server;  // its address, which stands before each path
    bool _isCutOff = false;
    bool _hasNoRoom = false;
    // By path. The first call of each lane is on its way, the others wait for it.
    std::map<std::string, std::deque<std::shared_ptr<Request>>> _lanes;
    // Transfers that may still run, to be waited for or broken off.
    std::vector<std::shared_ptr<HttpCall>> _calls;
};

}  // namespace vexa
