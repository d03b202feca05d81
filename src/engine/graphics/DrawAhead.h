#pragma once

#include <chrono>

namespace engine {

// The first time that something is drawn takes long: shaders are translated, meshes and textures sent to the card. So a
// new scene is drawn once before it is seen, while a curtain still hides it. Each frame draws only a few pieces of it,
// and leaves the others to the next frames: so the curtain goes on moving. A piece is what the renderer draws in one
// go.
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
    // Call before each piece, in the order of the frame. Returns whether to draw the piece in this frame. While
    // DrawAhead is turned off, every piece is drawn.
    bool TakePiece();
    // Call when something is only half made and goes on in the next frame.
    void Postpone() { _isCut = true; }

private:
    bool _isOn = false, _isDone = false;
    int _drawn = 0;  // how many pieces were drawn since TurnOn; each frame comes to them first, and skips them

    // Of this frame.
    int _reached = 0;        // how many pieces it has come to, drawn or not
    bool _hasTaken = false;  // it has drawn a piece
    bool _isCut = false;     // it has left something to the next frames
    std::chrono::steady_clock::time_point _drawsUntil;
};

}  // namespace engine
