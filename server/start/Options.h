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
    std::string CopyTo;  // the folder into which the server's folder is copied; if set, nothing is served

    bool Help = false;  // only lists the options

    // Null, after a message, when the arguments can't be understood.
    static std::optional<Options> Parse(const std::vector<std::string>& arguments);
    static void PrintHelp();
};

}  // namespace server
