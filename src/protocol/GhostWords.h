#pragma once

namespace vexa {

// The short names that the fields of a GhostDTO have in JSON. They are for code that reads a ghost's JSON directly,
// without making a GhostDTO.
struct GhostWords {
    static constexpr const char* Id = "_id";
    static constexpr const char* Time = "T";
    static constexpr const char* Lap = "GD";  // the recorded lap, compressed
    static constexpr const char* Driver = "PD";
    static constexpr const char* Event = "ED";
};

}  // namespace vexa
