#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/Component.h"
#include "engine/Describe.h"
#include "engine/Signal.h"
#include "engine/ui/Tween.h"

namespace engine {

// One movement of a TweenPlayer. `Path` and `Property` name what changes, as in an AnimationTrack.
struct TweenStep {
    std::string Path;
    std::string Property;
    std::optional<float> From;  // the value at the time when not given
    float To = 0;
    float Seconds = 0.25f;
    float Delay = 0;
    engine::Ease Ease = engine::Ease::OutQuad;
    int Loops = 1;  // -1 for ever; then the others must not wait for it
    bool Yoyo = false;

    static void Describe(auto& type) {
        type.Field("Path", &TweenStep::Path);
        type.Field("Property", &TweenStep::Property);
        type.Field("From", &TweenStep::From);
        type.Field("To", &TweenStep::To);
        type.Field("Seconds", &TweenStep::Seconds);
        type.Field("Delay", &TweenStep::Delay);
        type.Field("Ease", &TweenStep::Ease);
        type.Field("Loops", &TweenStep::Loops);
        type.Field("Yoyo", &TweenStep::Yoyo);
    }
};

// Movements that are authored with an object: a panel that slides in, an icon that bobs.
class TweenPlayer : public Component {
public:
    std::string Id;  // tells several on one object apart
    bool PlayOnEnable = false;
    bool Unscaled = false;
    std::vector<TweenStep> Steps;
    Signal<> Completed;

    // From the start.
    void Play();
    // Back to where it came from, starting where it is now.
    void PlayBackwards();
    void PlayForward();
    void Rewind();
    void Complete();
    void Stop();
    bool IsPlaying() const;

    static TweenPlayer* Find(const Object& object, std::string_view id);

    void OnEnabled() override;
    void OnDisabled() override;

    static void Describe(auto& type) {
        type.Field("Id", &TweenPlayer::Id);
        type.Field("PlayOnEnable", &TweenPlayer::PlayOnEnable);
        type.Field("Unscaled", &TweenPlayer::Unscaled);
        type.Field("Steps", &TweenPlayer::Steps);
    }

private:
    void Make();
    std::vector<Tween> _tweens;
    int _left = 0;  // still on their way
};

}  // namespace engine
