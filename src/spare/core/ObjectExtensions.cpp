/*
 * Walks object trees, and runs timed fades and flashes on sprites and texts. Each effect is a
 * coroutine that the host component starts. It holds its target through a Ref and tests that Ref
 * again after each wait, because the target may be destroyed in the meantime. Sprites and texts
 * share one flash routine, which asks nothing of its target but a `Tint`.
 */
#include "spare/core/ObjectExtensions.h"

#include "engine/graphics/effects/SpriteRenderer.h"
#include "engine/ui/Rect.h"
#include "engine/ui/text/Text.h"

namespace vexa {

void FindObjectsRecursively(Object& root, const std::function<bool(Object&)>& test, std::vector<Object*>& found) {
    if (test(root)) found.push_back(&root);
    // Unlike ForTransform, this makes no copy of the list, so the test must not add or remove
    // children.
    for (Object* child : root.Children()) FindObjectsRecursively(*child, test, found);
}

void ForTransform(Object& object, const std::function<void(Object&)>& callback) {
    callback(object);
    // Goes through a copy: the callback may take children away.
    for (Object* child : std::vector(object.Children())) ForTransform(*child, callback);
}

Rect* rectTransform(Component& component) { return component.Owner().Get<Rect>(); }

static Routine FadeRoutine(Ref<SpriteRenderer> sprite, float duration, std::function<void(SpriteRenderer&)> callback) {
    const double start = Time::Now();
    while (sprite && Time::Now() <= start + static_cast<double>(duration)) {
        co_await EndOfFrame();
        if (!sprite) co_return;
        // With a duration of 2, the alpha is 0.75 after half a second. The last pass may come
        // after the end of the duration; Clamp01 then keeps the alpha at 0.
        sprite->Tint.A = 1 - Clamp01(static_cast<float>(Time::Now() - start) / duration);
    }
    if (sprite && callback) callback(*sprite.Get());
}

void FadeSprite(SpriteRenderer& sprite, Component& host, float duration,
                std::function<void(SpriteRenderer&)> callback) {
    host.Start(FadeRoutine(&sprite, duration, std::move(callback)));
}

template <class T>
static Routine FlashRoutine(Ref<T> target, Color origColor, Color toColor, float duration, float interval,
                            std::function<void(T&)> callback) {
    const double start = Time::Now();
    while (target && Time::Now() - start <= static_cast<double>(duration)) {
        // A target that has neither of the two colours isn't switched.
        if (target->Tint == origColor)
            target->Tint = toColor;
        else if (target->Tint == toColor)
            target->Tint = origColor;
        // The time is checked only between waits. With a duration of 0.5 and an interval of 0.2,
        // the colour switches at 0, 0.2 and 0.4 seconds, and the loop ends at about 0.6.
        co_await Seconds(interval);
    }
    if (!target) co_return;
    target->Tint = origColor;
    if (callback) callback(*target.Get());
}

void FlashSprite(SpriteRenderer& sprite, Component& host, Color origColor, Color toColor, float duration,
                 float interval, std::function<void(SpriteRenderer&)> callback) {
    host.Start(FlashRoutine<SpriteRenderer>(&sprite, origColor, toColor, duration, interval, std::move(callback)));
}

void FlashTextColor(Text& text, Component& host, Color origColor, Color toColor, float duration, float interval,
                    std::function<void()> callback) {
    std::function<void(Text&)> done;
    // The shared routine passes the text, which this callback doesn't take. Without a callback,
    // `done` stays empty, so that the routine skips it.
    if (callback) done = [callback = std::move(callback)](Text&) { callback(); };
    host.Start(FlashRoutine<Text>(&text, origColor, toColor, duration, interval, std::move(done)));
}

}  // namespace vexa
