#include "core/widgets/TextAnimation.h"

#include "engine/ui/text/Text.h"

namespace vexa {

static RegisterComponent<TextAnimation> registered("TextAnimation");

void TextAnimation::OnStart() {
    m_TextComponent = Owner().Get<Text>();
    CurveScale *= 10;
    Timer = CharacterCurve.Keys.front().Time;
    Initialized = true;
}

void TextAnimation::StopAnimation() {
    _animating = false;
    if (m_TextComponent) m_TextComponent->ResetQuads();
}

void TextAnimation::OnLateFrame() {
    if (_animating) PlayAnimation();
}

void TextAnimation::PlayAnimation() {
    if (!Initialized || !m_TextComponent) return;
    m_TextComponent->ResetQuads();
    const auto& characters = m_TextComponent->Characters();
    auto& quads = m_TextComponent->EditQuads();
    const float lag = characters.empty() ? 0 : AnimationLenght / static_cast<float>(characters.size());
    for (std::size_t i = 0; i < characters.size(); ++i) {
        if (!characters[i].IsVisible) continue;
        const float lift = CharacterCurve.At(Timer - lag * static_cast<float>(i)) * CurveScale;
        for (Vector2& corner : quads[i].Corners) corner.Y += lift;
    }
    Timer += Time::Delta();
    if (Timer > AnimationLenght + CharacterCurve.Keys.back().Time) Timer = CharacterCurve.Keys.front().Time;
}

}  // namespace vexa
