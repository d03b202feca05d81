/*
 * Turns the authored Steps into tweens on properties of objects found from the owner, and plays
 * them as one group. Make builds the list that the other methods steer, and `_left` counts down to
 * the Completed signal. Play builds anew, while PlayForward, Rewind and Complete build only when
 * the list is empty.
 */
#include "engine/ui/TweenPlayer.h"

#include <algorithm>

#include "engine/Log.h"
#include "engine/PropertyPath.h"
#include "engine/Template.h"

namespace engine {

static RegisterComponent<TweenPlayer> registered("TweenPlayer");

TweenPlayer* TweenPlayer::Find(const Object& object, std::string_view id) {
    for (Component* component : object.Components()) {
        auto* player = dynamic_cast<TweenPlayer*>(component);
        if (player && player->Id == id) return player;
    }
    return nullptr;
}

void TweenPlayer::Make() {
    Stop();
    for (const TweenStep& step : Steps) {
        Object* target = Owner().Find(step.Path);
        PropertyPath property;
        if (!target) {
            LogError(Name() + ": nothing to move stands at \"" + step.Path + "\"");
            continue;
        }
        if (!property.Find(*target, step.Property)) continue;
        // Both lambdas hold their own copy of `property`, because the local one ends with this
        // pass of the loop.
        Tween tween = Tween::To([property] { return property.Get(); }, [property](float now) { property.Set(now); },
                                step.To, step.Seconds);
        tween.SetEase(step.Ease).SetDelay(step.Delay).SetLoops(step.Loops, step.Yoyo).SetTarget(this).Keep();
        if (step.From) tween.From(*step.From);
        if (Unscaled) tween.SetUnscaled();
        tween.OnComplete([this] {
            if (--_left == 0) Completed();
        });
        _tweens.push_back(tween);
    }
    // Counts tweens, not Steps: with three steps and one path not found, Completed waits for two.
    _left = static_cast<int>(_tweens.size());
}

void TweenPlayer::Play() { Make(); }

void TweenPlayer::PlayForward() {
    if (_tweens.empty()) return Make();
    // Tweens that are already complete aren't waited for: with one of three complete, `_left`
    // becomes 2.
    _left = static_cast<int>(std::count_if(_tweens.begin(), _tweens.end(), [](Tween t) { return !t.IsComplete(); }));
    for (Tween& tween : _tweens) tween.PlayForward();
}

void TweenPlayer::PlayBackwards() {
    for (Tween& tween : _tweens) tween.PlayBackwards();
}

void TweenPlayer::Rewind() {
    if (_tweens.empty()) Make();
    for (Tween& tween : _tweens) tween.Rewind();
    _left = static_cast<int>(_tweens.size());
}

void TweenPlayer::Complete() {
    if (_tweens.empty()) Make();
    // Goes through a copy, since a listener to Completed may call Play or Stop, which clear
    // `_tweens`.
    for (Tween& tween : std::vector(_tweens)) tween.Complete();
}

void TweenPlayer::Stop() {
    for (Tween& tween : _tweens) tween.Kill();
    _tweens.clear();
}

bool TweenPlayer::IsPlaying() const {
    return std::any_of(_tweens.begin(), _tweens.end(), [](const Tween& tween) { return tween.IsPlaying(); });
}

void TweenPlayer::OnEnabled() {
    if (PlayOnEnable) Play();
}

// Without PlayOnEnable, tweens that were started by a call aren't stopped here.
void TweenPlayer::OnDisabled() {
    if (PlayOnEnable) Stop();
}

}  // namespace engine
