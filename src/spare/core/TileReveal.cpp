/*
 * Fills its rectangle with a grid of tiles, and shrinks or grows them ring by ring. Run starts a
 * routine that calls the chosen step function every `StepSeconds` until it returns true. The first
 * step picks the origin and the starting ring; each step then changes the `Frame` of the tiles
 * that the ring has reached, and ShowAll turns frames into sizes. Frames outlive a run, so a
 * motion that interrupts another goes on from the sizes it finds.
 */
#include "spare/core/TileReveal.h"

#include <algorithm>
#include <cmath>

#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Rect.h"

namespace vexa {

static const RegisterComponent<TileReveal> registered("TileReveal");

static constexpr float StepSeconds = 0.02f;

// The tile's ring around the origin: 0 for the origin itself.
int TileReveal::Tile::Coordinate() const { return std::max(std::abs(x), std::abs(y)); }

void TileReveal::OnCreated() {
    const Vector2 size = Owner().Get<Rect>()->ActualSize();
    // Rounded up, so that the tiles reach past the edge instead of leaving a gap: a width of 1000
    // gets 8 columns, which are 1024 wide.
    _columns = static_cast<int>(std::ceil(size.X / TileSize));
    _rows = static_cast<int>(std::ceil(size.Y / TileSize));
    for (int i = 0; i < _columns * _rows; ++i) {
        Object* tile = Instantiate(TilePrefab, &Owner());
        auto& rect = *tile->Get<Rect>();
        rect.Size = {TileSize, TileSize};
        // The offsets lie evenly around 0: with 8 columns they go from -448 to 448.
        rect.Position = {(static_cast<float>(i % _columns) - static_cast<float>(_columns - 1) / 2) * TileSize,
                         (static_cast<float>(i / _columns) - static_cast<float>(_rows - 1) / 2) * TileSize};
        Tiles.push_back({tile});
    }
}

void TileReveal::Run(bool (TileReveal::*step)(), std::function<void()> onFinish) {
    Stop(_run);
    // A run that was stopped halfway leaves this true, and the new one would then keep the old
    // origin and ring.
    _hasBegun = false;
    _run = Start(Repeat(step, std::move(onFinish)));
}

Routine TileReveal::Repeat(bool (TileReveal::*step)(), std::function<void()> onFinish) {
    while (!(this->*step)()) co_await RealSeconds(StepSeconds);
    if (onFinish) onFinish();
}

void TileReveal::Begin(int column, int row) {
    for (int i = 0; i < std::ssize(Tiles); ++i) {
        Tiles[static_cast<std::size_t>(i)].x = i % _columns - column;
        Tiles[static_cast<std::size_t>(i)].y = i / _columns - row;
    }
    _hasBegun = true;
}

// In each step one more ring of tiles begins to shrink, from the middle of the screen on.
bool TileReveal::OpenTilesAnimation() {
    if (!_hasBegun) {
        Begin(_columns / 2, _rows / 2);
        _ring = 0;
    }
    // Tiles inside the ring keep shrinking while it moves outwards. From a closed curtain, ring 3
    // starts in the fourth step and is gone in the eleventh.
    for (Tile& tile : Tiles)
        if (tile.Coordinate() <= _ring) tile.Frame = std::min(tile.Frame + 1, LastFrame);
    ++_ring;
    ShowAll();
    return EndIfAllAt(LastFrame);
}

// In each step one more ring of tiles begins to grow, from the outermost to the one around the finger.
bool TileReveal::CloseTilesAnimation() {
    if (!_hasBegun) {
        const Vector2 finger = Input::PointerPosition(), screen = Canvas::ScreenSize();
        Begin(static_cast<int>(finger.X / screen.X * static_cast<float>(_columns)),
              static_cast<int>(finger.Y / screen.Y * static_cast<float>(_rows)));
        // While the finger is on the screen, no tile lies further out than this.
        _ring = std::max(_columns, _rows);
    }
    for (Tile& tile : Tiles)
        if (tile.Coordinate() >= _ring) tile.Frame = std::max(tile.Frame - 1, 0);
    --_ring;
    ShowAll();
    return EndIfAllAt(0);
}

void TileReveal::ShowAll() {
    for (const Tile& tile : Tiles) {
        tile.Img->SetActive(tile.Frame < LastFrame);
        tile.Img->SetLocalScale(Vector3::One * (1 - static_cast<float>(tile.Frame) / LastFrame));
    }
}

bool TileReveal::EndIfAllAt(int frame) {
    // Without tiles this is true at once, and the run ends with its first step.
    const bool isDone = std::ranges::all_of(Tiles, [&](const Tile& tile) { return tile.Frame == frame; });
    if (isDone) _hasBegun = false;  // the next step chooses a new origin
    return isDone;
}

}  // namespace vexa
