// The ground between the road and its rail.
#define VERGE
#include "ground"
