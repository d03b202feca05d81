#include "engine/base/Math.h"

#include <cstdlib>
#include <cstring>

namespace engine {

// Moves like a spring that is damped just so much that it doesn't swing. Such a spring starts with an offset from the
// target and with a rate. After the time t, (offset + (rate + omega * offset) * t) * e^(-omega * t) is left of the
// offset. The larger `omega` is, the sooner the spring comes to rest.
float SmoothDamp(float current, float target, float& rate, float smoothTime, float deltaTime) {
    if (deltaTime <= 0) return current;
    const float omega = 2 / std::max(smoothTime, 0.0001f);
    const float x = omega * deltaTime;
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);  // nearly e^-x
    const float offset = current - target;
    const float push = (rate + omega * offset) * deltaTime;
    rate = (rate - omega * push) * decay;
    const float next = target + (offset + push) * decay;
    // A high rate may carry the value past the target. Then it stops at the target.
    const bool wasBelow = target > current, isAbove = next > target;
    const bool hasPassed = wasBelow ? isAbove : !isAbove;
    if (hasPassed) {
        rate = 0;
        return target;
    }
    return next;
}

Vector3 SmoothDamp(Vector3 current, Vector3 target, Vector3& rate, float smoothTime, float deltaTime) {
    return {SmoothDamp(current.X, target.X, rate.X, smoothTime, deltaTime),
            SmoothDamp(current.Y, target.Y, rate.Y, smoothTime, deltaTime),
            SmoothDamp(current.Z, target.Z, rate.Z, smoothTime, deltaTime)};
}

float DeltaAngle(float a, float b) {
    const float delta = std::fmod(b - a, 360.0f);
    return delta > 180 ? delta - 360 : delta < -180 ? delta + 360 : delta;
}

float Angle(Vector3 a, Vector3 b) {
    const float lengths = std::sqrt(Dot(a, a) * Dot(b, b));
    if (lengths < 1e-15f) return 0;
    return std::acos(std::clamp(Dot(a, b) / lengths, -1.0f, 1.0f)) * RadiansToDegrees;
}

float SignedAngle(Vector3 a, Vector3 b, Vector3 axis) {
    const float angle = Angle(a, b);
    return Dot(axis, Cross(a, b)) < 0 ? -angle : angle;
}

Vector3 ProjectOnPlane(Vector3 v, Vector3 normal) {
    const float square = Dot(normal, normal);
    return square < 1e-12f ? v : v - normal * (Dot(v, normal) / square);
}

Quaternion Quaternion::AngleAxis(float degrees, Vector3 axis) {
    const float half = degrees * DegreesToRadians / 2;
    const Vector3 v = Normalized(axis) * std::sin(half);
    return {v.X, v.Y, v.Z, std::cos(half)};
}

Quaternion Quaternion::Euler(Vector3 degrees) {
    return AngleAxis(degrees.Y, Vector3::Up) * AngleAxis(degrees.X, Vector3::Right) *
           AngleAxis(degrees.Z, Vector3::Forward);
}

// The reverse of Euler. The formulas hold for the order in which Euler combines the three turns.
Vector3 Quaternion::EulerAngles() const {
    const Quaternion q = Normalized(*this);
    const auto positive = [](float radians) {
        const float degrees = radians * RadiansToDegrees;
        return degrees < 0 ? degrees + 360 : degrees;
    };
    const float sinPitch = 2 * (q.W * q.X - q.Y * q.Z);
    if (std::abs(sinPitch) > 0.999999f) {
        // Straight up or down: heading and roll turn about the same axis. Both together are returned as the heading.
        return {positive(std::copysign(Pi / 2, sinPitch)), positive(2 * std::atan2(q.Y, q.W)), 0};
    }
    return {positive(std::asin(sinPitch)),
            positive(std::atan2(2 * (q.W * q.Y + q.X * q.Z), 1 - 2 * (q.X * q.X + q.Y * q.Y))),
            positive(std::atan2(2 * (q.W * q.Z + q.X * q.Y), 1 - 2 * (q.X * q.X + q.Z * q.Z)))};
}

