#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>

#include "core/ports/BuiltInServer.h"
#include "core/values/EnvironmentSettings.h"
#include "server/start/LocalServer.h"

namespace vexa {

// Runs the game's servers inside this process, on threads of their own. They don't start when the player or
// the deployment settings have chosen other servers for the game.
class OwnServer : public BuiltInServer {
public:
    // Another machine's or process's server.
    struct Other {
        std::string Host;
        int Port = 0;
        std::string Certificate;  // file
        std::string Password;     // which every game needs to log in there; empty for none
    };

    // The server keeps its data in `folder`. Several games on one machine may name the same folder: then they play on
    // one server, and their players can meet. `other` is the server that the player has named, if there is one.
    explicit OwnServer(std::filesystem::path folder, std::optional<Other> other = std::nullopt);
    ~OwnServer() override;

    bool GoOnStarting() override;          // true once there is nothing to wait for
    std::string Trouble() const override;  // why the server has failed; otherwise empty

private:
    // The address under which the game keeps the player's login for this server: the path from the player's folder to
    // the server's folder. A host and port wouldn't do, because the port may change.
    std::string Address() const;
    // The player to whom the server belongs: it gives him a new login when his is lost.
    server::Players::Owner Owner() const;
    void Start(const EnvironmentSetting& settings);
    // Lets the game play on the server that has just started.
    void UseIt(EnvironmentSetting& settings) const;

    std::filesystem::path _folder;
    std::optional<Other> _other;
    std::unique_ptr<server::LocalServer> _server;
};

}  // namespace vexa
