#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "vehicle/body/BodyMesh.h"

namespace vexa {

using namespace engine;

namespace {

// An upright line on the house of glass, from the deck to the roof's edge.
struct Post {
    Vector3 Base, Top;
    bool IsGlassAfter = false;  // what lies between it and the next one
    BodyLook Look = BodyLook::Glass;
};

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
        // Below and above the windows, then the roof.
        if (_sill > 0) {
            AddBand(0, count - 1, 0, _sill);
            AddBand(0, count - 1, _rail, 1);
        }
        AddRoof();
        for (int i = 0; i + 1 < count;) {
            int end = i + 1;
            while (end + 1 < count && _posts[Index(end)].IsGlassAfter == _posts[Index(i)].IsGlassAfter) ++end;
            if (_posts[Index(i)].IsGlassAfter) {
                AddWindow(i, end);
                if (i == 0 && ShowsInside()) AddInterior();
            } else
                AddBand(i, end, _sill, _rail);
            i = end;
        }
    }

private:
    static constexpr float Corner = 0.07f;
    static constexpr float Recess = 0.014f;

    static std::size_t Index(int i) { return static_cast<std::size_t>(i); }

    // Its edge; the roof itself lies a crown higher.
    float RoofAt(float x, float z) const {
        const float half = _skin.HalfWidthAt(z) * _cabin.RoofWidth;
        return MapToClamped(z, _cabin.RoofBack.X, _cabin.RoofFront.X, _cabin.RoofBack.Y, _cabin.RoofFront.Y) +
               _cabin.Crown * (1 - std::min(x / half, 1.0f));
    }

    // At those shares of half the width; z may differ between base and top. A corner's posts stand a little inwards.
    void AddPost(float share, float baseZ, float topZ, float inset, bool isGlassAfter,
                 BodyLook look = BodyLook::Glass) {
        if (_body.Detail == 2 && share > 0 && share < 1) return;
        const float base = std::max(_skin.HalfWidthAt(baseZ) * _cabin.BaseWidth - inset, 0.0f) * share;
        const float top = std::max(_skin.HalfWidthAt(topZ) * _cabin.RoofWidth - inset, 0.0f) * share;
        _posts.push_back(
            {{base, _skin.DeckAt(base, baseZ) - 0.015f, baseZ}, {top, RoofAt(top, topZ), topZ}, isGlassAfter, look});
    }

    // From the middle of the back around the right side to the middle of the windscreen.
    void MakePosts() {
        const float back = _cabin.BackBase, front = _cabin.WindscreenBase;
        const float roofBack = _cabin.RoofBack.X, roofFront = _cabin.RoofFront.X, bow = _cabin.Bow;
        const BodyLook rear = _cabin.BackLook;
        AddPost(0, back - bow * 0.6f, roofBack - bow * 0.4f, 0, true, rear);
        AddPost(0.55f, back - bow * 0.42f, roofBack - bow * 0.28f, 0, true, rear);
        AddPost(0.88f, back - bow * 0.14f, roofBack - bow * 0.1f, Corner * 0.5f, false);
        AddPost(1, back, roofBack, Corner, false);
        AddPost(1, back + Corner, roofBack + Corner, 0, false);

        const float lastBase = front - Corner - _cabin.FrontPillar, lastTop = roofFront - Corner - _cabin.FrontPillar;
        float base = back + Corner + _cabin.BackPillar, top = roofBack + Corner + _cabin.BackPillar;
        AddPost(1, base, top, 0, true);
        constexpr float HalfPillar = 0.03f;
        for (const float z : _cabin.Pillars) {
            if (_body.Detail > 1) break;
            base = std::clamp(z - HalfPillar, base, lastBase), top = std::clamp(z - HalfPillar, top, lastTop);
            AddPost(1, base, top, 0, false);
            base = std::min(z + HalfPillar, lastBase);
            top = std::clamp(z + HalfPillar, top, lastTop);
            AddPost(1, base, top, 0, true);
        }
        AddPost(1, lastBase, lastTop, 0, false);
        AddPost(1, front - Corner, roofFront - Corner, 0, false);
        AddPost(1, front, roofFront, Corner, false);
        AddPost(0.9f, front + bow * 0.19f, roofFront + bow * 0.1f, Corner * 0.5f, true);
        AddPost(0.55f, front + bow * 0.7f, roofFront + bow * 0.4f, 0, true);
        AddPost(0, front + bow, roofFront + bow * 0.6f, 0, false);
    }

