#pragma once

#include <string>

#include "core/UseEngine.h"

namespace vexa {

struct TrackData;
class TrackBuilder;

// What is seen behind the menu's car: the place of the next race, at its hour and in its colours. A theme, such as the
// desert, has several looks. Each child of Places is named after a theme or a look, and is shown when the next race's
// track has that theme or look.
class MenuLandscape : public Component {
public:
    Ref<Object> Places;
    Ref<Object> Ground, Road, Line;

    // Does nothing when the track has the look that is shown already.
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

    std::string _look;  // the look that is shown now
};

}  // namespace vexa
