#include "paint"
