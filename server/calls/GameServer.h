#pragma once

#include <filesystem>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/base/text/Json.h"
#include "server/Brake.h"
#include "server/calls/Call.h"
#include "server/http/Listener.h"

namespace server {

// What the game server answers; how calls reach it is the listener's business. Calls come from many threads.
class GameServer {
public:
    // With `loginPassword`, only games that know it may log in.
    GameServer(const std::filesystem::path& folder, std::string loginPassword = "");

    // Copies the players' records. If the server finds its records damaged when it starts, it goes on with this copy.
    void KeepCopy();
    // Called after the machine's clock was set: undoes what a wrong clock has done.
    void FollowClock();
    // Called now and then. Deletes what nobody needs any more, and lets the rankings show the newcomers whose wait is
    // over. A newcomer with doubtfully many trophies has to wait for a day.
    void Tidy();

    // Makes a new login for the player on whose machine this server runs, when his old login no longer opens his
    // record. No call from outside gets here.
    std::optional<PlayerKeys::Key> RenewLogin(const server::Players::Owner& owner);

    // For the second backend.
    const server::People& People() const { return _kept.People; }  // made up by the server
    server::Players& Players() { return _kept.Players; }
    server::Teams& Teams() { return _kept.Teams; }

    using Answer = HttpReply;
    // Answers what the game asks first: which versions may play, what time it is, where the second backend listens, and
    // which values hold on this server.
    Answer Handshake(int backendPort) const;
    // The values that a developer has put into the folder, to try them out in running games.
    Answer DeveloperValues() const;
    // Answers a call from a game. `token` is the access token that the game shows. `address` is the game's net address;
    // it is empty for the host's own game.
    Answer Handle(const std::string& path, const std::string& token, const std::string& body,
                  const std::string& address = "");

private:
    // Throws a Refusal or another exception when the call can't be answered.
    Json AnswerCall(const std::string& path, const std::string& token, const std::string& body,
                    const std::string& address);
    Json LogIn(const Json& data, const std::string& address);
    // Throws a Refusal when it isn't `_loginPassword`.
    void CheckGamePassword(const std::string& password, const std::string& address);
    // Makes a new player.
    // - With `wasHere`, the server gave him `key` earlier and has lost his record since. He may keep the key.
    // - With `isLockedOut`, his old record is still here, but `key` has a wrong password. He begins anew.
    server::Players::Login Register(const PlayerKeys::Key& key, bool wasHere, bool isLockedOut,
                                    const std::string& address);
    // Takes one of the few places that the newcomers of an address have in rankings. False when none is left. The
    // host's own game has no address, and as many places as it needs.
    bool TakeRankedPlace(const std::string& address);
    Json AnswerLogin(const server::Players::Login& login, bool isLockedOut, const std::string& address);
    // Gives a player what has come up while he was away: places in events, rewards of his team.
    void CatchUp(const std::string& player, const std::string& address);

    const std::filesystem::path _folder;
    Stores _kept;
    std::mutex _following;  // held by FollowClock, which may be called from several threads
    std::unordered_map<std::string_view, Json (*)(const Call&)> _endpoints;
    std::string _loginPassword;
    const Json _settings;  // from settings.json: values that the host has set for all players
    // Each brake limits how often one address may do a thing. The first number says how many times, the second within
    // how many seconds.
    Brake _guesses{30, 600};      // to guess `_loginPassword`
    Brake _newcomers{200, 3600};  // to register new players
    Brake _returning{200, 3600};  // to register players who were here before: their records are lost, or closed to them
    // To bring newcomers into rankings. Without this limit, somebody could fill a ranking with players of his own.
    Brake _ranked{10, 30 * 86400};
    // To register players of any kind, new or returning. Each of them takes space on the disk for ever.
    Brake _allRegistrations{500, 86400};
};

}  // namespace server
