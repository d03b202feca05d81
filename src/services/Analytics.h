#pragma once

#include <memory>

#include "services/AnalyticsClient.h"

namespace vexa {

class PlayerData;

// Tells the analytics service what happens in the game, from the moment at which the player accepts the terms of
// service. Events before that are dropped.
class Analytics : public Component {
public:
    // Names of user properties.
    enum class USER_PROPERTY : std::uint8_t {
        none = 0,
        uuid = 1,
        app = 2,
        app_version = 3,
        cohort_day = 4,
        cohort_day_number = 5,
        cohort_year_number = 6,
        start_version = 7,
        media_source = 8,
        config_number = 9,
        session = 10,
        days_after_install = 11,
        device_type = 12,
        last_time_login = 13,
        push_enabled = 14,
        time_spent_in_game = 15,
        timePlayed = 16,
        money_spent = 17,
        number_of_purchases = 18,
        has_paid = 19,
        total_games_played = 20,
        total_multiplayer_games_played = 21,
        total_multiplayer_rounds_played = 22,
        best_multiplayer_score = 23,
    };

    static constexpr const char* ApiKey = "4a0c9d2e7b13f65a8e0d47c2b9f1a6d3";

    // Makes the service's client; tests put their own here.
    static std::function<std::unique_ptr<AnalyticsClient>()> MakeClient;

    // The first Analytics component that was made; null until there is one.
    static Analytics* Instance();
    static void LogEvent(const std::string& name, const AnalyticsProperties& properties = {});
    // These tell the service a property of the player. The game doesn't call them yet.
    static void SetUserPropertyInt(USER_PROPERTY property, int value);
    static void SetUserPropertyFloat(USER_PROPERTY property, float value);
    static void SetUserPropertyBool(USER_PROPERTY property, bool value);
    static void SetUserPropertyString(USER_PROPERTY property, const std::string& value);

    // Starts the service as soon as the player's record is there. `firstTimeInit`: the player has just accepted the
    // terms.
    void Init(bool firstTimeInit);

    void OnCreated() override;
    void OnPaused(bool paused) override;

private:
    static void SetProperty(USER_PROPERTY property, const Json& value);
    Routine InitWhenPlayerIsKnown(bool firstTimeInit);
    // The game was launched, or came back after a pause.
    void BeginSession(bool isLaunch);
    bool IsPlayerKnown() const;

    static inline Ref<Analytics> _instance;
    std::unique_ptr<AnalyticsClient> _client;
    // The player's record from before the game restarted itself; null after an ordinary start. Init waits until another
    // record is loaded.
    std::weak_ptr<PlayerData> _former;
    std::int64_t _sessionStart = 0;  // unix seconds
    bool _isInSession = false;
};

std::span<const std::string_view> NamesOf(Analytics::USER_PROPERTY);

}  // namespace vexa
