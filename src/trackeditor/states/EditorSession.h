#pragma once

#include <memory>
#include <string>

#include "trackeditor/rules/CommandHistory.h"

namespace vexa {

// How the editor was left for a test drive, to go on in the same place.
struct EditorSession {
    TrackData Track;
    int Version = 0;
    std::string Saved;  // what stands in its file
    CommandHistory::Kept History;
    Vector3 Looked;  // at, on the ground
    float Heading = 0, Size = 0;

    static inline std::unique_ptr<EditorSession> Waiting;
};

}  // namespace vexa
