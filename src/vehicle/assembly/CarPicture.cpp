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
// any size. "car:NAME" shows a car as it is, "car:NAME/SKIN" in another skin. Behind that may stand a "+" and a paint's
// id for each of the three channels; an empty id keeps the car's own. "worn:" in place of "car:" is for choosing among
// skins: it shows more of the car's side, since patterns lie there too, and fills a square.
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
// How much of the picture's height is above the car's middle, and how much below it the wheels may take.
constexpr float AboveMiddle = 0.53f, ForWheels = 0.44f;
const Vector3 ToSun = Normalized(Vector3{-0.35f, 0.75f, -0.55f});

// Light and gloss are worked out per corner, the paint per pixel.
struct Corner {
    float X, Y, Depth;
    Color Light, Gloss;
    Vector2 Uv;
};

// The nearest surface that was drawn at a point so far.
struct Point {
    float Depth = 1e9f;
    std::uint32_t Shade = 0;
};

// One edge of a triangle, from its upper corner to the lower one. A flat edge has no slope, but no row crosses it.
struct Edge {
    Vector2 From;
    float Slope;

    Edge(Vector2 from, Vector2 to) : From(from), Slope((to.X - from.X) / (to.Y - from.Y)) {}
    float XAt(float y) const { return From.X + Slope * (y - From.Y); }
};

// Each pixel is sampled at several points. Each point has a row of its own, and this is how far right it lies in the
// pixel. No point lies above another, so that flat edges and steep ones are equally smooth.
constexpr std::array UsualPoints{0.375f, 0.875f, 0.125f, 0.625f};
constexpr std::array PointsForSmall{0.0625f, 0.4375f, 0.8125f, 0.1875f, 0.5625f, 0.9375f, 0.3125f, 0.6875f};
constexpr int SmallPicture = 12000;  // pixels

// The first of `count` pixels (or rows) whose point lies at or after `from`; `count` when none does. `point` is the
// point's place within its pixel.
int FirstFrom(float from, float point, int count) {
    const float pixel = std::clamp(from - point, 0.0f, static_cast<float>(count));
    const int whole = static_cast<int>(pixel);
    return whole + (static_cast<float>(whole) < pixel);  // rounded up; std::ceil takes longer
}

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
        : _values(values), _paints(paints), _pose(pose), _drawing(drawing), _pattern(CarSkins::Load(skin, values)) {
        _width = drawing.Width(), _height = drawing.Height();
        if (_width * _height < SmallPicture) _pointColumns = PointsForSmall;
        _rows = static_cast<int>(_pointColumns.size());
        _points.assign(static_cast<std::size_t>(_width * _height * _rows), {});
    }

    void Draw() {
        const CarMeshes& meshes = CarMeshes::Of(_values);
        const Bounds body = meshes.Body[0]->GetBounds();
        const BodySkin skin(_values);
        _middle = {0, body.Max.Y * 0.46f, (skin.NoseEnd() + skin.TailEnd()) / 2};
        _scale = _pose.FillsSquare ? ScaleToFill(body) : ScaleForCard(skin.NoseEnd() - skin.TailEnd(), body.Max.Y);
        const bool isLarge = _width > 160;
        const std::size_t detail = isLarge ? 0 : 1;  // the finest shape, or the next
        Add(*meshes.Body[detail], {});
        Add(*meshes.TailLamps[detail], {});
        const auto number = CarMeshes::Number(_values, CarModels::NumberOf(_values, CarModels::FirstCar));
        if (number && isLarge) Add(*number, {});
        for (const WheelPlace place : {WheelPlace::FL, WheelPlace::FR, WheelPlace::RL, WheelPlace::RR}) {
            Vector3 hub = CarModels::WheelPosition(_values, place);
            hub.Y = _values.WheelRadius;
            const float outwards = hub.X < 0 ? 180 : 0, steering = hub.Z > 0 ? 14 : 0;
            Add(*meshes.Wheel[detail],
                Matrix4::Transform(hub, Quaternion::Euler(0, outwards + steering, 0), Vector3::One));
        }
        Finish();
    }

