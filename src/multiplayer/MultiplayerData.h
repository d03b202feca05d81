#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/UseEngine.h"
#include "engine/shapes/Spline.h"

namespace vexa {

// Where a car is at one moment of the shared clock, and what its wheels do: 74 bytes on the wire.
struct MultiplayerData {
    static constexpr std::size_t Size = 74;
    static constexpr std::uint8_t NoParticles = 255;

    struct Wheel {
        bool GroundTakesMarks = false, IsSlipping = false;  // when both are true, the wheel leaves a skid mark
        std::uint8_t GroundParticleIndex = NoParticles;     // which kind of dust it raises
        float GroundParticleStartSize = 0, GroundParticleEndSize = 0;
    };

    double Timestamp = 0;
    Vector3 Position;
    Quaternion Orientation;
    std::array<Wheel, 4> Wheels;
    bool Boosting = false;

    std::string GetBytes() const;
    // Throws std::out_of_range for bytes that no car sends.
    static MultiplayerData Parse(std::string_view bytes, std::size_t offset);
};

// Moves the car along the road to where it may be in `seconds`, if it has `speed` now. It stays as far beside the
// road's middle as it is now.
void DriveOn(MultiplayerData& car, const Spline& road, float speed, float seconds);

// The newest samples of a car that is driven elsewhere; where the car is now is guessed from them.
class FrameHistory {
public:
    static constexpr std::size_t Most = 6;  // samples

    void Add(const MultiplayerData& sample);
    void Clear() { _samples.clear(); }
    bool IsEmpty() const { return _samples.empty(); }
    std::size_t Count() const { return _samples.size(); }
    const MultiplayerData& Newest() const { return _samples.back(); }
    // Both tell of the newest two samples, and return zero while there are fewer.
    double Interval() const;   // seconds from one to the other
    Vector3 Velocity() const;  // metres a second
    // Where the car is at `time`. If that is before the newest sample, the place lies between two samples. If it is
    // later, the place is guessed: the car drives on for at most `mostSecondsAhead` after the newest sample. The
    // history mustn't be empty.
    MultiplayerData At(double time, double mostSecondsAhead) const;

private:
    MultiplayerData Between(double time) const;
    MultiplayerData Beyond(double time, double mostSecondsAhead) const;

    std::vector<MultiplayerData> _samples;
};

}  // namespace vexa
