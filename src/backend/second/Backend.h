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

// What the client keeps between runs of the game.
struct BackendData {
    std::optional<vexa::User> User;
    std::optional<EventResponse> Events;

    static void Describe(auto& type) {
        type.Field("User", &BackendData::User);
        type.Field("Events", &BackendData::Events);
    }
};

// The one client of the second backend: highscores, rankings and the featured-car events. Nobody has to wait for it:
// while there is no such backend, the career goes on without a login there.
class Backend : public MonoSingleton<Backend> {
public:
    using HttpRequest = second::HttpRequest;
    using Callback = HttpRequest::Callback;
    using Text = const std::string&;

    static constexpr const char* LoginPath = "/user/login";

    static inline Signal<bool> OnLogin;  // false when it has failed
    static inline Signal<HttpRequest&> OnResponse;
    static inline Signal<> OnUnauthorized;
    static inline Signal<VersionType> OnVersionCheck;  // sent only when the game isn't up to date
    // The player, as the second backend knows him.
    static inline Signal<const User&> OnProfile;

    bool IsOnline = false;  // the last call got an answer
    bool IsLoggingIn = false;
    bool HasLoggedIn = false;
    User Me;  // the player, as the backend was last told of him

    static std::string BaseUrl();
    bool IsRequesting() const { return !_activeRequests.empty(); }
    double OnlineCheckInterval() const { return IsOnline ? 5 : 1; }  // seconds

    // Makes a request, which the caller starts. Null before the login; the callback isn't called then. With `isCached`,
    // an answer of the last half minute will do: then the callback is called at once, and the request is already done.
    std::shared_ptr<HttpRequest> Request(Text method, Text path, Callback callback, bool isCached = false);

    void OnlineCheck();
    void Login();
    void FetchProfile(std::function<void(const ProfileResponse*)> callback);
    void UpdateProfile(const ProfileUpdatePost& data, Callback callback);
    void GetServers(Callback callback);
    void PostHighscore(const HighscorePost& data, Callback callback);
    void ListHighscores(Text leaderboard, Text country, Text filter, int start, int count, Callback callback);
    void ListHighscoresAtMe(Text leaderboard, Text country, Text filter, int start, int count, Callback callback);
    void GetHighscoreMetadata(int highscoreId, Callback callback);
    void ListRanks(Text country, int start, int count, Callback callback);
    void ListRanksAtMe(Text country, int start, int count, Callback callback);
    // The callback gets null when there is no answer that can be read; so does that of FetchProfile.
    void GetEvents(std::function<void(const EventResponse*)> callback);

    void FetchAndUpdateProfile();
    // Sends the player's profile again when his name, his car's trophies or the like have changed.
    void CheckProfile();
    static bool IsProfileReady();  // false until the player's record is there

    const BackendData& Data();
    void Load();
    void Save();

    void OnAwake() override { Load(); }
    void OnFrame() override;

    // Null when the answer isn't a T.
    template <class T>
    static std::unique_ptr<T> Read(const HttpRequest& request) {
        const ParsedJson json = ParseJson(request.ResponseString);
        auto record = std::make_unique<T>();
        Problems problems;
        FromJson(json.Value, *record, &problems);
        return request.IsSuccess() && json && json.Value.IsObject() && problems.empty() ? std::move(record) : nullptr;
    }

private:
    void Get(Text path, Callback callback);
    template <class T>
    void Post(Text path, const T& record, Callback callback);
    void OnFinished(HttpRequest& request, const Callback& callback);
    void OnLoginAnswer(const HttpRequest& request);
    static void PrintLog(const HttpRequest& request);
    static const std::string& GetPassword();

    bool _isDoingOnlineCheck = false;
    double _lastOnlineCheck = -86400, _lastLogin = -86400;  // seconds of RunningTime; both are long ago at first
    double _loginWait = 1;                                  // seconds from one try to the next
    std::vector<const HttpRequest*> _activeRequests;
    BackendData _data;
    std::string _loadedData;  // the text of the file, which is written only when it changes
    std::map<std::string, CachedItem<std::shared_ptr<HttpRequest>>> _responseCache;
};

}  // namespace vexa
