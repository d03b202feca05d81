#include <algorithm>
#include <cmath>

#include "vehicle/body/BodyMesh.h"

namespace vexa {

using namespace engine;

namespace {

// An upright line on the cabin's outside, from the deck to the roof's edge.
struct Post {
    Vector3 Base, Top;
    bool IsGlassAfter = false;  // whether glass lies between this post and the next one
    BodyLook Look = BodyLook::Glass;
};

// The cabin: posts stand around its right half, and between them lies glass or a piece of the body. Windows begin above
// a band along the deck, the sill, and end below one along the roof, the rail. The body's Detail is 0 for a car near
// by, and 2 from afar.
class CabinMesh {
public:
    explicit CabinMesh(BodyMesh& body)
        : _body(body),
          _skin(body.Skin),
          _cabin(_skin.Design().Cabin),
          _sill(body.Detail < 2 ? 0.085f : 0),
          _rail(1 - _sill) {}

    void Add() {
        MakePosts();
        const int count = static_cast<int>(_posts.size());
        const int first = _cabin.IsRoadster ? _windscreen : 0;  // a roadster has no other window
        // The bands below and above the windows.
        if (_sill > 0) {
            AddBand(0, count - 1, 0, _sill);
            AddBand(first, count - 1, _rail, 1);
        }
        if (!_cabin.IsRoadster) AddRoof();
        // Neighbouring gaps between posts are filled together: with one window, or with one piece of the body.
        for (int i = first; i + 1 < count;) {
            int end = i + 1;
            while (end + 1 < count && _posts[Index(end)].IsGlassAfter == _posts[Index(i)].IsGlassAfter) ++end;
            if (_posts[Index(i)].IsGlassAfter)
                AddWindow(i, end);
            else
                AddBand(i, end, _sill, _rail);
            i = end;
        }
        if (ShowsInside() && !_cabin.IsRoadster) AddCeiling();
        if (ShowsInside() || _cabin.IsRoadster) AddFloor();
    }

private:
    static constexpr float Corner = 0.07f;   // metres by which the cabin's corners are cut
    static constexpr float Recess = 0.014f;  // metres by which windows lie inside their frames
    static constexpr float Sunk = 0.015f;    // metres by which posts stand in the deck
    // What lies between a post and the next one.
    static constexpr bool Glass = true, Solid = false;

    static std::size_t Index(int i) { return static_cast<std::size_t>(i); }

    // Adds a post at that share of half the width; z may differ between base and top. `inset` moves the posts of a
    // corner inwards.
    void AddPost(float share, float baseZ, float topZ, float inset, bool isGlassAfter,
                 BodyLook look = BodyLook::Glass) {
        const bool isInBow = share > 0 && share < 1;
        if (isInBow && _body.Detail == 2) return;  // from afar the screens may be flat
        const float base = std::max(_skin.HalfWidthAt(baseZ) * _cabin.BaseWidth - inset, 0.0f) * share;
        const float top = std::max(_skin.HalfWidthAt(topZ) * _cabin.RoofWidth - inset, 0.0f) * share;
        _posts.push_back({{base, _skin.DeckAt(base, baseZ) - Sunk, baseZ},
                          {top, _skin.RoofEdgeAt(top, topZ), topZ},
                          isGlassAfter,
                          look});
    }

    // The glass of a side window follows the deck: where that falls away below the straight line, a post is added.
    // `from` and `to` are the z of each end's base and top.
    void FollowDeck(Vector2 from, Vector2 to) {
        const auto deckAt = [&](float z) { return _skin.DeckAt(_skin.HalfWidthAt(z) * _cabin.BaseWidth, z); };
        for (const Vector2& bend : _skin.Design().Shoulder) {
            const float z = bend.X;
            if (z <= from.X || z >= to.X || _body.Detail > 1) continue;
            if (MapTo(z, from.X, to.X, deckAt(from.X), deckAt(to.X)) - deckAt(z) > Sunk)
                AddPost(1, z, MapTo(z, from.X, to.X, from.Y, to.Y), 0, Glass);
        }
    }

