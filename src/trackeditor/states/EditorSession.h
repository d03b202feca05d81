#pragma once

#include <memory>
#include <string>

#include "trackeditor/rules/CommandHistory.h"

namespace vexa {

// The editor's state, kept during a test drive. The player comes back to the same track, history and view.
struct EditorSession {
    TrackData Track;
    int Version = 0;    // how often the track was saved
    std::string Saved;  // the track as its file holds it
    // A new track as it was before the player changed anything, written like `Saved`. When he has undone all his
    // changes, the track is like this again, and its file is deleted. Empty for a track that was opened from a file.
    std::string New;
    CommandHistory::Kept History;
    Vector3 Looked;     // the point on the ground at which the camera looked
    float Heading = 0;  // of the camera, in degrees
    float Size = 0;     // half the picture's height, in metres

    static inline std::unique_ptr<EditorSession> Waiting;  // null when there was no test drive
};

}  // namespace vexa
