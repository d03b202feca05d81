#pragma once

#include <string>

namespace server {

// The second backend: events, highscores and the list of race servers. `path` is without its query.
struct SecondBackend {
    // Empty when nothing answers there.
    static std::string Answer(const std::string& path);
};

}  // namespace server
