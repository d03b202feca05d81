#include "race/rules/RaceDataService.h"

namespace vexa {

static RegisterComponent<RaceDataServiceLocal> races("RaceDataServiceLocal");
static RegisterComponent<OpponentServiceLocal> opponents("OpponentServiceLocal");

}  // namespace vexa
