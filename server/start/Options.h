#pragma once

#include <optional>
#include <string>
#include <vector>

#include "server/start/LocalServer.h"

namespace server {

// What the command line of skidmoor-server asks for.
struct Options {
    LocalServer::Settings Server;
    bool HasRelay = true;
    std::string CopyTo;  // a folder to which the server's is copied, instead of serving

    bool Help = false;  // lists the options instead

    // Null, after a message, when the line can't be understood.
    static std::optional<Options> Parse(const std::vector<std::string>& arguments);
    static void PrintHelp();
};

}  // namespace server
