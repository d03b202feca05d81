#pragma once

#include <chrono>

namespace engine {

// The first time that something is drawn takes long: shaders are translated, meshes and textures sent to the card.
// While a curtain hides a new scene, the scene is drawn piece by piece, a little in each frame, so that the curtain
// moves on and the first picture behind it is like any other.
class DrawAhead {
public:
    static DrawAhead& Instance();

    // From now on each frame draws only a few pieces. Call it again when the scene has changed: it begins anew.
    void TurnOn();
    void TurnOff() { _isOn = false; }
    bool IsOn() const { return _isOn; }
    // True when all pieces were drawn once since TurnOn.
    bool IsDone() const { return _isDone; }

    void BeginFrame();
    void EndFrame();
    // Call before each piece, in the order of the frame. Returns whether the piece is to be drawn in this frame: always
    // so while no curtain hides the picture.
    bool TakePiece();
    // Call when something is only half made and goes on in the next frame.
    void Postpone() { _isCut = true; }

private:
    bool _isOn = false, _isDone = false;
    bool _isCut = false;     // this frame has left something to the next ones
    bool _hasTaken = false;  // a new piece was drawn in this frame
    int _piece = 0;          // the one that this frame has reached
    int _next = 0;           // the first that was never drawn
    // Later than this, the frame draws no second new piece.
    std::chrono::steady_clock::time_point _until;
};

}  // namespace engine