    // The posts stand from the middle of the back around the right side to the middle of the windscreen.
    void MakePosts() {
        const float back = _cabin.BackBase, front = _cabin.WindscreenBase;
        const float roofBack = _cabin.RoofBack.X, roofFront = _cabin.RoofFront.X, bow = _cabin.Bow;
        const BodyLook rear = _cabin.BackLook;
        AddPost(0, back - bow * 0.6f, roofBack - bow * 0.4f, 0, Glass, rear);
        AddPost(0.55f, back - bow * 0.42f, roofBack - bow * 0.28f, 0, Glass, rear);
        AddPost(0.88f, back - bow * 0.14f, roofBack - bow * 0.1f, Corner * 0.5f, Solid);
        AddPost(1, back, roofBack, Corner, Solid);
        AddPost(1, back + Corner, roofBack + Corner, 0, Solid);

        const float lastBase = front - Corner - _cabin.FrontPillar, lastTop = roofFront - Corner - _cabin.FrontPillar;
        // z of a side window's rear end, at its foot and at the roof. A short roof ends before a broad pillar does:
        // there the window's upper edge shrinks to a point.
        float base = back + Corner + _cabin.BackPillar, top = std::min(roofBack + Corner + _cabin.BackPillar, lastTop);
        AddPost(1, base, top, 0, Glass);
        constexpr float HalfPillar = 0.03f;  // metres, half a pillar's width
        for (const float z : _cabin.Pillars) {
            if (_body.Detail > 1) break;
            const float pillarBase = std::clamp(z - HalfPillar, base, lastBase);
            const float pillarTop = std::clamp(z - HalfPillar, top, lastTop);
            FollowDeck({base, top}, {pillarBase, pillarTop});
            AddPost(1, pillarBase, pillarTop, 0, Solid);
            base = std::min(z + HalfPillar, lastBase);
            top = std::clamp(z + HalfPillar, pillarTop, lastTop);
            AddPost(1, base, top, 0, Glass);
        }
        FollowDeck({base, top}, {lastBase, lastTop});
        AddPost(1, lastBase, lastTop, 0, Solid);
        _windscreen = static_cast<int>(_posts.size());
        AddPost(1, front - Corner, roofFront - Corner, 0, Solid);
        AddPost(1, front, roofFront, Corner, Solid);
        AddPost(0.9f, front + bow * 0.19f, roofFront + bow * 0.1f, Corner * 0.5f, Glass);
        AddPost(0.55f, front + bow * 0.7f, roofFront + bow * 0.4f, 0, Glass);
        AddPost(0, front + bow, roofFront + bow * 0.6f, 0, Solid);
    }

    Vector3 At(int post, float share) const { return Lerp(_posts[Index(post)].Base, _posts[Index(post)].Top, share); }

    Vector3 Outwards(int post) const {
        const int count = static_cast<int>(_posts.size());
        // A post in the car's middle has its other neighbour on the left side, as a mirror image.
        const Vector3 before = post > 0 ? At(post - 1, 0.5f) : At(1, 0.5f) * Vector3{-1, 1, 1};
        const Vector3 after = post + 1 < count ? At(post + 1, 0.5f) : At(count - 2, 0.5f) * Vector3{-1, 1, 1};
        return Normalized(Cross(_posts[Index(post)].Top - _posts[Index(post)].Base, after - before));
    }

    void AddBand(int from, int to, float low, float high) {
        _body.AddGrid(_cabin.PillarLook, BothSides, 2, to - from + 1, [&](int row, int column) {
            const Vector3 at = At(from + column, row == 0 ? low : high);
            return BodyPoint{at, _skin.RoofUvAt(at)};
        });
        if (_body.Detail > 0) return;
        // Its inner side, which is seen through the windows.
        _body.AddGrid(BodyLook::Dark, BothSides, 2, to - from + 1,
                      [&](int row, int column) { return BodyPoint{At(to - column, row == 0 ? low : high)}; });
    }

    // From near by, the windows show the cabin and its driver.
    bool ShowsInside() const { return _body.Detail < 2; }

    // The roof from below.
    void AddCeiling() {
        _body.AddGrid(BodyLook::Dark, BothSides, 2, static_cast<int>(_posts.size()), [&](int row, int column) {
            const Vector3 edge = At(column, 1);
            const float x = row == 0 ? 0 : edge.X;
            return BodyPoint{{x, _skin.RoofEdgeAt(x, edge.Z), edge.Z}};
        });
    }

    // The cabin's floor: dark, on the deck around the well in which the driver sits. From afar no well is cut, and the
    // floor covers that place too.
    void AddFloor() {
        constexpr float Over = 0.02f, Inside = 0.006f;  // metres over the deck and inside the cabin's posts
        const BodyWell& well = _skin.Well();
        const float inner = ShowsInside() ? well.Half : 0;
        _body.AddGrid(BodyLook::Trim, BothSides, 2, static_cast<int>(_posts.size()), [&](int row, int column) {
            const Post& post = _posts[Index(column)];
            const Vector3 edge = At(column, (Sunk + Over) / (post.Top.Y - post.Base.Y)) - Outwards(column) * Inside;
            if (row == 0) return BodyPoint{edge};
            const float z = std::clamp(edge.Z, well.Back, well.Front), x = std::min(edge.X, inner);
            return BodyPoint{{x, _skin.DeckAt(x, z) + Over, z}};
        });
    }

