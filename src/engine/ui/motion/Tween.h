#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace engine {

class CanvasGroup;
class Graphic;
class Image;
class Rect;

// How a change runs between its start and its end.
enum class Ease : std::uint8_t {
    // clang-format off
    Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic,
    InQuart, OutQuart, InOutQuart, InQuint, OutQuint, InOutQuint, InExpo, OutExpo, InOutExpo,
    InCirc, OutCirc, InOutCirc, InBack, OutBack, InOutBack, InElastic, OutElastic, InOutElastic,
    InBounce, OutBounce, InOutBounce
    // clang-format on
};
std::span<const std::string_view> NamesOf(Ease);
float Apply(Ease ease, float t);

// Changes a value from frame to frame. A tween runs by itself from the moment when it is made. The class is only a
// handle: copies of it name the same tween, and their functions do nothing once the tween has ended or was killed.
//
//     Fade(group, 0, 0.2f).SetEase(Ease::OutQuad).SetDelay(0.1f).OnComplete([this] { Owner().Destroy(); });
class Tween {
public:
    Tween() = default;

    // Changes any value that has a getter and a setter. The value with which the tween starts is asked for after the
    // delay.
    static Tween To(std::function<float()> get, std::function<void(float)> set, float to, float seconds);
    static Tween To(std::function<Vector2()> get, std::function<void(Vector2)> set, Vector2 to, float seconds);
    static Tween To(std::function<Vector3()> get, std::function<void(Vector3)> set, Vector3 to, float seconds);
    static Tween To(std::function<Color()> get, std::function<void(Color)> set, Color to, float seconds);
    // Calls `step` with whole numbers on the way; the last call always has the value `to`.
    static Tween Count(double from, double to, float seconds, std::function<void(std::int64_t)> step);
    // Only waits, then completes.
    static Tween Wait(float seconds);

    Tween& SetEase(engine::Ease ease);  // OutQuad unless set
    Tween& SetEase(std::function<float(float)> ease);
    Tween& SetDelay(float seconds);
    // How often the tween runs in all; -1 means for ever. With `yoyo`, every other run goes back. On a sequence, call
    // this only after adding its steps.
    Tween& SetLoops(int count, bool yoyo = false);
    // Starts from this value instead of the present one, and shows it at once.
    Tween& From(float value);
    Tween& From(Vector2 value);
    Tween& From(Vector3 value);
    Tween& From(Color value);
    // Rounds to whole numbers.
    Tween& SetSnapping();
    // Not slowed or stopped by the time scale.
    Tween& SetUnscaled();
    // Ties the tween to a component or an object. The tween ends when its target is destroyed, and can be found by it:
    // see `KillAll` and `Tween::Of`. Functions such as Fade and Scale set what they change as the target.
    Tween& SetTarget(Entity* target);
    // Stays usable after its end, for Rewind and Play, until it is killed or its target is destroyed.
    Tween& Keep();
    Tween& OnStart(std::function<void()> call);
    Tween& OnComplete(std::function<void()> call);
    Tween& OnKill(std::function<void()> call);  // when the tween is gone, whether it was killed or has come to its end

    // Ends the tween where it is; with `complete`, at its end value.
    void Kill(bool complete = false);
    // Jumps to the end and calls what OnComplete has set. An endless tween ends as if it had run once, or with yoyo as
    // if it had run there and back.
    void Complete();
    void Pause();
    void Play();
    void Rewind();  // to its start, paused

    bool Exists() const;     // runs, waits or is kept
    bool IsPlaying() const;  // not paused and not at its end
    bool IsComplete() const;
    float Duration() const;  // seconds of one run, without the delay
    // `co_await tween.Done();`
    engine::Wait Done() const;

    // Kills all tweens of the target, and returns how many there were. With ToTheEnd for `complete`, they first jump to
    // their end.
    static int KillAll(const Entity* target, bool complete = false);
    static constexpr bool ToTheEnd = true;
    static void KillEverything();
    static void AdvanceAll();                            // once in each frame
    static std::vector<Tween> Of(const Entity* target);  // all tweens that have this target

protected:
    friend class TweenRunner;
    explicit Tween(std::uint64_t id) : _id(id) {}
    std::uint64_t _id = 0;
};

// Tweens one after another or side by side; itself a tween.
class Sequence : public Tween {
public:
    Sequence();
    // Append adds a tween or a call at the sequence's present end.
    Sequence& Append(Tween tween);
    Sequence& Append(std::function<void()> call);
    // Adds a tween that starts together with the tween or call that was added last.
    Sequence& Join(Tween tween);
    // Insert adds a tween or a call that starts `seconds` after the sequence's start.
    Sequence& Insert(float seconds, Tween tween);
    Sequence& Insert(float seconds, std::function<void()> call);
    Sequence& AppendInterval(float seconds);  // only lets time pass
};

Tween Fade(CanvasGroup& group, float to, float seconds);
Tween Fade(Graphic& graphic, float to, float seconds);
Tween Colour(Graphic& graphic, Color to, float seconds);
Tween Fill(Image& image, float to, float seconds);
Tween Move(Rect& rect, Vector2 to, float seconds);
Tween MoveX(Rect& rect, float to, float seconds);
Tween MoveY(Rect& rect, float to, float seconds);
Tween Resize(Rect& rect, Vector2 to, float seconds);

Tween Scale(Object& object, Vector3 to, float seconds);
inline Tween Scale(Object& object, float to, float seconds) { return Scale(object, Vector3{to, to, to}, seconds); }
Tween MoveLocal(Object& object, Vector3 to, float seconds);
// Turns the object until its local rotation has the Euler angles `to`, in degrees.
Tween Rotate(Object& object, Vector3 to, float seconds);
// Moves the object along a smooth curve through the points, which are local positions.
Tween Path(Object& object, std::vector<Vector3> points, float seconds);
// Knocks the value off its place; it swings back to where it was. `vibrato` is the number of swings. With elasticity 0
// the value stays on the side to which it was knocked; with 1 it swings as far to the other side.
Tween PunchScale(Object& object, Vector3 by, float seconds, int vibrato = 10, float elasticity = 1);
Tween PunchPosition(Object& object, Vector3 by, float seconds, int vibrato = 10, float elasticity = 1);
Tween PunchRotation(Object& object, Vector3 by, float seconds, int vibrato = 10, float elasticity = 1);

}  // namespace engine
