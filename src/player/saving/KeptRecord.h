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

    // Decides at a login with which record the player goes on, and puts that record into `answer`. The caller passes
    // the server's record as `answer`, and the JSON from which it was read as `answerJson`.
    // - The newer one of the server's record and the kept record wins.
    // - If the player has played on from the same record on this device and on another one, both records are merged.
    // - A player who has neither a name nor trophies may have lost his login. He gets the best kept record that can be
    //   his.
    // If parts of the record are missing or unreadable, they come from the newest other record that has them, and
    // `mending` tells which parts these were. Returns false when `answer` stays as it is.
    bool TakeInto(PlayerDTO& answer, const Json& answerJson, Mending& mending);
    // Called when the player's record has changed: the file is then out of date, until Keep writes it again.
    void Outdate() { _isFileUpToDate = false; }
    // True when the file holds the player's newest record.
    bool IsNewest() const { return _isFileUpToDate; }
    // False for a moment after the file couldn't be written.
    bool MayKeep() const;
    // Writes the player's newest record into the file.
    void Keep(PlayerDTO record);
    // Called when the game sends a record to the server.
    void NoteSent(PlayerDTO record);
    // Called when the server has taken the record that was sent last.
    void NoteArrived();
    // Called when the server refuses the player's record. That record goes into a file of its own, and the player goes
    // on with the one that the server last took.
    void SetAside(PlayerDTO refused);
    // Called when a part of the player's record is gone for good: ShowNotice then tells him. `earlier` is the file that
    // keeps the damaged record.
    static void NoteLoss(const std::filesystem::path& earlier);
    // Called in each frame: tells the player what went wrong with his record, once he is in the menu.
    static void ShowNotice();

private:
    // The text of the file: `record`, its server, and the earlier records `_served` and `_fromOtherDevice`.
    std::string TextOf(PlayerDTO record) const;

    std::string _player;  // id of the player who has logged in
    // Earlier states of the record. The server surely has the first one. The others were sent to it later, and may have
    // been lost on the way.
    std::vector<PlayerDTO> _served;
    // The last record that came from another device of the player. If he then plays on with both devices, their records
    // are compared with this one, to merge what each of them has changed. A restored server may no longer have it, so
    // it is kept here.
    Json _fromOtherDevice;
    bool _isFileUpToDate = true;
    double _nextTry = 0;  // game time at which a file that couldn't be written is tried again
};

}  // namespace vexa
