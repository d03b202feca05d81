#include "engine/graphics/DrawAhead.h"

namespace engine {

// How long each frame draws behind a curtain: half of it, as the other half is left for building the scene.
static constexpr std::chrono::milliseconds ShareOfFrame{8};

DrawAhead& DrawAhead::Instance() {
    static DrawAhead instance;
    return instance;
}

void DrawAhead::TurnOn() {
    _isOn = true;
    _isDone = false;
    _next = 0;
}

void DrawAhead::BeginFrame() {
    _piece = 0;
    _isCut = _hasTaken = false;
    _until = std::chrono::steady_clock::now() + ShareOfFrame;
}

void DrawAhead::EndFrame() { _isDone = _isOn && !_isCut; }

// Behind a curtain each frame goes through all pieces of the scene again, but draws only some that no frame has drawn
// yet.
bool DrawAhead::TakePiece() {
    if (!_isOn) return true;
    if (_piece++ < _next) return false;  // an earlier frame has drawn it
    // Each frame takes at least one piece, however slow the machine is.
    if (_hasTaken && std::chrono::steady_clock::now() >= _until) {
        _isCut = true;
        return false;
    }
    _hasTaken = true;
    _next = _piece;
    return true;
}

}  // namespace engine
