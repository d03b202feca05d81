#pragma once

#include "player/saving/PlayerDataService.h"

namespace vexa {

// Through this the game reaches the player's record and the services behind it.
class ServicesController : public Component {
public:
    // Null until start-up has reached the server.
    static ServicesController* Instance();
    // Never missing: before the first login it is a service that saves nothing.
    static vexa::PlayerDataService& PlayerDataService();

    // Makes `player` the signed-in player everywhere (PlayerData::Self).
    void SetPlayer(std::shared_ptr<PlayerData> player);
    const std::shared_ptr<PlayerData>& Player() const { return _player; }

    // Calls exactly one of the two functions, once. Failures that the player must know of have shown their popup by
    // then.
    virtual void Initialize(std::function<void()> onSuccess, vexa::PlayerDataService::OnError onError) = 0;

    // The TrackService that keeps the player's own tracks; null where none is in use. Its class belongs to a room
    // above.
    Ref<Component> TrackService;

    void OnCreated() override;

protected:
    static void SetInstance(ServicesController* controller, vexa::PlayerDataService* service);

private:
    std::shared_ptr<PlayerData> _player;
};

}  // namespace vexa
