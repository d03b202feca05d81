#pragma once

#include <cstddef>

// How often this thread has asked for memory. Allocations.cpp replaces `operator new` to count it, so only tests and
// benches are linked with that file.
std::size_t AllocationCount();
