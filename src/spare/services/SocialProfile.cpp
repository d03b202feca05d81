/*
 * Logs a player in to an outside service through Graph, keeps records of him and his friends, and
 * reports changes by signals. A successful login starts Request, whose answer goes through Read to
 * Fill; Fill also starts the picture download, and SetPicture serves the renderers that asked too
 * early. Answers come through callbacks, so those that use the profile check `_alive` first.
 * Request and LogOut both clear Friends, but only LogOut drops Player.
 */
#include "spare/services/SocialProfile.h"

#include <algorithm>

#include "engine/net/Http.h"

namespace vexa::FacebookOrvel {

void GlobalUser::ShowPicture(SpriteRenderer& target) {
    if (Picture)
        target.Texture = Picture;
    else
        _waiting.emplace_back(&target);
}

void GlobalUser::SetPicture(std::shared_ptr<Texture> picture) {
    Picture = std::move(picture);
    OnUserPictureReady();
    // The exchange empties the list before the loop, so each waiting renderer is served once. The
    // test skips one that has gone in the meantime.
    for (const Ref<SpriteRenderer>& target : std::exchange(_waiting, {}))
        if (target) target->Texture = Picture;
}

void Graph::Fetch(const std::string& url, std::function<void(std::shared_ptr<Texture>)> done) {
    Http::Send({.Url = url, .FollowRedirects = true}, [done = std::move(done)](const HttpAnswer& answer) {
        if (!answer.IsSuccess()) return;
        if (auto picture = Texture::FromPng(answer.Body)) done(std::move(picture));
    });
}

// The wrapper holds `_alive` only weakly: it expires with the profile, and the wrapped answer,
// which may use `this`, is then not called.
Graph::Answer Profile::WhileAlive(Graph::Answer answer) const {
    return [alive = std::weak_ptr(_alive), answer = std::move(answer)](const std::string& error, const Json& result) {
        if (!alive.expired()) answer(error, result);
    };
}

void Profile::LogIn() {
    _graph.LogIn(PERMISSIONS, WhileAlive([this](const std::string& error, const Json&) {
                     // The id decides here, not the error: an empty id means that the login
                     // failed.
                     if (_graph.UserId().empty()) return OnLoginFail(error);
                     Request();
                     OnLogin(_graph.UserId());
                 }));
}

void Profile::LogInToWrite() {
    _graph.LogIn(WRITE_PERMISSIONS, WhileAlive([this](const std::string& error, const Json&) {
                     const bool isLoggedIn = !_graph.UserId().empty();
                     if (isLoggedIn) return Log("facebook WRITE logged in");
                     OnLoginFail(error.empty() ? "Something went wrong when logging in to facebook..." : error);
                 }));
}

void Profile::LogOut() {
    if (_graph.UserId().empty()) return LogError("You're not logged in to facebook!");
    _graph.LogOut();
    Player.reset();
    Friends.clear();
    OnLogout();
}

void Profile::Request() {
    if (_graph.UserId().empty()) return;
    // Fill appends friends without looking for earlier entries, so the list has to start empty.
    // Player stays and is updated in place.
    Friends.clear();
    _graph.Ask("GET", std::string("/me?fields=") + MY_FIELDS, {},
               WhileAlive([this](const std::string& error, const Json& result) {
                   if (error.empty()) Read(result);
               }));
}

void Profile::Read(const Json& answer) {
    const bool isAboutPlayer = answer["id"].IsString();
    const bool isListOfFriends = answer["data"].IsArray();  // the game doesn't ask for such a list yet
    if (isAboutPlayer) {
        if (!Player) Player = std::make_shared<User>();
        Fill(answer);
        OnUserInfoReady(*Player);
    } else if (isListOfFriends) {
        for (const Json& person : answer["data"].Items()) Fill(person);
        OnFriendsReady();
    }
}

void Profile::Fill(const Json& person) {
    const std::string id = person["id"].AsString();
    const bool isPlayer = id == _graph.UserId();
    if (isPlayer && !Player) Player = std::make_shared<User>();  // a list of friends may name him before he is known
    const auto user = isPlayer ? Player : Friends.emplace_back(std::make_shared<User>());
    user->FBId = id;  // `Id` gets the same value below
    const std::pair<const char*, std::string User::*> texts[] = {
        {"id", &User::Id},       {"first_name", &User::FirstName}, {"last_name", &User::LastName},
        {"email", &User::Email}, {"gender", &User::Gender},        {"birthday", &User::Birthday}};
    // A text that is missing from the answer keeps its earlier value.
    for (const auto& [name, field] : texts)
        if (person[name].IsString()) (*user).*field = person[name].AsString();
    const std::string url = person["picture"]["data"]["url"].AsString();
    if (url.empty()) return;
    // The callback shares ownership of `user`, so the picture may arrive after Friends was cleared
    // or the profile ended. `this` is used only while `_alive` lasts.
    _graph.Fetch(url, [this, user, isPlayer, alive = std::weak_ptr(_alive)](std::shared_ptr<Texture> picture) {
        user->SetPicture(std::move(picture));
        if (isPlayer && !alive.expired()) OnPictureReady();
    });
}

void Profile::PostScore(int score) {
    // The stored score is the one last read by GetScores, or 0 before that. If it is 500, a score
    // of 500 is dropped, and 501 goes on to the permission check.
    if (!Player || Player->Score >= score || !_graph.Permits("publish_actions")) return;
    _graph.Ask("POST", "/me/scores", Json::Object({{"score", std::to_string(score)}}), [](const auto&, const auto&) {});
}

void Profile::GetScores() {
    _graph.Ask("GET", "/app/scores", {}, WhileAlive([this](const std::string& error, const Json& result) {
                   if (!error.empty()) return LogError(error);
                   for (const Json& entry : result["data"].Items()) {
                       const std::string id = entry["user"]["id"].AsString();
                       const int score = static_cast<int>(entry["score"].AsInt());
                       // Scores are matched by id, so an entry for somebody unknown changes
                       // nothing.
                       if (Player && id == _graph.UserId()) Player->Score = score;
                       for (const auto& user : Friends)
                           if (user->Id == id) user->Score = score;
                   }
               }));
}

void Profile::GetLikes(std::function<void(const std::vector<std::string>&)> done) {
    // This answer uses nothing of the profile, so it needs no WhileAlive. The error isn't passed
    // on: `done` gets whatever names the result holds.
    _graph.Ask("GET", "/me/likes/", {}, [done = std::move(done)](const std::string&, const Json& result) {
        std::vector<std::string> pages;
        for (const Json& page : result["data"].Items()) pages.push_back(page["name"].AsString());
        done(pages);
    });
}

void Profile::SendInvitation() {
    _graph.Invite("Come and race with me!",
                  [](const std::string& answer) { Log("SendFacebookInvitation result " + answer); });
}

void Profile::DeletePermissions() {
    // Graph takes a path with or without a slash in front.
    _graph.Ask("DELETE", "me/permissions/", {}, WhileAlive([this](const std::string& error, const Json& result) {
                   Log("Delete result " + (error.empty() ? result.Text() : error));
                   // Logging out waits for the answer, so the request goes out before the login
                   // ends. It happens after an error, too.
                   _graph.LogOut();
               }));
}

}  // namespace vexa::FacebookOrvel
