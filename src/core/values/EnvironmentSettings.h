#pragma once

#include <string>
#include <vector>

#include "core/values/MonoSingleton.h"

namespace vexa {

// Online, the game only guesses where another player's car is. These checks move that car away from local cars, which
// are driven on this device.
enum class OverlapCheckType {
    None = 0,
    DistanceCheck = 1,  // the other player's car is moved away from the first local car that is too near
    Overlap = 2,        // it is moved away from every local car that is too near
    Cast = 3,           // as with Overlap, and it also stops before a local car that stands in its way
};

// All that differs between a development and a production build.
class EnvironmentSetting : public Component {
public:
    static inline bool StartsWithCheats = false;  // set by `--developer`

    bool IsProduction = false;
    bool DisableAdsWhenBuyingWithAds = false;  // what is paid by watching an advertisement is free
    bool DebugTutorial = false;                // the developer chooses at which stage of the tutorial the game starts
    bool CheatsActive = StartsWithCheats;      // the developer's tools are there
    bool UseOverridePlayerDataAsset = false;   // new players start from another record
    bool DisableRaceAutoPause = false;         // a race goes on when its window loses the focus
    bool DisablePermanentGas = false;          // the player gives gas himself
    bool DisableDynamicScale = false;          // cars don't stretch as they boost
    bool DisableCarKilling = false;            // cars that leave the road aren't taken back to it
    int CarsPerRace = 6;
    bool DisableInGameUI = false;
    bool PlayOffline = false;  // online races take place on this device alone

    bool AnalyticsLoggingEnabled = false;

    double NetworkPingingInterval = 1;  // seconds
    bool EnableNetworkDebugOverlay = false;
    double NetworkUpdatesPerSecond = 10;
    double NetworkLatencyUpdateSpeed = 0.05;           // weight of the newest answer in the latency, 0..1
    double PlayerServerAdditionalInputLag = 0;         // online: extra seconds until the player's car obeys him
    bool EnableNetworkDeviationDebugMessages = false;  // nothing reads it yet
    OverlapCheckType CarOverlapCheckingType = OverlapCheckType::None;
    // While no update of another player's car comes, the car goes on as it was moving, but at most until this moment.
    // It is counted in intervals between updates: 1 is when the newest update was sent, and 2 is one interval later.
    float MaxCarMovementLerp = 10;
    double ExtraOffsetForTimestamp = 0.2;  // seconds by which other players' cars are shown late; MainScene.json sets 0

    std::vector<std::string> ForceQuickRaceTrackId;         // quick races take one of these
    float ThresholdForDoingLargePositionCorrection = 0.5f;  // nothing reads it yet
    int SecondsToWaitAloneInLobbyUntilSinglePlayerGame = 20;

    std::string GameServerHost = "127.0.0.1";
    int GameServerPort = 3000;
    std::string GameServerLoginPassword;
    // The path of the file with the game server's certificate. It is empty when the system trusts the server anyway, or
    // when the game starts the server itself.
    std::string GameServerCertificate;

    std::string GameServerAddress() const { return "https://" + GameServerHost + ":" + std::to_string(GameServerPort); }

    // The server from which a developer fetches values to try out, as "https://HOST:PORT"; the game server when empty.
    std::string ConfigServer;

    std::string ChatHost = "127.0.0.1";
    int ChatPort = 6002;

    std::string MatchmakingHost = "127.0.0.1";
    int MatchmakingPort = 6001;

    // The port of the relay for races. It is always the one before MatchmakingPort.
    int RelayPort() const { return MatchmakingPort - 1; }

    // The second backend: see server/second.
    bool BackendIsHttps = false;
    std::string BackendHost = "127.0.0.1";
    int BackendPort = 5000;

    std::string BackendBaseUrl() const;

    static void Describe(auto& type) {
        using T = EnvironmentSetting;
        type.Field("IsProduction", &T::IsProduction);
        type.Field("DisableAdsWhenBuyingWithAds", &T::DisableAdsWhenBuyingWithAds);
        type.Field("DebugTutorial", &T::DebugTutorial);
        type.Field("CheatsActive", &T::CheatsActive);
        type.Field("UseOverridePlayerDataAsset", &T::UseOverridePlayerDataAsset);
        type.Field("DisableRaceAutoPause", &T::DisableRaceAutoPause);
        type.Field("DisablePermanentGas", &T::DisablePermanentGas);
        type.Field("DisableDynamicScale", &T::DisableDynamicScale);
        type.Field("DisableCarKilling", &T::DisableCarKilling);
        type.Field("CarsPerRace", &T::CarsPerRace);
        type.Field("DisableInGameUI", &T::DisableInGameUI);
        type.Field("PlayOffline", &T::PlayOffline);
        type.Field("AnalyticsLoggingEnabled", &T::AnalyticsLoggingEnabled);
        type.Field("NetworkPingingInterval", &T::NetworkPingingInterval);
        type.Field("EnableNetworkDebugOverlay", &T::EnableNetworkDebugOverlay);
        type.Field("NetworkUpdatesPerSecond", &T::NetworkUpdatesPerSecond);
        type.Field("NetworkLatencyUpdateSpeed", &T::NetworkLatencyUpdateSpeed);
        type.Field("PlayerServerAdditionalInputLag", &T::PlayerServerAdditionalInputLag);
        type.Field("EnableNetworkDeviationDebugMessages", &T::EnableNetworkDeviationDebugMessages);
        type.Field("CarOverlapCheckingType", &T::CarOverlapCheckingType);
        type.Field("MaxCarMovementLerp", &T::MaxCarMovementLerp);
        type.Field("ExtraOffsetForTimestamp", &T::ExtraOffsetForTimestamp);
        type.Field("ForceQuickRaceTrackId", &T::ForceQuickRaceTrackId);
        type.Field("ThresholdForDoingLargePositionCorrection", &T::ThresholdForDoingLargePositionCorrection);
        type.Field("SecondsToWaitAloneInLobbyUntilSinglePlayerGame",
                   &T::SecondsToWaitAloneInLobbyUntilSinglePlayerGame);
        type.Field("GameServerHost", &T::GameServerHost);
        type.Field("GameServerPort", &T::GameServerPort);
        type.Field("GameServerLoginPassword", &T::GameServerLoginPassword);
        type.Field("GameServerCertificate", &T::GameServerCertificate);
        type.Field("ConfigServer", &T::ConfigServer);
        type.Field("ChatHost", &T::ChatHost);
        type.Field("ChatPort", &T::ChatPort);
        type.Field("MatchmakingHost", &T::MatchmakingHost);
        type.Field("MatchmakingPort", &T::MatchmakingPort);
        type.Field("BackendIsHttps", &T::BackendIsHttps);
        type.Field("BackendHost", &T::BackendHost);
        type.Field("BackendPort", &T::BackendPort);
    }
};

// Names the settings that this build uses.
class EnvironmentSettings : public MonoSingleton<EnvironmentSettings> {
public:
    Ref<EnvironmentSetting> Environment;

    // The settings in use. While none are loaded, all have their initial values.
    static EnvironmentSetting& Active();

    static void Describe(auto& type) { type.Field("Environment", &EnvironmentSettings::Environment); }
};

}  // namespace vexa
