#pragma once

#include <cstddef>

// How often this thread has asked for memory; in programs that measure only.
std::size_t AllocationCount();
