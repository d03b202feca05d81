#pragma once

// The same for the tests of the game.
#include <gtest/gtest.h>

#include "career/Precompiled.h"
