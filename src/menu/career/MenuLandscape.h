#pragma once

#include <string>

#include "core/UseEngine.h"

namespace vexa {

struct TrackData;
class TrackBuilder;

// What is seen behind the menu's car: the place of the next race, at its hour and in its colours. The children of
// Places bear the names of looks and themes; those of the track's look and theme are shown.
class MenuLandscape : public Component {
public:
    Ref<Object> Places;
    Ref<Object> Ground, Road, Line;

    // Nothing happens for the place that is shown already.
    void Show(const TrackData& track);

    void OnCreated() override;

    static void Describe(auto& type) {
        type.Field("Places", &MenuLandscape::Places);
        type.Field("Ground", &MenuLandscape::Ground);
        type.Field("Road", &MenuLandscape::Road);
        type.Field("Line", &MenuLandscape::Line);
    }

private:
    void Paint(const TrackBuilder& theme) const;

    std::string _look;  // that of the place shown now
};

}  // namespace vexa
