#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/Random.h"
#include "track/build/GeneratorBase.h"
#include "track/land/RoadMap.h"

namespace vexa {

class Ground;
struct SceneryModel;

// Scatters scenery along two lines, one on each side of the road. Tracks with equal records get equal scenery.
class RoadSideObjectGenerator : public GeneratorBase {
public:
    float LengthStepMin = 2, LengthStepMax = 4;     // metres along the line between two things
    float ShiftRadiusMin = -3, ShiftRadiusMax = 3;  // metres by which chance moves a thing off its line, in X and in Z
    // When TrackOutlineCentered is true, TrackOutlineSize is the distance between the two lines, in metres. Otherwise
    // it is the distance from the centre of the road to each line.
    float TrackOutlineSize = 14;
    bool TrackOutlineCentered = true;
    float Clearance = 12;  // metres that stay free, from the middle of every road
    // True: both sides of the road get random numbers of their own on each track. False: only the left side does, and
    // the right side gets the same numbers on every track.
    bool VariesByTrack = false;
    bool FacesRoad = false;       // things face the road; else chance turns them
    bool OverlooksRails = false;  // things stand at least as high as the road, even over lower land
    // Above 0: things stand only on the inner side of bends whose radius is smaller than this, in metres.
    float InsideBends = 0;
    float ScaleMin = 1, ScaleMax = 1;
    std::vector<std::string> ObjectSources;  // scenery models; a name that stands twice comes twice as often

    void Execute(Track& track) override;
    bool IsForEditor() const override { return false; }
    float GetRandomFloat(float min, float max);
    int GetRandomInt(int min, int max);

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("LengthStepMin", &RoadSideObjectGenerator::LengthStepMin);
        type.Field("LengthStepMax", &RoadSideObjectGenerator::LengthStepMax);
        type.Field("ShiftRadiusMin", &RoadSideObjectGenerator::ShiftRadiusMin);
        type.Field("ShiftRadiusMax", &RoadSideObjectGenerator::ShiftRadiusMax);
        type.Field("TrackOutlineSize", &RoadSideObjectGenerator::TrackOutlineSize);
        type.Field("TrackOutlineCentered", &RoadSideObjectGenerator::TrackOutlineCentered);
        type.Field("Clearance", &RoadSideObjectGenerator::Clearance);
        type.Field("VariesByTrack", &RoadSideObjectGenerator::VariesByTrack);
        type.Field("FacesRoad", &RoadSideObjectGenerator::FacesRoad);
        type.Field("OverlooksRails", &RoadSideObjectGenerator::OverlooksRails);
        type.Field("InsideBends", &RoadSideObjectGenerator::InsideBends);
        type.Field("ScaleMin", &RoadSideObjectGenerator::ScaleMin);
        type.Field("ScaleMax", &RoadSideObjectGenerator::ScaleMax);
        type.Field("ObjectSources", &RoadSideObjectGenerator::ObjectSources);
    }

private:
    // A place beside the road where something may stand.
    struct Spot {
        float Share = 0;  // how far along the road, as a share of its length
        bool IsRight = false;
        Vector3 At;
        float Turn = 0;  // degrees; only for things that don't face the road
        float Scale = 1;
        RoadMap::Place Road;  // how far the nearest road is from here, and where it leads
    };

    void KeepWithinBounds();  // mends steps and scales that content sets too small or too large
    Spot DrawSpot(const Spline& line, float along, bool isRight);
    // Where and how the model with this name stands at the spot. Returns nothing when it may not stand there.
    std::optional<Matrix4> PlaceFor(const std::string& name, Spot spot, const Track& track, const Ground& ground) const;
    // True on the inner side of a bend that is tight enough for InsideBends. `radius` is positive in a bend to the
    // right.
    bool IsInsideBend(float radius, bool isRight) const;
    bool IsAtRailing(const Spline& road, Vector3 at) const;  // the railing of a bridge
    bool HasRoom(const Track& track, const Spot& spot, const SceneryModel& model) const;
    bool IsGoodGround(const Ground& ground, const Spot& spot, const Spline& road) const;
    // The model as it stands on the ground, before it is sunk into a slope.
    Matrix4 StandOn(const Ground& ground, const Spot& spot, const Spline& road, const SceneryModel& model) const;

    Random _random;
    std::vector<Vector2> _bridges;  // from where to where, as fractions of the road
    float _shore = 0;               // the height, in metres, above which things stand clear of the water
};

}  // namespace vexa
