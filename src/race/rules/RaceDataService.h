#pragma once

#include <stdexcept>

#include "career/RaceObject.h"

namespace vexa {

// Keeps races, and finds opponents for a track. No part of the game asks for either yet.
class RaceDataService : public Component {
public:
    using OnSuccess = std::function<void()>;
    using OnError = std::function<void(const std::exception&)>;
    using OnRacesLoaded = std::function<void(const std::vector<std::shared_ptr<RaceObject>>&)>;

    virtual void SaveRaceData(const RaceObject& race, OnSuccess onSuccess, OnError onError) = 0;
    virtual void LoadRaceData(const std::vector<std::string>& parameters, OnRacesLoaded onRacesLoaded,
                              OnError onError) = 0;
};

class RaceDataServiceLocal : public RaceDataService {
public:
    void SaveRaceData(const RaceObject&, OnSuccess, OnError) override { throw std::logic_error("not implemented"); }
    void LoadRaceData(const std::vector<std::string>&, OnRacesLoaded onRacesLoaded, OnError) override {
        onRacesLoaded({});
    }
    void RemoveRaceData(const std::string&, OnSuccess, OnError) { throw std::logic_error("not implemented"); }
};

class OpponentService : public Component {
public:
    using OnError = RaceDataService::OnError;
    using OnSuccess = std::function<void(const RaceInfo::Opponents&)>;

    bool Debugging = false;

    virtual void LoadOpponents(const std::string& trackId, int trackVersion, const std::string& searchData,
                               OnSuccess onSuccess, OnError onError) = 0;
};

class OpponentServiceLocal : public OpponentService {
public:
    void LoadOpponents(const std::string&, int, const std::string&, OnSuccess, OnError) override {
        throw std::logic_error("not implemented");
    }
};

}  // namespace vexa
