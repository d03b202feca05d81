#pragma once

#include <filesystem>

#include "core/UseEngine.h"
#include "player/saving/MergeRecords.h"
#include "protocol/PlayerRecords.h"

namespace vexa {

// Keeps the player's newest record in a file on his device, because a server may be lost, or restored with an older
// record.
class KeptRecord {
public:
    // The file of that player. Earlier versions of the game gave the file another name. If there is still such a file,
    // it is renamed first.
    static std::filesystem::path FileOf(const std::string& player);
    // Guesses which player was last on this server with this device: the one who has the most trophies in the records
    // that the device keeps for this server. Returns his id, or an empty text when there is no such record.
    static std::string WhoPlayedHere();

    // Decides at a login with which record the player goes on, and puts that record into `answer`. Before, `answer` is
    // the server's record, and `sent` is the JSON from which it was read.
    // - The newer one of the server's record and the kept record wins.
    // - If the player has played on from the same record on this device and on another one, both records are merged.
    // - A player without a name and trophies may have lost his login. He gets the best kept record that can be his.
    // If parts of the record are missing or unreadable, they come from the newest other record that has them. Returns
    // false when `answer` stays as it is.
    bool TakeInto(PlayerDTO& answer, const Json& sent, Mending& mending);
    // Called when the player's record has changed: the file is then out of date, until Keep writes it again.
    void Outdate() { _isFileUpToDate = false; }
    // True when the file holds the player's newest record.
    bool IsNewest() const { return _isFileUpToDate; }
    // False for a moment after the file couldn't be written.
    bool MayKeep() const;
    // Writes the player's newest record into the file.
    void Keep(PlayerDTO record);
    // This record is on its way to the server.
    void NoteSent(PlayerDTO record);
    // The server has taken the record that was sent.
    void NoteArrived();
    // Called when the server refuses the player's record. That record goes into a file of its own, and the player goes
    // on with the one that the server last took.
    void SetAside(PlayerDTO refused);
    // A part of the player's record is gone for good. `earlier` is the file with the record as it was.
    static void NoteLoss(const std::filesystem::path& earlier);
    // Called in each frame: tells the player what went wrong with his record, once he is in the menu.
    static void ShowNotice();

private:
    // The text of the file: `record`, its server, and the earlier records `_served` and `_fromOtherDevice`.
    std::string TextOf(PlayerDTO record) const;

    std::string _player;  // id of the player who has logged in
    // First the last record that the server surely had. Then the records that were sent to it since, and may have been
    // lost on the way.
    std::vector<PlayerDTO> _served;
    // The last record that came from another device of the player. If he plays on from it with both devices, this
    // record tells what each of them has changed since, and so how to merge them. It is kept here because a restored
    // server may no longer have it.
    Json _fromOtherDevice;
    bool _isFileUpToDate = true;
    double _nextTry = 0;  // game time at which a file that couldn't be written is tried again
};

}  // namespace vexa
