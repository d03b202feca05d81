#include <algorithm>
#include <cmath>

#include "vehicle/body/BodyMesh.h"

namespace vexa {

using namespace engine;

namespace {

// The cabin is the house of glass on top of a car. Posts stand around it on the deck, from the middle of the back to
// the middle of the windscreen: BothSides mirrors them to the left. Between two posts lies glass, or a piece of the
// body.
//
// Windows begin above a band of the body, the sill, and end below another one, the rail. `_sill` and `_rail` say where,
// as shares of a post's height. Other lengths are in metres, and z points to the car's nose. A car's design is drawn
// from the side: the X of its points is this z.
class CabinMesh {
public:
    explicit CabinMesh(BodyMesh& body)
        : _body(body),
          _skin(body.Skin),
          _cabin(_skin.Design().Cabin),
          _isFine(body.Detail == 0),
          _isCoarse(body.Detail == 2),
          _sill(_isCoarse ? 0 : 0.085f),
          _rail(1 - _sill) {}

    void Add() {
        AddBackPosts();
        AddSidePosts();
        _windscreen = Count();
        AddWindscreenPosts();

        const int first = _cabin.IsRoadster ? _windscreen : 0;  // a roadster has no other window
        if (_sill > 0) {
            AddBand(0, Count() - 1, 0, _sill);
            AddBand(first, Count() - 1, _rail, 1);
        }
        if (!_cabin.IsRoadster) AddRoof();
        // Neighbouring gaps between posts are filled together: with one window, or with one piece of the body.
        for (int i = first; i + 1 < Count();) {
            int end = i + 1;
            while (end + 1 < Count() && PostAt(end).IsGlassAfter == PostAt(i).IsGlassAfter) ++end;
            if (PostAt(i).IsGlassAfter)
                AddWindow(i, end);
            else
                AddBand(i, end, _sill, _rail);
            i = end;
        }
        if (!_isCoarse && !_cabin.IsRoadster) AddCeiling();
        // From afar the glass is opaque and hides the floor. But a roadster has no roof, so its floor is always seen.
        if (!_isCoarse || _cabin.IsRoadster) AddFloor();
    }

private:
    // An upright line on the cabin's outside, from the deck to the roof's edge.
    struct Post {
        Vector3 Base, Top;
        bool IsGlassAfter;  // between this post and the next one
        BodyLook Look;      // of that glass
    };
    static constexpr bool Glass = true, Solid = false;  // values of IsGlassAfter
    // The z of a post's two ends.
    struct Ends {
        float Base, Top;
    };

    static constexpr float Corner = 0.07f;   // by which the cabin's corners are cut
    static constexpr float Recess = 0.014f;  // by which windows lie inside their frames
    static constexpr float Sunk = 0.015f;    // by which posts stand in the deck
    static constexpr float RimBreadth = 0.05f;

    int Count() const { return static_cast<int>(_posts.size()); }
    const Post& PostAt(int i) const { return _posts[static_cast<std::size_t>(i)]; }

    // `aside` says how far to the side the post stands: 0 in the car's middle, 1 at the cabin's side. `inset` moves it
    // inwards from there.
    void AddPost(float aside, Ends z, float inset, bool isGlassAfter, BodyLook look = BodyLook::Glass) {
        // The windscreen and the back window bow out between the car's middle and its sides.
        const bool isInBow = aside > 0 && aside < 1;
        if (isInBow && _isCoarse) return;  // from afar these windows may be flat
        const float baseX = std::max(_skin.HalfWidthAt(z.Base) * _cabin.BaseWidth - inset, 0.0f) * aside;
        const float topX = std::max(_skin.HalfWidthAt(z.Top) * _cabin.RoofWidth - inset, 0.0f) * aside;
        _posts.push_back({{baseX, _skin.DeckAt(baseX, z.Base) - Sunk, z.Base},
                          {topX, _skin.RoofEdgeAt(topX, z.Top), z.Top},
                          isGlassAfter,
                          look});
    }

    void AddBackPosts() {
        const float base = _cabin.BackBase, top = _cabin.RoofBack.X, bow = _cabin.Bow;
        AddPost(0, {base - bow * 0.6f, top - bow * 0.4f}, 0, Glass, _cabin.BackLook);
        AddPost(0.55f, {base - bow * 0.42f, top - bow * 0.28f}, 0, Glass, _cabin.BackLook);
        AddPost(0.88f, {base - bow * 0.14f, top - bow * 0.1f}, Corner * 0.5f, Solid);
        AddPost(1, {base, top}, Corner, Solid);
        AddPost(1, {base + Corner, top + Corner}, 0, Solid);
    }

