#pragma once

#include <string>

#include "services/ostrel/OstrelData.h"

namespace vexa::Ostrel {

// An event for the game's own analytics, in the form in which it is sent.
struct GameEventDto {
    std::string Type;
    std::int64_t TimeStamp = 0;  // milliseconds since 1970
    Json Data = Json::Object();

    // Returns the event as JSON text, ready to be posted. `from` brings the ids of the installation. Fields with an
    // empty text are left out.
    std::string HandlePostData(const OstrelData& from) const;
};

}  // namespace vexa::Ostrel
