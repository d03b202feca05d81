#pragma once

#include <memory>
#include <string>

namespace server {

// Serves any number of players on one thread: what a relay needs more of is processes, since rooms share nothing.
class RelayServer {
public:
    // Port 0 is any that is free.
    explicit RelayServer(const std::string& host = "127.0.0.1", int port = 0);
    ~RelayServer();

    int Port() const;  // 0 when another program holds it

private:
    struct Inside;
    std::unique_ptr<Inside> _inside;
};

}  // namespace server
