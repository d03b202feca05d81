#pragma once

#include "core/UseEngine.h"

namespace vexa {

// A curtain of tiles over the whole screen. When it opens, the tiles shrink until they are gone, first those in the
// middle of the screen. When it closes, they grow again, last those around the place that was touched.
class TileReveal : public Component {
public:
    static constexpr float TileSize = 128;
    static constexpr int LastFrame = 8;  // a tile shrinks frame by frame; in this one it is gone

    struct Tile {
        Ref<Object> Img;
        int x = 0, y = 0;  // how many tiles it lies from the origin: there the curtain opens first and closes last
        int Frame = 0;     // 0 while the tile is whole, LastFrame when it is gone

        int Coordinate() const;  // how many rings of tiles it lies from the origin
    };

    std::string TilePrefab;
    std::vector<Tile> Tiles;  // row by row

    void Open(std::function<void()> onFinish = {}) { Run(&TileReveal::OpenTilesAnimation, std::move(onFinish)); }
    void Close(std::function<void()> onFinish = {}) { Run(&TileReveal::CloseTilesAnimation, std::move(onFinish)); }
    // Each call does one step of the motion. Returns true when that was the last step.
    bool OpenTilesAnimation();
    bool CloseTilesAnimation();

    void OnCreated() override;

    static void Describe(auto& type) { type.Field("TilePrefab", &TileReveal::TilePrefab); }

private:
    void Run(bool (TileReveal::*step)(), std::function<void()> onFinish);
    Routine Repeat(bool (TileReveal::*step)(), std::function<void()> onFinish);
    // Makes that tile the origin.
    void Begin(int column, int row);
    // Gives each tile the size that belongs to its frame.
    void ShowAll();
    // Ends the motion when all tiles have come to that frame. Returns whether it has ended.
    bool EndIfAllAt(int frame);

    int _columns = 0, _rows = 0;
    int _ring = 0;  // how many rings from the origin the motion has come
    bool _hasBegun = false;
    RoutineHandle _run;
};

}  // namespace vexa
