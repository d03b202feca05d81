#pragma once

#include <memory>
#include <utility>

#include "core/flow/StateBase.h"
#include "player/saving/ServicesController.h"
#include "track/build/Track.h"

// What many states of a scene ask for.
namespace vexa {

// All that listen on that track hear it a frame later.
template <class Event>
void SendEvent(const Track& track, Event gameEvent) {
    track.EventManager->QueueEvent(std::move(gameEvent));
}

// The same for every state; null until somebody has logged in.
inline std::shared_ptr<PlayerData> GetPlayerData(const StateBase&) {
    const ServicesController* services = ServicesController::Instance();
    return services ? services->Player() : nullptr;
}

}  // namespace vexa