    void AddWindow(int from, int to) {
        // The back window is flush, and so are the windscreen's foot and the front ends of the side windows: painted
        // frames there would show from the camera behind the car as rows of dashes.
        const float recess = _body.Detail == 0 && from > 0 ? Recess : 0;
        const bool isWindscreen = to + 1 == static_cast<int>(_posts.size());
        const auto pane = [&](int post, float share) {
            const bool isFlush = isWindscreen ? share == _sill : post == to;
            return At(post, share) - Outwards(post) * (isFlush ? 0 : recess);
        };
        const int columns = to - from + 1;
        const BodyLook look = _posts[Index(from)].Look;
        // From afar the glass itself is as dark as the cabin that one would see through it.
        const float light = ShowsInside() || look != BodyLook::Glass ? 1 : 0.25f;
        _body.AddGrid(look == BodyLook::Glass && ShowsInside() ? BodyLook::Pane : look, BothSides, 2, columns,
                      [&](int row, int column) {
                          const float share = row == 0 ? _sill : _rail;
                          const float underRoof = row == 0 ? 1 : 0.4f;  // little light comes in there
                          return BodyPoint{pane(from + column, share), UvOfSkin, underRoof * light};
                      });
        if (recess <= 0) return;
        // The depth of the frame: above the pane, below it, and at its first post.
        for (const bool isTop : {false, true}) {
            if (isWindscreen && !isTop) continue;
            _body.AddGrid(BodyLook::Dark, BothSides, 2, columns, [&](int row, int column) {
                const float share = isTop ? _rail : _sill;
                // Both strips face the pane: the upper one begins at its deep edge, the lower one ends there.
                const bool isDeep = (row == 1) != isTop;
                return BodyPoint{isDeep ? pane(from + column, share) : At(from + column, share)};
            });
        }
        _body.AddGrid(BodyLook::Dark, BothSides, 2, 2, [&](int row, int column) {
            const float share = row == 0 ? _sill : _rail;
            return BodyPoint{column == 1 ? pane(from, share) : At(from, share)};
        });
    }

    void AddRoof() {
        constexpr float RimBreadth = 0.05f;  // metres
        const float back = _cabin.RoofBack.X + RimBreadth, front = _cabin.RoofFront.X - RimBreadth;
        const float crown = _cabin.Crown;
        enum class Line { Edge, Rim, Halfway, Middle };  // along the roof, from the side to the car's middle
        const std::vector<Line> lines = _body.Detail == 0
                                            ? std::vector{Line::Edge, Line::Rim, Line::Halfway, Line::Middle}
                                            : std::vector{Line::Edge, Line::Rim, Line::Middle};
        const int rows = static_cast<int>(lines.size());
        _body.AddGrid(BodyLook::Paint, BothSides, rows, static_cast<int>(_posts.size()), [&](int row, int column) {
            const Line line = lines[Index(row)];
            Vector3 at = At(column, 1);
            if (line != Line::Edge) {
                const float half = at.X;
                at.X = line == Line::Rim ? std::max(half - RimBreadth, 0.0f) : line == Line::Halfway ? half * 0.5f : 0;
                // The rim keeps its breadth where the roof's ends bow out.
                const float past = at.Z > front ? at.Z - front : std::min(at.Z - back, 0.0f);
                at.Z -= std::clamp(past, -RimBreadth, RimBreadth);
                // The rim lies a little lower than the rest, the more the farther out.
                const float lower = line == Line::Rim ? 0.2f * at.X : 0;
                at.Y = _skin.RoofEdgeAt(at.X, at.Z) + crown * (1 - lower);
            }
            return BodyPoint{at, _skin.RoofUvAt(at)};
        });
    }

    BodyMesh& _body;
    const BodySkin& _skin;
    const BodyCabin& _cabin;
    const float _sill, _rail;  // where windows begin and end, as shares of a post's height
    std::vector<Post> _posts;
    int _windscreen = 0;  // the first post of the windscreen's frame
};

}  // namespace

void AddCabin(BodyMesh& body) {
    if (!body.Skin.Design().Cabin.IsOpen) CabinMesh(body).Add();
}

}  // namespace vexa
