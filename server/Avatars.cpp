#include "server/Avatars.h"

#include "engine/base/Files.h"
#include "engine/base/text/Json.h"

namespace server {

const std::vector<std::string>& Avatars() {
    static const std::vector<std::string> avatars = [] {
        const engine::Json sprites = engine::Files::ReadJson(engine::Files::Content() / "catalog/sprites.json");
        std::vector<std::string> read;
        for (const engine::Json& avatar : sprites["Avatars"].Items()) read.push_back(avatar.AsString());
        // Each new player starts with the first avatar. So made-up drivers don't have it.
        if (read.size() > 1) read.erase(read.begin());
        return read;
    }();
    return avatars;
}

}  // namespace server
