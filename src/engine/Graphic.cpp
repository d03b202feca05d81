/*
 * Finds the Rect of a graphic's object, adding one if there is none.
 */
#include "engine/Graphic.h"

#include "engine/Object.h"
#include "engine/Rect.h"

namespace engine {

Rect& Graphic::GetRect() const { return Owner().GetOrAdd<Rect>(); }

}  // namespace engine
