#pragma once

#include "core/UseEngine.h"
#include "engine/ui/Pointer.h"

namespace vexa {

// The career's tiers as marks along a road that leads into the depth of the picture (z). The player stands beside it.
// A "true" tier is counted from 0 through all leagues.
class ContainerMap : public Component {
public:
    std::vector<Ref<Object>> Markers;  // one for each tier
    Ref<Object> PlayerMarker;

    // "a" for the first tier; empty beyond the last.
    static std::string GetLeagueTierMarkerChar(int trueTier);
    Object* GetCurrentProgressionMarker(int trueTier) const { return Markers.at(static_cast<std::size_t>(trueTier)); }
    // How far the map is to be scrolled to have the player in sight.
    float GetProgressionPointOnMap() const;
    void SetPlayerProgressionPointMarker(int trueTier, int trophyCount);

    static void Describe(auto& type) {
        type.Field("Markers", &ContainerMap::Markers);
        type.Field("PlayerMarker", &ContainerMap::PlayerMarker);
    }
};

// Shows its first child while it is pressed.
class PlaceholderMapMarker : public Component, public PointerTarget {
public:
    bool WantsPresses() const override { return true; }
    void OnPointerDown(const PointerEvent&) override { Show(true); }
    void OnPointerUp(const PointerEvent&) override { Show(false); }

    static void Describe(auto&) {}

private:
    void Show(bool isPressed) { Owner().Children().front()->SetActive(isPressed); }
};

}  // namespace vexa
