// A road with leaves or petals on it.
#define LITTERED
#include "road"
