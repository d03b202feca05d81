#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <vector>

#include "engine/ui/Drawing.h"
#include "gamedata/MasterCatalog.h"
#include "vehicle/body/CarMeshes.h"
#include "vehicle/body/CarModels.h"
#include "vehicle/body/CarSkins.h"

// Pictures of the cars for their cards, drawn without the graphics card, so that they can be made at any moment and in
// any size. A sprite asks for one by its name:
//     car:NAME            a car as it is
//     car:NAME/SKIN       in another skin
//     car:NAME+A+B+C      in other paints, by their ids; an empty id keeps the car's own
// Skin and paints may stand together. With "worn:" in place of "car:", the car fills a square and shows more of its
// side. The player chooses among skins by these pictures, and the patterns of skins lie on the side, too.
//
// A car consists of triangles. Each of their corners gets its place in the picture, and the light that falls on it.
// What lies between is mixed from the three corners.
namespace vexa {

using namespace engine;

namespace {

// How the car stands.
struct Pose {
    float Heading, Pitch;  // degrees
    bool FillsSquare;
};
constexpr Pose OnCard{38, -12, false}, Worn{60, -20, true};
constexpr float Eye = 13;  // metres from the camera to the car
// Both are shares of the picture's height: how much of it lies above the car's middle, and how far below the middle the
// wheels may reach.
constexpr float AboveMiddle = 0.53f, ForWheels = 0.44f;
const Vector3 ToSun = Normalized(Vector3{-0.35f, 0.75f, -0.55f});

struct Corner {
    float X, Y;   // pixels from the upper left
    float Depth;  // metres from the camera
    Color Light;  // the mesh's own colour, as sun and sky light it
    Color Gloss;  // what a glossy surface mirrors there, beside its own colour
    Vector2 Uv;   // place in the skin's pattern
};

// One edge of a triangle, from its upper corner to the lower one.
struct Edge {
    Vector2 From;
    float Slope;  // way to the right for each pixel down; means nothing for a flat edge

    Edge(Vector2 from, Vector2 to) : From(from), Slope((to.X - from.X) / (to.Y - from.Y)) {}
    // Only for heights between its ends. A flat edge has none, so it is never asked.
    float XAt(float y) const { return From.X + Slope * (y - From.Y); }
};

// Each pixel is mixed from several points, which makes edges smooth. A point keeps the nearest surface that was drawn
// there so far.
struct Point {
    float Depth = 1e9f;
    std::uint32_t Shade = 0;
};

// The points of a pixel, from top to bottom. Each point lies in a row of its own, and the number says how far to the
// right it lies in the pixel. No two points are equally far to the right, so that flat edges and steep ones are equally
// smooth.
constexpr std::array UsualPoints{0.375f, 0.875f, 0.125f, 0.625f};
constexpr std::array PointsForSmall{0.0625f, 0.4375f, 0.8125f, 0.1875f, 0.5625f, 0.9375f, 0.3125f, 0.6875f};
constexpr int SmallPicture = 12000;  // pixels

// The first of `count` pixels (or rows) whose point lies at or after `from`; `count` when none does. `point` is the
// point's place within its pixel.
int FirstFrom(float from, float point, int count) {
    const float pixel = std::clamp(from - point, 0.0f, static_cast<float>(count));
    const int whole = static_cast<int>(pixel);
    const bool isBefore = static_cast<float>(whole) < pixel;
    return isBefore ? whole + 1 : whole;  // std::ceil would take longer
}

// What a material looks like.
struct Look {
    bool IsPaint, IsGlass, IsLamp, IsGlossy;

    explicit Look(std::string_view material)
        : IsPaint(material == "paint"),
          IsGlass(material == "car-window" || material == "car-pane"),
          IsLamp(material == "car-lamp"),
          IsGlossy(IsPaint || IsGlass || material == "metal") {}
};

class CarPicture {
public:
    CarPicture(const CarValues& values, const std::string& skin, const std::array<Color, 3>& paints, const Pose& pose,
               Drawing& drawing)
        : _values(values),
          _pattern(CarSkins::Load(skin, values)),
          _paints(paints),
          _fillsSquare(pose.FillsSquare),
          _turn(Quaternion::Euler(pose.Pitch, 0, 0) * Quaternion::Euler(0, 180 + pose.Heading, 0)),
          _drawing(drawing),
          _width(drawing.Width()),
          _height(drawing.Height()) {
        if (_width * _height < SmallPicture) _pointColumns = PointsForSmall;
        _rowsInPixel = static_cast<int>(_pointColumns.size());
        _points.assign(static_cast<std::size_t>(_width * _height * _rowsInPixel), {});
    }

