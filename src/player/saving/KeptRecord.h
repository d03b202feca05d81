#pragma once

#include <filesystem>

#include "core/UseEngine.h"
#include "player/saving/MergeRecords.h"
#include "protocol/PlayerRecords.h"

namespace vexa {

// The player's newest record, in a file of his device: a server may be gone, or come back with an older one.
class KeptRecord {
public:
    static std::filesystem::path FileOf(const std::string& player);
    // The id of the player whose best record this device kept on this server; empty when there is none.
    static std::string WhoPlayedHere();

    // Goes on in the login's answer when it is newer; when both went on from where they parted, they are merged. A
    // player that had to begin anew goes on with the best record that he had on this server. What one of them lacks, or
    // nobody can read in it, comes from the other or the server's last copy, whichever is newer: the answer is looked
    // at as it was `sent`. False when it stays as it is.
    bool TakeInto(PlayerDTO& answer, const Json& sent, Mending& mending);
    // The file isn't the newest any more.
    void Outdate() { _isNewest = false; }
    bool IsNewest() const { return _isNewest; }
    // Soon after a failure it isn't tried again.
    bool MayKeep() const;
    void Keep(PlayerDTO record);
    // This record is on its way to the server.
    void Send(PlayerDTO record);
    // The server has taken the record that was sent.
    void Arrive();
    // The server won't take it: the player goes on from what it last held.
    void SetAside(PlayerDTO refused);
    // Something is gone for good; what was left of it lies in that file.
    static void TellLoss(const std::filesystem::path& earlier);
    // What went wrong with it, once the player is in the menu.
    static void TellTrouble();

private:
    std::string TextOf(PlayerDTO record) const;

    std::string _player;  // id of the one that has logged in
    // The record as the server last had it, and those sent since, of which nobody knows whether it has them.
    std::vector<PlayerDTO> _served;
    // The last one that another device had made: that one may go on from there on a server that was restored.
    Json _others;
    bool _isNewest = true;
    double _nextTry = 0;  // after the file couldn't be written
};

}  // namespace vexa
