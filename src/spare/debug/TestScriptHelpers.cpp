/*
 * Gives test scripts routines that wait for a state or a scene, a made-up ghost drive, and a JSON
 * dump of the game's data. The dump is split into several files, and WriteTestFile creates their
 * folder when needed.
 */
#include "spare/debug/TestScriptHelpers.h"

#include <fmt/format.h>

#include <stdexcept>

#include "engine/base/Files.h"
#include "race/drivers/GhostRecorder.h"
#include "spare/debug/GameData.h"

namespace vexa {

Routine TestScriptHelpers::WaitForControllerState(Ref<StateManager> manager, Ref<StateBase> state, float timeout) {
    // The wait also ends, without throwing, when the manager is destroyed.
    while (manager && manager->GetActiveState() != state.Get()) {
        co_await EndOfFrame();
        timeout -= Time::Delta();
        if (timeout < 0)
            throw std::runtime_error("WaitForControllerState " + (state ? state->Name() : "null") + " timed out");
    }
}

Routine TestScriptHelpers::LoadEmptyScene() {
    World::Instance().LoadScene("EmptyScene");
    for (int frame = 0; frame < 3; ++frame) co_await NextFrame();  // a scene needs a moment to open
}

Data3D TestScriptHelpers::CreateDriveDataFromTrack(const std::vector<Object*>& blocks, int lapsToRecord) {
    constexpr float SecondsPerBlock = 0.5f, MetresAboveBlock = 1;
    Data3D drive;
    for (int lap = 0; lap < lapsToRecord; ++lap)
        for (const Object* block : blocks) {
            DataPoint& point = drive.Points.emplace_back();
            GhostRecorder::SetTransformationData(*block, point);
            point.Y += MetresAboveBlock;
            // The new point is already in the list, hence the 1 that is taken off: the first point
            // gets 0 seconds. The count runs on across laps, so with 4 blocks the second lap
            // starts at 2 seconds.
            point.TimeStamp = SecondsPerBlock * static_cast<float>(drive.Points.size() - 1);
        }
    return drive;
}

void TestScriptHelpers::DumpGameData(const GameData& data, const std::string& filename) {
    // This path is relative, so the folder is created in the current working directory.
    const std::filesystem::path folder = "TestFiles";
    if (data.Player) WriteTestFile(folder, fmt::format("{0}-Player", filename), ToJson(*data.Player));
    WriteTestFile(folder, fmt::format("{0}-Race", filename), ToJson(data.ActiveRace));
    // The caller must have set `OpponentData`, though the list may be empty. Only the player may
    // be null.
    for (const auto& opponent : *data.ActiveRace.OpponentData)
        WriteTestFile(
            folder, fmt::format("{0}-Opponent-{1}-{2}", filename, opponent->StartingSlot, data.ActiveRace.TrackData.Id),
            ToJson(*opponent));
}

void TestScriptHelpers::WriteTestFile(const std::filesystem::path& folder, const std::string& filename,
                                      const Json& content) {
    std::filesystem::create_directories(folder);
    constexpr bool Indented = true;
    Files::Write(folder / filename, content.Text(Indented));
}

}  // namespace vexa
