#include "engine/ui/motion/Tween.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <memory>
#include <optional>
#include <unordered_map>

#include "engine/base/Recycled.h"
#include "engine/base/Require.h"
#include "engine/base/Time.h"
#include "engine/scene/Guarded.h"

namespace engine {

// A `Tween` holds only a number, by which its `Record` is found. `TweenRunner` keeps the records and moves them on in
// each frame.
//
// A tween waits for its delay, then it runs: once, or several times in a row. Most tweens change a value. A sequence
// has steps instead, which are other tweens and calls, and plays all of them in each run.

namespace {

// The value that a tween changes, as up to four numbers.
using Numbers = std::array<double, 4>;

// A tween or a call in a sequence.
struct Step {
    double At = 0;            // its start, in seconds since the run began
    std::uint64_t Tween = 0;  // 0 for a call
    std::function<void()> Call;
};

struct Record {
    std::uint64_t Id = 0;

    // How it changes its value.
    std::function<Numbers()> Get;
    std::function<void(const Numbers&)> Set;
    Numbers From{}, To{};
    std::optional<Numbers> GivenStart;  // instead of the value that `Get` finds at the start
    std::function<float(float)> Easing = [](float t) { return Apply(Ease::OutQuad, t); };
    bool Snaps = false;  // to whole numbers

    std::pmr::vector<Step> Steps{RecycledMemory()};  // of a sequence, sorted by `At`
    double LastStep = 0;                             // `At` of the step that was inserted last

    double Delay = 0;         // seconds
    double Seconds = 0;       // of one run
    int Loops = 1;            // the number of runs; below 0: without end
    bool Yoyo = false;        // every other run goes back
    bool IsUnscaled = false;  // not slowed or stopped by the time scale
    bool IsKept = false;      // stays after its end, to play again
    bool IsOwned = false;     // is a step: its sequence moves it

    bool HasTarget = false;
    Ref<Entity> Target;  // reads as null when it is destroyed
    std::function<void()> OnStart, OnComplete, OnKill;

    double At = 0;  // how far it has come, in seconds, delay included
    bool IsPaused = false, HasBegun = false, IsComplete = false, IsDead = false;
    bool IsRewinding = false;  // `Rewind` is taking it back to its start

    bool IsOrphan() const { return HasTarget && !Target; }
    // Seconds to the end of the last run, delay included.
    double Length() const {
        return Loops < 0 ? std::numeric_limits<double>::infinity() : Delay + Seconds * std::max(1, Loops);
    }
};

Numbers Pack(float v) { return {static_cast<double>(v)}; }
Numbers Pack(Vector2 v) { return {static_cast<double>(v.X), static_cast<double>(v.Y)}; }
Numbers Pack(Vector3 v) { return {static_cast<double>(v.X), static_cast<double>(v.Y), static_cast<double>(v.Z)}; }
Numbers Pack(Color v) {
    return {static_cast<double>(v.R), static_cast<double>(v.G), static_cast<double>(v.B), static_cast<double>(v.A)};
}
void Unpack(const Numbers& n, float& v) { v = static_cast<float>(n[0]); }
void Unpack(const Numbers& n, Vector2& v) { v = {static_cast<float>(n[0]), static_cast<float>(n[1])}; }
void Unpack(const Numbers& n, Vector3& v) {
    v = {static_cast<float>(n[0]), static_cast<float>(n[1]), static_cast<float>(n[2])};
}
void Unpack(const Numbers& n, Color& v) {
    v = {static_cast<float>(n[0]), static_cast<float>(n[1]), static_cast<float>(n[2]), static_cast<float>(n[3])};
}

}  // namespace

class TweenRunner {
public:
    using Shared = std::shared_ptr<Record>;
    enum class Ending { Told, Silent };  // whether OnComplete is called

    static TweenRunner& Instance() {
        static auto& runner = *new TweenRunner;
        return runner;
    }

    Shared Find(std::uint64_t id) const {
        const auto found = _records.find(id);
        return found == _records.end() ? nullptr : found->second;
    }
    static Shared Find(const Tween& tween) { return Instance().Find(tween._id); }
    static Tween Handle(const Record& record) { return Tween(record.Id); }

