#include "core/widgets/IconFlight.h"

#include <cmath>

#include "core/UseEngine.h"
#include "engine/base/Random.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"
#include "engine/ui/motion/Tween.h"

namespace vexa {

// The icons burst apart first. Then they stream to their target, one after the other.
static constexpr float BurstSeconds = 0.3f, StreamSeconds = 0.7f;

// An icon sets off gently, and has nearly arrived after half of its time.
static float Stream(float t) { return 1 - std::exp(-21 * t * t); }

void FlyIcons(const std::string& sprite, int count, const Rect& from, const Rect& to) {
    FlyIcons(sprite, count, from.ScreenRectangle().Center(), to);
}

void FlyIcons(const std::string& sprite, int count, Vector2 from, const Rect& to) {
    Canvas* canvas = to.GetCanvas();
    const Rect* area = canvas ? canvas->Owner().Get<Rect>() : nullptr;
    if (!area) return;
    const Vector2 start = area->FromScreen(from);
    const Vector2 end = area->FromScreen(to.ScreenRectangle().Center());
    engine::Random& random = engine::Random::Shared();
    const bool isSwarm = count > 1;  // a single icon is large and flies straight
    for (int i = 0; i < count; ++i) {
        Object& icon = Object::Create("Flying", &canvas->Owner());
        auto& rect = icon.Add<Rect>();
        rect.Size = Vector2{1, 1} * (isSwarm ? random.Range(26.0f, 38.0f) : 72.0f);
        rect.Position = start;
        auto& image = icon.Add<Image>();
        image.Sprite = sprite;
        image.Kind = ImageKind::Simple;
        image.KeepAspect = true;
        image.TouchTarget = false;
        const float angle = random.Range(0.0f, 2 * Pi);
        const float reach = isSwarm ? random.Range(15.0f, std::min(20.0f + 2 * static_cast<float>(count), 140.0f)) : 0;
        const int together = std::max(1, count / 25);  // so many set off in each frame
        const float setsOff = BurstSeconds + static_cast<float>(i / together) / 60;
        Move(rect, start + Vector2{std::cos(angle), std::sin(angle)} * reach, BurstSeconds).SetEase(Ease::OutQuad);
        Move(rect, end, StreamSeconds).SetDelay(setsOff).SetEase(Stream).OnComplete([&icon] { icon.Destroy(); });
        // It shrinks into its target.
        Scale(icon, 0, StreamSeconds / 2).SetDelay(setsOff + StreamSeconds / 2).SetEase(Ease::InQuad);
    }
}

}  // namespace vexa
