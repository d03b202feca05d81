#include <algorithm>
#include <cmath>
#include <map>
#include <stdexcept>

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

// Lets only the range of the tune through. In the music of races, the tune lies between the notes A4 and C6.
class TuneBand {
public:
    float Run(float in) {
        for (Filter& filter : _high) in = filter.Run(_lowest, in).High;
        for (Filter& filter : _low) in = filter.Run(_highest, in).Low;
        return in;
    }

private:
    static constexpr float Resonance = 0.3f;
    FilterShape _lowest{420, Resonance}, _highest{1100, Resonance};
    std::array<Filter, 2> _high, _low;
};

// How loud a frame is, in decibels. Its samples belong to the left and the right side by turns.
float LevelOf(const std::vector<std::int16_t>& samples, TuneBand& band) {
    constexpr float Loudest = 2 * 32768;  // both sides together
    float power = 1e-9f;                  // never 0, which has no logarithm
    for (std::size_t i = 0; i < samples.size(); i += 2) {
        const float both = static_cast<float>(samples[i]) + static_cast<float>(samples[i + 1]);
        power += std::pow(band.Run(both / Loudest), 2.0f);
    }
    return 10 * std::log10(2 * power / static_cast<float>(samples.size()));
}

// Lets the player race in a car of that class.
void TakeCarOf(CarClass carClass) {
    const auto cars = MasterCatalog::AllCars();
    const CarValues& car = **std::ranges::find(cars, carClass, &CarValues::Class);
    auto build = std::make_shared<CarPartBuild>(car.League->DefaultLeagueBuild);
    build->LeagueId = car.League->Id;
    build->Car = std::make_shared<InventoryCarData>(car.Id, 1);
    PlayerData::Self->PlayerBuilds.PlayerCarBuilds = {build};
    CupManager::Instance().SetActiveLeague(car.League->Id);
}

// Silences all groups of the mixer but `wanted`, the groups inside it and the groups that it is in.
void HearOnly(const std::string& wanted) {
    for (engine::Mixer::Group& group : engine::Mixer::Active().Groups) {
        const bool containsWanted = group.Name == "Master" || wanted.starts_with(group.Name);
        const bool isInWanted = group.Name.starts_with(wanted);
        if (!containsWanted && !isInWanted) group.Volume = 0;
    }
}

// A lap as the player hears it, frame by frame.
struct HeardLap {
    std::vector<float> Semitones;  // the pitch of his engine
    std::vector<float> Levels;     // how loud the sound is in the range of the tune, in decibels
};

// Drives two laps on a new player's first track, and listens to the second one, which begins at full speed. Only the
// mixer's group `group` is heard, as loud as it is among the others.
HeardLap Listen(CarClass carClass, const std::string& group) {
    static constexpr int FrameSamples = 44100 / 60;
    Application::SetHeadless(true);
    Time::DriveByHand(Time::UnixNow());
    Random::Shared() = Random(static_cast<std::uint64_t>(carClass));  // chooses the piece of music, too
    World::Instance().Clear();
    ConnectRooms();
    GuestRace::SignIn();
    TakeCarOf(carClass);
    if (!AudioOutput::OpenIntoMemory()) throw std::runtime_error("there is no sound");
    GoToGrid("desert_1", 2);
    Object::Create("Driver").Add<KeyDriver>();
    GuestRace::PressStart();
    HearOnly(group);
    const EngineSoundController& sounds = *World::Instance().FindFirst<PlayerCar>()->drv()->EngineSoundController;
    TuneBand band;
    HeardLap lap;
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
    engine::Mixer::Active() = {};  // the next race reads its groups anew, with their own volumes
    return lap;
}

// The value below which `share` of the values lie: with 0.5, that is the median.
float Quantile(std::vector<float> values, float share) {
    if (values.empty()) throw std::runtime_error("the player drove no second lap");
    std::ranges::sort(values);
    return values[static_cast<std::size_t>(share * static_cast<float>(values.size() - 1))];
}

constexpr CarClass Classes[] = {CarClass::Compact, CarClass::Muscle, CarClass::Rally,
                                CarClass::Touring, CarClass::Buggy,  CarClass::Supercar};

const HeardLap& EngineLap(CarClass carClass) {
    static std::map<CarClass, HeardLap> laps;
    if (!laps.contains(carClass)) laps[carClass] = Listen(carClass, Engines);
    return laps[carClass];
}

// How far the engine's pitch rises and falls within a lap, in the class of cars where it changes least. The highest and
// the lowest 2 % of the frames don't count.
Bench pitch("engine-pitch-semitones", "semitones", ">9", [] {
    float least = 100;
    for (const CarClass carClass : Classes) {
        const std::vector<float>& heard = EngineLap(carClass).Semitones;
        least = std::min(least, Quantile(heard, 0.98f) - Quantile(heard, 0.02f));
    }
    return static_cast<double>(least);
});

// By how many decibels the music is quieter than the player's engine, in the range of the tune: the median of a lap, in
// the mean of all classes.
Bench music("music-under-engine-db", "dB", "3..8", [] {
    double sum = 0;
    for (const CarClass carClass : Classes) {
        const std::vector<float>& engines = EngineLap(carClass).Levels;
        const std::vector<float> tunes = Listen(carClass, Music).Levels;
        std::vector<float> below;
        for (std::size_t i = 0; i < std::min(tunes.size(), engines.size()); ++i) below.push_back(engines[i] - tunes[i]);
        sum += static_cast<double>(Quantile(below, 0.5f));
    }
    return sum / std::size(Classes);
});

}  // namespace
}  // namespace vexa