    Shared Add() {
        auto record = MakeRecycled<Record>();
        record->Id = ++_lastId;
        _records[record->Id] = record;
        _order.push_back(record);
        return record;
    }

    template <class Visit>
    void ForEach(Visit visit) const {
        for (const Shared& record : _order)
            if (!record->IsDead) visit(*record);
    }

    void Kill(Record& record) {
        if (record.IsDead) return;
        record.IsDead = true;
        _records.erase(record.Id);
        for (const Step& step : record.Steps)
            if (const Shared child = Find(step.Tween)) Kill(*child);
        try {
            if (record.OnKill) record.OnKill();
        } catch (const std::exception& failure) {
            LogFailure(record.Target, failure);
        }
    }

    // Moves a tween to `at`, in seconds, delay included. At its end it is complete, and gone unless it is kept.
    void Seek(Record& record, double at, Ending ending) {
        if (record.IsOrphan()) return Kill(record);
        const double length = record.Length();
        const double last = record.At;
        record.At = std::clamp(at, 0.0, length);
        if (record.At >= record.Delay && !record.HasBegun) Begin(record);
        if (record.HasBegun) Show(record, last);
        if (record.IsDead) return;                          // killed by a call
        if (record.At < length) record.IsComplete = false;  // a kept tween may be moved back from its end
        // A tween without length begins and ends at the same moment. Rewinding it to its start mustn't end it.
        const bool isAtEnd = at >= length && !record.IsRewinding;
        const bool endsNow = isAtEnd && !record.IsComplete;
        if (!endsNow) return;
        record.IsComplete = true;
        if (ending == Ending::Told && record.OnComplete) record.OnComplete();
        if (!record.IsDead && !record.IsKept && !record.IsOwned) Kill(record);
    }

    void Frame() {
        // Tweens that are made by the calls below start in the next frame.
        const std::size_t count = _order.size();
        for (std::size_t i = 0; i < count; ++i) {
            const Shared record = _order[i];
            if (record->IsDead || record->IsOwned) continue;
            if (record->IsOrphan()) Kill(*record);
            if (record->IsDead || record->IsPaused) continue;
            const double delta = static_cast<double>(record->IsUnscaled ? Time::UnscaledDelta() : Time::Delta());
            try {
                Seek(*record, record->At + delta, Ending::Told);
            } catch (const std::exception& failure) {
                LogFailure(record->Target, failure);
                Kill(*record);
            }
        }
        std::erase_if(_order, [](const Shared& record) { return record->IsDead; });
    }

private:
    enum class Direction { Forwards, Backwards };

    // With yoyo, every other run goes back.
    static bool GoesBack(const Record& record, double run) { return record.Yoyo && std::fmod(run, 2) == 1; }

    static void Begin(Record& record) {
        record.HasBegun = true;
        if (record.Get) {
            const Numbers now = record.Get();
            record.From = record.GivenStart.value_or(now);
        }
        if (record.OnStart) record.OnStart();
    }

    // Shows the tween as it is at `record.At`. In the last frame it was at `last`.
    void Show(Record& record, double last) {
        const double runs = static_cast<double>(std::max(1, record.Loops));
        const double now = std::max(0.0, record.At - record.Delay);
        const double passed = record.Seconds > 0 ? now / record.Seconds : runs;  // in runs
        // The number of the present run; the first is 0. The end of the last run still belongs to that run.
        const double run = record.Loops < 0 ? std::floor(passed) : std::min(std::floor(passed), runs - 1);
        const double done = std::min(1.0, passed - run);
        const double part = GoesBack(record, run) ? 1 - done : done;
        if (record.Steps.empty())
            ShowValue(record, part);
        else
            ShowSteps(record, run, part * record.Seconds, std::max(0.0, last - record.Delay));
    }

    static void ShowValue(const Record& record, double part) {
        if (!record.Set) return;
        const double eased = static_cast<double>(record.Easing(static_cast<float>(part)));
        const bool isAtGoal = eased == 1;  // then the value is exactly `To`, without errors of rounding
        Numbers now;
        for (std::size_t i = 0; i < now.size(); ++i) {
            now[i] = isAtGoal ? record.To[i] : record.From[i] + (record.To[i] - record.From[i]) * eased;
            if (record.Snaps) now[i] = std::nearbyint(now[i]);
        }
        record.Set(now);
    }

