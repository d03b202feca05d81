#pragma once

#include <memory>
#include <string>

#include "trackeditor/rules/CommandHistory.h"

namespace vexa {

// How the editor was left for a test drive, to go on in the same place.
struct EditorSession {
    TrackData Track;
    int Version = 0;
    std::string Saved;  // the track as its file holds it
    CommandHistory::Kept History;
    Vector3 Looked;     // the point on the ground at which the camera looked
    float Heading = 0;  // of the camera, in degrees
    float Size = 0;     // half the picture's height, in metres

    static inline std::unique_ptr<EditorSession> Waiting;
};

}  // namespace vexa
