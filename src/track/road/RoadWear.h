#pragma once

#include <memory>
#include <string>

#include "core/UseEngine.h"
#include "engine/graphics/Material.h"

namespace vexa {

class TrackBuilder;

// What years of racing and the land around leave on a road. Values without a unit run from 0 to 1.
struct RoadWear {
    float Rubber = 0.6f;   // where the wheels roll
    float Repairs = 0.5f;  // how much was mended
    float Cracks = 0.3f;
    float Slabs = 0;                   // length of a slab of concrete, in metres; 0 for asphalt
    float Grain = 0.5f;                // how speckled it looks
    float Cover = 0.3f;                // what the wind carries on to the road: sand, snow, leaves
    float Flakes = 0;                  // size of a leaf or petal in the cover, in metres; 0 for sand and snow
    float Puddles = 0;                 // not shown together with Flakes
    std::string CoverColor = "verge";  // a name in the theme's palette

    static void Describe(auto& type) {
        type.Field("Rubber", &RoadWear::Rubber);
        type.Field("Repairs", &RoadWear::Repairs);
        type.Field("Cracks", &RoadWear::Cracks);
        type.Field("Slabs", &RoadWear::Slabs);
        type.Field("Grain", &RoadWear::Grain);
        type.Field("Cover", &RoadWear::Cover);
        type.Field("Flakes", &RoadWear::Flakes);
        type.Field("Puddles", &RoadWear::Puddles);
        type.Field("CoverColor", &RoadWear::CoverColor);
    }
};

// The distance along the road, in metres, in which the texture coordinate of its mesh grows by 1. It is chosen so that
// the picture of the wear fits on the road a whole number of times: no seam shows where a lap ends.
float WearStep(float roadLength);
// The material of a worn road. It is made once for each look of a theme. Only to be called while the game's window is
// open, since it makes textures.
std::shared_ptr<engine::Material> WornRoad(const RoadWear& wear, const TrackBuilder& theme);
// The material of the marks that are painted on that road: they wear like the road. It needs the open window, too.
std::shared_ptr<engine::Material> WornPaint(const RoadWear& wear, const TrackBuilder& theme);

}  // namespace vexa
