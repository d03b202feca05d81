#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>

// x goes right, y up and z forward, which is a left-handed system. Lengths are in metres and angles in degrees. Seen
// from its front, the corners of a triangle follow each other clockwise.
namespace engine {

inline constexpr float Pi = 3.14159265358979f;
inline constexpr float DegreesToRadians = Pi / 180.0f;
inline constexpr float RadiansToDegrees = 180.0f / Pi;

struct Vector2 {
    float X = 0, Y = 0;

    friend constexpr Vector2 operator+(Vector2 a, Vector2 b) { return {a.X + b.X, a.Y + b.Y}; }
    friend constexpr Vector2 operator-(Vector2 a, Vector2 b) { return {a.X - b.X, a.Y - b.Y}; }
    friend constexpr Vector2 operator-(Vector2 a) { return {-a.X, -a.Y}; }
    friend constexpr Vector2 operator*(Vector2 a, float s) { return {a.X * s, a.Y * s}; }
    friend constexpr Vector2 operator*(float s, Vector2 a) { return a * s; }
    friend constexpr Vector2 operator*(Vector2 a, Vector2 b) { return {a.X * b.X, a.Y * b.Y}; }
    friend constexpr Vector2 operator/(Vector2 a, float s) { return {a.X / s, a.Y / s}; }
    Vector2& operator+=(Vector2 b) { return *this = *this + b; }
    Vector2& operator-=(Vector2 b) { return *this = *this - b; }
    Vector2& operator*=(float s) { return *this = *this * s; }
    bool operator==(const Vector2&) const = default;
};

struct Vector3 {
    float X = 0, Y = 0, Z = 0;

    friend constexpr Vector3 operator+(Vector3 a, Vector3 b) { return {a.X + b.X, a.Y + b.Y, a.Z + b.Z}; }
    friend constexpr Vector3 operator-(Vector3 a, Vector3 b) { return {a.X - b.X, a.Y - b.Y, a.Z - b.Z}; }
    friend constexpr Vector3 operator-(Vector3 a) { return {-a.X, -a.Y, -a.Z}; }
    friend constexpr Vector3 operator*(Vector3 a, float s) { return {a.X * s, a.Y * s, a.Z * s}; }
    friend constexpr Vector3 operator*(float s, Vector3 a) { return a * s; }
    friend constexpr Vector3 operator*(Vector3 a, Vector3 b) { return {a.X * b.X, a.Y * b.Y, a.Z * b.Z}; }
    friend constexpr Vector3 operator/(Vector3 a, float s) { return {a.X / s, a.Y / s, a.Z / s}; }
    Vector3& operator+=(Vector3 b) { return *this = *this + b; }
    Vector3& operator-=(Vector3 b) { return *this = *this - b; }
    Vector3& operator*=(float s) { return *this = *this * s; }
    bool operator==(const Vector3&) const = default;

    static const Vector3 Zero, One, Right, Up, Forward;
};
inline constexpr Vector3 Vector3::Zero{0, 0, 0};
inline constexpr Vector3 Vector3::One{1, 1, 1};
inline constexpr Vector3 Vector3::Right{1, 0, 0};
inline constexpr Vector3 Vector3::Up{0, 1, 0};
inline constexpr Vector3 Vector3::Forward{0, 0, 1};

struct Vector4 {
    float X = 0, Y = 0, Z = 0, W = 0;
    bool operator==(const Vector4&) const = default;
};

constexpr float Dot(Vector2 a, Vector2 b) { return a.X * b.X + a.Y * b.Y; }
constexpr float Dot(Vector3 a, Vector3 b) { return a.X * b.X + a.Y * b.Y + a.Z * b.Z; }
constexpr Vector3 Cross(Vector3 a, Vector3 b) {
    return {a.Y * b.Z - a.Z * b.Y, a.Z * b.X - a.X * b.Z, a.X * b.Y - a.Y * b.X};
}
template <class V>
float Length(V v) {
    return std::sqrt(Dot(v, v));
}
template <class V>
float Distance(V a, V b) {
    return Length(a - b);
}
// The unit vector along v; zero for a zero vector.
template <class V>
V Normalized(V v) {
    const float length = Length(v);
    return length > 1e-8f ? v / length : V{};
}

constexpr float Clamp01(float x) { return x < 0 ? 0 : x > 1 ? 1 : x; }
// Blends from a to b; t is clamped to 0..1.
template <class T>
constexpr T Lerp(T a, T b, float t) {
    return a + (b - a) * Clamp01(t);
}
// Like Lerp, but the change begins and ends gently.
constexpr float SmoothStep(float a, float b, float t) {
    t = Clamp01(t);
    return a + (b - a) * (t * t * (3 - 2 * t));
}
// Tells where x lies on the way from a to b: 0 at a or before it, 1 at b or beyond it.
constexpr float InverseLerp(float a, float b, float x) { return a == b ? 0 : Clamp01((x - a) / (b - a)); }
// Carries x from the range a0..a1 to b0..b1 without clamping.
constexpr float MapTo(float x, float a0, float a1, float b0, float b1) {
    return a1 == a0 ? b0 : b0 + (x - a0) / (a1 - a0) * (b1 - b0);
}
constexpr float MapToClamped(float x, float a0, float a1, float b0, float b1) {
    return Lerp(b0, b1, a1 == a0 ? 0 : (x - a0) / (a1 - a0));
}
inline float MoveTowards(float current, float target, float step) {
    return std::abs(target - current) <= step ? target : current + std::copysign(step, target - current);
}
// Moves smoothly to the target, in about `smoothTime` seconds. `rate` is the present speed: the caller keeps it from
// one call to the next.
float SmoothDamp(float current, float target, float& rate, float smoothTime, float deltaTime);
Vector3 SmoothDamp(Vector3 current, Vector3 target, Vector3& rate, float smoothTime, float deltaTime);
// The shortest signed turn from a to b, in -180..180.
float DeltaAngle(float a, float b);
// Unsigned angle between two directions.
float Angle(Vector3 a, Vector3 b);
// Angle from a to b about the axis, in -180..180.
float SignedAngle(Vector3 a, Vector3 b, Vector3 axis);
Vector3 ProjectOnPlane(Vector3 v, Vector3 normal);

struct Quaternion {
    float X = 0, Y = 0, Z = 0, W = 1;