private:
    Quaternion Stand() const {
        return Quaternion::Euler(_pose.Pitch, 0, 0) * Quaternion::Euler(0, 180 + _pose.Heading, 0);
    }

    // Pixels for a metre at one metre from the camera, so that a car of that size fits a card.
    float ScaleForCard(float length, float height) const {
        // About the metres that the turned car, seen from above, takes up in the picture.
        const float across = length * 0.8f + 1.4f, upwards = height + 0.72f;
        const float toFit = Eye * std::min(static_cast<float>(_width) / across, static_cast<float>(_height) / upwards);
        // With that alone, the near wheels of a high car would stand below the picture.
        float lowest = 0.01f;  // metres below the middle for each metre from the camera
        for (const WheelPlace place : {WheelPlace::FL, WheelPlace::FR, WheelPlace::RL, WheelPlace::RR}) {
            const Vector3 hub = CarModels::WheelPosition(_values, place);
            const Vector3 ground = Stand() * (Vector3{hub.X, 0, hub.Z} - _middle);
            lowest = std::max(lowest, -ground.Y / (ground.Z + Eye));
        }
        return std::min(toFit, static_cast<float>(_height) * ForWheels / lowest);
    }

    // The same for a car that fills a square. The box round it may stick out a little: its corners are empty.
    float ScaleToFill(const Bounds& body) const {
        float reach = 0.01f;
        for (const float x : {body.Min.X, body.Max.X})
            for (const float y : {body.Min.Y, body.Max.Y})
                for (const float z : {body.Min.Z, body.Max.Z}) {
                    const Vector3 at = Stand() * (Vector3{x, y, z} - _middle);
                    reach = std::max(reach, std::max(std::abs(at.X), std::abs(at.Y)) / (at.Z + Eye));
                }
        return static_cast<float>(std::min(_width, _height)) * 0.56f / reach;
    }

    void Add(const Mesh& mesh, const Matrix4& place) {
        const Quaternion stand = Stand();
        std::vector<Corner> corners;
        corners.reserve(mesh.Vertices.size());
        for (const Vertex& vertex : mesh.Vertices) {
            const Vector3 at = stand * (place.Point(vertex.Position) - _middle);
            const Vector3 normal = stand * place.Direction(vertex.Normal);
            const float depth = at.Z + Eye, size = _scale / depth;
            const float sun = std::max(Dot(normal, ToSun), 0.0f), sky = normal.Y * 0.5f + 0.5f;
            const Color own{static_cast<float>(vertex.Color & 0xff) / 255,
                            static_cast<float>(vertex.Color >> 8 & 0xff) / 255,
                            static_cast<float>(vertex.Color >> 16 & 0xff) / 255, 1};
            const Color light =
                Color{0.42f, 0.4f, 0.5f, 1} + Color{0.16f, 0.2f, 0.28f, 0} * sky + Color{0.62f, 0.54f, 0.4f, 0} * sun;
            // A smooth surface mirrors a bright sky where it looks up at a flat angle.
            const Vector3 view = Normalized(Vector3{at.X, at.Y, depth});
            const float facing = 1 - std::abs(Dot(normal, view));
            const float mirrored = Dot(normal, Normalized(ToSun - view));
            const float gloss = facing * facing * facing * 0.3f * std::max(normal.Y + 0.5f, 0.0f) +
                                (mirrored > 0.8f ? std::pow(mirrored, 40.0f) * 0.45f : 0);
            corners.push_back({static_cast<float>(_width) / 2 + at.X * size,
                               static_cast<float>(_height) * AboveMiddle - at.Y * size, depth, own * light,
                               Color{1, 0.95f, 0.88f, 0} * gloss, vertex.Uv});
        }
        for (const MeshPart& part : mesh.Parts) {
            const Look look(part.Material);
            for (std::uint32_t i = part.First; i < part.First + part.Count; i += 3)
                Fill(look, corners[mesh.Indices[i]], corners[mesh.Indices[i + 1]], corners[mesh.Indices[i + 2]]);
        }
    }

    Color PaintAt(Vector2 uv) const {
        if (!_pattern) return _paints[0];
        const auto at = [](float share, int size) {
            return std::clamp(static_cast<int>(share * static_cast<float>(size)), 0, size - 1);
        };
        const int x = at(uv.X, _pattern->Width()), y = at(uv.Y, _pattern->Height());
        // The first paint, but the second where the pattern is green, and the third where it is blue.
        const std::uint32_t mask = _pattern->GetPixels()[static_cast<std::size_t>(y * _pattern->Width() + x)];
        return (mask >> 16 & 0xff) > 127 ? _paints[2] : (mask >> 8 & 0xff) > 127 ? _paints[1] : _paints[0];
    }

    void Fill(const Look& look, const Corner& a, const Corner& b, const Corner& c) {
        const float area = (b.X - a.X) * (c.Y - a.Y) - (c.X - a.X) * (b.Y - a.Y);
        if (area <= 0) return;  // seen from behind
        Vector2 high{a.X, a.Y}, middle{b.X, b.Y}, low{c.X, c.Y};
        if (high.Y > middle.Y) std::swap(high, middle);
        if (middle.Y > low.Y) std::swap(middle, low);
        if (high.Y > middle.Y) std::swap(high, middle);
        const auto rows = static_cast<float>(_rows);
        // Counted in rows of points: each pixel has several.
        const int top = FirstFrom(high.Y * rows, 0.5f, _height * _rows);
        const int bottom = FirstFrom(low.Y * rows, 0.5f, _height * _rows);
        if (top >= bottom) return;
        // Each corner's share of a point goes from 1 at the corner to 0 at the opposite edge.
        const Vector2 forB = Vector2{c.Y - a.Y, a.X - c.X} / area, forC = Vector2{a.Y - b.Y, b.X - a.X} / area;
        const Edge longest(high, low), upper(high, middle), lower(middle, low);
        for (int row = top; row < bottom; ++row) {
            const float py = (static_cast<float>(row) + 0.5f) / rows,
                        column = _pointColumns[static_cast<std::size_t>(row % _rows)];
            const float oneEnd = longest.XAt(py), otherEnd = (py < middle.Y ? upper : lower).XAt(py);
            const int right = FirstFrom(std::max(oneEnd, otherEnd), column, _width);
            for (int x = FirstFrom(std::min(oneEnd, otherEnd), column, _width); x < right; ++x) {
                const float px = static_cast<float>(x) + column;
                const float toB = (px - a.X) * forB.X + (py - a.Y) * forB.Y;
                const float toC = (px - a.X) * forC.X + (py - a.Y) * forC.Y;
                const float toA = 1 - toB - toC;
                const float depth = a.Depth * toA + b.Depth * toB + c.Depth * toC;
                Point& point = _points[static_cast<std::size_t>(row * _width + x)];
                if (depth >= point.Depth) continue;
                point.Depth = depth;
                Color color = a.Light * toA + b.Light * toB + c.Light * toC;
                if (look.IsPaint) color = KeepHue(color * PaintAt(a.Uv * toA + b.Uv * toB + c.Uv * toC));
                if (look.IsGlass) color = color * Color{0.2f, 0.26f, 0.38f, 1};
                if (look.IsLamp) color = color * 1.4f;
                if (look.IsGlossy) color = color + (a.Gloss * toA + b.Gloss * toB + c.Gloss * toC);
                point.Shade = Pack(color);
            }
        }
    }

    // Packs a colour as drawings have it.
    static std::uint32_t Pack(const Color& color) {
        const auto byte = [](float value) { return static_cast<std::uint32_t>(std::min(value, 1.0f) * 255 + 0.5f); };
        return 0xff000000 | byte(color.R) << 16 | byte(color.G) << 8 | byte(color.B);
    }

    // Mixes the points of each pixel and puts it into the drawing, which is empty until then.
    void Finish() {
        std::uint32_t* const pixels = _drawing.Pixels();
        for (int y = 0; y < _height; ++y)
            for (int x = 0; x < _width; ++x) {
                std::uint32_t sums[4] = {};
                for (int row = y * _rows; row < (y + 1) * _rows; ++row) {
                    const std::uint32_t shade = _points[static_cast<std::size_t>(row * _width + x)].Shade;
                    for (int i = 0; i < 4; ++i) sums[i] += shade >> 8 * i & 0xff;
                }
                std::uint32_t& pixel = pixels[static_cast<std::ptrdiff_t>(y) * _drawing.RowLength() + x];
                for (int i = 0; i < 4; ++i) pixel |= sums[i] / static_cast<std::uint32_t>(_rows) << 8 * i;
            }
    }

    // Touching new memory takes longer than drawing, so all pictures share the same memory.
    static std::vector<Point>& SharedPoints() {
        static auto& points = *new std::vector<Point>;
        return points;
    }

    const CarValues& _values;
    std::array<Color, 3> _paints;
    const Pose& _pose;
    Drawing& _drawing;
    std::shared_ptr<Texture> _pattern;  // tells for each spot of the body which of the paints it has
    int _width, _height;
    float _scale = 1;  // pixels for a metre at one metre from the camera
    Vector3 _middle;   // what the camera looks at
    std::span<const float> _pointColumns = UsualPoints;
    int _rows;  // rows of points in each row of pixels
    std::vector<Point>& _points = SharedPoints();
};

