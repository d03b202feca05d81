#pragma once

#include <filesystem>
#include <memory>

namespace server {
class LocalServer;
}

namespace vexa {

// Runs the game's servers inside this process, unless the deployment settings name others. They start with the
// first handshake, beside the game.
class OwnServer {
public:
    // Players whose servers share a folder meet.
    explicit OwnServer(std::filesystem::path folder);
    ~OwnServer();

private:
    bool IsUp();

    std::filesystem::path _folder;
    std::unique_ptr<server::LocalServer> _server;
};

}  // namespace vexa
