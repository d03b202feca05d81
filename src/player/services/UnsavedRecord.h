#pragma once

#include "protocol/PlayerRecords.h"

namespace vexa {

// What waits for a server that is gone, in a file in the player's folder: the game may end before the server is back.
class UnsavedRecord {
public:
    // What an earlier run of the game left goes on in the login's answer. False when there is none, when the server
    // holds all of it, or when somebody played on elsewhere from a state that it doesn't know: then it is set aside.
    bool TakeInto(PlayerDTO& answer);
    // What was kept isn't all any more.
    void Outdate() { _isWhole = false; }
    bool IsWhole() const { return _isWhole; }
    // Soon after a failure it isn't tried again.
    bool MayKeep() const;
    void Keep(PlayerDTO record);
    void Drop();
    void SetAside();
    // What went wrong with it, once the player is in the menu.
    static void TellTrouble();

private:
    bool Write(const PlayerDTO& record) const;

    std::string _player;  // who has logged in
    bool _isWhole = true;
    double _nextTry = 0;  // after the file couldn't be written
};

}  // namespace vexa
