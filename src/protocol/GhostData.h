#pragma once

#include <string>
#include <vector>

#include "engine/base/text/Describe.h"

namespace vexa {

// Where a car was at one moment of a recorded lap.
struct DataPoint {
    float X = 0, Y = 0, Z = 0;
    float Rx = 0, Ry = 0, Rz = 0, Rw = 1;
    float TimeStamp = 0;  // seconds since the recording began

    engine::Vector3 Position() const { return {X, Y, Z}; }
    engine::Quaternion Rotation() const { return {Rx, Ry, Rz, Rw}; }

    static void Describe(auto& type) {
        type.Field("X", &DataPoint::X);
        type.Field("Y", &DataPoint::Y);
        type.Field("Z", &DataPoint::Z);
        type.Field("Rx", &DataPoint::Rx);
        type.Field("Ry", &DataPoint::Ry);
        type.Field("Rz", &DataPoint::Rz);
        type.Field("Rw", &DataPoint::Rw);
        type.Field("TimeStamp", &DataPoint::TimeStamp);
    }
};

struct Data3D {
    std::vector<DataPoint> Points;

    static void Describe(auto& type) { type.Field("Points", &Data3D::Points); }
};

// How GhostData::Data holds the lap. There is only one version and one format of points yet.
struct GhostFormat {
    int Version = 1;
    bool Compress = true;
    std::string DataPointFormat = "3D";

    static void Describe(auto& type) {
        type.Field("Version", &GhostFormat::Version);
        type.Field("Compress", &GhostFormat::Compress);
        type.Field("DataPointFormat", &GhostFormat::DataPointFormat);
    }
};

// A recorded lap as it is stored and sent.
struct GhostData {
    GhostFormat Format;
    std::string Data;

    static GhostData Pack(const Data3D& path);
    // Throws std::runtime_error when `Data` holds no lap.
    Data3D Unpack() const;

    // Format and data as one text, for records of the game server.
    std::string Text() const;
    // Reads what Text() has written. Throws std::runtime_error for any other text.
    static GhostData Parse(const std::string& text);

    static void Describe(auto& type) {
        type.Field("Format", &GhostData::Format);
        type.Field("Data", &GhostData::Data);
    }
};

}  // namespace vexa
