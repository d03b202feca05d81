#include <algorithm>
#include <cmath>
#include <map>

#include "app/Boot.h"
#include "benches/Bench.h"
#include "career/CupManager.h"
#include "core/UseEngine.h"
#include "core/sound/SoundManager.h"
#include "engine/base/Application.h"
#include "engine/base/Random.h"
#include "engine/sound/AudioOutput.h"
#include "engine/sound/Mixer.h"
#include "engine/sound/synth/Samples.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "reports/GuestRace.h"
#include "reports/KeyDriver.h"
#include "vehicle/drive/parts/EngineSoundController.h"

namespace vexa {
namespace {

using engine::synth::Filter, engine::synth::FilterShape;

constexpr const char *Engines = "Car/Engine", *Music = "Music";

// A lap as the player hears it, frame by frame.
struct HeardLap {
    std::vector<float> Semitones;  // of his engine
    std::vector<float> Levels;     // decibels of what lies where the race tracks have their tune
};

// Lets through the notes from A4 to C6.
class TuneBand {
public:
    float Run(float in) {
        for (Filter& filter : _high) in = filter.Run(_lowest, in).High;
        for (Filter& filter : _low) in = filter.Run(_highest, in).Low;
        return in;
    }

private:
    static constexpr float Roundness = 0.3f;
    FilterShape _lowest{420, Roundness}, _highest{1100, Roundness};
    std::array<Filter, 2> _high, _low;
};

float LevelOf(const std::vector<std::int16_t>& samples, TuneBand& band) {
    float power = 1e-9f;
    for (std::size_t i = 0; i < samples.size(); i += 2) {
        const float both = static_cast<float>(samples[i]) + static_cast<float>(samples[i + 1]);
        power += std::pow(band.Run(both / 65536), 2.0f);
    }
    return 10 * std::log10(2 * power / static_cast<float>(samples.size()));
}

void TakeCarOf(CarClass carClass) {
    const auto cars = MasterCatalog::AllCars();
    const CarValues& car = **std::ranges::find(cars, carClass, &CarValues::Class);
    auto build = std::make_shared<CarPartBuild>(car.League->DefaultLeagueBuild);
    build->LeagueId = car.League->Id;
    build->Car = std::make_shared<InventoryCarData>(car.Id, 1);
    PlayerData::Self->PlayerBuilds.PlayerCarBuilds = {build};
    CupManager::Instance().SetActiveLeague(car.League->Id);
}

void HearOnly(const std::string& wanted) {
    for (engine::Mixer::Group& group : engine::Mixer::Active().Groups) {
        const bool isAbove = group.Name == "Master" || wanted.starts_with(group.Name);
        if (!isAbove && !group.Name.starts_with(wanted)) group.Volume = 0;
    }
}

// The second lap of a new player's first track, which begins at full speed. Of the mixer's groups only that one is
// heard, as loud as among the others.
HeardLap Listen(CarClass carClass, const std::string& group) {
    static constexpr int FrameSamples = 44100 / 60;
    Application::SetHeadless(true);
    Time::DriveByHand(Time::UnixNow());
    Random::Shared() = Random(static_cast<std::uint64_t>(carClass));  // chooses the piece of music, too
    World::Instance().Clear();
    ConnectRooms();
    GuestRace::SignIn();
    TakeCarOf(carClass);
    HeardLap lap;
    if (!AudioOutput::OpenIntoMemory()) return lap;
    GuestRace::GoToGrid("desert_1", 2);
    if (!GuestRace::WaitForGrid()) return lap;
    Object::Create("Driver").Add<KeyDriver>();
    GuestRace::PressStart();
    HearOnly(group);
    const EngineSoundController& sounds = *World::Instance().FindFirst<PlayerCar>()->drv()->EngineSoundController;
    TuneBand band;
    while (!GuestRace::IsOver()) {
        World::Instance().Frame(GuestRace::Frame);
        const float level = LevelOf(AudioOutput::Render(FrameSamples), band);
        if (!GuestRace::IsRacing() || GuestRace::LapsDone() != 1) continue;
        lap.Semitones.push_back(12 * std::log2(sounds.engine->Pitch));
        lap.Levels.push_back(level);
    }
    SoundManager::StopAllMusic();
    World::Instance().Clear();
    AudioOutput::Close();
    engine::Mixer::Active() = {};  // read anew in the next race
    return lap;
}

// The value below which that part of them lies: 0.5 gives the median.
float PartOf(std::vector<float> values, float part) {
    if (values.empty()) return 0;
    std::ranges::sort(values);
    return values[static_cast<std::size_t>(part * static_cast<float>(values.size() - 1))];
}

constexpr CarClass Classes[] = {CarClass::Compact, CarClass::Muscle, CarClass::Rally,
                                CarClass::Touring, CarClass::Buggy,  CarClass::Supercar};

const HeardLap& EngineLap(CarClass carClass) {
    static std::map<CarClass, HeardLap> laps;
    if (!laps.contains(carClass)) laps[carClass] = Listen(carClass, Engines);
    return laps[carClass];
}

// How far the engine's pitch goes within a lap, moments left out, in the class of cars where it goes least far.
Bench pitch("engine-pitch-semitones", "semitones", ">9", [] {
    float least = 100;
    for (const CarClass carClass : Classes) {
        const std::vector<float>& heard = EngineLap(carClass).Semitones;
        least = std::min(least, PartOf(heard, 0.98f) - PartOf(heard, 0.02f));
    }
    return static_cast<double>(least);
});

// How far the tune lies below the engines, where it has its notes: as a rule in a lap, on the average of all classes.
Bench music("music-under-engine-db", "dB", "3..8", [] {
    double sum = 0;
    for (const CarClass carClass : Classes) {
        const std::vector<float>& engines = EngineLap(carClass).Levels;
        std::vector<float> below = Listen(carClass, Music).Levels;
        for (std::size_t i = 0; i < std::min(below.size(), engines.size()); ++i) below[i] = engines[i] - below[i];
        sum += static_cast<double>(PartOf(below, 0.5f));
    }
    return sum / std::size(Classes);
});

}  // namespace
}  // namespace vexa
