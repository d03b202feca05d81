#include "core/widgets/BackKey.h"

#include <vector>

#include "engine/input/Input.h"

namespace vexa {

// The number of the frame in which the key was last taken. At first this is a number that no frame ever has.
static std::uint64_t takenIn = ~std::uint64_t{0};
static std::vector<Ref<Component>> covers;  // pages that cover everything else; only the last one hears of the key

bool BackKey::WentDown(const Component* asker) {
    if (!Input::IsBackPressed() || takenIn == Time::FrameCount()) return false;
    std::erase_if(covers, [](const auto& cover) { return !cover || !cover->IsActive(); });
    return covers.empty() || covers.back() == asker;
}

void BackKey::Take() { takenIn = Time::FrameCount(); }

void BackKey::LeaveTo(Component& cover) { covers.emplace_back(&cover); }

}  // namespace vexa
