#pragma once

#include "debug/TrackDebugPanel.h"

namespace vexa {

// The developer's corner of the race page, seen with cheats only.
class DeveloperArea : public Component {
public:
    Ref<TrackDebugPanel> Tracks;

    void OpenTracks() { Tracks->Initialize(); }
    void OpenSandbox();
    void OpenRelayLobby();

    void OnEnabled() override;

    static void Describe(auto& type) { type.Field("Tracks", &DeveloperArea::Tracks); }
};

}  // namespace vexa
