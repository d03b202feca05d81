#pragma once

#include <string>
#include <vector>

#include "core/UseEngine.h"
#include "engine/base/Random.h"
#include "track/build/GeneratorBase.h"
#include "track/build/TrackBlock.h"
#include "track/road/RoadLoft.h"

namespace vexa {

// The components from here to EnvironmentBlockGenerator are notes that designers leave in templates for themselves. The
// game reads none of their fields.

// A point of a block's curved path.
class SplineBlockPoint : public Component {
public:
    Ref<Object> inT, outT;  // the handles that bend the path before and after the point
    float Twist = 0;

    static void Describe(auto& type) {
        type.Field("inT", &SplineBlockPoint::inT);
        type.Field("outT", &SplineBlockPoint::outT);
        type.Field("Twist", &SplineBlockPoint::Twist);
    }
};

class TrackPathPointGenerator : public Component {
public:
    std::vector<Ref<Object>> points;
    float StepLength = 0;

    static void Describe(auto& type) {
        type.Field("points", &TrackPathPointGenerator::points);
        type.Field("StepLength", &TrackPathPointGenerator::StepLength);
    }
};

class TrackWriter : public Component {
public:
    std::string TrackId = NewGuid();

    static void Describe(auto& type) { type.Field("TrackId", &TrackWriter::TrackId); }
};

class RoadSides : public Component {
public:
    std::string TypeId;
    Ref<RoadLoft> Loft;

    static void Describe(auto& type) {
        type.Field("TypeId", &RoadSides::TypeId);
        type.Field("Loft", &RoadSides::Loft);
    }
};

class EnvironmentAreaSource : public Component {
public:
    std::string TypeId;
    Ref<RoadLoft> SourceLoft;

    static void Describe(auto& type) {
        type.Field("TypeId", &EnvironmentAreaSource::TypeId);
        type.Field("SourceLoft", &EnvironmentAreaSource::SourceLoft);
    }
};

// A theme may list this component among the steps of building a track. It names blocks of scenery, but builds nothing.
class EnvironmentBlockGenerator : public GeneratorBase {
public:
    std::vector<Ref<TrackBlock>> blockSources;

    void Execute(Track&) override {}

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("blockSources", &EnvironmentBlockGenerator::blockSources);
    }
};

// The cells of the grid that an object covers. In each cell, x is the row and z the column.
struct Footprint {
    std::vector<Vector3> Cells;

    static Footprint Create(int columns, int rows) {
        Footprint footprint;
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column)
                footprint.Cells.push_back({static_cast<float>(row), 0, static_cast<float>(column)});
        return footprint;
    }
};

}  // namespace vexa
