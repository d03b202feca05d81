#pragma once

#include <optional>

#include "app/SpareFolder.h"

namespace vexa {

// This player's folder, as long as the game runs: two games that save into one would undo each other's work.
class PlayerFolder {
public:
    // Waits a moment for a game that is just ending.
    PlayerFolder();
    ~PlayerFolder();
    PlayerFolder(const PlayerFolder&) = delete;

    bool IsOurs() const { return !_trouble; }
    // Called in place of the game: tells the player why it can't start here, and then ends the program.
    void ShowTrouble() const;

private:
    struct Trouble;
    static const Trouble IsTaken, CantBeWritten;

    void GiveUp(const Trouble& trouble);

    const Trouble* _trouble = nullptr;
    int _lock = -1;
    std::optional<SpareFolder> _spare;  // in use while the folder isn't ours, so that nothing changes there
};

}  // namespace vexa
