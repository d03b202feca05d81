#include "multiplayer/MultiplayerData.h"

#include <algorithm>
#include <cmath>

#include "protocol/relay/Bytes.h"

namespace vexa {

// Two of the bytes that are sent have a bit for each of the four wheels. In the first byte, `takesMarks`, a bit says
// that the wheel stands on ground that takes skid marks. In the second byte, `slipping`, it says that the wheel slips.
// The fifth bit of `takesMarks` is BoostBit: it says that the car boosts.
static constexpr std::uint8_t BoostBit = 1 << 4;

std::string MultiplayerData::GetBytes() const {
    std::string bytes;
    bytes.reserve(Size);
    AddBytes(bytes, Timestamp);
    for (const float value :
         {Position.X, Position.Y, Position.Z, Orientation.X, Orientation.Y, Orientation.Z, Orientation.W})
        AddBytes(bytes, value);
    std::uint8_t takesMarks = Boosting ? BoostBit : 0, slipping = 0;
    for (std::size_t i = 0; i < Wheels.size(); ++i) {
        takesMarks = static_cast<std::uint8_t>(takesMarks | Wheels[i].GroundTakesMarks << i);
        slipping = static_cast<std::uint8_t>(slipping | Wheels[i].IsSlipping << i);
    }
    AddBytes(bytes, takesMarks);
    AddBytes(bytes, slipping);
    for (const Wheel& wheel : Wheels) {
        AddBytes(bytes, wheel.GroundParticleIndex);
        AddBytes(bytes, wheel.GroundParticleStartSize);
        AddBytes(bytes, wheel.GroundParticleEndSize);
    }
    return bytes;
}

static constexpr float FarthestPlace = 1e5f;  // metres from the origin

MultiplayerData MultiplayerData::Parse(std::string_view bytes, std::size_t offset) {
    ByteReader reader(bytes, offset);
    MultiplayerData data;
    data.Timestamp = reader.Read<double>();
    for (float* value : {&data.Position.X, &data.Position.Y, &data.Position.Z, &data.Orientation.X, &data.Orientation.Y,
                         &data.Orientation.Z, &data.Orientation.W})
        *value = reader.Read<float>();
    const Quaternion& read = data.Orientation;
    const float lengthSquared = read.X * read.X + read.Y * read.Y + read.Z * read.Z + read.W * read.W;
    const bool isOrientation = std::abs(lengthSquared - 1) <= 0.01f;
    if (Length(data.Position) > FarthestPlace || !isOrientation) throw std::out_of_range("a car is where none can be");
    const auto takesMarks = reader.Read<std::uint8_t>(), slipping = reader.Read<std::uint8_t>();
    data.Boosting = takesMarks & BoostBit;
    for (std::size_t i = 0; i < data.Wheels.size(); ++i) {
        Wheel& wheel = data.Wheels[i];
        wheel.GroundTakesMarks = takesMarks >> i & 1;
        wheel.IsSlipping = slipping >> i & 1;
        wheel.GroundParticleIndex = reader.Read<std::uint8_t>();
        wheel.GroundParticleStartSize = std::clamp(reader.Read<float>(), 0.0f, 10.0f);
        wheel.GroundParticleEndSize = std::clamp(reader.Read<float>(), 0.0f, 10.0f);
    }
    return data;
}

// The metres that a car drives in `seconds`. It begins with `speed`, speeds up to the usual speed, and then keeps that
// speed. A car that is faster than usual from the start keeps its own speed.
static float MetresDriven(float speed, float seconds) {
    constexpr float UsualSpeed = 36;  // metres a second
    constexpr float PickUp = 8;       // metres a second that it gains in a second
    const float speedingUp = std::clamp((UsualSpeed - speed) / PickUp, 0.0f, seconds);  // seconds
    const float gain = PickUp * speedingUp;                                             // metres a second
    // After speeding up, the car is faster than at the start by `gain`. While it speeds up, it is faster by half of
    // `gain` on average: so only half of `speedingUp` counts.
    return speed * seconds + gain * (seconds - speedingUp / 2);
}

void DriveOn(MultiplayerData& car, const Spline& road, float speed, float seconds) {
    constexpr int Refinements = 1;  // of the search for the nearest place: a rough one will do for a guess
    const float start = road.Nearest(car.Position, Refinements).Fraction;
    const float end = start + MetresDriven(speed, seconds) / road.Length();  // above 1 in the next lap
    const SplineFrame from = road.FrameAt(start), to = road.FrameAt(end);
    const Vector3 beside = car.Position - from.Position;
    car.Position = to.Position + to.Right * Dot(beside, from.Right) + to.Up * Dot(beside, from.Up);
    car.Orientation = Quaternion::LookRotation(to.Forward, to.Up);
}

// True when the car can't have driven from one sample to the next: it was put elsewhere.
static bool HasJumped(const MultiplayerData& from, const MultiplayerData& to) {
    constexpr float FastestCar = 90;  // metres a second
    constexpr float LongestHop = 4;   // extra metres, for example when another car hits it
    const auto seconds = static_cast<float>(to.Timestamp - from.Timestamp);
    return Distance(to.Position, from.Position) > LongestHop + FastestCar * seconds;
}

void FrameHistory::Add(const MultiplayerData& sample) {
    // The car's speed is worked out from two samples. If they lay closer together in time, a tiny error in a position
    // would look like a great speed.
    constexpr double ShortestInterval = 0.02;  // seconds
    if (!_samples.empty()) {
        if (sample.Timestamp < _samples.back().Timestamp + ShortestInterval) return;
        if (HasJumped(_samples.back(), sample)) _samples.clear();
    }
    _samples.push_back(sample);
    if (_samples.size() > Most) _samples.erase(_samples.begin());
}

static Vector3 VelocityBetween(const MultiplayerData& a, const MultiplayerData& b) {
    return (b.Position - a.Position) / static_cast<float>(b.Timestamp - a.Timestamp);
}

static Vector3 Shortened(Vector3 way, float longest) {
    const float length = Length(way);
    return length > longest ? way * (longest / length) : way;
}

double FrameHistory::Interval() const {
    return _samples.size() < 2 ? 0 : _samples.back().Timestamp - _samples[_samples.size() - 2].Timestamp;
}

Vector3 FrameHistory::Velocity() const {
    return _samples.size() < 2 ? Vector3{} : VelocityBetween(_samples[_samples.size() - 2], _samples.back());
}

MultiplayerData FrameHistory::At(double time, double mostSecondsAhead) const {
    if (_samples.size() < 2) return _samples.back();
    return time <= Newest().Timestamp ? Between(time) : Beyond(time, mostSecondsAhead);
}

MultiplayerData FrameHistory::Between(double time) const {
    std::size_t next = 1;
    while (next + 1 < _samples.size() && _samples[next].Timestamp < time) ++next;
    const MultiplayerData &from = _samples[next - 1], &to = _samples[next];
    const auto share = static_cast<float>((time - from.Timestamp) / (to.Timestamp - from.Timestamp));
    MultiplayerData between = from;
    between.Timestamp = time;
    between.Position = Lerp(from.Position, to.Position, share);
    between.Orientation = Slerp(from.Orientation, to.Orientation, share);
    return between;
}

// How the car has turned from one sample to the next.
static Quaternion TurnBetween(const MultiplayerData& from, const MultiplayerData& to) {
    return to.Orientation * from.Orientation.Inverse();
}

// The car's acceleration, worked out from three samples that follow each other. Gas and brakes accelerate the car along
// its way, and steering accelerates it across its way.
static Vector3 AccelerationOf(const MultiplayerData& first, const MultiplayerData& second,
                              const MultiplayerData& third) {
    const Vector3 velocity = VelocityBetween(second, third);
    // From the middle of the first interval to that of the second: each velocity holds for the middle of its interval.
    const auto seconds = static_cast<float>((third.Timestamp - first.Timestamp) / 2);
    const Vector3 measured = (velocity - VelocityBetween(first, second)) / seconds;
    const Vector3 way = Normalized(velocity);
    const Vector3 along = way * Dot(measured, way), across = measured - along;

    // When a car steers, its nose turns first, and its way follows. So the nose tells sooner how the car will go on.
    // `acrossByNose` is what `across` would be if the velocity turned exactly as the nose does.
    constexpr float ByNose = 0.7f;  // its share in the result
    const auto interval = static_cast<float>(third.Timestamp - second.Timestamp);
    const Vector3 turning = (TurnBetween(second, third) * velocity - velocity) / interval;
    const Vector3 acrossByNose = turning - way * Dot(turning, way);

    // In metres per second squared. A stronger acceleration comes from a jolt, such as a crash, and doesn't go on. So
    // it is cut down to these limits.
    constexpr float StrongestAlong = 10, StrongestAcross = 30;
    return Shortened(along, StrongestAlong) + Shortened(Lerp(across, acrossByNose, ByNose), StrongestAcross);
}

// Guesses where the car is at a time after the newest sample. The guess assumes that the car keeps the speed and the
// acceleration that its last three samples show.
MultiplayerData FrameHistory::Beyond(double time, double mostSecondsAhead) const {
    const std::size_t count = _samples.size();
    const MultiplayerData &newest = _samples.back(), &before = _samples[count - 2];
    const auto ahead = static_cast<float>(std::min(time - newest.Timestamp, mostSecondsAhead));
    const auto interval = static_cast<float>(newest.Timestamp - before.Timestamp);
    Vector3 velocity = VelocityBetween(before, newest);
    Vector3 acceleration;
    if (count > 2) {
        acceleration = AccelerationOf(_samples[count - 3], before, newest);
        // So far, `velocity` holds for the moment halfway between the last two samples. This makes it the velocity at
        // the newest sample.
        velocity += acceleration * (interval / 2);
    }
    MultiplayerData guess = newest;
    guess.Timestamp = time;
    guess.Position += velocity * ahead + acceleration * (ahead * ahead / 2);
    // The car goes on turning as it did between the last two samples, but by no more than it turned there.
    const Quaternion lastTurn = TurnBetween(before, newest);
    const float shareOfTurn = std::min(ahead / interval, 1.0f);
    guess.Orientation = Slerp(Quaternion(), lastTurn, shareOfTurn) * newest.Orientation;
    return guess;
}

}  // namespace vexa
