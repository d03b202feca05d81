#pragma once

// The engine as the game's code sees it: its names are at hand inside `vexa`.
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/Math.h"
#include "engine/Object.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/World.h"

namespace vexa {
using namespace engine;
}
