// A surface that cars drive along: their shadows have soft edges there, too.
#define WALL
#include "surface"
