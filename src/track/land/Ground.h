#pragma once

#include <vector>

#include "core/UseEngine.h"
#include "track/land/LandFaces.h"
#include "track/land/RoadMap.h"

namespace vexa {

class Track;

// The shape of a theme's land, and how far a road changes it.
struct Relief {
    struct Wave {
        float Size = 100;  // metres over which the ground rises or falls once, roughly
        float Height = 1;  // metres above and below the mean height, at most
        static void Describe(auto& type) {
            type.Field("Size", &Wave::Size);
            type.Field("Height", &Wave::Height);
        }
    };
    std::vector<Wave> Waves;
    float Shoulder = 15;  // metres from the road's centre to which the ground keeps the road's height
    float Blend = 60;     // metres beyond Shoulder over which the ground returns to its own height
    // The mountains that close the view all around. They begin at MountainsFrom and have their full height from
    // MountainsTo on.
    float MountainsFrom = 120, MountainsTo = 520;  // metres outside the track
    float MountainSize = 260;                      // metres from one ridge to the next, roughly
    float MountainHeight = 90;                     // metres
    float Steps = 0;  // metres by which each terrace of a mesa is higher than the one below; 0 for peaks

    static void Describe(auto& type) {
        type.Field("Waves", &Relief::Waves);
        type.Field("Shoulder", &Relief::Shoulder);
        type.Field("Blend", &Relief::Blend);
        type.Field("MountainsFrom", &Relief::MountainsFrom);
        type.Field("MountainsTo", &Relief::MountainsTo);
        type.Field("MountainSize", &Relief::MountainSize);
        type.Field("MountainHeight", &Relief::MountainHeight);
        type.Field("Steps", &Relief::Steps);
    }
};

// How high the land of a built track is, and where its roads run.
class Ground : public Component {
public:
    // A round hill, or a hollow for a negative height.
    struct Bump {
        Vector3 Center;
        float Radius = 0, Height = 0;
    };

    // The ground of that track, made on first use.
    static Ground& Of(Track& track);
    void SetShape(const Relief& relief, std::vector<Bump> bumps, float seed);

    // The height of the smooth curves that the land is modelled on.
    float SmoothHeight(float x, float z) const;
    // The height of the flat faces that were built, on which things stand. Where no face was built, this is the
    // SmoothHeight.
    float BuiltHeight(float x, float z) const;
    // Whether a tree or a pillar would stand half in the hill and half in the air.
    bool IsSteep(float x, float z) const;
    // Adds one of the faces for BuiltHeight.
    void AddFace(const Vector3 (&corners)[3]) { _faces.Add(corners); }
    // Whether the place lies in a hollow: lakes and canyons stay free of trees, to be seen from the road.
    bool IsHollow(float x, float z) const;
    const RoadMap& Road() const { return _road; }
    // The box around all roads of the track.
    const Bounds& Area() const { return _area; }
    // Metres from the Area; 0 within it.
    float OutsideOf(float x, float z) const;

private:
    // Metres by which hills and hollows lift the land there; negative in a hollow.
    float BumpAt(float x, float z) const;
    float MountainAt(float x, float z) const;

    RoadMap _road;
    LandFaces _faces;
    Bounds _area;
    Relief _relief;
    std::vector<Bump> _bumps;
    float _level = 0;  // the mean height of all roads
    float _seed = 0;
};

// Smooth noise between -1 and 1 that changes over a distance of about 1.
float Noise(float x, float z);

}  // namespace vexa