// The rotation that turns the world's axes into `x`, `y` and `z`. One of the quaternion's four numbers is worked out as
// a square root; `s` is four times this number. The other three need a division by `s`, which would be inexact if `s`
// were tiny. So each case below begins with a number that is large enough.
static Quaternion FromAxes(Vector3 x, Vector3 y, Vector3 z) {
    const float trace = x.X + y.Y + z.Z;
    if (trace > 0) {
        const float s = std::sqrt(trace + 1) * 2;
        return {(y.Z - z.Y) / s, (z.X - x.Z) / s, (x.Y - y.X) / s, s / 4};
    }
    if (x.X > y.Y && x.X > z.Z) {
        const float s = std::sqrt(1 + x.X - y.Y - z.Z) * 2;
        return {s / 4, (x.Y + y.X) / s, (z.X + x.Z) / s, (y.Z - z.Y) / s};
    }
    if (y.Y > z.Z) {
        const float s = std::sqrt(1 + y.Y - x.X - z.Z) * 2;
        return {(x.Y + y.X) / s, s / 4, (y.Z + z.Y) / s, (z.X - x.Z) / s};
    }
    const float s = std::sqrt(1 + z.Z - x.X - y.Y) * 2;
    return {(z.X + x.Z) / s, (y.Z + z.Y) / s, s / 4, (x.Y - y.X) / s};
}

Quaternion Quaternion::LookRotation(Vector3 forward, Vector3 up) {
    const Vector3 z = Normalized(forward);
    if (z == Vector3{}) return {};
    Vector3 x = Normalized(Cross(up, z));
    const bool isUpAlongForward = x == Vector3{};
    if (isUpAlongForward) {
        // Another direction must say where up is. Usually that is the world's up. When the look goes straight up or
        // down, it is where the top of a head would point: backwards for a look up, forwards for a look down.
        const bool isSteep = std::abs(z.Y) > 0.9f;
        const Vector3 otherUp = isSteep ? Vector3::Forward * -z.Y : Vector3::Up;
        x = Normalized(Cross(otherUp, z));
    }
    return FromAxes(x, Cross(z, x), z);
}

Quaternion Normalized(Quaternion q) {
    const float length = std::sqrt(q.X * q.X + q.Y * q.Y + q.Z * q.Z + q.W * q.W);
    if (length < 1e-12f) return {};
    return {q.X / length, q.Y / length, q.Z / length, q.W / length};
}

Quaternion Slerp(Quaternion a, Quaternion b, float t) {
    t = Clamp01(t);
    float cosine = a.X * b.X + a.Y * b.Y + a.Z * b.Z + a.W * b.W;
    // Both b and -b are the second rotation: the nearer one gives the shorter way.
    if (cosine < 0) {
        b = {-b.X, -b.Y, -b.Z, -b.W};
        cosine = -cosine;
    }
    float ofA = 1 - t, ofB = t;  // the weights of `a` and `b`: good enough when the rotations are nearly the same
    if (cosine < 0.9995f) {
        const float angle = std::acos(cosine), sine = std::sin(angle);
        ofA = std::sin((1 - t) * angle) / sine;
        ofB = std::sin(t * angle) / sine;
    }
    return Normalized(
        Quaternion{ofA * a.X + ofB * b.X, ofA * a.Y + ofB * b.Y, ofA * a.Z + ofB * b.Z, ofA * a.W + ofB * b.W});
}

Matrix4 Matrix4::Transform(Vector3 p, Quaternion q, Vector3 s) {
    const float xx = q.X * q.X, yy = q.Y * q.Y, zz = q.Z * q.Z, xy = q.X * q.Y, xz = q.X * q.Z, yz = q.Y * q.Z,
                wx = q.W * q.X, wy = q.W * q.Y, wz = q.W * q.Z;
    Matrix4 m;
    m.M[0] = {(1 - 2 * (yy + zz)) * s.X, 2 * (xy + wz) * s.X, 2 * (xz - wy) * s.X, 0};
    m.M[1] = {2 * (xy - wz) * s.Y, (1 - 2 * (xx + zz)) * s.Y, 2 * (yz + wx) * s.Y, 0};
    m.M[2] = {2 * (xz + wy) * s.Z, 2 * (yz - wx) * s.Z, (1 - 2 * (xx + yy)) * s.Z, 0};
    m.M[3] = {p.X, p.Y, p.Z, 1};
    return m;
}

