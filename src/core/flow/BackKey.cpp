/*
 * One stored frame number makes a taken press invisible until the next frame.
 */
#include "core/flow/BackKey.h"

#include "core/UseEngine.h"
#include "engine/input/Input.h"

namespace vexa {

// The largest value stands for "not taken yet".
static std::uint64_t takenIn = ~std::uint64_t{0};

bool BackKey::WentDown() { return Input::IsBackPressed() && takenIn != Time::FrameCount(); }

void BackKey::Take() { takenIn = Time::FrameCount(); }

}  // namespace vexa
