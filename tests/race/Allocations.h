#pragma once

#include <cstddef>

// How often the program has asked for memory; in this test program only.
std::size_t AllocationCount();
