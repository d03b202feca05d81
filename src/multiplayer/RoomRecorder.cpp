#include "multiplayer/RoomRecorder.h"

#include <iomanip>

#include "multiplayer/MultiplayerCar.h"
#include "multiplayer/OnlineRace.h"
#include "protocol/relay/RoomWords.h"
#include "race/rules/SettleRace.h"

namespace vexa {

void RoomRecorder::Record(const std::filesystem::path& file) {
    auto& recorder = Object::Create("Room Recorder").Add<RoomRecorder>();
    recorder._file.open(file);
    recorder._file << std::fixed << std::setprecision(4);
    recorder.Start(recorder.Run());
}

// Writes after each fixed step, when every car has reached its place at the end of the step.
Routine RoomRecorder::Run() {
    for (;;) {
        co_await FixedStep();
        const OnlineRace* race = OnlineRace::Current();
        if (!race || !race->HasStarted()) continue;
        if (race->IsOver()) break;
        WriteStep(*race);
    }
    WriteResult();
}

void RoomRecorder::WriteStep(const OnlineRace& race) {
    const double sharedClock = race.StepEnd(), sinceStart = race.RaceTime();
    for (const MultiplayerCar* car : race.Cars()) {
        if (!car->IsSeen()) continue;
        const Vector3 place = car->Owner().Position();
        _file << "at " << car->IsDrivenHere() << ' ' << sharedClock << ' ' << car->Player->ID << ' ' << place.X << ' '
              << place.Y << ' ' << place.Z << '\n';
        // A ghost is a car that the other cars can drive through for now.
        if (car->IsGhost()) _file << "ghost " << sinceStart << ' ' << car->Player->ID << '\n';
    }
}

void RoomRecorder::WriteResult() {
    const RaceObjectResults& results = OnlineRace::Current()->GetRace()->Results;
    for (const auto& laps : results.FinalPositions) {
        const auto* car = laps->Competitor() ? laps->Competitor()->Owner().Get<MultiplayerCar>() : nullptr;
        if (!car || !car->Player) continue;
        _file << "result " << car->Player->ID;
        for (const Json& lap : car->Player->ClientData[MemberWords::LapTimes].Items()) _file << ' ' << lap.AsNumber();
        _file << '\n';
        // This line ends with the place for which the player was paid.
        if (car->Player->IsMe && results.Settlement)
            _file << "paid " << car->Player->ID << ' ' << results.Settlement->PlayersPlace << '\n';
    }
    _file.flush();
}

}  // namespace vexa
