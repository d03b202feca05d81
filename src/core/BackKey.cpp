/*
 * Remembers the frame in which a back press was taken.
 */
#include "core/BackKey.h"

#include "core/Engine.h"
#include "engine/ui/Input.h"

namespace vexa {

// No frame count reaches this value, so nothing is taken at first.
static std::uint64_t takenIn = ~std::uint64_t{0};

bool BackKey::WentDown() { return Input::IsBackPressed() && takenIn != Time::FrameCount(); }

void BackKey::Take() { takenIn = Time::FrameCount(); }

}  // namespace vexa
