#include "services/Analytics.h"

#include <ctime>

#include "backend/OrvelHTTPManager.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/OrvelDebug.h"
#include "core/values/TimeUtils.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"

namespace vexa {

static RegisterComponent<Analytics> registered("Analytics");

// In the order of USER_PROPERTY.
static constexpr std::string_view PropertyNames[] = {
    "none",
    "uuid",
    "app",
    "app_version",
    "cohort_day",
    "cohort_day_number",
    "cohort_year_number",
    "start_version",
    "media_source",
    "config_number",
    "session",
    "days_after_install",
    "device_type",
    "last_time_login",
    "push_enabled",
    "time_spent_in_game",
    "timePlayed",
    "money_spent",
    "number_of_purchases",
    "has_paid",
    "total_games_played",
    "total_multiplayer_games_played",
    "total_multiplayer_rounds_played",
    "best_multiplayer_score",
};
// The parameter isn't read: its type chooses among the functions called NamesOf, of which each enum has one.
std::span<const std::string_view> NamesOf(Analytics::USER_PROPERTY) { return PropertyNames; }

std::function<std::unique_ptr<AnalyticsClient>()> Analytics::MakeClient = [] {
    return std::make_unique<LocalAnalyticsClient>();
};

Analytics* Analytics::Instance() { return _instance; }

void Analytics::OnCreated() {
    if (!_instance) _instance = this;
    // If the game has restarted itself, `Self` is still the player from before the restart, until the game has logged
    // in again. At the first start it is null.
    _former = PlayerData::Self;
    const bool isNewPlayer = OrvelHTTPManager::PlayerId().empty();
    if (isNewPlayer) {
        // PopupTermsOfService calls Init as soon as the player has accepted the terms.
        OrvelDebug::Log("First time play, don't trigger analytics until terms and privacy are approved!");
        return;
    }
    Init(/*firstTimeInit=*/false);
}

bool Analytics::IsPlayerKnown() const { return PlayerData::Self && PlayerData::Self != _former.lock(); }

Routine Analytics::InitWhenPlayerIsKnown(bool firstTimeInit) {
    co_await Until([this] { return IsPlayerKnown(); });
    Init(firstTimeInit);
}

void Analytics::Init(bool firstTimeInit) {
    if (!IsPlayerKnown()) {
        Start(InitWhenPlayerIsKnown(firstTimeInit));
        return;
    }
    _client = MakeClient();
    _client->SetLogging(EnvironmentSettings::Active().AnalyticsLoggingEnabled);
    _client->Initialize(ApiKey, OrvelHTTPManager::PlayerId());
    if (firstTimeInit) {
        // No app store installs this game, so both values are always the same.
        LogEvent("LAUNCH_FIRST_TIME", {{"install_mode", "DeveloperBuild"}, {"installer_name", ""}});
        if (EnvironmentSettings::Active().IsProduction)
            LogEvent("player", {{"playerId", OrvelHTTPManager::PlayerId()}});
    }
    constexpr bool IsLaunch = true;
    BeginSession(IsLaunch);
}

static float AmountOf(const char* stat) {
    const auto& all = StatsManager::Instance().StatDictionary;
    const auto found = all.find(stat);
    return found == all.end() ? 0 : found->second->Amount;
}

static int HourOf(double unixTime) {
    const auto time = static_cast<std::time_t>(unixTime);
    std::tm local{};
    localtime_r(&time, &local);
    return local.tm_hour;
}

void Analytics::BeginSession(bool isLaunch) {
    _sessionStart = TimeUtils::CurrentTime();
    _isInSession = true;
    if (isLaunch) {
        StatsManager::Instance().Count(StatIds::SESSIONS_TOTAL);
        LogEvent("SESSION_STARTED", {{"push", ""},
                                     {"launch_count", static_cast<double>(AmountOf(StatIds::SESSIONS_TOTAL))},
                                     {"hour", HourOf(Time::UnixNow())}});
    }
    // The statistics have changed in any case: a launch was counted just above, and when the player comes back after a
    // pause, StatsManager sets GAMES_PLAYED to 0.
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
}

void Analytics::OnPaused(bool paused) {
    if (!_client) return;
    if (!paused) {
        BeginSession(/*isLaunch=*/false);
        return;
    }
    if (!_isInSession) return;
    _isInSession = false;
    LogEvent("SESSION_COMPLETED", {{"session_time", TimeUtils::CurrentTime() - _sessionStart},
                                   {"games_played", static_cast<double>(AmountOf(StatIds::GAMES_PLAYED))}});
}

void Analytics::LogEvent(const std::string& name, const AnalyticsProperties& properties) {
    if (_instance && _instance->_client) _instance->_client->LogEvent(name, properties);
}

void Analytics::SetProperty(USER_PROPERTY property, const Json& value) {
    const std::string name(PropertyNames[static_cast<std::size_t>(property)]);
    if (_instance && _instance->_client) _instance->_client->SetUserProperty(name, value);
}

void Analytics::SetUserPropertyInt(USER_PROPERTY property, int value) { SetProperty(property, value); }
void Analytics::SetUserPropertyFloat(USER_PROPERTY property, float value) {
    SetProperty(property, static_cast<double>(value));
}
void Analytics::SetUserPropertyBool(USER_PROPERTY property, bool value) { SetProperty(property, value); }
void Analytics::SetUserPropertyString(USER_PROPERTY property, const std::string& value) {
    SetProperty(property, value);
}

}  // namespace vexa
