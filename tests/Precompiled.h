#pragma once

// Headers that most tests of the game need. They are compiled once for all tests.
#include <gtest/gtest.h>

#include "career/Precompiled.h"