    void AddSidePosts() {
        // The front end of the last side window.
        const Ends last{_cabin.WindscreenBase - Corner - _cabin.FrontPillar,
                        _cabin.RoofFront.X - Corner - _cabin.FrontPillar};
        // The rear end of a side window. On a short roof, a broad pillar may reach as far as the window's front end:
        // then the window's upper edge shrinks to a point.
        Ends rear{_cabin.BackBase + Corner + _cabin.BackPillar,
                  std::min(_cabin.RoofBack.X + Corner + _cabin.BackPillar, last.Top)};
        AddPost(1, rear, 0, Glass);
        if (!_isCoarse) {
            constexpr float HalfPillar = 0.03f;  // half its width
            for (const float z : _cabin.Pillars) {
                const Ends front{std::clamp(z - HalfPillar, rear.Base, last.Base),
                                 std::clamp(z - HalfPillar, rear.Top, last.Top)};
                FollowDeck(rear, front);
                AddPost(1, front, 0, Solid);
                rear = {std::clamp(z + HalfPillar, front.Base, last.Base),
                        std::clamp(z + HalfPillar, front.Top, last.Top)};
                AddPost(1, rear, 0, Glass);
            }
            FollowDeck(rear, last);
        }
        AddPost(1, last, 0, Solid);
    }

    // A side window goes straight from its rear end to its front end. Where the deck bends down below that line, a post
    // is added, so that no gap opens under the glass.
    void FollowDeck(Ends rear, Ends front) {
        const auto deckAt = [&](float z) { return _skin.DeckAt(_skin.HalfWidthAt(z) * _cabin.BaseWidth, z); };
        for (const Vector2& bend : _skin.Design().Shoulder) {
            const float z = bend.X;
            if (z <= rear.Base || z >= front.Base) continue;
            const float straight = MapTo(z, rear.Base, front.Base, deckAt(rear.Base), deckAt(front.Base));
            if (straight - deckAt(z) > Sunk)
                AddPost(1, {z, MapTo(z, rear.Base, front.Base, rear.Top, front.Top)}, 0, Glass);
        }
    }

    void AddWindscreenPosts() {
        const float base = _cabin.WindscreenBase, top = _cabin.RoofFront.X, bow = _cabin.Bow;
        AddPost(1, {base - Corner, top - Corner}, 0, Solid);
        AddPost(1, {base, top}, Corner, _isCoarse ? Glass : Solid);  // from afar, the next two posts are left out
        AddPost(0.9f, {base + bow * 0.19f, top + bow * 0.1f}, Corner * 0.5f, Glass);
        AddPost(0.55f, {base + bow * 0.7f, top + bow * 0.4f}, 0, Glass);
        AddPost(0, {base + bow, top + bow * 0.6f}, 0, Solid);
    }

    // The point of the post at this share of its height: 0 at its base, 1 at its top.
    Vector3 At(int post, float share) const { return Lerp(PostAt(post).Base, PostAt(post).Top, share); }

    Vector3 Outwards(int post) const {
        // A post in the car's middle has its other neighbour on the left side, as a mirror image.
        const Vector3 before = post > 0 ? At(post - 1, 0.5f) : At(1, 0.5f) * Vector3{-1, 1, 1};
        const Vector3 after = post + 1 < Count() ? At(post + 1, 0.5f) : At(Count() - 2, 0.5f) * Vector3{-1, 1, 1};
        return Normalized(Cross(PostAt(post).Top - PostAt(post).Base, after - before));
    }

    // A piece of the body, between these posts and these shares of their height.
    void AddBand(int from, int to, float low, float high) {
        const int columns = to - from + 1;
        _body.AddGrid(_cabin.PillarLook, BothSides, 2, columns, [&](int row, int column) {
            const Vector3 at = At(from + column, row == 0 ? low : high);
            return BodyPoint{at, _skin.RoofUvAt(at)};
        });
        if (!_isFine) return;
        // The same from inside, as it is seen through the windows.
        _body.AddGrid(BodyLook::Dark, BothSides, 2, columns,
                      [&](int row, int column) { return BodyPoint{At(to - column, row == 0 ? low : high)}; });
    }

    // Lines along the roof, from its side to the car's middle. Between Edge and Rim lies a narrow strip, the rim.
    enum class RoofLine { Edge, Rim, Halfway, Middle };

    void AddRoof() {
        const std::vector<RoofLine> fine{RoofLine::Edge, RoofLine::Rim, RoofLine::Halfway, RoofLine::Middle};
        const std::vector<RoofLine> plain{RoofLine::Edge, RoofLine::Rim, RoofLine::Middle};
        const std::vector<RoofLine>& lines = _isFine ? fine : plain;
        _body.AddGrid(BodyLook::Paint, BothSides, static_cast<int>(lines.size()), Count(), [&](int row, int column) {
            const Vector3 at = OnRoof(lines[static_cast<std::size_t>(row)], column);
            return BodyPoint{at, _skin.RoofUvAt(at)};
        });
    }

    // The rim runs along the roof's front and back edges, too. A point on it moves inwards, by RimBreadth at most.
    float InsideRim(float z) const {
        const float hindmost = _cabin.RoofBack.X + RimBreadth, foremost = _cabin.RoofFront.X - RimBreadth;
        if (z > foremost) return z - std::min(z - foremost, RimBreadth);
        if (z < hindmost) return z + std::min(hindmost - z, RimBreadth);
        return z;
    }