    Vector3 At(int post, float share) const { return Lerp(_posts[Index(post)].Base, _posts[Index(post)].Top, share); }

    Vector3 Outwards(int post) const {
        const int count = static_cast<int>(_posts.size());
        // The middle's neighbours lie on the other side, too.
        const Vector3 before = post > 0 ? At(post - 1, 0.5f) : At(1, 0.5f) * Vector3{-1, 1, 1};
        const Vector3 after = post + 1 < count ? At(post + 1, 0.5f) : At(count - 2, 0.5f) * Vector3{-1, 1, 1};
        return Normalized(Cross(_posts[Index(post)].Top - _posts[Index(post)].Base, after - before));
    }

    void AddBand(int from, int to, float low, float high) {
        _body.AddGrid(_cabin.PillarLook, true, 2, to - from + 1, [&](int row, int column) {
            const Vector3 at = At(from + column, row == 0 ? low : high);
            return BodyPoint{at, _skin.RoofUvAt(at)};
        });
    }

    void AddWindow(int from, int to) {
        const float recess = _body.Detail == 0 ? Recess : 0;
        const auto pane = [&](int post, float share) { return At(post, share) - Outwards(post) * recess; };
        const int columns = to - from + 1;
        _body.AddGrid(_posts[Index(from)].Look, true, 2, columns,
                      [&](int row, int column) {  // Darker under the roof, where no light comes in.
                          return BodyPoint{
                              pane(from + column, row == 0 ? _sill : _rail), {-1, -1}, row == 0 ? 1 : 0.4f};
                      });
        if (recess <= 0) return;
        const bool isWindscreen = to + 1 == static_cast<int>(_posts.size());
        for (const bool isTop : {false, true}) {
            // From behind, the windscreen's foot just shows over the pillar: a dark one would be a row of dashes there.
            const BodyLook look = isWindscreen && !isTop ? _cabin.PillarLook : BodyLook::Dark;
            _body.AddGrid(look, true, 2, columns, [&](int row, int column) {
                const float share = isTop ? _rail : _sill;
                const bool isDeep = (row == 1) != isTop;
                const Vector3 at = isDeep ? pane(from + column, share) : At(from + column, share);
                return BodyPoint{at, _skin.RoofUvAt(at)};
            });
        }
        for (const bool isLast : {false, true}) {
            const int post = isLast ? to : from;
            if (post == 0 || post + 1 == static_cast<int>(_posts.size())) continue;
            // The same goes for the front ends of the side windows.
            const BodyLook look = isLast && from > 0 ? _cabin.PillarLook : BodyLook::Dark;
            _body.AddGrid(look, true, 2, 2, [&](int row, int column) {
                const float share = row == 0 ? _sill : _rail;
                const bool isDeep = (column == 1) != isLast;
                const Vector3 at = isDeep ? pane(post, share) : At(post, share);
                return BodyPoint{at, _skin.RoofUvAt(at)};
            });
        }
    }

    // One looks over a flat window, not through it.
    bool ShowsInside() const {
        const Vector3 rise = At(0, 1) - At(0, 0);
        return _body.Detail < 2 && _cabin.BackLook == BodyLook::Glass && rise.Y > Length(rise) * 0.5f;
    }

    // In front of the rear window: x runs from its left end at -1 to its right one at 1.
    Vector3 OnRearWindow(float x, float share, float out) const {
        const float aside = std::abs(x), bend = 0.55f / 0.88f;
        Vector3 at = aside < bend ? Lerp(At(0, share), At(1, share), aside / bend)
                                  : Lerp(At(1, share), At(2, share), (aside - bend) / (1 - bend));
        at += Outwards(0) * (out - (_body.Detail == 0 ? Recess : 0));
        at.X = std::copysign(at.X, x);
        return at;
    }

