// A surface that cars drive on: their shadows have the soft edges that they have on the road beside it.
#define KERB
#include "surface"
