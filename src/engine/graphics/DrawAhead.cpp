#include "engine/graphics/DrawAhead.h"

namespace engine {

// While a curtain hides a new scene, each frame comes to all pieces of the scene, one after the other. It skips those
// that earlier frames have drawn, draws the next ones until its time is over, and leaves the rest to later frames.

// How long each frame draws new pieces: half of its time. The other half is left for building the scene.
static constexpr std::chrono::milliseconds ShareOfFrame{8};

DrawAhead& DrawAhead::Instance() {
    static DrawAhead instance;
    return instance;
}

void DrawAhead::TurnOn() {
    _isOn = true;
    _isDone = false;
    _drawn = 0;
}

void DrawAhead::BeginFrame() {
    _reached = 0;
    _hasTaken = false;
    _isCut = false;
    _drawsUntil = std::chrono::steady_clock::now() + ShareOfFrame;
}

void DrawAhead::EndFrame() { _isDone = _isOn && !_isCut; }

bool DrawAhead::TakePiece() {
    if (!_isOn) return true;
    ++_reached;
    const bool wasDrawn = _reached <= _drawn;
    if (wasDrawn) return false;
    // Each frame draws at least one piece, however slow the machine is.
    const bool isTimeOver = _hasTaken && std::chrono::steady_clock::now() >= _drawsUntil;
    if (isTimeOver) {
        _isCut = true;
        return false;
    }
    _hasTaken = true;
    _drawn = _reached;
    return true;
}

}  // namespace engine