// The text before the first `sign`, and the text after it. In a text without that sign, the second is empty.
std::pair<std::string_view, std::string_view> SplitAt(char sign, std::string_view text) {
    const std::size_t end = std::min(text.find(sign), text.size());
    return {text.substr(0, end), text.substr(std::min(end + 1, text.size()))};
}

// Making the meshes takes as long as drawing, so it is done a frame earlier. False when they were made already.
bool MakeMeshes(std::string_view picture) {
    const CarValues* car = MasterCatalog::FindCarOfFile(picture.substr(0, picture.find_first_of("+/")));
    if (!car || CarMeshes::AreMade(*car)) return false;
    CarMeshes::Of(*car);
    return true;
}

template <const Pose& ChosenPose>
void DrawCar(std::string_view picture, Drawing& drawing) {
    const auto [body, paintIds] = SplitAt('+', picture);
    const auto [file, skin] = SplitAt('/', body);
    const CarValues* values = MasterCatalog::FindCarOfFile(file);
    if (!values) return;
    const CarValues& car = *values;
    std::array<Color, 3> paints{car.CarColorRed, car.CarColorGreen, car.CarColorBlue};
    std::string_view nextIds = paintIds;
    for (Color& paint : paints) {
        const auto [id, others] = SplitAt('+', nextIds);
        nextIds = others;
        const ColorAssetData* chosen = MasterCatalog::CustomizationCatalog().FindColor(id);
        paint = PaintInSun(chosen ? chosen->Color : paint);
    }
    CarPicture(car, skin.empty() ? CarBodyDesign::Of(car).Skin : std::string(skin), paints, ChosenPose, drawing).Draw();
}

const RegisterDrawn registered("car", DrawCar<OnCard>, MakeMeshes);
const RegisterDrawn registeredWorn("worn", DrawCar<Worn>, MakeMeshes);

}  // namespace

}  // namespace vexa
