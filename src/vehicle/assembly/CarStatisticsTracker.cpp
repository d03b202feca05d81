#include "vehicle/assembly/CarStatisticsTracker.h"

#include "gamedata/RacingLeague.h"
#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static const RegisterComponent<CarStatisticsTracker> registered("CarStatisticsTracker");

void CarStatisticsTracker::Initialize(const CarValues* car) {
    ActiveCar = car ? car : &PlayerData::Self->PlayerBuilds.ActiveCar();
    if (Drv) return;
    Drv = Owner().Get<Drv_CarControllerV3>();
    if (!Drv) return;
    Drv->OnDrvStopDrift.Add(this, [this](float points) { DriftEvent(points); });
    Drv->OnDrvCarLanding.Add(this, [this](float points, float time) { JumpEvent(points, time); });
    Drv->OnDrvNosStartUse.Add(this, [this] { BoostEvent(); });
}

// An update holds only what is new: UpdateStat adds it to the totals.
template <class Update>
static void Send(Update& update, const std::string& id, const auto& change) {
    // Copying an empty update into the old one clears its texts, but keeps their memory for the next texts.
    static const Update empty;
    update = empty;
    update.Id = id;
    change(update);
    StatsManager::Instance().UpdateStat(update);
}

template <class Change>
void CarStatisticsTracker::Count(const Change& change) {
    Send(_carUpdate, ActiveCar->StatId, change);
    if (ActiveCar->League) Send(_leagueUpdate, ActiveCar->League->StatId, change);
}

void CarStatisticsTracker::DriftEvent(float points) {
    Count([=](auto& stat) { stat.TotalDriftPoints = static_cast<int>(points); });
}

void CarStatisticsTracker::JumpEvent(float points, float time) {
    Count([=](auto& stat) {
        stat.TotalAirPoints = static_cast<int>(points);
        stat.TotalAirTime = time;
        stat.TotalJumps = 1;
    });
}

void CarStatisticsTracker::BoostEvent() {
    Count([](auto& stat) { stat.BoostsUsed = 1; });
}

}  // namespace vexa
