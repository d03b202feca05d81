#pragma once

#include <string>
#include <vector>

namespace vexa {

// The players that this folder has been, each with its server: who plays on another one, or on one that has lost its
// records, is himself again when he is back.
class Logins {
public:
    struct Login {
        std::string Server, Id, Password;

        static void Describe(auto& type) {
            type.Field("Server", &Login::Server);
            type.Field("Id", &Login::Id);
            type.Field("Password", &Login::Password);
        }
    };

    // Which server this is, by something that no other can show; empty when nothing tells.
    static inline std::string Server;
    // It runs in this process, and may see every password.
    static inline bool IsOwnServer = false;

    // That player plays from now on.
    static void Use(const std::string& id, const std::string& password);
    // Those that may be meant for this server, the last one first.
    static std::vector<Login> Offered();
};

}  // namespace vexa
