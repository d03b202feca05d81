#include <algorithm>
#include <cmath>

#include "engine/base/Recycled.h"
#include "engine/scene/Object.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"
#include "engine/ui/motion/Tween.h"

namespace engine {

namespace {

// Moves a value of `owner`. The tween ends when the owner is destroyed. RecycledCall doesn't change what a function
// does: it only stores the function in memory that earlier tweens have left.
template <class T, class Owner, class Get, class Set>
Tween ToValue(Owner& owner, Get get, Set set, T to, float seconds) {
    const Ref<Owner> ref = &owner;
    return Tween::To(RecycledCall([ref, get]() -> T { return ref ? get(*ref) : T{}; }),
                     RecycledCall([ref, set](T value) {
                         if (ref) set(*ref, value);
                     }),
                     to, seconds)
        .SetTarget(&owner);
}

}  // namespace

Tween Fade(CanvasGroup& group, float to, float seconds) {
    return ToValue<float>(
        group, [](CanvasGroup& g) { return g.Alpha; }, [](CanvasGroup& g, float a) { g.Alpha = a; }, to, seconds);
}

Tween Fade(Graphic& graphic, float to, float seconds) {
    return ToValue<float>(
        graphic, [](Graphic& g) { return g.Tint.A; }, [](Graphic& g, float a) { g.Tint.A = a; }, to, seconds);
}

Tween Colour(Graphic& graphic, Color to, float seconds) {
    return ToValue<Color>(
        graphic, [](Graphic& g) { return g.Tint; }, [](Graphic& g, Color c) { g.Tint = c; }, to, seconds);
}

Tween Fill(Image& image, float to, float seconds) {
    return ToValue<float>(
        image, [](Image& i) { return i.FillAmount; }, [](Image& i, float f) { i.FillAmount = f; }, to, seconds);
}

// Other code may have moved the object itself since the last frame. Settle brings Position in line with the object, so
// it is called before Position is read or written.
Tween Move(Rect& rect, Vector2 to, float seconds) {
    return ToValue<Vector2>(
        rect, [](Rect& r) { return r.Settle(), r.Position; }, [](Rect& r, Vector2 p) { r.Settle(), r.Position = p; },
        to, seconds);
}

Tween MoveX(Rect& rect, float to, float seconds) {
    return ToValue<float>(
        rect, [](Rect& r) { return r.Settle(), r.Position.X; }, [](Rect& r, float x) { r.Settle(), r.Position.X = x; },
        to, seconds);
}

Tween MoveY(Rect& rect, float to, float seconds) {
    return ToValue<float>(
        rect, [](Rect& r) { return r.Settle(), r.Position.Y; }, [](Rect& r, float y) { r.Settle(), r.Position.Y = y; },
        to, seconds);
}

Tween Resize(Rect& rect, Vector2 to, float seconds) {
    return ToValue<Vector2>(rect, [](Rect& r) { return r.Size; }, [](Rect& r, Vector2 s) { r.Size = s; }, to, seconds);
}

Tween Scale(Object& object, Vector3 to, float seconds) {
    return ToValue<Vector3>(
        object, [](Object& o) { return o.LocalScale(); }, [](Object& o, Vector3 s) { o.SetLocalScale(s); }, to,
        seconds);
}

Tween MoveLocal(Object& object, Vector3 to, float seconds) {
    return ToValue<Vector3>(
        object, [](Object& o) { return o.LocalPosition(); }, [](Object& o, Vector3 p) { o.SetLocalPosition(p); }, to,
        seconds);
}

Tween Rotate(Object& object, Vector3 to, float seconds) {
    const auto angles = [to](Object& o) {
        // EulerAngles never returns a negative angle: an object that is turned by -10 degrees has 350. From 350 to 0,
        // the tween would turn it the long way round. So it starts from the equal angle that is nearest to the goal,
        // here -10. But when the goal lies beyond 180 degrees, the long way is wanted, and the start angle stays.
        Vector3 now = o.LocalRotation().EulerAngles();
        for (float Vector3::* axis : {&Vector3::X, &Vector3::Y, &Vector3::Z})
            if (std::abs(to.*axis) <= 180) now.*axis = to.*axis - DeltaAngle(now.*axis, to.*axis);
        return now;
    };
    return ToValue<Vector3>(
        object, angles, [](Object& o, Vector3 a) { o.SetLocalRotation(Quaternion::Euler(a)); }, to, seconds);
}

// A smooth curve leads through the points a, b, c and d. Returns the point on its way from b to c that belongs to `t`:
// b itself for 0, c for 1.
static Vector3 PointOnCurve(Vector3 a, Vector3 b, Vector3 c, Vector3 d, float t) {
    return 0.5f * (2.0f * b + (c - a) * t + (2.0f * a - 5.0f * b + 4.0f * c - d) * (t * t) +
                   (3.0f * b - a - 3.0f * c + d) * (t * t * t));
}

Tween Path(Object& object, std::vector<Vector3> points, float seconds) {
    constexpr int steps = 16;  // between two points
    points.insert(points.begin(), object.LocalPosition());
    const int last = static_cast<int>(points.size()) - 1;
    if (last == 0) return Tween::Wait(seconds).SetTarget(&object);
    const auto point = [&](int i) { return points[static_cast<std::size_t>(std::clamp(i, 0, last))]; };
    // Sampled by distance, so that the object moves at an even speed.
    std::vector<Vector3> samples{points[0]};
    std::vector<float> distances{0};  // from the start of the path to each sample
    for (int i = 0; i < last; ++i)
        for (int step = 1; step <= steps; ++step) {
            samples.push_back(
                PointOnCurve(point(i - 1), point(i), point(i + 1), point(i + 2), static_cast<float>(step) / steps));
            distances.push_back(distances.back() + Distance(samples.back(), samples[samples.size() - 2]));
        }
    const auto at = [samples, distances](float part) {
        const float distance = part * distances.back();
        // The first sample that the object hasn't reached yet; at the end of the path, the last sample.
        const auto next = std::upper_bound(distances.begin() + 1, distances.end() - 1, distance);
        const std::size_t i = static_cast<std::size_t>(next - distances.begin());
        return Lerp(samples[i - 1], samples[i], InverseLerp(distances[i - 1], distances[i], distance));
    };
    return ToValue<float>(
        object, [](Object&) { return 0.0f; }, [at](Object& o, float part) { o.SetLocalPosition(at(part)); }, 1,
        seconds);
}

namespace {

enum class PunchKind { Scale, Position, Rotation };

// Swings the object about its place, and leaves it there in the end. If the object is still swinging from an earlier
// punch of the same kind, that punch is killed first, which puts the object back to its place.
Tween Punch(Object& object, PunchKind kind, Vector3 by, float seconds, int vibrato, float elasticity) {
    struct Running {
        Ref<Object> Target;
        PunchKind Kind;
        Tween Swing;
    };
    static auto& running = *new std::vector<Running>;
    std::erase_if(running, [](const Running& punch) { return !punch.Target || !punch.Swing.Exists(); });
    for (std::size_t i = 0; i < running.size(); ++i)
        if (running[i].Target.Get() == &object && running[i].Kind == kind)
            Tween(running[i].Swing).Kill();  // a copy: a caller's OnKill may punch again and change the list

    const Vector3 rest = kind == PunchKind::Scale      ? object.LocalScale()
                         : kind == PunchKind::Position ? object.LocalPosition()
                                                       : object.LocalRotation().EulerAngles();
    const auto place = [kind](Object& o, Vector3 value) {
        if (kind == PunchKind::Scale) o.SetLocalScale(value);
        if (kind == PunchKind::Position) o.SetLocalPosition(value);
        if (kind == PunchKind::Rotation) o.SetLocalRotation(Quaternion::Euler(value));
    };
    const auto swing = [=](Object& o, float t) {
        const float strength = (1 - t) * (1 - t);  // the swing dies away
        float offset = std::sin(t * Pi * static_cast<float>(std::max(1, vibrato))) * strength;
        if (offset < 0) offset *= elasticity;
        place(o, t >= 1 ? rest : rest + by * offset);
    };
    const Ref<Object> ref = &object;
    Tween tween = ToValue<float>(object, [](Object&) { return 0.0f; }, swing, 1, seconds);
    tween.SetEase(Ease::Linear).OnKill(RecycledCall([=] {
        if (ref) place(*ref, rest);
    }));
    running.push_back({ref, kind, tween});
    return tween;
}

}  // namespace

Tween PunchScale(Object& object, Vector3 by, float seconds, int vibrato, float elasticity) {
    return Punch(object, PunchKind::Scale, by, seconds, vibrato, elasticity);
}
Tween PunchPosition(Object& object, Vector3 by, float seconds, int vibrato, float elasticity) {
    return Punch(object, PunchKind::Position, by, seconds, vibrato, elasticity);
}
Tween PunchRotation(Object& object, Vector3 by, float seconds, int vibrato, float elasticity) {
    return Punch(object, PunchKind::Rotation, by, seconds, vibrato, elasticity);
}

}  // namespace engine
