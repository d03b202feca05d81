#pragma once

#include <filesystem>

namespace vexa {

// An empty folder that the game uses instead of the player's own while this object exists. The destructor deletes it.
// Reports and pictures are made by playing the game, and that mustn't change a real player's settings.
class TemporaryPlayerFolder {
public:
    TemporaryPlayerFolder();
    ~TemporaryPlayerFolder();
    TemporaryPlayerFolder(const TemporaryPlayerFolder&) = delete;

private:
    std::filesystem::path _folder, _former;
};

}  // namespace vexa