    // The roof's grid has a row for each line and a column for each post. This is the point where the two cross.
    Vector3 OnRoof(RoofLine line, int post) const {
        Vector3 at = At(post, 1);
        if (line == RoofLine::Edge) return at;
        if (line == RoofLine::Rim) at.X = std::max(at.X - RimBreadth, 0.0f);
        if (line == RoofLine::Halfway) at.X *= 0.5f;
        if (line == RoofLine::Middle) at.X = 0;
        at.Z = InsideRim(at.Z);
        // The roof lies on the cabin like a plate, as thick as Crown. Along the line Rim it gets a little thinner
        // towards the car's sides.
        const float thinner = line == RoofLine::Rim ? 0.2f * at.X : 0;
        at.Y = _skin.RoofEdgeAt(at.X, at.Z) + _cabin.Crown * (1 - thinner);
        return at;
    }

    void AddWindow(int from, int to) {
        const int columns = to - from + 1;
        const bool isBackWindow = from == 0, isWindscreen = to + 1 == Count();
        const bool isSideWindow = !isBackWindow && !isWindscreen;
        const float recess = _isFine ? Recess : 0;
        // The glass is flush with its frame where the camera behind the car would see the frame as a row of dashes.
        const auto isFlush = [&](int column, float share) {
            const bool isFootOfWindscreen = isWindscreen && share == _sill;
            const bool isFrontOfSideWindow = isSideWindow && column + 1 == columns;
            return isBackWindow || isFootOfWindscreen || isFrontOfSideWindow;
        };
        const auto onFrame = [&](int column, float share) { return At(from + column, share); };
        const auto onGlass = [&](int column, float share) {
            return onFrame(column, share) - Outwards(from + column) * (isFlush(column, share) ? 0 : recess);
        };

        BodyLook look = PostAt(from).Look;
        float brightness = 1;
        if (look == BodyLook::Glass) {
            // From afar the glass itself is as dark as the cabin that one would see through it.
            if (_isCoarse)
                brightness = 0.25f;
            else
                look = BodyLook::Pane;  // glass that one sees through
        }
        _body.AddGrid(look, BothSides, 2, columns, [&](int row, int column) {
            const bool isLowerEdge = row == 0;
            const float light = isLowerEdge ? 1 : 0.4f;  // the upper edge lies in the shadow of the roof
            return BodyPoint{onGlass(column, isLowerEdge ? _sill : _rail), UvOfSkin, light * brightness};
        });
        if (!_isFine || isBackWindow) return;

        // Dark strips close the gap between frame and glass: below, above, and at the first post.
        if (!isWindscreen)  // its foot is flush
            _body.AddGrid(BodyLook::Dark, BothSides, 2, columns, [&](int row, int column) {
                return BodyPoint{row == 0 ? onFrame(column, _sill) : onGlass(column, _sill)};
            });
        _body.AddGrid(BodyLook::Dark, BothSides, 2, columns, [&](int row, int column) {
            return BodyPoint{row == 0 ? onGlass(column, _rail) : onFrame(column, _rail)};
        });
        _body.AddGrid(BodyLook::Dark, BothSides, 2, 2, [&](int row, int column) {
            const float share = row == 0 ? _sill : _rail;
            return BodyPoint{column == 0 ? onFrame(0, share) : onGlass(0, share)};
        });
    }

    // The roof from below.
    void AddCeiling() {
        _body.AddGrid(BodyLook::Dark, BothSides, 2, Count(), [&](int row, int column) {
            const Vector3 edge = At(column, 1);
            const float x = row == 0 ? 0 : edge.X;
            return BodyPoint{{x, _skin.RoofEdgeAt(x, edge.Z), edge.Z}};
        });
    }

    // The floor lies on the deck, around the well in which the driver sits. From afar there is no well.
    void AddFloor() {
        constexpr float Over = 0.02f, Inside = 0.006f;  // over the deck, and inside the cabin's posts
        const BodyWell& well = _skin.Well();
        const float inner = _isCoarse ? 0 : well.Half;
        _body.AddGrid(BodyLook::Trim, BothSides, 2, Count(), [&](int row, int column) {
            const Post& post = PostAt(column);
            const Vector3 edge = At(column, (Sunk + Over) / (post.Top.Y - post.Base.Y)) - Outwards(column) * Inside;
            if (row == 0) return BodyPoint{edge};
            const float z = std::clamp(edge.Z, well.Back, well.Front), x = std::min(edge.X, inner);
            return BodyPoint{{x, _skin.DeckAt(x, z) + Over, z}};
        });
    }

    BodyMesh& _body;
    const BodySkin& _skin;
    const BodyCabin& _cabin;
    const bool _isFine;        // the car is close to the camera
    const bool _isCoarse;      // the car is far away; between the two distances, both are false
    const float _sill, _rail;  // where windows begin and end, as shares of a post's height
    std::vector<Post> _posts;
    int _windscreen = 0;  // the first post of the windscreen's frame
};

}  // namespace

void AddCabin(BodyMesh& body) {
    const bool hasCabin = !body.Skin.Design().Cabin.IsOpen;  // even a roadster has one, though only a windscreen
    if (hasCabin) CabinMesh(body).Add();
}

}  // namespace vexa