    void Draw() {
        const CarMeshes& meshes = CarMeshes::Of(_values);
        const Bounds body = meshes.Body[0]->GetBounds();
        const BodySkin skin(_values);
        _middle = {0, body.Max.Y * 0.46f, (skin.NoseEnd() + skin.TailEnd()) / 2};
        _scale = _fillsSquare ? ScaleToFill(body) : ScaleForCard(skin.NoseEnd() - skin.TailEnd(), body.Max.Y);

        const bool isLarge = _width > 160;
        const std::size_t detail = isLarge ? 0 : 1;  // the finest shape, or the next
        Add(*meshes.Body[detail], {});
        Add(*meshes.TailLamps[detail], {});
        // The picture shows the model's own number, which only the first car of a race has.
        const auto startNumber = CarMeshes::Number(_values, CarModels::NumberOf(_values, CarModels::FirstCar));
        if (startNumber && isLarge) Add(*startNumber, {});
        for (const WheelPlace place : {WheelPlace::FL, WheelPlace::FR, WheelPlace::RL, WheelPlace::RR}) {
            Vector3 hub = CarModels::WheelPosition(_values, place);
            hub.Y = _values.WheelRadius;  // so that the wheel stands on the ground
            const float outwards = hub.X < 0 ? 180 : 0, steering = hub.Z > 0 ? 14 : 0;  // degrees
            Add(*meshes.Wheel[detail],
                Matrix4::Transform(hub, Quaternion::Euler(0, outwards + steering, 0), Vector3::One));
        }
        MixPoints();
    }

private:
    // Where a point of the car lies for the camera, in metres from the car's middle: to the right, up, and away.
    Vector3 Seen(Vector3 point) const { return _turn * (point - _middle); }

    // The _scale at which a car of that length and height fits a card.
    float ScaleForCard(float length, float height) const {
        // About the metres that the turned car takes up in the picture.
        const float across = length * 0.8f + 1.4f, upwards = height + 0.72f;
        const float toFit = Eye * std::min(static_cast<float>(_width) / across, static_cast<float>(_height) / upwards);
        // At the scale `toFit`, the near wheels of a high car would stand below the picture.
        float lowest = 0.01f;  // metres below the middle for each metre from the camera
        for (const WheelPlace place : {WheelPlace::FL, WheelPlace::FR, WheelPlace::RL, WheelPlace::RR}) {
            const Vector3 hub = CarModels::WheelPosition(_values, place);
            const Vector3 ground = Seen({hub.X, 0, hub.Z});
            lowest = std::max(lowest, -ground.Y / (ground.Z + Eye));
        }
        return std::min(toFit, static_cast<float>(_height) * ForWheels / lowest);
    }

    // The _scale at which a car fills a square.
    float ScaleToFill(const Bounds& body) const {
        float reach = 0.01f;  // metres from the middle for each metre from the camera
        for (const float x : {body.Min.X, body.Max.X})
            for (const float y : {body.Min.Y, body.Max.Y})
                for (const float z : {body.Min.Z, body.Max.Z}) {
                    const Vector3 at = Seen({x, y, z});
                    reach = std::max(reach, std::max(std::abs(at.X), std::abs(at.Y)) / (at.Z + Eye));
                }
        // How far the box around the car reaches from the middle of the square, as a share of the square's side. At 0.5
        // the box would just fit. It may stick out a little, as the car doesn't fill the corners of its box.
        constexpr float BoxReach = 0.56f;
        return static_cast<float>(std::min(_width, _height)) * BoxReach / reach;
    }

    // Draws a part of the car. `place` is where it stands on the car.
    void Add(const Mesh& mesh, const Matrix4& place) {
        std::vector<Corner> corners;
        corners.reserve(mesh.Vertices.size());
        for (const Vertex& vertex : mesh.Vertices) corners.push_back(CornerOf(vertex, place));
        for (const MeshPart& part : mesh.Parts) {
            const Look look(part.Material);
            for (std::uint32_t i = part.First; i < part.First + part.Count; i += 3)
                Fill(look, corners[mesh.Indices[i]], corners[mesh.Indices[i + 1]], corners[mesh.Indices[i + 2]]);
        }
    }

    Corner CornerOf(const Vertex& vertex, const Matrix4& place) const {
        const Vector3 at = Seen(place.Point(vertex.Position));
        const Vector3 normal = _turn * place.Direction(vertex.Normal);
        const float depth = at.Z + Eye, pixelsOfMetre = _scale / depth;
        const Color own{static_cast<float>(vertex.Color & 0xff) / 255,
                        static_cast<float>(vertex.Color >> 8 & 0xff) / 255,
                        static_cast<float>(vertex.Color >> 16 & 0xff) / 255, 1};
        return {static_cast<float>(_width) / 2 + at.X * pixelsOfMetre,
                static_cast<float>(_height) * AboveMiddle - at.Y * pixelsOfMetre,
                depth,
                own * LightOn(normal),
                GlossOn(normal, Normalized(Vector3{at.X, at.Y, depth})),
                vertex.Uv};
    }

