#pragma once

#include <optional>
#include <string>

#include "app/TemporaryPlayerFolder.h"

namespace vexa {

// Keeps the player's folder for this game alone while it runs: two games that save into one folder would undo each
// other's work.
class PlayerFolder {
public:
    // Takes the folder. If another game holds it, waits a moment: that game may be just ending.
    PlayerFolder();
    ~PlayerFolder();
    PlayerFolder(const PlayerFolder&) = delete;

    bool IsOurs() const { return !_trouble; }
    // Called instead of starting the game, when the folder isn't ours. Tells the player why the game can't start, and
    // then ends the program.
    void ShowTrouble() const;

private:
    struct Trouble;
    static const Trouble FolderTaken, FolderUnusable, DiskUnwritable;

    void GiveUp(const Trouble& trouble, const std::string& why = "");

    const Trouble* _trouble = nullptr;
    std::string _reason;  // names the folder and what is wrong with it; empty when the trouble says all
    int _lock = -1;       // the open file that carries the lock; below 0 when it can't be opened
    std::optional<TemporaryPlayerFolder> _temporary;  // takes all that is written when the player's folder isn't ours
};

}  // namespace vexa