Vector4 operator*(const Matrix4& m, Vector4 v) {
    return {m.M[0].X * v.X + m.M[1].X * v.Y + m.M[2].X * v.Z + m.M[3].X * v.W,
            m.M[0].Y * v.X + m.M[1].Y * v.Y + m.M[2].Y * v.Z + m.M[3].Y * v.W,
            m.M[0].Z * v.X + m.M[1].Z * v.Y + m.M[2].Z * v.Z + m.M[3].Z * v.W,
            m.M[0].W * v.X + m.M[1].W * v.Y + m.M[2].W * v.Z + m.M[3].W * v.W};
}

Matrix4 operator*(const Matrix4& a, const Matrix4& b) {
    Matrix4 product;
    for (int column = 0; column < 4; ++column) product.M[column] = a * b.M[column];
    return product;
}

Vector3 Matrix4::Point(Vector3 p) const {
    const Vector4 r = *this * Vector4{p.X, p.Y, p.Z, 1};
    return {r.X, r.Y, r.Z};
}

Vector3 Matrix4::Direction(Vector3 d) const {
    const Vector4 r = *this * Vector4{d.X, d.Y, d.Z, 0};
    return {r.X, r.Y, r.Z};
}

// Gauss-Jordan elimination: the steps that turn the left half of `a` from this matrix into the identity turn the right
// half from the identity into the inverse.
Matrix4 Matrix4::Inverse() const {
    float a[4][8];
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column) {
            const Vector4& v = M[column];
            a[row][column] = row == 0 ? v.X : row == 1 ? v.Y : row == 2 ? v.Z : v.W;
            a[row][column + 4] = row == column;
        }
    for (int column = 0; column < 4; ++column) {
        int pivot = column;
        for (int row = column + 1; row < 4; ++row)
            if (std::abs(a[row][column]) > std::abs(a[pivot][column])) pivot = row;
        if (std::abs(a[pivot][column]) < 1e-20f) return {};  // flattened to nothing: no inverse
        for (int i = 0; i < 8; ++i) std::swap(a[column][i], a[pivot][i]);
        const float scale = 1 / a[column][column];
        for (float& value : a[column]) value *= scale;
        for (int row = 0; row < 4; ++row) {
            if (row == column) continue;
            const float factor = a[row][column];
            for (int i = 0; i < 8; ++i) a[row][i] -= factor * a[column][i];
        }
    }
    Matrix4 inverse;
    for (int column = 0; column < 4; ++column)
        inverse.M[column] = {a[0][column + 4], a[1][column + 4], a[2][column + 4], a[3][column + 4]};
    return inverse;
}

Color Color::Hex(const char* text) {
    const std::size_t length = std::strlen(text);
    if (text[0] != '#' || (length != 7 && length != 9)) return {};
    char* end = nullptr;
    unsigned long value = std::strtoul(text + 1, &end, 16);
    if (*end) return {};
    if (length == 7) value = value << 8 | 0xff;
    const auto channel = [&](int shift) { return static_cast<float>(value >> shift & 0xff) / 255.0f; };
    return {channel(24), channel(16), channel(8), channel(0)};
}

void Bounds::Add(Vector3 p) {
    Min = {std::min(Min.X, p.X), std::min(Min.Y, p.Y), std::min(Min.Z, p.Z)};
    Max = {std::max(Max.X, p.X), std::max(Max.Y, p.Y), std::max(Max.Z, p.Z)};
}

void Bounds::Add(const Bounds& other) {
    if (other.IsEmpty()) return;
    Add(other.Min);
    Add(other.Max);
}

Bounds Bounds::Transformed(const Matrix4& matrix) const {
    Bounds moved;
    if (IsEmpty()) return moved;
    for (int corner = 0; corner < 8; ++corner)
        moved.Add(matrix.Point({corner & 1 ? Max.X : Min.X, corner & 2 ? Max.Y : Min.Y, corner & 4 ? Max.Z : Min.Z}));
    return moved;
}

}  // namespace engine
