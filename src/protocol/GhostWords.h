#pragma once

namespace vexa {

// The short names of a GhostDTO's fields, for code that reads a ghost without making a record of it.
struct GhostWords {
    static constexpr const char* Id = "_id";
    static constexpr const char* Time = "T";
    static constexpr const char* Lap = "GD";  // the recorded lap, compressed
    static constexpr const char* Driver = "PD";
    static constexpr const char* Event = "ED";
};

}  // namespace vexa
