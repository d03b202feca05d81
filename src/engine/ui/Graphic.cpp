/*
 * Gets a graphic the Rect of its object.
 */
#include "engine/ui/Graphic.h"

#include "engine/scene/Object.h"
#include "engine/ui/Rect.h"

namespace engine {

// Though const, this adds a Rect when the object has none.
Rect& Graphic::GetRect() const { return Owner().GetOrAdd<Rect>(); }

}  // namespace engine
