#include "services/PopupRateApp.h"

#include "backend/OrvelHTTPManager.h"
#include "core/popups/PopUpManager.h"
#include "engine/base/Preferences.h"
#include "engine/scene/Call.h"
#include "player/record/Statistics.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"

namespace vexa {

static const RegisterPopup<PopupRateApp> registered("PopupRateApp", "popups/rate-app");
static const RegisterCall<&PopupRateApp::Rate> rates("PopupRateApp.Rate");
static const RegisterCall<&PopupRateApp::No> refuses("PopupRateApp.No");
static const RegisterCall<&PopupRateApp::Later> waits("PopupRateApp.Later");

// Seconds of racing before the question comes: at first, after "Later", and after the popup was only closed. The
// preference RATE_TIMESTAMP holds the race time at which the question is due.
static constexpr int BeforeFirst = 1800, AfterLater = 3600, AfterClosing = 36000;

static constexpr const char* LastRaceWon = "LastRaceWon";

static int RaceTime() {
    const auto& record = StatsManager::Instance().Record();
    return record ? static_cast<int>(record->OverallLeagueStats.TotalRaceTime) : 0;
}

void RateAppManager::NoteRace(bool isWon) { Preferences::Set(LastRaceWon, isWon ? 1 : 0); }

bool RateAppManager::IsDue() {
    if (Preferences::GetInt(LastRaceWon) == 0) return false;
    const StatsManager& stats = StatsManager::Instance();
    if (stats.IsCompleted(StatIds::RATE_APP_COMPLETED) || !stats.IsCompleted(StatIds::ALL_TUTORIALS_COMPLETE))
        return false;
    return RaceTime() >= (Preferences::Has(RATE_TIMESTAMP) ? Preferences::GetInt(RATE_TIMESTAMP) : BeforeFirst);
}

bool RateAppManager::CheckAppRatingStatus() {
    PopUpManager* manager = PopUpManager::Instance();
    if (!manager || !IsDue() || !manager->Show<PopupRateApp>(std::make_shared<PopupBaseContent>(), PopupPriority::Top))
        return false;
    // For the case that the player closes the popup without an answer.
    Preferences::Set(RATE_TIMESTAMP, RaceTime() + AfterClosing);
    return true;
}

void RateAppManager::ResetRateTimer() { Preferences::Set(RATE_TIMESTAMP, RaceTime() + AfterLater); }

void PopupRateApp::Rate() {
    if (OrvelHTTPManager* client = OrvelHTTPManager::Instance()) client->OpenStore();
    Settle();
}

void PopupRateApp::No() { Settle(); }

void PopupRateApp::Settle() {
    StatsManager::Instance().Complete(StatIds::RATE_APP_COMPLETED);
    ServicesController::PlayerDataService().UpdateProgression();  // also saves the statistics
    Deactivate();
}

void PopupRateApp::Later() {
    RateAppManager::ResetRateTimer();
    Deactivate();
}

}  // namespace vexa
