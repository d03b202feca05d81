#pragma once

#include <stdexcept>

#include "career/RaceObject.h"

namespace vexa {

// One race, as a designer would set it up beforehand. The services below keep races in another form, as RaceObjects.
struct RaceData {
    int PlayerSlot = 0;  // the place at the start, from 0
    int LapCount = 3;
    const CarValues* SelectedCar = nullptr;
    vexa::TrackData TrackData;
    std::shared_ptr<GhostData> PlayerGhostData;
    RaceInfo::Opponents Opponents;
};

// Races that are kept apart from the cups.
class RaceDataService : public Component {
public:
    using OnError = std::function<void(const std::exception&)>;
    using Races = std::vector<std::shared_ptr<RaceObject>>;

    virtual void SaveRaceData(const RaceObject& race, std::function<void()> onSuccess, OnError onError) = 0;
    virtual void LoadRaceData(const Json& parameters, std::function<void(Races)> onRacesLoaded, OnError onError) = 0;
};

// Without a server no races are kept: saving fails, and loading finds none.
class RaceDataServiceLocal : public RaceDataService {
public:
    void SaveRaceData(const RaceObject&, std::function<void()>, OnError onError) override { Refuse(onError); }
    // Not in the base, which only saves and loads.
    void RemoveRaceData(const std::string&, std::function<void()>, OnError onError) { Refuse(onError); }
    void LoadRaceData(const Json&, std::function<void(Races)> onRacesLoaded, OnError) override { onRacesLoaded({}); }

private:
    static void Refuse(const OnError& onError) { onError(std::logic_error("Races aren't kept without a server")); }
};

// Finds somebody to race against on a track.
class OpponentService : public Component {
public:
    using OnError = RaceDataService::OnError;
    using Opponents = std::vector<std::shared_ptr<OpponentData>>;
    bool Debugging = false;  // nothing reads it yet

    virtual void LoadOpponents(const std::string& trackId, int trackVersion, const Json& searchData,
                               std::function<void(Opponents)> onSuccess, OnError onError) = 0;
};

class OpponentServiceLocal : public OpponentService {
public:
    void LoadOpponents(const std::string&, int, const Json&, std::function<void(Opponents)>, OnError onError) override {
        onError(std::logic_error("Opponents can't be found without a server"));
    }
};

}  // namespace vexa
