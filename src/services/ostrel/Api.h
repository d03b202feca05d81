#pragma once

#include <functional>
#include <memory>
#include <string>

#include "services/ostrel/DeviceProvider.h"
#include "services/ostrel/GameEventDto.h"

namespace vexa::Ostrel {

// The game's own analytics: tells the game server of starts, advertisements and purchases. Nobody waits for an answer.
// Begins with the first login, and so after the terms of service were accepted.
class Api : public Component {
public:
    // Further members of an event, in the order in which they are sent.
    using Extra = Json::Members;

    // The address to which events go; the game server when it is empty.
    static inline std::string EventsBaseUrl;
    // Tests put functions of their own into these two.
    static std::function<void(const std::string& url, const std::string& body)> Post;
    static std::function<std::unique_ptr<DeviceProvider>()> MakeDevice;

    std::string gameId = "skidmoor";
    bool debugLogging = false;

    // Starts the analytics, once in the life of the program; later calls change nothing.
    static void Begin();

    static void AdWatched(const std::string& placement, double revenue, double lifetimeRevenue, Extra extra = {});
    static void IapPurchased(const std::string& productId, double price, Extra extra = {});
    static void IapPurchaseFailed(const std::string& productId, double price, const std::string& reason,
                                  Extra extra = {});
    // The game doesn't report the following five yet.
    static void IapPurchaseCancelledOnPurpose(const std::string& productId, Extra extra = {});
    static void IapPurchaseCancelledTryingAgain(const std::string& productId, Extra extra = {});
    static void LevelStarted(const std::string& levelId, Extra extra = {});
    static void LevelFinished(const std::string& levelId, Extra extra = {});
    static void CustomEvent(const std::string& name, Extra extra = {});

    void OnStart() override;
    void OnDestroyed() override;

private:
    // The time stamp is in milliseconds since 1970; 0 stands for now.
    static void Send(const char* type, Json::Members data, Extra extra = {}, std::int64_t timeStamp = 0);
    static std::string GetUrl();
    Routine Launch();

    static inline Api* _instance = nullptr;
    std::unique_ptr<DeviceProvider> _device;
    OstrelData _data;  // without a PlayerId until it is loaded
    // How many answers the device has given. At the start it is asked for two things: what brought the player here, and
    // the advertising id.
    int _answers = 0;
};

}  // namespace vexa::Ostrel