    // Moves the steps of a sequence to `place`: seconds from its start, like the `At` of a step. `lastTime` is the time
    // of the last frame, in seconds since the first run began.
    void ShowSteps(Record& record, double run, double place, double lastTime) {
        // After the first run, `lastTime` lies beyond the end of the sequence: then all steps are taken back.
        if (record.IsRewinding) return MoveSteps(record, lastTime, place, Direction::Backwards);

        const double runStart = run * record.Seconds;
        const double lastInRun = lastTime - runStart;  // below 0 when the last frame was in an earlier run
        if (GoesBack(record, run)) {
            // Such a run begins at the end of the sequence. In its first frame `lastPlace` lies beyond that end, so
            // that no step near the end is left out.
            const double lastPlace = record.Seconds - lastInRun;
            return MoveSteps(record, lastPlace, place, Direction::Backwards);
        }

        const bool isNewRun = lastInRun < 0;
        if (isNewRun) {
            // First finishes the earlier run, which ended between the last frame and this one. With yoyo, that run went
            // back to the start: ResetSteps takes the tweens there.
            const double earlierStart = runStart - record.Seconds;
            if (!record.Yoyo) MoveSteps(record, lastTime - earlierStart, record.Seconds, Direction::Forwards);
            ResetSteps(record);
        }
        const bool isFirstFrame = isNewRun || lastTime == 0;
        constexpr double beforeStart = -1;  // so that a call at 0 is made, too
        MoveSteps(record, isFirstFrame ? beforeStart : lastInRun, place, Direction::Forwards);
    }

    void ResetSteps(const Record& record) {
        for (const Step& step : record.Steps)
            if (const Shared child = Find(step.Tween)) Seek(*child, 0, Ending::Silent);
    }

    // Moves the tweens that run between two places of a sequence, and makes the calls between them.
    void MoveSteps(Record& record, double from, double to, Direction direction) {
        const bool isBack = direction == Direction::Backwards;
        const double lower = std::min(from, to), upper = std::max(from, to);
        const std::size_t count = record.Steps.size();
        for (std::size_t i = 0; i < count && !record.IsDead; ++i) {
            const Step& step = record.Steps[isBack ? count - 1 - i : i];
            if (step.Tween == 0) {
                const bool isDue = isBack ? to <= step.At && step.At < from : from < step.At && step.At <= to;
                if (isDue) std::function(step.Call)();  // a copy: the call may add steps, which moves this one
                continue;
            }
            const Shared child = Find(step.Tween);
            if (!child) continue;
            const bool runsBetween = step.At <= upper && step.At + child->Length() >= lower;
            const bool staysAtEnd = child->IsComplete && !isBack;  // on the way back, it leaves its end again
            if (runsBetween && !staysAtEnd) Seek(*child, to - step.At, Ending::Told);
        }
    }

