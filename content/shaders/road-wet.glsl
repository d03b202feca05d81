// A road with puddles.
#define WET
#include "road"
