#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/effects/SpriteRenderer.h"
#include "engine/scene/Signal.h"

// The player and his friends, as a service outside the game knows them.
namespace vexa::FacebookOrvel {

struct GlobalUser {
    std::string FBId;
    std::shared_ptr<Texture> Picture;
    Signal<> OnUserPictureReady;

    // Shows the picture at once, or as soon as there is one.
    void ShowPicture(SpriteRenderer& target);
    void SetPicture(std::shared_ptr<Texture> picture);

private:
    std::vector<Ref<SpriteRenderer>> _waiting;
};

struct User : GlobalUser {
    std::string Id;  // the same as FBId
    std::string FirstName, LastName, Email, Gender, Birthday;
    int Score = 0;
};

// The connection to the service: Profile sends all its questions through it.
class Graph {
public:
    // The error is empty when all went well.
    using Answer = std::function<void(const std::string& error, const Json& result)>;

    virtual ~Graph() = default;
    virtual std::string UserId() const = 0;  // of the player who is logged in; else empty
    virtual bool Permits(std::string_view permission) const = 0;
    // Asks the player for these permissions.
    virtual void LogIn(std::span<const std::string_view> permissions, Answer answer) = 0;
    // Sends a request to the service. `method` is that of HTTP, such as "GET". `path` may lack the slash in front.
    virtual void Ask(std::string_view method, const std::string& path, const Json& fields, Answer answer) = 0;
    // Lets the player choose whom he invites.
    virtual void Invite(const std::string& message, std::function<void(const std::string& answer)> done) = 0;
    virtual void LogOut() = 0;
    // Loads a picture. `done` isn't called when there is none.
    virtual void Fetch(const std::string& url, std::function<void(std::shared_ptr<Texture>)> done);
};

class Profile {
public:
    static constexpr std::string_view PERMISSIONS[] = {"email", "public_profile"};
    static constexpr std::string_view WRITE_PERMISSIONS[] = {"publish_to_groups"};
    static constexpr const char* MY_FIELDS =
        "id,first_name,last_name,gender,birthday,email,picture.width(150).height(150)";
    // For a list of friends. Nothing asks for one yet, so `Friends` stays empty.
    static constexpr const char* FRIEND_FIELDS = "installed,id,first_name,last_name,picture.width(150).height(150)";

    std::shared_ptr<User> Player;  // null before the first answer
    std::vector<std::shared_ptr<User>> Friends;
    Signal<User&> OnUserInfoReady;
    Signal<> OnFriendsReady;
    Signal<> OnPictureReady;                 // the player's
    Signal<const std::string&> OnLogin;      // his id
    Signal<const std::string&> OnLoginFail;  // why
    Signal<> OnLogout;

    explicit Profile(Graph& graph) : _graph(graph) {}

    // Asks the player whether the game may read who he is.
    void LogIn();
    // Asks him whether the game may also write in his name.
    void LogInToWrite();
    // Forgets the player and his friends.
    void LogOut();

    bool PlayerProfilePictureReady() const { return Player && Player->Picture; }
    // Asks the service for the player anew.
    void Request();
    // Sends the score to the service if it is better than the player's last one. Does nothing when the player hasn't
    // given the permission "publish_actions". The game never asks for this permission yet, so no score is sent.
    void PostScore(int score);
    // Fetches the scores of the player and of those friends that are known.
    void GetScores();
    // The names of the pages that he likes.
    void GetLikes(std::function<void(const std::vector<std::string>& pages)> done);
    void SendInvitation();
    // Gives back all that the player has permitted, and ends his login at the service. Unlike LogOut, this doesn't
    // clear `Player` and `Friends`, and doesn't call OnLogout.
    void DeletePermissions();

private:
    void Read(const Json& answer);
    void Fill(const Json& person);
    // Wraps an answer so that it does nothing when it comes after the end of this profile.
    Graph::Answer WhileAlive(Graph::Answer answer) const;

    Graph& _graph;
    std::shared_ptr<int> _alive = std::make_shared<int>();
};

}  // namespace vexa::FacebookOrvel