    std::pmr::unordered_map<std::uint64_t, Shared> _records{RecycledMemory()};  // by their id
    std::vector<Shared> _order;  // all records, the oldest first; dead ones stay until the frame ends
    std::uint64_t _lastId = 0;
};

namespace {

template <class T>
std::shared_ptr<Record> Make(std::function<T()> get, std::function<void(T)> set, T to, float seconds) {
    Require(std::isfinite(seconds), "a tween lasts a number of seconds");
    const auto record = TweenRunner::Instance().Add();
    record->Get = RecycledCall([get = std::move(get)] { return Pack(get()); });
    record->Set = RecycledCall([set = std::move(set)](const Numbers& now) {
        T value{};
        Unpack(now, value);
        set(value);
    });
    record->To = Pack(to);
    record->Seconds = static_cast<double>(std::max(0.0f, seconds));
    return record;
}

template <class T>
Tween& StartFrom(Tween& tween, T value) {
    const auto record = TweenRunner::Find(tween);
    if (!record || !record->Set) return tween;
    record->GivenStart = Pack(value);
    record->Set(*record->GivenStart);
    return tween;
}

}  // namespace

Tween Tween::To(std::function<float()> get, std::function<void(float)> set, float to, float seconds) {
    return TweenRunner::Handle(*Make<float>(std::move(get), std::move(set), to, seconds));
}
Tween Tween::To(std::function<Vector2()> get, std::function<void(Vector2)> set, Vector2 to, float seconds) {
    return TweenRunner::Handle(*Make<Vector2>(std::move(get), std::move(set), to, seconds));
}
Tween Tween::To(std::function<Vector3()> get, std::function<void(Vector3)> set, Vector3 to, float seconds) {
    return TweenRunner::Handle(*Make<Vector3>(std::move(get), std::move(set), to, seconds));
}
Tween Tween::To(std::function<Color()> get, std::function<void(Color)> set, Color to, float seconds) {
    return TweenRunner::Handle(*Make<Color>(std::move(get), std::move(set), to, seconds));
}

Tween Tween::Count(double from, double to, float seconds, std::function<void(std::int64_t)> step) {
    const auto record = TweenRunner::Instance().Add();
    record->Get = [from] { return Numbers{from}; };
    record->Set = [step = std::move(step)](const Numbers& now) { step(std::llround(now[0])); };
    record->To = {to};
    record->Seconds = static_cast<double>(std::max(0.0f, seconds));
    return Tween(record->Id);
}

Tween Tween::Wait(float seconds) {
    const auto record = TweenRunner::Instance().Add();
    record->Seconds = static_cast<double>(std::max(0.0f, seconds));
    return Tween(record->Id);
}

Tween& Tween::SetEase(engine::Ease ease) {
    return SetEase([ease](float t) { return Apply(ease, t); });
}
Tween& Tween::SetEase(std::function<float(float)> ease) {
    if (const auto record = TweenRunner::Find(*this)) record->Easing = std::move(ease);
    return *this;
}
Tween& Tween::SetDelay(float seconds) {
    if (const auto record = TweenRunner::Find(*this)) record->Delay = static_cast<double>(std::max(0.0f, seconds));
    return *this;
}
Tween& Tween::SetLoops(int count, bool yoyo) {
    const auto record = TweenRunner::Find(*this);
    if (!record) return *this;
    // A tween without length runs only once: with endless runs, it would never be complete.
    record->Loops = record->Seconds > 0 ? count : 1;
    record->Yoyo = yoyo;
    return *this;
}
Tween& Tween::From(float value) { return StartFrom(*this, value); }
Tween& Tween::From(Vector2 value) { return StartFrom(*this, value); }
Tween& Tween::From(Vector3 value) { return StartFrom(*this, value); }
Tween& Tween::From(Color value) { return StartFrom(*this, value); }
Tween& Tween::SetSnapping() {
    if (const auto record = TweenRunner::Find(*this)) record->Snaps = true;
    return *this;
}
Tween& Tween::SetUnscaled() {
    if (const auto record = TweenRunner::Find(*this)) record->IsUnscaled = true;
    return *this;
}
Tween& Tween::SetTarget(Entity* target) {
    const auto record = TweenRunner::Find(*this);
    if (!record) return *this;
    record->HasTarget = target != nullptr;
    record->Target = target;
    return *this;
}
Tween& Tween::Keep() {
    if (const auto record = TweenRunner::Find(*this)) record->IsKept = true;
    return *this;
}
Tween& Tween::OnStart(std::function<void()> call) {
    if (const auto record = TweenRunner::Find(*this)) record->OnStart = std::move(call);
    return *this;
}
Tween& Tween::OnComplete(std::function<void()> call) {
    if (const auto record = TweenRunner::Find(*this)) record->OnComplete = std::move(call);
    return *this;
}
Tween& Tween::OnKill(std::function<void()> call) {
    if (const auto record = TweenRunner::Find(*this)) record->OnKill = std::move(call);
    return *this;
}

void Tween::Kill(bool complete) {
    if (complete) Complete();
    if (const auto record = TweenRunner::Find(*this)) TweenRunner::Instance().Kill(*record);
}

void Tween::Complete() {
    const auto record = TweenRunner::Find(*this);
    if (!record) return;
    const bool isEndless = record->Loops < 0;
    if (isEndless) record->Loops = record->Yoyo ? 2 : 1;  // gives it an end: after one run, or once there and back
    // `Rewind` may be running: it makes calls, and one of them may complete the tween.
    record->IsRewinding = false;
    TweenRunner::Instance().Seek(*record, record->Length(), TweenRunner::Ending::Told);
}

void Tween::Pause() {
    if (const auto record = TweenRunner::Find(*this)) record->IsPaused = true;
}
void Tween::Play() {
    if (const auto record = TweenRunner::Find(*this)) record->IsPaused = false;
}
void Tween::Rewind() {
    const auto record = TweenRunner::Find(*this);
    if (!record) return;
    record->IsPaused = true;
    record->IsComplete = false;
    record->IsRewinding = true;
    if (record->HasBegun) TweenRunner::Instance().Seek(*record, 0, TweenRunner::Ending::Silent);
    record->IsRewinding = false;
}

bool Tween::Exists() const { return TweenRunner::Find(*this) != nullptr; }
bool Tween::IsPlaying() const {
    const auto record = TweenRunner::Find(*this);
    return record && !record->IsPaused && !record->IsComplete;
}
bool Tween::IsComplete() const {
    const auto record = TweenRunner::Find(*this);
    return record && record->IsComplete;
}
float Tween::Duration() const {
    const auto record = TweenRunner::Find(*this);
    return record ? static_cast<float>(record->Seconds) : 0;
}
engine::Wait Tween::Done() const {
    return Until([tween = *this] { return !tween.IsPlaying(); });
}

std::vector<Tween> Tween::Of(const Entity* target) {
    std::vector<Tween> found;
    TweenRunner::Instance().ForEach([&](const Record& record) {
        if (target && record.Target.Get() == target) found.push_back(TweenRunner::Handle(record));
    });
    return found;
}

int Tween::KillAll(const Entity* target, bool complete) {
    std::vector<Tween> all = Of(target);
    for (Tween& tween : all) tween.Kill(complete);
    return static_cast<int>(all.size());
}

void Tween::AdvanceAll() { TweenRunner::Instance().Frame(); }

void Tween::KillEverything() {
    std::vector<Tween> all;
    TweenRunner::Instance().ForEach([&](const Record& record) { all.push_back(TweenRunner::Handle(record)); });
    for (Tween& tween : all) tween.Kill();
}

Sequence::Sequence() { _id = TweenRunner::Instance().Add()->Id; }

static void InsertStep(const Tween& sequence, double at, Step step, double length) {
    const auto record = TweenRunner::Find(sequence);
    if (!record) return;
    step.At = at;
    const auto after = std::upper_bound(record->Steps.begin(), record->Steps.end(), at,
                                        [](double time, const Step& other) { return time < other.At; });
    record->Steps.insert(after, std::move(step));
    record->Seconds = std::max(record->Seconds, at + length);
    record->LastStep = at;
}

Sequence& Sequence::Insert(float seconds, Tween tween) {
    const auto record = TweenRunner::Find(tween);
    if (!record) return *this;
    record->IsOwned = true;
    if (record->Loops < 0) record->Loops = 1;  // a sequence has an end
    InsertStep(*this, static_cast<double>(seconds), {.Tween = record->Id}, record->Length());
    return *this;
}
Sequence& Sequence::Insert(float seconds, std::function<void()> call) {
    InsertStep(*this, static_cast<double>(seconds), {.Call = std::move(call)}, 0);
    return *this;
}
Sequence& Sequence::Append(Tween tween) { return Insert(Duration(), tween); }
Sequence& Sequence::Append(std::function<void()> call) { return Insert(Duration(), std::move(call)); }
Sequence& Sequence::Join(Tween tween) {
    const auto record = TweenRunner::Find(*this);
    return Insert(record ? static_cast<float>(record->LastStep) : 0, tween);
}
Sequence& Sequence::AppendInterval(float seconds) {
    if (const auto record = TweenRunner::Find(*this)) record->Seconds += static_cast<double>(seconds);
    return *this;
}

}  // namespace engine
