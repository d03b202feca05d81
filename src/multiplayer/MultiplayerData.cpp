#include "multiplayer/MultiplayerData.h"

#include <algorithm>
#include <cmath>

#include "protocol/relay/Bytes.h"

namespace vexa {

// On the wire, a byte tells which wheels skid, and another which of them slip: a bit for each wheel, from bit 0. This
// bit of the first byte tells that the car boosts.
static constexpr std::uint8_t BoostBit = 1 << 4;

std::string MultiplayerData::GetBytes() const {
    std::string bytes;
    bytes.reserve(Size);
    AddBytes(bytes, Timestamp);
    for (const float value :
         {Position.X, Position.Y, Position.Z, Orientation.X, Orientation.Y, Orientation.Z, Orientation.W})
        AddBytes(bytes, value);
    std::uint8_t skidding = Boosting ? BoostBit : 0, slipping = 0;
    for (std::size_t i = 0; i < Wheels.size(); ++i) {
        skidding = static_cast<std::uint8_t>(skidding | Wheels[i].IsSkidding << i);
        slipping = static_cast<std::uint8_t>(slipping | Wheels[i].IsSlipping << i);
    }
    AddBytes(bytes, skidding);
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
    const Quaternion& turn = data.Orientation;
    const float lengthSquared = turn.X * turn.X + turn.Y * turn.Y + turn.Z * turn.Z + turn.W * turn.W;
    const bool isOrientation = std::abs(lengthSquared - 1) <= 0.01f;
    if (Length(data.Position) > FarthestPlace || !isOrientation) throw std::out_of_range("a car is where none can be");
    const auto skidding = reader.Read<std::uint8_t>(), slipping = reader.Read<std::uint8_t>();
    data.Boosting = skidding & BoostBit;
    for (std::size_t i = 0; i < data.Wheels.size(); ++i) {
        Wheel& wheel = data.Wheels[i];
        wheel.IsSkidding = skidding >> i & 1;
        wheel.IsSlipping = slipping >> i & 1;
        wheel.GroundParticleIndex = reader.Read<std::uint8_t>();
        wheel.GroundParticleStartSize = std::clamp(reader.Read<float>(), 0.0f, 10.0f);
        wheel.GroundParticleEndSize = std::clamp(reader.Read<float>(), 0.0f, 10.0f);
    }
    return data;
}

// The metres that a car drives in that time, if it speeds up to the usual speed and then keeps it.
static float MetresDriven(float speed, float seconds) {
    constexpr float UsualSpeed = 36;  // metres a second
    constexpr float PickUp = 8;       // metres a second that it gains in a second
    const float gaining = std::clamp((UsualSpeed - speed) / PickUp, 0.0f, seconds);  // seconds
    // What the car gains counts half while it speeds up, and fully afterwards.
    return speed * seconds + PickUp * gaining * (seconds - gaining / 2);
}

void DriveOn(MultiplayerData& car, const Spline& road, float speed, float seconds) {
    constexpr int Refinements = 1;  // a rough search will do for a guess
    const float at = road.Nearest(car.Position, Refinements).Fraction;
    const SplineFrame from = road.FrameAt(at), to = road.FrameAt(at + MetresDriven(speed, seconds) / road.Length());
    const Vector3 beside = car.Position - from.Position;
    car.Position = to.Position + to.Right * Dot(beside, from.Right) + to.Up * Dot(beside, from.Up);
    car.Orientation = Quaternion::LookRotation(to.Forward, to.Up);
}

// Between two samples, a car drives at most at this speed, and a hop more. One that went farther was put elsewhere.
static constexpr float FastestCar = 90;  // metres a second
static constexpr float LongestHop = 4;   // metres
// Seconds between two samples that are used. From two that nearly share a moment, any speed could be read.
static constexpr double ShortestInterval = 0.02;

void FrameHistory::Add(const MultiplayerData& sample) {
    if (!_samples.empty()) {
        if (sample.Timestamp < _samples.back().Timestamp + ShortestInterval) return;
        const auto seconds = static_cast<float>(sample.Timestamp - _samples.back().Timestamp);
        if (Distance(sample.Position, _samples.back().Position) > LongestHop + FastestCar * seconds) _samples.clear();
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

MultiplayerData FrameHistory::At(double time, double farthest) const {
    if (_samples.size() < 2) return _samples.back();
    return time <= Newest().Timestamp ? Between(time) : Beyond(time, farthest);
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

// The strongest acceleration that driving brings, in m/s2, sideways and along the car's way: anything stronger was a
// jolt, and is over.
static constexpr float StrongestTurn = 30, StrongestPush = 10;
// The share of a car's turn that is read from its nose, which turns before the car's way does.
static constexpr float ByNose = 0.7f;

// Goes on from the newest sample with the velocity, the acceleration and the turn that the last three samples show.
MultiplayerData FrameHistory::Beyond(double time, double farthest) const {
    const std::size_t count = _samples.size();
    const MultiplayerData &newest = _samples.back(), &before = _samples[count - 2];
    const auto ahead = static_cast<float>(std::min(time - newest.Timestamp, farthest));
    const auto interval = static_cast<float>(newest.Timestamp - before.Timestamp);
    const Quaternion turn = newest.Orientation * before.Orientation.Inverse();
    Vector3 velocity = VelocityBetween(before, newest);
    Vector3 push;  // the acceleration
    if (count > 2) {
        const MultiplayerData& first = _samples[count - 3];
        const Vector3 measured =
            (velocity - VelocityBetween(first, before)) / static_cast<float>((newest.Timestamp - first.Timestamp) / 2);
        const Vector3 way = Normalized(velocity), along = way * Dot(measured, way);
        const Vector3 turning = (turn * velocity - velocity) / interval;  // if the car goes where its nose points
        const Vector3 steered = turning - way * Dot(turning, way);
        push = Shortened(along, StrongestPush) + Shortened(Lerp(measured - along, steered, ByNose), StrongestTurn);
        velocity += push * (interval / 2);  // it was measured half an interval before the newest sample
    }
    MultiplayerData guess = newest;
    guess.Timestamp = time;
    guess.Position += velocity * ahead + push * (ahead * ahead / 2);
    // Slerp stops at its ends: the car turns on by no more than it did between the last two samples.
    guess.Orientation = Slerp(Quaternion(), turn, std::min(ahead / interval, 1.0f)) * newest.Orientation;
    return guess;
}

}  // namespace vexa
