#pragma once

#include "player/record/PlayerData.h"
#include "player/saving/MergeRecords.h"

namespace vexa {

// What a login has brought.
struct LoginRecord {
    PlayerDTO Record;
    Json Answer;          // the server's, as it came
    Problems WrongKinds;  // parts that couldn't be read
    Mending Repairs;      // what was done about its damages
};

// Makes a player of a login's record: a new or a known one.
class PlayerReader {
public:
    // Names the content file that holds what new players start from.
    explicit PlayerReader(std::string newPlayerFile) : _newPlayerFile(std::move(newPlayerFile)) {}
    std::shared_ptr<PlayerData> Read(const LoginRecord& login);

    // True when the player differs from the record, and has to be saved.
    bool HasChanged = false;
    // Builds of cars that the catalog lacks today, as they were saved.
    std::vector<std::string> WaitingBuilds;

private:
    std::shared_ptr<PlayerData> MakeNew(const PlayerDTO& answer) const;
    std::shared_ptr<PlayerData> ReadKnown(const LoginRecord& login);
    void KeepBuildsWithCars(std::vector<std::shared_ptr<CarPartBuild>>& builds);
    // Leaves the player with builds that he can race, at least one.
    void MendBuilds(PlayerData& player);

    std::string _newPlayerFile;
};

}  // namespace vexa
