#pragma once

#include "debug/DebugPanel.h"
#include "debug/TrackDebugPanel.h"

namespace vexa {

// The developer's corner of the race page, shown only while cheats are on.
class DeveloperArea : public Component {
public:
    Ref<TrackDebugPanel> Tracks;
    Ref<DebugPanel> Cheats;

    void OpenTracks() { Tracks->Initialize(); }
    void ToggleCheats() { Cheats->Toggle(); }
    void OpenSandbox();
    void OpenRelayLobby();

    void OnEnabled() override;

    static void Describe(auto& type) {
        type.Field("Tracks", &DeveloperArea::Tracks);
        type.Field("Cheats", &DeveloperArea::Cheats);
    }
};

}  // namespace vexa