    // What is seen through the rear window: a streak of light on it, seats, and the driver's helmet.
    void AddInterior() {
        struct Row {
            float Share, Left, Right;
        };
        const auto addShape = [&](BodyLook look, bool bothSides, float shade, float out, std::span<const Row> rows) {
            _body.AddGrid(look, bothSides, static_cast<int>(rows.size()), 2, [&](int row, int column) {
                const Row& edge = rows[Index(row)];
                return BodyPoint{OnRearWindow(column == 0 ? edge.Left : edge.Right, edge.Share, out), {-1, -1}, shade};
            });
        };
        static constexpr Row streak[] = {{0.1f, -0.86f, -0.5f}, {0.9f, -0.5f, -0.14f}};
        static constexpr Row thinStreak[] = {{0.1f, -0.4f, -0.3f}, {0.9f, -0.04f, 0.06f}};
        addShape(BodyLook::Glass, false, 1.3f, 0.003f, streak);
        addShape(BodyLook::Glass, false, 1.3f, 0.003f, thinStreak);
        static constexpr Row seat[] = {{0.09f, 0.2f, 0.8f},  {0.3f, 0.22f, 0.78f},  {0.37f, 0.3f, 0.7f},
                                       {0.4f, 0.37f, 0.63f}, {0.58f, 0.37f, 0.63f}, {0.62f, 0.42f, 0.58f}};
        addShape(BodyLook::Glass, true, 0.35f, 0.006f, seat);
        // A slice of the helmet's round back, from below to above; `width` is the part of it that is seen.
        const auto addHelmet = [&](BodyLook look, float out, float from, float to, float width) {
            std::array<Row, 8> rows;
            for (std::size_t i = 0; i < rows.size(); ++i) {
                const float angle = std::lerp(from, to, static_cast<float>(i) / 7) * DegreesToRadians;
                const float half = 0.2f * width * std::cos(angle);
                rows[i] = {0.56f + 0.23f * std::sin(angle), -0.5f - half, -0.5f + half};
            }
            addShape(look, false, 1, out, rows);
        };
        addHelmet(BodyLook::Helmet, 0.009f, -55, 90, 1);
        addHelmet(BodyLook::HelmetStripe, 0.012f, -24, 88, 0.24f);
        addHelmet(BodyLook::Dark, 0.014f, -56, -27, 1.04f);
    }

    void AddRoof() {
        const float back = _cabin.RoofBack.X + 0.05f, front = _cabin.RoofFront.X - 0.05f;
        const float crown = _cabin.Crown;
        const int rows = _body.Detail == 0 ? 4 : 3;
        _body.AddGrid(BodyLook::Paint, true, rows, static_cast<int>(_posts.size()), [&](int row, int column) {
            if (row == 2 && rows == 3) row = 3;
            Vector3 at = At(column, 1);
            if (row > 0) {
                const float half = at.X;
                at.X = row == 1 ? std::max(half - 0.05f, 0.0f) : row == 2 ? half * 0.5f : 0;
                // The rim keeps its breadth where the roof's ends bow out.
                const float past = at.Z > front ? at.Z - front : std::min(at.Z - back, 0.0f);
                at.Z -= std::clamp(past, -0.05f, 0.05f);
                at.Y = RoofAt(at.X, at.Z) + crown * (1 - (row == 1 ? 0.2f * at.X : 0));
            }
            return BodyPoint{at, _skin.RoofUvAt(at)};
        });
    }

    BodyMesh& _body;
    const BodySkin& _skin;
    const BodyCabin& _cabin;
    const float _sill, _rail;  // where windows begin and end
    std::vector<Post> _posts;
};

}  // namespace

void AddCabin(BodyMesh& body) {
    if (!body.Skin.Design().Cabin.IsOpen) CabinMesh(body).Add();
}

}  // namespace vexa
