#pragma once

#include <string>

namespace vexa {

// On each server the player has another id and password. This class keeps them all in one file of his folder, so that a
// game that ends during a login leaves the state before or after it.
class Logins {
public:
    struct Login {
        std::string Server, Address;  // empty in a login of an earlier version, whose server isn't known
        std::string Id, Password;

        bool IsOfKnownServer() const { return !Server.empty() || !Address.empty(); }

        static void Describe(auto& type) {
            type.Field("Server", &Login::Server);
            type.Field("Address", &Login::Address);
            type.Field("Id", &Login::Id);
            type.Field("Password", &Login::Password);
        }
    };

    // The server that the game plays on. `Server` names its key, which no other server can show. `Address` is its host
    // and port; for the built-in server, whose port may change, it is the path of its folder, from the player's folder.
    static inline std::string Server, Address;

    // The player's login on this server; empty when he was never there. A server that got a new key is known by its
    // address.
    static Login Here();
    // The login of the player with that id; empty when it is lost.
    static Login Of(const std::string& id);
    // True for a login of this server. Also for one of a server at the same address with another key: that may be this
    // server, made anew.
    static bool MayBeHere(const Login& login);
    // True when only one login is kept.
    static bool IsOnlyOne();
    // Keeps the id and password with which the player goes on at this server. An earlier login there is kept, too: it
    // may be all that proves his former id.
    static void Use(const std::string& id, const std::string& password);
};

}  // namespace vexa
