#pragma once

#include <string>

#include "services/ostrel/OstrelData.h"

namespace vexa::Ostrel {

// One event as it is sent.
struct GameEventDto {
    std::string Type;
    std::int64_t TimeStamp = 0;  // milliseconds since 1970
    Json Data = Json::Object();

    // The text to post, with the ids of the installation. Members whose text is empty are left out.
    std::string HandlePostData(const OstrelData& from) const;
};

}  // namespace vexa::Ostrel
