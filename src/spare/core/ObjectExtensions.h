#pragma once

#include <functional>
#include <vector>

#include "core/UseEngine.h"

namespace engine {
class Graphic;
class Rect;
class SpriteRenderer;
class Text;
}  // namespace engine

namespace vexa {

// Every object of the tree for which the test holds, parents before children.
void FindObjectsRecursively(Object& root, const std::function<bool(Object&)>& test, std::vector<Object*>& found);

// The object, then all below it; parents before children.
void ForTransform(Object& object, const std::function<void(Object&)>& callback);

// Null for an object that is no part of the interface.
Rect* rectTransform(Component& component);

// The effects below run as routines of `host`, and end with it. Times are in seconds.

// Fades the sprite out over the duration, then calls back.
void FadeSprite(SpriteRenderer& sprite, Component& host, float duration,
                std::function<void(SpriteRenderer&)> callback = {});
// Switches the sprite between the two colours every `interval` seconds, and leaves it in `origColor` at the end. A
// sprite that has neither of the two colours at the start doesn't flash: it only gets `origColor` at the end.
void FlashSprite(SpriteRenderer& sprite, Component& host, Color origColor, Color toColor, float duration,
                 float interval, std::function<void(SpriteRenderer&)> callback = {});
// Does the same with a text.
void FlashTextColor(Text& text, Component& host, Color origColor, Color toColor, float duration, float interval,
                    std::function<void()> callback = {});

}  // namespace vexa