    static Color LightOn(Vector3 normal) {
        const float sun = std::max(Dot(normal, ToSun), 0.0f), sky = normal.Y * 0.5f + 0.5f;
        return Color{0.42f, 0.4f, 0.5f, 1} + Color{0.16f, 0.2f, 0.28f, 0} * sky + Color{0.62f, 0.54f, 0.4f, 0} * sun;
    }

    // What a smooth surface mirrors towards a camera that looks along `view`.
    static Color GlossOn(Vector3 normal, Vector3 view) {
        // The sky, where the surface faces up and is seen at a flat angle.
        const float flatness = 1 - std::abs(Dot(normal, view));
        const float sky = flatness * flatness * flatness * 0.3f * std::max(normal.Y + 0.5f, 0.0f);
        // The sun, where the surface faces halfway between the sun and the camera.
        const float halfway = Dot(normal, Normalized(ToSun - view));
        const float sun = halfway > 0.8f ? std::pow(halfway, 40.0f) * 0.45f : 0;
        return Color{1, 0.95f, 0.88f, 0} * (sky + sun);
    }

    // Draws a triangle: row by row of points, from one of its edges to the other.
    void Fill(const Look& look, const Corner& a, const Corner& b, const Corner& c) {
        const float area = (b.X - a.X) * (c.Y - a.Y) - (c.X - a.X) * (b.Y - a.Y);  // twice the triangle's
        const bool isSeenFromBehind = area <= 0;
        if (isSeenFromBehind) return;

        Vector2 high{a.X, a.Y}, middle{b.X, b.Y}, low{c.X, c.Y};
        if (high.Y > middle.Y) std::swap(high, middle);
        if (middle.Y > low.Y) std::swap(middle, low);
        if (high.Y > middle.Y) std::swap(high, middle);
        const auto rowsInPixel = static_cast<float>(_rowsInPixel);
        const int firstRow = FirstFrom(high.Y * rowsInPixel, 0.5f, _height * _rowsInPixel);
        const int endRow = FirstFrom(low.Y * rowsInPixel, 0.5f, _height * _rowsInPixel);
        if (firstRow >= endRow) return;

        // One side of the triangle is a single edge. The other has a bend at the middle corner.
        const Edge oneSide(high, low), upper(high, middle), lower(middle, low);
        // How the shares of b and c in a point grow with each pixel to the right, and down. A corner's share is 1 at
        // the corner itself, and 0 at the edge opposite.
        const Vector2 growthOfB = Vector2{c.Y - a.Y, a.X - c.X} / area,
                      growthOfC = Vector2{a.Y - b.Y, b.X - a.X} / area;
        for (int row = firstRow; row < endRow; ++row) {
            const float y = (static_cast<float>(row) + 0.5f) / rowsInPixel;
            const float column = _pointColumns[static_cast<std::size_t>(row % _rowsInPixel)];
            const Edge& otherSide = y < middle.Y ? upper : lower;
            const auto [left, right] = std::minmax({oneSide.XAt(y), otherSide.XAt(y)});
            const int end = FirstFrom(right, column, _width);
            for (int pixel = FirstFrom(left, column, _width); pixel < end; ++pixel) {
                const float x = static_cast<float>(pixel) + column;
                const float shareOfB = (x - a.X) * growthOfB.X + (y - a.Y) * growthOfB.Y;
                const float shareOfC = (x - a.X) * growthOfC.X + (y - a.Y) * growthOfC.Y;
                const float shareOfA = 1 - shareOfB - shareOfC;
                const auto mix = [&](const auto& ofA, const auto& ofB, const auto& ofC) {
                    return ofA * shareOfA + ofB * shareOfB + ofC * shareOfC;
                };
                const float depth = mix(a.Depth, b.Depth, c.Depth);
                Point& point = _points[static_cast<std::size_t>(row * _width + pixel)];
                if (depth >= point.Depth) continue;  // hidden by what is there
                point.Depth = depth;
                Color color = mix(a.Light, b.Light, c.Light);
                if (look.IsPaint) color = KeepHue(color * PaintAt(mix(a.Uv, b.Uv, c.Uv)));
                if (look.IsGlass) color = color * Color{0.2f, 0.26f, 0.38f, 1};
                if (look.IsLamp) color = color * 1.4f;
                if (look.IsGlossy) color = color + mix(a.Gloss, b.Gloss, c.Gloss);
                point.Shade = Pack(color);
            }
        }
    }

