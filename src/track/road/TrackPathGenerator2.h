#pragma once

#include <string>
#include <vector>

#include "track/build/GeneratorBase.h"
#include "track/build/Track.h"
#include "track/build/TrackBlock.h"

namespace vexa {

// Turns the cells of a grid track into blocks and the road's centre line. Neighbours share the knot between them.
class TrackPathGenerator2 : public GeneratorBase {
public:
    std::vector<Ref<TrackBlockSource>> TrackBlockSources;  // preferred ones first
    float xStep = 25, zStep = 25;                          // metres from one cell of the grid to the next
    float Offset = 10;                                     // not used
    float TanFac = 0.5f;     // length of a knot's handles, as a share of its distance from the cell's centre
    float CornerTanFac = 0;  // used instead of TanFac in right-angled corners, unless it is 0
    // Metres: side of the square on which the knots of a cell lie. The themes give it the same value as xStep and
    // zStep. Then the knots lie on the border between two cells.
    float Size = 24;

    void Execute(Track& track) override;

    // The block templates that have the segment's turn, heights and banks. When no template has them, `info` gets a
    // text that tells which turn, heights and banks were needed.
    std::vector<TrackBlockSource*> GetTrackBlockSources(const TrackSegment& segment, const TrackSegment* next,
                                                        const TrackSegment* prev, std::string* info = nullptr) const;
    // The segment's turn in degrees, to the nearest 5. `fromAngle` and `toAngle` get the road's headings before and
    // after the segment.
    int AngleChange(const TrackSegment& segment, const TrackSegment* next, const TrackSegment* prev,
                    float* fromAngle = nullptr, float* toAngle = nullptr) const;
    static int RoundOff(int degrees);                   // to the nearest 5
    Vector3 RoundGridPosition(Vector3 position) const;  // the centre of the nearest cell, at the same height
    // The way from a cell's centre to its knot in that direction. The knot lies in the middle of a side, or in a
    // corner.
    Vector3 GetKnotPosition(SegmentDirections direction) const;

    static Spline& AddSpline(SplineShape& shape, bool closed);
    // Tells each segment its neighbours, and removes the knots of an earlier build.
    static void SetPrevAndNextReferences(std::vector<TrackSegment>& segments, bool closed);
    // Notes for each segment in which directions its neighbours lie.
    static void UpdateDirections(std::vector<TrackSegment>& segments);
    static void CreateKnots(Track& track);

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("TrackBlockSources", &TrackPathGenerator2::TrackBlockSources);
        type.Field("xStep", &TrackPathGenerator2::xStep);
        type.Field("zStep", &TrackPathGenerator2::zStep);
        type.Field("TanFac", &TrackPathGenerator2::TanFac);
        type.Field("CornerTanFac", &TrackPathGenerator2::CornerTanFac);
        type.Field("Size", &TrackPathGenerator2::Size);
    }

private:
    // The block that the segment names, or another one that fits. Null when none does.
    TrackBlockSource* ChooseSource(const TrackSegment& segment) const;
    // Adds the segment's knots to the path, along which its road is built.
    TrackBlock& MakeDynamicBlock(Track& track, TrackSegment& segment, Spline& path) const;
    // Gives the segment's two knots their places, banks and handles.
    void PlaceKnots(TrackSegment& segment) const;
    // Places a copy of a template that has its own piece of road.
    TrackBlock* MakeStaticBlock(Track& track, TrackSegment& segment, TrackBlockSource& source);
};

}  // namespace vexa
