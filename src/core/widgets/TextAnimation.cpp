/*
 * Moves the letters of a Text by shifting the corners of their quads. Each frame starts again from
 * reset quads, so that lifts don't add up, and every letter reads the same curve a little later
 * than the one before it.
 */
#include "core/widgets/TextAnimation.h"

#include "engine/ui/text/Text.h"

namespace vexa {

static RegisterComponent<TextAnimation> registered("TextAnimation");

void TextAnimation::OnStart() {
    _label = Owner().Get<Text>();
    CurveScale *= 10;  // templates give it in tens of units
    Timer = CharacterCurve.Keys.front().Time;
    _isInitialized = true;
}

void TextAnimation::StopAnimation() {
    _isAnimating = false;
    if (_label) _label->ResetQuads();
}

void TextAnimation::OnLateFrame() {
    if (_isAnimating) PlayAnimation();
}

void TextAnimation::PlayAnimation() {
    if (!_isInitialized || !_label) return;
    _label->ResetQuads();
    const auto& characters = _label->Characters();
    auto& quads = _label->EditQuads();
    // Seconds from one letter's lift to the next one's.
    const float lag = characters.empty() ? 0 : AnimationLenght / static_cast<float>(characters.size());
    for (std::size_t i = 0; i < characters.size(); ++i) {
        if (!characters[i].IsVisible) continue;
        // With 4 letters and a length of 2, `lag` is 0.5: when Timer is 0, the second letter reads
        // the curve at -0.5.
        const float lift = CharacterCurve.At(Timer - lag * static_cast<float>(i)) * CurveScale;
        for (Vector2& corner : quads[i].Corners) corner.Y += lift;
    }
    Timer += Time::Delta();
    // The last letter trails the first by less than AnimationLenght, so it has passed the curve's
    // last key before the wave starts over.
    if (Timer > AnimationLenght + CharacterCurve.Keys.back().Time) Timer = CharacterCurve.Keys.front().Time;
}

}  // namespace vexa
