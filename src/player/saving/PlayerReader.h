#pragma once

#include "player/record/PlayerData.h"
#include "player/saving/MergeRecords.h"

namespace vexa {

// A player's record as a login has brought it. When it was damaged, it is mended as far as another copy of it could
// help.
struct LoginRecord {
    PlayerDTO Record;
    Json Answer;          // the server's answer, before anything was mended
    Problems WrongKinds;  // the parts of the record that couldn't be read
    Mending Repairs;      // which parts were mended, and what is lost
};

// Turns the record that a login has brought into the PlayerData with which the game works. A new player's record
// gives only his profile, mail and account: the rest comes from a file in content/.
class PlayerReader {
public:
    explicit PlayerReader(std::string newPlayerFile) : _newPlayerFile(std::move(newPlayerFile)) {}
    std::shared_ptr<PlayerData> Read(const LoginRecord& login);

    // True when the player differs from the record, and has to be saved.
    bool HasChanged = false;
    // The player's builds whose cars this version of the game lacks. They are saved as they came, until a version has
    // these cars again.
    std::vector<std::string> BuildsOfUnknownCars;

private:
    std::shared_ptr<PlayerData> MakeNew(const PlayerDTO& record) const;
    std::shared_ptr<PlayerData> ReadKnown(const LoginRecord& login);
    // Leaves the player with builds that he can race, at least one.
    void MendBuilds(PlayerData& player);
    // Takes out the builds without a car, and those whose car has to wait.
    void KeepBuildsWithCars(std::vector<std::shared_ptr<CarPartBuild>>& builds);
    // Writes a damaged record to a file, and tells the player when something of it is lost. `leftOut` are entries that
    // can't be read, such as a car; `lost` are whole parts of the record.
    void ReportDamages(const LoginRecord& login, const Problems& leftOut, const Problems& lost);

    std::string _newPlayerFile;
};

}  // namespace vexa
