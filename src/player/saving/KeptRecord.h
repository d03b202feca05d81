#pragma once

#include <filesystem>

#include "core/UseEngine.h"
#include "player/saving/MergeRecords.h"
#include "protocol/PlayerRecords.h"

namespace vexa {

// The player's newest record, in a file of his device: a server may be gone, or come back with an older one.
class KeptRecord {
public:
    // The file of that player. If an earlier version of the game has left one, it is renamed first.
    static std::filesystem::path FileOf(const std::string& player);
    // Of all records that this device keeps for this server, the player id in the best one; empty when there is none.
    static std::string WhoPlayedHere();

    // Puts the kept record into the login's answer if it is newer. If device and server both went on from the same
    // state, their records are merged. A player who had to begin anew gets the best kept record that can be his.
    // Missing or unreadable parts come from the newest state that has them; `sent` is the answer as it came. False when
    // the answer stays as it is.
    bool TakeInto(PlayerDTO& answer, const Json& sent, Mending& mending);
    // Called after a change: the file no longer holds the newest record.
    void Outdate() { _isNewest = false; }
    bool IsNewest() const { return _isNewest; }
    // False for a moment after the file couldn't be written.
    bool MayKeep() const;
    void Keep(PlayerDTO record);
    // This record is on its way to the server.
    void NoteSent(PlayerDTO record);
    // The server has taken the record that was sent.
    void NoteArrived();
    // For a record that the server refuses: the player goes on from what the server last held.
    void SetAside(PlayerDTO refused);
    // A part of the player's record is gone for good. `earlier` is the file with the record as it was.
    static void NoteLoss(const std::filesystem::path& earlier);
    // Called in each frame: tells the player what went wrong with his record, once he is in the menu.
    static void ShowNotice();

private:
    std::string TextOf(PlayerDTO record) const;  // the record with all that its file keeps beside it

    std::string _player;  // id of the player who has logged in
    // The record as the server last had it, and those sent since, which may have been lost on the way.
    std::vector<PlayerDTO> _served;
    // The last record that another device made. That device may go on from it, even when a restored server holds an
    // older one.
    Json _others;
    bool _isNewest = true;
    double _nextTry = 0;  // game time at which a file that couldn't be written is tried again
};

}  // namespace vexa