    // The pattern is red where the body has its first paint, green for the second and blue for the third.
    Color PaintAt(Vector2 uv) const {
        if (!_pattern) return _paints[0];
        const auto at = [](float share, int size) {
            return std::clamp(static_cast<int>(share * static_cast<float>(size)), 0, size - 1);
        };
        const int x = at(uv.X, _pattern->Width()), y = at(uv.Y, _pattern->Height());
        const std::uint32_t mark = _pattern->GetPixels()[static_cast<std::size_t>(y * _pattern->Width() + x)];
        const bool isGreen = (mark >> 8 & 0xff) > 127, isBlue = (mark >> 16 & 0xff) > 127;
        if (isBlue) return _paints[2];
        return isGreen ? _paints[1] : _paints[0];
    }

    // Packs a colour as drawings have it.
    static std::uint32_t Pack(const Color& color) {
        const auto byte = [](float value) { return static_cast<std::uint32_t>(std::min(value, 1.0f) * 255 + 0.5f); };
        return 0xff000000 | byte(color.R) << 16 | byte(color.G) << 8 | byte(color.B);
    }

    // Mixes the points of each pixel and puts it into the drawing.
    void MixPoints() {
        std::uint32_t* const pixels = _drawing.Pixels();
        for (int y = 0; y < _height; ++y)
            for (int x = 0; x < _width; ++x) {
                std::uint32_t sums[4] = {};  // of blue, green, red and opacity
                for (int row = y * _rowsInPixel; row < (y + 1) * _rowsInPixel; ++row) {
                    const std::uint32_t shade = _points[static_cast<std::size_t>(row * _width + x)].Shade;
                    for (int i = 0; i < 4; ++i) sums[i] += shade >> 8 * i & 0xff;
                }
                std::uint32_t mixed = 0;
                for (int i = 0; i < 4; ++i) mixed |= sums[i] / static_cast<std::uint32_t>(_rowsInPixel) << 8 * i;
                pixels[static_cast<std::ptrdiff_t>(y) * _drawing.RowLength() + x] = mixed;
            }
    }

    // Touching new memory takes longer than drawing, so all pictures share the same memory.
    static std::vector<Point>& SharedPoints() {
        static auto& points = *new std::vector<Point>;
        return points;
    }

    const CarValues& _values;
    // Tells for each spot of the body which paint it has. Null when the whole body has the first paint.
    std::shared_ptr<Texture> _pattern;
    std::array<Color, 3> _paints;

    bool _fillsSquare;
    Quaternion _turn;
    Vector3 _middle;   // of the car, where the camera looks
    float _scale = 1;  // pixels of a metre that is one metre away from the camera; farther away it has fewer

    Drawing& _drawing;
    int _width, _height;  // pixels
    std::span<const float> _pointColumns = UsualPoints;
    int _rowsInPixel;  // one for each of its points
    std::vector<Point>& _points = SharedPoints();
};

// The text before the first `sign`, and the text after it. In a text without that sign, the second is empty.
std::pair<std::string_view, std::string_view> SplitAt(char sign, std::string_view text) {
    const std::size_t end = std::min(text.find(sign), text.size());
    return {text.substr(0, end), text.substr(std::min(end + 1, text.size()))};
}

// Makes the meshes that `Draw` uses: those for races, which CarMeshes::Of also gives when no CarUse is named.
// Making them takes as long as drawing, so it is done a frame earlier. Returns false when they were made already.
bool MakeMeshes(std::string_view picture) {
    const std::string_view name = picture.substr(0, picture.find_first_of("+/"));
    const CarValues* car = MasterCatalog::FindCarOfFile(name);
    if (!car || CarMeshes::AreMadeForRaces(*car)) return false;
    CarMeshes::Of(*car, CarUse::Races);
    return true;
}

template <const Pose& ChosenPose>
void DrawCar(std::string_view picture, Drawing& drawing) {
    const auto [body, paintIds] = SplitAt('+', picture);
    const auto [name, otherSkin] = SplitAt('/', body);
    const CarValues* car = MasterCatalog::FindCarOfFile(name);
    if (!car) return;
    const std::string skin = otherSkin.empty() ? CarBodyDesign::Of(*car).Skin : std::string(otherSkin);
    std::array<Color, 3> paints{car->CarColorRed, car->CarColorGreen, car->CarColorBlue};
    std::string_view idsLeft = paintIds;
    for (Color& paint : paints) {
        const auto [id, others] = SplitAt('+', idsLeft);
        idsLeft = others;
        const ColorAssetData* chosen = MasterCatalog::CustomizationCatalog().FindColor(id);
        paint = PaintInSun(chosen ? chosen->Color : paint);
    }
    CarPicture(*car, skin, paints, ChosenPose, drawing).Draw();
}

const RegisterDrawn registered("car", DrawCar<OnCard>, MakeMeshes);
const RegisterDrawn registeredWorn("worn", DrawCar<Worn>, MakeMeshes);

}  // namespace

}  // namespace vexa
