#pragma once

#include <filesystem>
#include <string>

#include "core/flow/StateManager.h"
#include "protocol/GhostData.h"

namespace vexa {

struct GameData;

// For test scripts: waits for the game to get somewhere, makes up a ghost, and writes down what the game holds.
struct TestScriptHelpers {
    // Ends as soon as that state is the active one; throws when `timeout` seconds have gone by.
    static Routine WaitForControllerState(Ref<StateManager> manager, Ref<StateBase> state, float timeout);
    // Opens a scene with nothing in it.
    static Routine LoadEmptyScene();
    // Makes up the drive of a ghost that flies one metre above the blocks and reaches the next block every half second.
    static Data3D CreateDriveDataFromTrack(const std::vector<Object*>& blocks, int lapsToRecord);
    // Writes the player, the race and each opponent as JSON into the folder "TestFiles". Each file's name begins with
    // `filename`.
    static void DumpGameData(const GameData& data, const std::string& filename);
    static void WriteTestFile(const std::filesystem::path& folder, const std::string& filename, const Json& content);
};

}  // namespace vexa