    // Turns an object about its own axes: first about y (the heading), then about x (the pitch), then about z (the
    // roll). The object's axes turn with it, so the pitch is about the x axis that the heading has already turned.
    static Quaternion Euler(Vector3 degrees);
    static Quaternion Euler(float x, float y, float z) { return Euler({x, y, z}); }
    static Quaternion AngleAxis(float degrees, Vector3 axis);
    // Identity for a zero direction.
    static Quaternion LookRotation(Vector3 forward, Vector3 up = Vector3::Up);

    // Each angle in 0..360.
    Vector3 EulerAngles() const;
    constexpr Quaternion Inverse() const { return {-X, -Y, -Z, W}; }
    // Turns by b first, and then by a.
    friend constexpr Quaternion operator*(Quaternion a, Quaternion b) {
        return {a.W * b.X + a.X * b.W + a.Y * b.Z - a.Z * b.Y, a.W * b.Y + a.Y * b.W + a.Z * b.X - a.X * b.Z,
                a.W * b.Z + a.Z * b.W + a.X * b.Y - a.Y * b.X, a.W * b.W - a.X * b.X - a.Y * b.Y - a.Z * b.Z};
    }
    friend constexpr Vector3 operator*(Quaternion q, Vector3 v) {
        const Vector3 u{q.X, q.Y, q.Z};
        const Vector3 t = 2.0f * Cross(u, v);
        return v + q.W * t + Cross(u, t);
    }
    bool operator==(const Quaternion&) const = default;
};
Quaternion Normalized(Quaternion q);
Quaternion Slerp(Quaternion a, Quaternion b, float t);

// M holds the four columns. X, Y, Z and W of a column are its values in the four rows.
struct Matrix4 {
    std::array<Vector4, 4> M{Vector4{1, 0, 0, 0}, Vector4{0, 1, 0, 0}, Vector4{0, 0, 1, 0}, Vector4{0, 0, 0, 1}};

    static Matrix4 Transform(Vector3 position, Quaternion rotation, Vector3 scale);
    Vector3 Point(Vector3 p) const;      // moves, turns and scales p
    Vector3 Direction(Vector3 d) const;  // turns and scales d, but doesn't move it
    Vector3 Position() const { return {M[3].X, M[3].Y, M[3].Z}; }
    Matrix4 Inverse() const;  // the identity when there is none
    friend Matrix4 operator*(const Matrix4& a, const Matrix4& b);
};
Vector4 operator*(const Matrix4& m, Vector4 v);

// Straight (not premultiplied) sRGB colour.
struct Color {
    float R = 1, G = 1, B = 1, A = 1;

    // "#RRGGBB" or "#RRGGBBAA"; white for anything else.
    static Color Hex(const char* text);
    constexpr Color WithAlpha(float a) const { return {R, G, B, a}; }
    friend constexpr Color operator+(Color a, Color b) { return {a.R + b.R, a.G + b.G, a.B + b.B, a.A + b.A}; }
    friend constexpr Color operator-(Color a, Color b) { return {a.R - b.R, a.G - b.G, a.B - b.B, a.A - b.A}; }
    friend constexpr Color operator*(Color a, float s) { return {a.R * s, a.G * s, a.B * s, a.A * s}; }
    friend constexpr Color operator*(Color a, Color b) { return {a.R * b.R, a.G * b.G, a.B * b.B, a.A * b.A}; }
    bool operator==(const Color&) const = default;
};

// An axis-aligned box; empty until it holds a point.
struct Bounds {
    Vector3 Min{1e30f, 1e30f, 1e30f}, Max{-1e30f, -1e30f, -1e30f};

    void Add(Vector3 p);
    void Add(const Bounds& other);
    bool IsEmpty() const { return Min.X > Max.X; }
    Vector3 Center() const { return (Min + Max) * 0.5f; }
    Vector3 Size() const { return Max - Min; }
    bool Contains(const Bounds& b) const {
        return Min.X <= b.Min.X && Min.Y <= b.Min.Y && Min.Z <= b.Min.Z && Max.X >= b.Max.X && Max.Y >= b.Max.Y &&
               Max.Z >= b.Max.Z;
    }
    bool Touches(const Bounds& b) const {
        return Min.X <= b.Max.X && Min.Y <= b.Max.Y && Min.Z <= b.Max.Z && Max.X >= b.Min.X && Max.Y >= b.Min.Y &&
               Max.Z >= b.Min.Z;
    }
    Bounds Transformed(const Matrix4& matrix) const;
};

// x, y is the corner with the smallest coordinates.
struct Rectangle {
    float X = 0, Y = 0, Width = 0, Height = 0;
    constexpr bool Contains(Vector2 p) const { return p.X >= X && p.Y >= Y && p.X < X + Width && p.Y < Y + Height; }
    constexpr Vector2 Center() const { return {X + Width / 2, Y + Height / 2}; }
    bool operator==(const Rectangle&) const = default;
};

}  // namespace engine
