#pragma once

// The engine as the game's code sees it: its names are at hand inside `vexa`.
#include "engine/base/Log.h"
#include "engine/base/Math.h"
#include "engine/base/Time.h"
#include "engine/base/text/Describe.h"
#include "engine/scene/Object.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"

namespace vexa {
using namespace engine;
}
