#pragma once

#include "player/saving/ServicesController.h"
#include "spare/player/PlayerDataServiceLocal.h"

namespace vexa {

// Plays without a server, with the record that this device keeps.
class ServicesControllerLocal : public ServicesController {
public:
    Ref<PlayerDataServiceLocal> PlayerServiceLocal;
    Ref<Component> TrackServiceLocal;

    void Initialize(std::function<void()> onSuccess, vexa::PlayerDataService::OnError onError) override;

    static void Describe(auto& type) {
        type.Field("PlayerServiceLocal", &ServicesControllerLocal::PlayerServiceLocal);
        type.Field("TrackServiceLocal", &ServicesControllerLocal::TrackServiceLocal);
    }
};

}  // namespace vexa
