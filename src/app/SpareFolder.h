#pragma once

#include <filesystem>

namespace vexa {

// Takes the place of the player's folder for as long as it exists, and leaves nothing behind: what reports and
// pictures play must not touch a real player's settings.
class SpareFolder {
public:
    SpareFolder();
    ~SpareFolder();
    SpareFolder(const SpareFolder&) = delete;

private:
    std::filesystem::path _folder, _former;
};

}  // namespace vexa
