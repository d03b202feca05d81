#include "track/road/RoadSweep.h"

#include <span>

#include "track/build/TrackBuilder.h"

// A road is cut across every few metres. Its layers, such as the surface, kerbs and fences, reach from cut to cut. The
// layers are drawn for a road of the usual width. On a narrow road, each side lies `inset` metres nearer to the middle.
namespace vexa {

namespace {

constexpr float PieceLength = 120;  // metres of road that are drawn or left out together
constexpr float KerbEnds = 18;      // metres by which kerbs reach out of a corner
constexpr float TaperLength = 7;    // metres in which a kerb grows out of the ground at its ends
constexpr float NarrowEnd = 0.08f;  // at its ends, a kerb is shrunk to this share of its width and height
constexpr float LowEnd = 0.35f;     // there, its height is also multiplied by this factor
constexpr float BarrierEnds = 45;   // metres by which barriers reach out of a corner: past its end, cars still run wide
constexpr float LowestDeck = 3.5f, HighestDeck = 16;  // metres by which a road lies above another that it crosses
constexpr float DeckReach = 28;  // metres, seen from above: a cut that is farther away can't lie over this one
constexpr float LaneEdge = 7;    // metres from the centre; layers that begin farther out make way where a road joins
constexpr float LowFence = 1.0f / 3;  // below a bridge, a fence has this share of its height
constexpr std::uint32_t White = 0xffffffff;

std::uint32_t Paint(const std::string& color, const TrackBuilder& theme) {
    return color.empty() ? White : PackColor(theme.PaletteColor(color));
}

// Turns a section for the right side of the road into one for the left side. There, the points come in the reverse
// order.
std::vector<LoftPoint> Mirror(const std::vector<LoftPoint>& right) {
    std::vector<LoftPoint> left;
    for (std::size_t i = right.size(); i-- > 0;) {
        LoftPoint point = right[i];
        point.X = -point.X;
        if (i > 0) {
            // A point holds the colours of the strip from it to the next point. In the reverse order, the strip after
            // right[i] is the one whose colours right[i - 1] held. It now runs the other way, so if it blends two
            // colours, they change places.
            const LoftPoint& strip = right[i - 1];
            const bool isBlending = strip.EndColor != 0;
            point.Color = isBlending ? strip.EndColor : strip.Color;
            point.EndColor = isBlending ? strip.Color : 0;
        }
        left.push_back(point);
    }
    return left;
}

std::vector<LoftPoint> MakeSection(const RoadLayer& layer, const TrackBuilder& theme, bool left, float inset) {
    std::vector<LoftPoint> section;
    for (std::size_t i = 0; i < layer.Section.size(); ++i) {
        const SectionPoint& point = layer.Section[i];
        // Points within twice `inset` of the middle belong to marks there, and aren't moved.
        const bool isInMiddle = inset >= std::abs(point.X) / 2;
        const float x = isInMiddle ? point.X : point.X - std::copysign(inset, point.X);
        section.push_back({x, point.Y, Paint(point.Color, theme)});
        if (point.Blends && i + 1 < layer.Section.size())
            section.back().EndColor = Paint(layer.Section[i + 1].Color, theme);
    }
    return left ? Mirror(section) : section;
}

// Lets a kerb begin and end low and narrow, at its inner edge. `ends` says where the kerb begins and ends, in metres
// along the road. `strip` is a piece of the kerb's mesh: one ring of `corners` vertices after the other.
void Taper(std::span<Vertex> strip, std::size_t corners, bool left, float uvLength, Vector2 ends) {
    for (std::size_t i = 0; i + corners <= strip.size(); i += corners) {
        const std::span<Vertex> ring = strip.subspan(i, corners);
        const float along = ring.front().Uv.Y * uvLength;
        const float grown = Clamp01(std::min(along - ends.X, ends.Y - along) / TaperLength);
        const Vector3 inner = left ? ring.back().Position : ring.front().Position;
        const Vector3 across = Normalized((left ? ring.front().Position : ring.back().Position) - inner);
        for (Vertex& corner : ring) {
            const Vector3 off = corner.Position - inner, flat = across * Dot(off, across);
            const Vector3 lowered = Lerp(flat, off, Lerp(LowEnd, 1.0f, grown));
            corner.Position = inner + lowered * Lerp(NarrowEnd, 1.0f, grown);
        }
    }
}

}  // namespace

RoadSweep::RoadSweep(const Spline& path, float start, float length, const std::vector<Vector2>& bridges,
                     const std::vector<Mouth>& mouths, float inset)
    : _inset(inset), _uvLength(WearStep(path.Length())) {  // so the road's wear shows no seam where a lap ends
    Cut(path, start, length, mouths);
    float distance = start * path.Length();
    for (std::size_t i = 0; i < _cuts.size(); ++i) {
        if (i > 0) distance += Distance(_cuts[i - 1].Position, _cuts[i].Position);
        const float at = std::fmod(distance / path.Length(), 1.0f);
        _distances.push_back(distance);
        _bridges.push_back(std::ranges::any_of(
            bridges, [&](Vector2 bridge) { return at >= bridge.X - 1e-3f && at <= bridge.Y + 1e-3f; }));
    }
    _fenceCuts = _cuts;
    for (std::size_t i = 0; i < _cuts.size(); ++i)
        if (IsCovered(i, path)) _fenceCuts[i].Up *= LowFence;  // a fence's height is measured in lengths of Up
    if (_cuts.empty()) return;
    for (std::size_t piece = 0; piece <= PieceAt(_cuts.size() - 1); ++piece)
        for (auto* pieces : {&Shown, &Shadowless}) pieces->push_back(std::make_shared<Mesh>());
}

// Cuts the road also exactly where the mouth of another road begins and ends, so that fences meet there.
void RoadSweep::Cut(const Spline& path, float start, float length, const std::vector<Mouth>& mouths) {
    std::vector<float> ends{start, start + length};
    for (const Mouth& mouth : mouths)
        for (const float end : {mouth.From, mouth.To})
            if (end > start && end < start + length) ends.push_back(end);
    std::ranges::sort(ends);
    ends.erase(std::ranges::unique(ends).begin(), ends.end());  // one mouth may end where another begins
    for (std::size_t i = 0; i + 1 < ends.size(); ++i) {
        const std::vector<SplineFrame> stretch = CutSpline(path, ends[i], ends[i + 1] - ends[i]);
        // A stretch begins with the cut at which the stretch before it ended. This cut isn't added again.
        const bool isFirstStretch = _cuts.empty();
        const std::size_t firstCut = isFirstStretch ? 0 : _cuts.size() - 1;
        _cuts.insert(_cuts.end(), stretch.begin() + (isFirstStretch ? 0 : 1), stretch.end());
        for (std::vector<char>& marks : _mouths) marks.resize(_cuts.size());
        const float middle = (ends[i] + ends[i + 1]) / 2;
        for (const Mouth& mouth : mouths) {
            const bool isInMouth = middle >= mouth.From && middle <= mouth.To;
            if (!isInMouth) continue;
            // The cuts at the mouth's own ends aren't marked: the fences reach up to them.
            const bool beginsMouth = mouth.From == ends[i], endsMouth = mouth.To == ends[i + 1];
            const std::size_t from = beginsMouth ? firstCut + 1 : firstCut;
            const std::size_t to = endsMouth ? _cuts.size() - 1 : _cuts.size();
            std::vector<char>& marks = _mouths[mouth.IsLeft];
            std::fill(marks.begin() + from, marks.begin() + to, true);
        }
    }
}

std::size_t RoadSweep::PieceAt(std::size_t cut) const {
    return static_cast<std::size_t>((_distances[cut] - _distances.front()) / PieceLength);
}

// Whether this cut or a neighbour is marked. So the layers of a bridge reach one cut farther at both ends, and no gap
// stays.
static bool Reaches(const std::vector<char>& marked, std::size_t cut) {
    return marked[cut] || (cut > 0 && marked[cut - 1]) || (cut + 1 < marked.size() && marked[cut + 1]);
}

bool RoadSweep::HasPlace(const RoadLayer& layer, std::size_t cut, bool left) const {
    const float radius = _cuts[cut].Radius;  // above 0 in a bend to the right
    const bool isCorner = radius != 0 && std::abs(radius) < layer.Radius;
    switch (layer.Place) {
        case LayerPlace::Everywhere:
            return true;
        case LayerPlace::Ground:
            return !_bridges[cut];
        case LayerPlace::Bridge:
            return Reaches(_bridges, cut);
        case LayerPlace::Corner:
            return isCorner;
        case LayerPlace::Outside:
            return isCorner && left == (radius > 0);
    }
    return false;
}

// Whether another stretch of this road passes over the cut, so low that a high fence would reach into it.
bool RoadSweep::IsCovered(std::size_t cut, const Spline& path) const {
    std::size_t other = 0;
    while (other < _cuts.size()) {
        const Vector3 way = _cuts[other].Position - _cuts[cut].Position;
        const float beyond = Length(Vector2{way.X, way.Z}) - DeckReach;
        constexpr float WorthAJump = 28;  // metres
        if (beyond > WorthAJump) {        // the next `beyond` metres of the road can't come near
            const auto next = std::ranges::lower_bound(_distances, _distances[other] + beyond);
            other = static_cast<std::size_t>(next - _distances.begin());
            continue;
        }
        const bool isAbove = beyond <= 0 && way.Y >= LowestDeck && way.Y <= HighestDeck;
        // A steep road also lies higher a few metres on, without passing over itself.
        const float along = _distances[other] - _distances[cut];
        const bool isOwnSlope = std::abs(path.Closed ? std::remainder(along, path.Length()) : along) < 2 * DeckReach;
        if (isAbove && !isOwnSlope) return true;
        ++other;
    }
    return false;
}

std::vector<char> RoadSweep::Stands(const RoadLayer& layer, bool left) const {
    const bool isBarrier = layer.Place == LayerPlace::Outside;
    const float reachOut = isBarrier ? BarrierEnds : layer.Place == LayerPlace::Corner ? KerbEnds : 0;
    std::vector<char> stands(_cuts.size());
    for (std::size_t i = 0; i < _cuts.size(); ++i) {
        if (!HasPlace(layer, i, left)) continue;
        stands[i] = true;
        for (std::size_t k = i; k-- > 0 && _distances[i] - _distances[k] < reachOut;) stands[k] = true;
        for (std::size_t k = i + 1; k < _cuts.size() && _distances[k] - _distances[i] < reachOut; ++k) stands[k] = true;
    }

    const auto leaveOut = [&](const std::vector<char>& cuts) {
        for (std::size_t i = 0; i < _cuts.size(); ++i) stands[i] = stands[i] && !cuts[i];
    };
    if (isBarrier) leaveOut(_bridges);  // bridges have railings instead
    // Where another road joins, everything beside the lanes makes room for it, except the ground on which cars drive:
    // this fills the corner between the two roads, and lies below them.
    const bool isDrivenOn = !layer.Surface.empty() && !layer.IsWall;
    const bool isBesideLanes = !layer.Section.empty() && layer.Section.front().X > LaneEdge;
    if (isBesideLanes && !isDrivenOn) leaveOut(_mouths[left]);
    return stands;
}

Vector2 RoadSweep::EndsOfStretch(const std::vector<char>& stands, std::size_t cut) const {
    constexpr float GoesOn = 1e6f;  // for an end that lies beyond the cuts
    std::size_t from = cut, to = cut;
    while (from > 0 && stands[from - 1]) --from;
    while (to + 1 < stands.size() && stands[to + 1]) ++to;
    return {from > 0 ? _distances[from] : -GoesOn, to + 1 < stands.size() ? _distances[to] : GoesOn};
}

void RoadSweep::Add(const RoadLayer& layer, const TrackBuilder& theme) {
    AddSide(layer, theme, false);
    if (layer.Mirror) AddSide(layer, theme, true);
}

void RoadSweep::AddSide(const RoadLayer& layer, const TrackBuilder& theme, bool left) {
    LoftLayer loft;
    loft.Material = layer.Material;
    loft.Section = MakeSection(layer, theme, left, _inset);
    loft.Stripe = layer.Stripe;
    loft.OtherColor = Paint(layer.StripeColor, theme);
    loft.Level = layer.Level;
    loft.Caps = layer.Caps;
    loft.UvLength = _uvLength;
    const Ground ground{layer.Surface == "Ground" ? theme.Ground : layer.Surface, layer.IsWall};

    const std::vector<char> stands = Stands(layer, left);
    if (layer.Post > 0) {
        if (theme.IsSeen) AddPosts(layer, loft, stands);
        return;
    }
    for (std::size_t i = 0; i + 1 < _cuts.size(); ++i) {
        if (!stands[i] || !stands[i + 1]) continue;
        // The stretch reaches as far as the layer goes on, but not beyond the piece.
        std::size_t end = i + 1;
        while (end + 1 < _cuts.size() && stands[end + 1] && PieceAt(end) == PieceAt(i)) ++end;
        const std::span stretch((layer.IsWall ? _fenceCuts : _cuts).data() + i, end - i + 1);
        if (!layer.Material.empty() && theme.IsSeen) {
            Mesh& mesh = *(layer.CastsShadow ? Shown : Shadowless)[PieceAt(i)];
            const std::size_t first = mesh.Vertices.size();
            BuildLoft(RoundBends(stretch), loft, _distances[i], mesh);
            if (layer.Place == LayerPlace::Corner) {
                const std::size_t strips = loft.Section.size() - 1;
                const std::size_t cornersOfRing = 2 * strips;  // the strips share no vertices
                Taper(std::span(mesh.Vertices).subspan(first), cornersOfRing, left, _uvLength,
                      EndsOfStretch(stands, i));
            }
        }
        // What cars touch. It is left out in the editor, where no car drives.
        if (!layer.Surface.empty() && theme.Mode() != ObjectMode::Edit) {
            auto& mesh = Felt[ground];
            if (!mesh) mesh = std::make_shared<Mesh>();
            BuildLoft(RoundBends(stretch), loft, _distances[i], *mesh);
        }
        i = end - 1;  // the next stretch begins where this one ends
    }
}

void RoadSweep::AddPosts(const RoadLayer& layer, const LoftLayer& loft, const std::vector<char>& stands) {
    float last = 0;  // where the post before this one stands, in metres along the path
    for (std::size_t i = 1; i + 1 < _cuts.size(); ++i) {
        if (!stands[i]) continue;
        const bool isEnd = !stands[i - 1] || !stands[i + 1];
        const bool isFarFromLast = layer.PostsEvery > 0 && _distances[i] - last >= layer.PostsEvery;
        if (!isEnd && !isFarFromLast) continue;
        last = _distances[i];
        SplineFrame ends[]{_cuts[i], _cuts[i]};
        ends[0].Position -= _cuts[i].Forward * (layer.Post / 2);
        ends[1].Position += _cuts[i].Forward * (layer.Post / 2);
        BuildLoft(ends, loft, _distances[i], *(layer.CastsShadow ? Shown : Shadowless)[PieceAt(i)]);
    }
}

}  // namespace vexa
