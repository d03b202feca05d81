#pragma once

#include <filesystem>

#include "protocol/PlayerRecords.h"

namespace vexa {

// The player's newest record, in a file of his device: a server may be gone, or come back with an older one.
class KeptRecord {
public:
    static std::filesystem::path FileOf(const std::string& player);
    static bool Exists(const std::string& player);
    // Who had to begin anew goes on with the record that he had under his former id.
    static void HandOver(const std::string& former, const std::string& player);

    // Goes on in the login's answer when it is newer. When both went on from where they parted, the one with which more
    // was played counts, and the other is set aside. False when the answer stays as it is.
    bool TakeInto(PlayerDTO& answer);
    // The file isn't the newest any more.
    void Outdate() { _isNewest = false; }
    bool IsNewest() const { return _isNewest; }
    // Soon after a failure it isn't tried again.
    bool MayKeep() const;
    void Keep(PlayerDTO record);
    void SetAside();
    // What went wrong with it, once the player is in the menu.
    static void TellTrouble();

private:
    std::string _player;  // who has logged in
    bool _isNewest = true;
    double _nextTry = 0;  // after the file couldn't be written
};

}  // namespace vexa
