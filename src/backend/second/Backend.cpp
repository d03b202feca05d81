/*
 * Keeps the player logged in at the second backend and carries the game's calls to it as JSON over
 * HTTP. OnFrame drives this: it logs in first, and only then checks the connection and looks for
 * changes in the profile. Calls are built by Request, which refuses paths other than LoginPath
 * until HasLoggedIn is set. An answer from the network passes through OnFinished before the
 * caller's callback sees it, and a 401 there clears HasLoggedIn, which leads OnFrame back to
 * Login. Profiles and events that can be read are kept in _data and saved to a file, which Load
 * reads on awaking.
 */
#include "backend/second/Backend.h"

#include <algorithm>

#include "backend/OrvelHTTPManager.h"
#include "core/ports/SignedInPlayer.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/Gval.h"
#include "engine/base/Files.h"
#include "engine/base/RunningTime.h"

namespace vexa {

static const RegisterComponent<Backend> registered("Backend");

static constexpr const char* SaveFile = "backend.save";
static constexpr double ShortestWait = 1, LongestWait = 60;  // seconds between a failed login and the next try

// Percent-encodes a value for a query, so that a "&" or "=" inside it can't end the parameter. It
// works byte by byte: a space (0x20) becomes "%20", and the two UTF-8 bytes of "é" become
// "%C3%A9".
static std::string Encode(const std::string& text) {
    static constexpr char digits[] = "0123456789ABCDEF";
    std::string encoded;
    for (const char letter : text) {
        // A plain char may be negative for bytes from 128 on. std::isalnum mustn't get such a
        // value, and the shift below would give a negative index into digits.
        const auto byte = static_cast<unsigned char>(letter);
        if (std::isalnum(byte) || std::string_view("-_.~").find(letter) != std::string_view::npos)
            encoded += letter;
        else
            encoded += {'%', digits[byte >> 4], digits[byte & 15]};
    }
    return encoded;
}

static std::string PageQuery(int start, int count) {
    return "start=" + std::to_string(start) + "&count=" + std::to_string(count);
}

// Brings its own "?", unlike PageQuery, whose other callers write it themselves. For leaderboard
// "Cup 1", no country, filter "week", start 0 and count 20, it gives
// "?leaderboard=Cup%201&start=0&count=20&filter=week&country=".
static std::string ListQuery(const std::string& leaderboard, const std::string& country, const std::string& filter,
                             int start, int count) {
    return "?leaderboard=" + Encode(leaderboard) + "&" + PageQuery(start, count) + "&filter=" + Encode(filter) +
           "&country=" + Encode(country);
}

std::string Backend::BaseUrl() { return EnvironmentSettings::Active().BackendBaseUrl(); }

bool Backend::IsProfileReady() { return !Ask<SignedInPlayer>().Id().empty(); }

void Backend::OnFrame() {
    const double now = RunningTime::Now();
    // When the player has changed to another account, that account must log in. Until then, the backend would count
    // everything for the earlier account.
    const bool hasOtherAccount = IsProfileReady() && Ask<SignedInPlayer>().Id() != Me.UserName;
    // A login under way is left to finish, since its answer would set HasLoggedIn again anyway. If
    // that login was for the earlier account, Me.UserName still differs afterwards, and a later
    // frame gets here again.
    if (hasOtherAccount && !IsLoggingIn) HasLoggedIn = false;
    if (!HasLoggedIn) {
        if (!IsLoggingIn && IsProfileReady() && now - _lastLogin >= _loginWait) Login();
        return;
    }
    // OnFinished resets _lastOnlineCheck for any answer or failure, so ordinary calls put this
    // check off. It is sent only after a quiet time: 5 seconds while online, 1 second while
    // offline.
    if (!_isDoingOnlineCheck && now - _lastOnlineCheck >= OnlineCheckInterval()) OnlineCheck();
    // CheckProfile sends a changed profile only once, and doesn't notice when the profile is lost on the way. So
    // CheckProfile is called only while the backend answers.
    if (IsOnline && !IsRequesting() && World::Instance().SceneName() == Gval::MenuSceneName) CheckProfile();
}

std::shared_ptr<Backend::HttpRequest> Backend::Request(const std::string& method, const std::string& path,
                                                       Callback callback, bool isCached) {
    if (!HasLoggedIn && path != LoginPath) {
        LogError("Wait for login (" + path + ")!");
        return nullptr;
    }
    // No call asks for a cached answer yet.
    if (isCached) {
        auto& cached = _responseCache[path];  // makes the entry that OnFinished will fill
        if (cached.HasValue() && !cached.ShouldUpdate()) {
            if (callback) callback(*cached.Held());
            return cached.Held();
        }
    }
    // This only builds the request. The second function runs in StartRequest, the first when the
    // transfer is over. If this component is gone by then, the answer is dropped and the caller's
    // callback isn't called.
    return second::HttpHelper::CreateWebRequest(
        BaseUrl(), path,
        [self = Ref<Backend>(this), callback = std::move(callback)](HttpRequest& done) {
            if (self) self->OnFinished(done, callback);
        },
        [this](HttpRequest& started) {
            // Entered at the start and not at the creation: a request that nobody starts would
            // otherwise keep IsRequesting true for good, and OnFrame would no longer call
            // CheckProfile.
            _activeRequests.push_back(&started);
            PrintLog(started);
        },
        method);
}

// The order matters. The request leaves _activeRequests first, so IsRequesting no longer counts it
// when listeners run. ErrorMessage is filled in before PrintLog writes it. The caller's callback
// comes last and so finds IsOnline and HasLoggedIn up to date.
void Backend::OnFinished(HttpRequest& request, const Callback& callback) {
    std::erase(_activeRequests, &request);
    // Without a real answer from the server (code 0 or 502), there is no error record to parse,
    // and the transport's own message stays.
    if (request.IsError() && !request.IsNetworkError()) {
        const ParsedJson json = ParseJson(request.ResponseString);
        if (json && json.Value["Message"].IsString())
            request.ErrorMessage = json.Value["Message"].AsString();
        else
            LogError("Could not parse BackendError from: " + request.ResponseString);
    }
    PrintLog(request);
    IsOnline = !request.IsNetworkError();
    _lastOnlineCheck = RunningTime::Now();
    // Only paths that were once requested with isCached have an entry here. Other answers aren't
    // kept.
    if (const auto cached = _responseCache.find(request.Path); cached != _responseCache.end())
        cached->second.Set(request.shared_from_this());
    if (request.ResponseCode == 401) {
        // The login no longer holds: the player has since logged in from another device, or the backend has forgotten
        // the login. OnFrame logs in again.
        HasLoggedIn = false;
        OnUnauthorized();
    }
    OnResponse(request);
    if (callback) callback(request);
}

// Called twice for a request, at its start and at its end; IsDone tells which. A request that has
// just started can't have failed yet, so only developers see the "Starting" line.
void Backend::PrintLog(const HttpRequest& request) {
    const bool hasFailed = request.IsDone() && !request.IsSuccess();
    const bool isDeveloper = EnvironmentSettings::Active().CheatsActive;
    // The player's log only tells of failures. A developer also wants to read of what goes well.
    const bool isWanted = hasFailed || isDeveloper;
    if (!request.IsLogEnabled || !isWanted) return;
    if (!request.IsDone()) {
        // The login's body holds the password.
        const bool isShown = !request.RequestBody.empty() && request.Path != LoginPath;
        Log("Starting HTTP " + request.Method + " " + request.Url() + " " +
            (isShown ? request.RequestBody : "NO_BODY"));
        return;
    }
    const std::string line = "Finished HTTP " + request.Method + " " + request.Url() + " " +
                             std::to_string(request.ResponseCode) + " in " + std::to_string(request.ResponseTimeMs()) +
                             " ms";
    if (request.IsSuccess())
        Log(line);
    else
        LogWarning(line + "\n" + request.ResponseString + "Error: " + request.ErrorMessage);
}

void Backend::Get(const std::string& path, Callback callback) {
    // Before the login, Request gives null. The call is then dropped, not queued, and its callback
    // never runs.
    if (const auto request = Request("GET", path, std::move(callback))) request->StartRequest();
}

template <class T>
void Backend::Post(const std::string& path, const T& record, Callback callback) {
    // The body must be set before the start, because the transport copies it while starting.
    if (const auto request = Request("POST", path, std::move(callback))) request->SetBody(record).StartRequest();
}

void Backend::OnlineCheck() {
    const auto request = Request("GET", "/", [this](HttpRequest&) { _isDoingOnlineCheck = false; });
    // The flag is set only when there is a request whose callback will clear it. Set without one,
    // it would stop all later checks by OnFrame.
    if (!request) return;
    _isDoingOnlineCheck = true;
    request->SetLogEnabled(false).StartRequest();
}

// The password is the game server's token: only that server and this game know it, so it vouches for the player.
const std::string& Backend::GetPassword() { return OrvelHTTPManager::AuthenticationToken; }

void Backend::Login() {
    if (IsLoggingIn) return;
    IsLoggingIn = true;
    // The wait counts from the start of a try, not from its failure. When a try takes longer than
    // _loginWait to fail, the next one follows without a further pause.
    _lastLogin = RunningTime::Now();
    // Me must be renewed before the post: the login is built from it, and OnFrame compares its
    // UserName with the signed-in player to notice another account.
    Me = Ask<SignedInPlayer>().AsUser();
    Post(LoginPath, BackendLogin{Me.UserName, GetPassword(), Me.Version, Me.PublicUsername},
         [this](const HttpRequest& request) { OnLoginAnswer(request); });
}

void Backend::OnLoginAnswer(const HttpRequest& request) {
    IsLoggingIn = false;
    HasLoggedIn = request.IsSuccess();
    // The wait doubles with each failure in a row: 2, 4, 8, 16, 32, then 60 seconds, where it
    // stays. A success brings it back to 1.
    _loginWait = HasLoggedIn ? ShortestWait : std::min(_loginWait * 2, LongestWait);
    // HasLoggedIn is already set here, so listeners can make requests of their own at once.
    OnLogin(HasLoggedIn);
    if (!HasLoggedIn) return;
    FetchAndUpdateProfile();
    GetEvents({});  // keeps the events for Data(), and so needs no callback
}

// An answer that can't be read leaves the saved User as it was. The pointer given to the callback
// is valid only during that call, so a callback that needs the record later must copy it.
void Backend::FetchProfile(std::function<void(const ProfileResponse*)> callback) {
    Get("/user/me", [this, callback = std::move(callback)](const HttpRequest& request) {
        const auto profile = Read<ProfileResponse>(request);
        if (!request.IsSuccess()) LogWarning("Profile fetch error");
        if (profile) {
            const auto version = static_cast<VersionType>(profile->Version);
            if (version != VersionType::UP_TO_DATE) OnVersionCheck(version);
            _data.User = profile->User;
            Save();
        }
        if (callback) callback(profile.get());
    });
}

// The fetch comes first because its answer holds the player's id, which Me needs before OnProfile
// hands it out. When the fetch fails, no update is sent.
void Backend::FetchAndUpdateProfile() {
    FetchProfile([this](const ProfileResponse* profile) {
        if (!profile) return;
        Me.Id = profile->User.Id;
        OnProfile(Me);
        UpdateProfile({Me.AdvertisingId, Me.Version, Me.PublicUsername, Me.VeterancyRating, Me.UserData},
                      [](const HttpRequest& request) {
                          if (!request.IsSuccess()) LogWarning("Failed to update profile");
                      });
    });
}

void Backend::CheckProfile() {
    SignedInPlayer& player = Ask<SignedInPlayer>();
    // Me is the copy that was last sent. It is replaced below before anything is sent, so the next
    // frame finds no difference and doesn't send the same change again.
    if (player.CarTrophies() == Me.VeterancyRating && player.Name() == Me.PublicUsername &&
        player.Avatar() == Me.UserData["Avatar"].AsString() && player.CountryCode() == Me.CountryCode)
        return;
    Log("Updating profile since it has changed");
    // The id comes from the backend. It is carried over into the new record, so that Me keeps it
    // until the fetch answers.
    const int id = Me.Id;
    Me = player.AsUser();
    Me.Id = id;
    FetchAndUpdateProfile();
}

void Backend::UpdateProfile(const ProfileUpdatePost& data, Callback callback) {
    Post("/user/update", data, std::move(callback));
}
void Backend::GetServers(Callback callback) { Get("/servers", std::move(callback)); }
void Backend::PostHighscore(const HighscorePost& data, Callback callback) {
    Post("/highscore/post", data, std::move(callback));
}
void Backend::ListHighscores(const std::string& leaderboard, const std::string& country, const std::string& filter,
                             int start, int count, Callback callback) {
    Get("/highscore/list" + ListQuery(leaderboard, country, filter, start, count), std::move(callback));
}
void Backend::ListHighscoresAtMe(const std::string& leaderboard, const std::string& country, const std::string& filter,
                                 int start, int count, Callback callback) {
    Get("/highscore/list/me" + ListQuery(leaderboard, country, filter, start, count), std::move(callback));
}
void Backend::GetHighscoreMetadata(int highscoreId, Callback callback) {
    Get("/highscore/metadata/" + std::to_string(highscoreId), std::move(callback));
}
void Backend::ListRanks(const std::string& country, int start, int count, Callback callback) {
    Get("/highscore/rank/list?" + PageQuery(start, count) + "&country=" + Encode(country), std::move(callback));
}
void Backend::ListRanksAtMe(const std::string& country, int start, int count, Callback callback) {
    Get("/highscore/rank/list/me?" + PageQuery(start, count) + "&country=" + Encode(country), std::move(callback));
}

void Backend::GetEvents(std::function<void(const EventResponse*)> callback) {
    Get("/events", [this, callback = std::move(callback)](const HttpRequest& request) {
        const auto events = Read<EventResponse>(request);
        if (!request.IsSuccess()) LogWarning("Get events error");
        if (events) {
            // Copied, since the callback below still gets the record itself. After a failure, the
            // events of the last good answer stay in _data.
            _data.Events = *events;
            Save();
        }
        if (callback) callback(events.get());
    });
}

const BackendData& Backend::Data() { return _data; }

void Backend::Load() {
    // A missing file counts as an empty object. A file that can't be parsed also leaves _data
    // empty, and the game goes on without saved answers.
    _savedText = Files::Read(Files::Data() / SaveFile).value_or("{}");
    const ParsedJson json = ParseJson(_savedText);
    _data = {};
    if (json) FromJson(json.Value, _data);
}

void Backend::Save() {
    std::string text = ToJson(_data).Text();
    // Answers often repeat what is already saved, and then the disk isn't touched. When writing
    // fails, _savedText keeps its old value, so the next Save tries again.
    if (text == _savedText || !Files::Write(Files::Data() / SaveFile, text)) return;
    _savedText = std::move(text);
}

}  // namespace vexa
