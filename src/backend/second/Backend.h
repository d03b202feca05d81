#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "backend/second/CachedItem.h"
#include "backend/second/HttpRequest.h"
#include "core/ports/StartUp.h"
#include "core/values/MonoSingleton.h"
#include "engine/scene/Signal.h"
#include "protocol/BackendRecords.h"

namespace vexa {

// The last answers of the second backend, kept between runs of the game.
struct BackendData {
    std::optional<vexa::User> User;
    std::optional<EventResponse> Events;

    static void Describe(auto& type) {
        type.Field("User", &BackendData::User);
        type.Field("Events", &BackendData::Events);
    }
};

// The one client of the second backend: highscores, rankings and the events of featured cars. It logs in by itself as
// soon as the player is known, and tries again when that fails. The game needn't wait for it: the career goes on
// without such a backend.
class Backend : public MonoSingleton<Backend> {
public:
    using HttpRequest = second::HttpRequest;
    using Callback = HttpRequest::Callback;

    static constexpr const char* LoginPath = "/user/login";

    static inline Signal<bool> OnLogin;  // false when the login has failed
    static inline Signal<HttpRequest&> OnResponse;
    static inline Signal<> OnUnauthorized;             // the login no longer holds; OnFrame logs in again
    static inline Signal<VersionType> OnVersionCheck;  // sent only when the game isn't up to date
    // Sends `Me` when the backend has told which id the player has there.
    static inline Signal<const User&> OnProfile;

    bool IsLoggingIn = false;
    bool HasLoggedIn = false;
    bool IsOnline = false;  // the last call got an answer
    User Me;                // the player, as the backend was last told of him

    static std::string BaseUrl();
    bool IsRequesting() const { return !_activeRequests.empty(); }
    // Seconds after the last call until OnlineCheck asks whether the backend still answers.
    double OnlineCheckInterval() const { return IsOnline ? 5 : 1; }

    // Makes a request, and leaves it to the caller to start it. Before the login, only LoginPath can be requested: for
    // any other path, this returns null and never calls the callback. `isCached` says that an answer from the last half
    // minute will do. If there is such an answer, the callback gets it at once. The returned request is then already
    // done, and mustn't be started.
    std::shared_ptr<HttpRequest> Request(const std::string& method, const std::string& path, Callback callback,
                                         bool isCached = false);

    void OnlineCheck();
    void Login();
    // The callbacks of FetchProfile and GetEvents get null when there is no answer that can be read.
    void FetchProfile(std::function<void(const ProfileResponse*)> callback);
    void UpdateProfile(const ProfileUpdatePost& data, Callback callback);
    void GetServers(Callback callback);  // tells where the relays are
    void PostHighscore(const HighscorePost& data, Callback callback);
    // The calls that begin with "List" ask for `count` rows of a ranking. The rows begin at the top, or, with "AtMe",
    // lie around the player's own row; `start` moves them that many rows further down. `filter` names one of the
    // leaderboard's rankings. An empty `country` stands for all countries.
    void ListHighscores(const std::string& leaderboard, const std::string& country, const std::string& filter,
                        int start, int count, Callback callback);
    void ListHighscoresAtMe(const std::string& leaderboard, const std::string& country, const std::string& filter,
                            int start, int count, Callback callback);
    void GetHighscoreMetadata(int highscoreId, Callback callback);
    void ListRanks(const std::string& country, int start, int count, Callback callback);
    void ListRanksAtMe(const std::string& country, int start, int count, Callback callback);
    void GetEvents(std::function<void(const EventResponse*)> callback);

    // Asks for the player's id at the backend, and sends his profile.
    void FetchAndUpdateProfile();
    // Calls FetchAndUpdateProfile when the player's name, avatar, country or car trophies have changed.
    void CheckProfile();
    // False until the player's record is there: before that, he has no profile that could be sent.
    static bool IsProfileReady();

    const BackendData& Data();
    void Load();
    void Save();

    void OnAwake() override { Load(); }
    void OnFrame() override;

    // Reads the answer to a request as a T. Null when the request has failed, or when its answer isn't a T.
    template <class T>
    static std::unique_ptr<T> Read(const HttpRequest& request) {
        const ParsedJson json = ParseJson(request.ResponseString);
        auto record = std::make_unique<T>();
        Problems problems;
        FromJson(json.Value, *record, &problems);
        const bool isRecord = json && json.Value.IsObject() && problems.empty();
        return request.IsSuccess() && isRecord ? std::move(record) : nullptr;
    }

private:
    void Get(const std::string& path, Callback callback);
    template <class T>
    void Post(const std::string& path, const T& record, Callback callback);
    void OnFinished(HttpRequest& request, const Callback& callback);
    void OnLoginAnswer(const HttpRequest& request);
    static void PrintLog(const HttpRequest& request);
    static const std::string& GetPassword();

    // Moments are seconds of RunningTime. At first they lie long ago.
    double _lastLogin = -86400;  // when the last login was tried
    double _loginWait = 1;       // seconds from the last try to the next
    double _lastOnlineCheck = -86400;
    bool _isDoingOnlineCheck = false;

    std::vector<const HttpRequest*> _activeRequests;
    std::map<std::string, CachedItem<std::shared_ptr<HttpRequest>>> _responseCache;  // by path

    BackendData _data;
    std::string _savedText;  // what the file of _data holds; the file is written only when this changes
};

}  // namespace vexa
