#pragma once

#include <memory>
#include <utility>

#include "core/flow/StateBase.h"
#include "player/saving/ServicesController.h"
#include "track/build/Track.h"

// Functions that many states of a scene need.
namespace vexa {

// Sends an event to all listeners of the track's EventManager. They get it a frame later.
template <class Event>
void SendEvent(const Track& track, Event gameEvent) {
    track.EventManager->QueueEvent(std::move(gameEvent));
}

// The signed-in player, whichever state asks; null until somebody has logged in.
inline std::shared_ptr<PlayerData> GetPlayerData(const StateBase&) {
    const ServicesController* services = ServicesController::Instance();
    return services ? services->Player() : nullptr;
}

}  // namespace vexa
