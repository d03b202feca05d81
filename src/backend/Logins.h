#pragma once

#include <string>

namespace vexa {

// On each server the player has another id and password. This class keeps them all in one file of his folder, which
// is always replaced as a whole. So when the game is killed during a login, the file holds either the old logins or the
// new ones.
//
// A server is recognised by its key, which no other server can show. If a server gets a new key, it is recognised by
// its address. For most servers the address is the host and port. The port of the built-in server may change, so the
// address of that server is the path from the player's folder to the server's folder.
class Logins {
public:
    struct Login {
        std::string Server, Address;  // the server's key and address; earlier versions left one or both empty
        std::string Id, Password;

        bool IsOfKnownServer() const { return !Server.empty() || !Address.empty(); }

        static void Describe(auto& type) {
            type.Field("Server", &Login::Server);
            type.Field("Address", &Login::Address);
            type.Field("Id", &Login::Id);
            type.Field("Password", &Login::Password);
        }
    };

    // The key and the address of the server that the game plays on.
    static inline std::string Server, Address;

    // The player's login on this server; empty when he was never there.
    static Login Here();
    // The login of the player with that id; empty when it is lost.
    static Login Of(const std::string& id);
    // True for a login of this server, and for one with another key from the same address: that may be this server,
    // made anew.
    static bool MayBeHere(const Login& login);
    // True when only one login is kept.
    static bool IsOnlyOne();
    // Keeps the id and password with which the player goes on at this server. An earlier login there is kept, too: it
    // may be all that proves his former id.
    static void Use(const std::string& id, const std::string& password);
};

}  // namespace vexa
