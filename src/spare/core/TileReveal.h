#pragma once

#include "core/UseEngine.h"

namespace vexa {

// A curtain of tiles over the whole screen. They shrink from the middle to the edges, and come back towards the place
// that was touched.
class TileReveal : public Component {
public:
    static constexpr float TileSize = 128;
    static constexpr int LastFrame = 8;  // a tile is gone

    struct Tile {
        Ref<Object> Img;
        int x = 0, y = 0;  // from where the motion begins or ends
        int Frame = 0;

        int Coordinate() const;
    };

    std::string TilePrefab;
    std::vector<Tile> Tiles;  // row by row

    void Open(std::function<void()> onFinish = {}) { Run(&TileReveal::OpenTilesAnimation, std::move(onFinish)); }
    void Close(std::function<void()> onFinish = {}) { Run(&TileReveal::CloseTilesAnimation, std::move(onFinish)); }
    // One step each; true when it was the last.
    bool OpenTilesAnimation();
    bool CloseTilesAnimation();

    void OnCreated() override;

    static void Describe(auto& type) { type.Field("TilePrefab", &TileReveal::TilePrefab); }

private:
    void Run(bool (TileReveal::*step)(), std::function<void()> onFinish);
    Routine Repeat(bool (TileReveal::*step)(), std::function<void()> onFinish);
    void Begin(int column, int row);
    bool ShowAll(int end);

    int _columns = 0, _rows = 0;
    int _comparison = 0;  // how far from the origin the motion has come
    bool _isInitialized = false;
    RoutineHandle _run;
};

}  // namespace vexa
