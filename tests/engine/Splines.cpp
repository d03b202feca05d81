#include <gtest/gtest.h>

#include "engine/shapes/Lettering.h"
#include "engine/shapes/Loft.h"
#include "engine/shapes/Polygon.h"
#include "engine/shapes/Spline.h"

namespace engine {

// A circle on the ground, clockwise from the north.
static Spline Circle(float radius, int knots = 8) {
    Spline spline;
    spline.Closed = true;
    // With handles of this length, the curves between the knots lie almost on the circle.
    const float reach = 4.0f / 3 * std::tan(Pi / 2 / static_cast<float>(knots)) * radius;
    for (int i = 0; i < knots; ++i) {
        const float turn = 2 * Pi * static_cast<float>(i) / static_cast<float>(knots);
        const Vector3 at{std::sin(turn) * radius, 0, std::cos(turn) * radius};
        const Vector3 along{std::cos(turn), 0, -std::sin(turn)};
        spline.Add(at, at - along * reach, at + along * reach);
    }
    spline.ComputeLength();
    return spline;
}

TEST(Spline, MeasuresAndDividesByLength) {
    const Spline circle = Circle(50);
    EXPECT_NEAR(circle.Length(), 2 * Pi * 50, 0.2f);
    for (int i = 0; i < 40; ++i) {
        const float step = Distance(circle.At(static_cast<float>(i) / 40), circle.At(static_cast<float>(i + 1) / 40));
        EXPECT_NEAR(step, 2 * 50 * std::sin(Pi / 40), 0.03f);
    }
    EXPECT_LT(Distance(circle.At(1.25f), circle.At(0.25f)), 1e-3f);
    EXPECT_NEAR(circle.FrameAt(0.37f).Radius, 50, 0.5f);
}

TEST(Spline, FindsTheNearestPointAndWhatLiesAhead) {
    const Spline circle = Circle(50);
    const SplinePoint east = circle.Nearest({63, 0, 0});
    EXPECT_LT(Distance(east.Position, Vector3{50, 0, 0}), 0.05f);
    EXPECT_NEAR(east.Distance, 13, 0.02f);
    EXPECT_NEAR(east.Fraction, 0.25f, 1e-3f);
    EXPECT_LT(Distance(east.Ahead, Vector3{50, 0, -1}), 0.05f);
}

TEST(Spline, OutlinesRunBesideTheLine) {
    const Spline circle = Circle(50);
    // A centred outline runs half as far from the line.
    for (const float side : {10.0f, -10.0f}) {
        const Spline beside = circle.Outline(side), centred = circle.Outline(side, /*centred=*/true);
        for (int i = 0; i < 16; ++i) {
            EXPECT_NEAR(Length(beside.At(static_cast<float>(i) / 16)), 50 - side, 0.1f);
            EXPECT_NEAR(Length(centred.At(static_cast<float>(i) / 16)), 50 - side / 2, 0.1f);
        }
    }
}

TEST(Spline, SurvivesHavingNoLength) {
    Spline nothing;
    EXPECT_EQ(nothing.ComputeLength(), 0);
    EXPECT_EQ(nothing.At(0.5f), Vector3{});
    Spline point;
    point.Closed = true;
    for (int i = 0; i < 3; ++i) point.Add({1, 2, 3}, {1, 2, 3}, {1, 2, 3});
    EXPECT_EQ(point.ComputeLength(), 0);
    EXPECT_EQ(point.At(0.5f), (Vector3{1, 2, 3}));
    EXPECT_EQ(point.Nearest({1, 2, 5}).Distance, 2);
    EXPECT_TRUE(std::isfinite(point.FrameAt(0.5f).Forward.X));
}

// The last piece of an open road ends in the middle of its square. There, both handles lie on the knot.
TEST(Spline, EndsStraightWhereAHandleLiesOnItsKnot) {
    for (float x = -480; x <= 480; x += 60) {  // rounding errors differ from place to place
        SCOPED_TRACE(x);
        Spline road;
        const Vector3 start{x, 0, -30}, end{x, 0, -60};
        road.Add(start, start, start + Vector3{0, 0, -21});
        road.Add(end, end, end);
        road.ComputeLength();
        for (const float fraction : {0.0f, 0.98f, 1.0f})
            EXPECT_GT(Dot(road.FrameAt(fraction).Forward, Vector3{0, 0, -1}), 0.999f) << fraction;
        EXPECT_EQ(road.FrameAt(1).Radius, 0) << "the road is straight";
    }
}

TEST(Loft, ARoadFacesUpAndMayRunPastTheEndOfItsLine) {
    const Spline circle = Circle(50);
    LoftLayer road;
    road.Section = {{-5, 0}, {5, 0}};
    Mesh mesh;
    constexpr float patternStart = 0;  // only shifts the picture on the road
    // Half the circle, from the west over the north, where the line begins and ends, to the east.
    BuildLoft(CutSpline(circle, 0.75f, 0.5f), road, patternStart, mesh);
    float area = 0;
    for (std::size_t i = 0; i < mesh.Indices.size(); i += 3) {
        const auto corner = [&](std::size_t k) { return mesh.Vertices[mesh.Indices[i + k]].Position; };
        const Vector3 up = Cross(corner(1) - corner(0), corner(2) - corner(0));
        EXPECT_GT(up.Y, 0);
        area += up.Y / 2;
    }
    EXPECT_NEAR(area, Pi * (55 * 55 - 45 * 45) / 2, 5);
    for (const Vertex& vertex : mesh.Vertices)
        EXPECT_GT(vertex.Position.Z, -0.1f) << "a corner lies south of the half circle";
}

// Wheels roll straight on from cut to cut. The visible bend may lie beside that ground, but not above or below it.
TEST(Loft, RoundedBendsKeepTheHeightOfTheGround) {
    const float radius = 50;
    const float mostTurn = 1.6f;  // degrees from one rounded cut to the next
    Spline circle = Circle(radius);
    for (const auto& knot : circle.Knots)
        knot->Twist = 8;  // degrees of bank; without it, no cut could lie too high or too low
    circle.ComputeLength();
    const std::vector<SplineFrame> cuts = CutSpline(circle, 0.1f, 0.6f), round = RoundBends(cuts);
    ASSERT_GT(round.size(), 2 * cuts.size());
    std::size_t cut = 0;  // the last of `cuts` that the loop has passed
    for (std::size_t i = 0; i < round.size(); ++i) {
        if (i > 0) EXPECT_GT(Dot(round[i].Right, round[i - 1].Right), std::cos(mostTurn * DegreesToRadians));
        EXPECT_NEAR(std::hypot(round[i].Position.X, round[i].Position.Z), radius, 0.01f);
        if (cut + 1 < cuts.size() && round[i].Position == cuts[cut + 1].Position) ++cut;
        const Vector3 up = Normalized(cuts[cut].Up + cuts[std::min(cut + 1, cuts.size() - 1)].Up);
        EXPECT_NEAR(Dot(round[i].Position - cuts[cut].Position, up), 0, 0.01f);
    }
    EXPECT_EQ(cut + 1, cuts.size());
}

static float AreaOf(const Mesh& mesh) {
    float area = 0;
    for (std::size_t i = 0; i < mesh.Indices.size(); i += 3) {
        const auto corner = [&](std::size_t k) { return mesh.Vertices[mesh.Indices[i + k]].Position; };
        const float part = Cross(corner(1) - corner(0), corner(2) - corner(0)).Z / 2;
        EXPECT_LT(part, 1e-4f);  // all triangles face the same way
        area -= part;
    }
    return area;
}

TEST(Polygon, FillsOutlinesWithHoles) {
    const std::vector<Vector2> square{{0, 0}, {10, 0}, {10, 10}, {0, 10}}, hole{{3, 3}, {7, 3}, {7, 7}, {3, 7}};
    const std::vector<Vector2> smallHole{{1, 1}, {2, 1}, {2, 2}, {1, 2}}, arrow{{20, 0}, {25, 5}, {20, 10}, {22, 5}};
    EXPECT_NEAR(AreaOf(FillPolygons({square})), 100, 1e-2f);
    EXPECT_NEAR(AreaOf(FillPolygons({square, hole, smallHole, arrow})), 100 - 16 - 1 + 15, 1e-2f);
    EXPECT_TRUE(FillPolygons({}).Indices.empty());
}

// A cut joins each hole to the outline round it. Several cuts may begin at the same corner.
TEST(Polygon, FillsOutlinesWithManyHoles) {
    const std::vector<Vector2> triangle{{0, 0}, {40, 19}, {0, 40}};
    for (int seed = 0; seed < 200; ++seed) {
        Random random(static_cast<std::uint64_t>(seed));
        std::vector<std::vector<Vector2>> outlines{triangle};
        for (float x = 1; x < 20; x += 4) {
            const Vector2 at{x, random.Range(11.0f, 27.0f)};
            outlines.push_back({at, {at.X + 2, at.Y}, {at.X + 2, at.Y + 2}, {at.X, at.Y + 2}});
        }
        EXPECT_NEAR(AreaOf(FillPolygons(outlines)), 800 - 5 * 4, 0.1f) << seed;
    }
}

TEST(Polygon, GrowsAndSubtracts) {
    const Polygon square{{0, 0}, {100, 0}, {100, 100}, {0, 100}}, away{{200, 0}, {300, 0}, {300, 100}};
    const Polygons grown = OffsetPolygon(square, 10, JoinKind::Miter, EndKind::ClosedPolygon);
    ASSERT_EQ(grown.size(), 1u);
    EXPECT_EQ(std::ranges::max(grown[0], {}, &IntPoint::X).X, 100 + 10);
    EXPECT_EQ(SubtractPolygons({away}, /*from=*/square).size(), 1u);
    EXPECT_TRUE(SubtractPolygons({grown[0]}, /*from=*/square).empty());
}

TEST(Lettering, RoundLettersCloseWithoutASpur) {
    const Bounds bar = MakeLettering("H").GetBounds();
    for (const char* letter : {"O", "D", "0"}) {
        const Bounds round = MakeLettering(letter).GetBounds();
        EXPECT_NEAR(round.Min.Y, bar.Min.Y, 1e-3f) << letter;
        EXPECT_NEAR(round.Max.Y, bar.Max.Y, 1e-3f) << letter;
        EXPECT_NEAR(round.Size().X, bar.Size().X, 1e-3f) << letter;
        EXPECT_LT(AreaOf(MakeLettering(letter)), round.Size().X * round.Size().Y * 0.85f) << letter;  // it has a hole
    }
}

static bool Covers(const Mesh& mesh, Vector3 at) {
    for (std::size_t i = 0; i < mesh.Indices.size(); i += 3) {
        const auto isInside = [&](std::size_t k) {
            const Vector3 from = mesh.Vertices[mesh.Indices[i + k]].Position;
            return Cross(mesh.Vertices[mesh.Indices[i + (k + 1) % 3]].Position - from, at - from).Z <= 0;
        };
        if (isInside(0) && isInside(1) && isInside(2)) return true;
    }
    return false;
}

TEST(Lettering, StrokesStayInsideTheirLetter) {
    const Bounds bar = MakeLettering("I").GetBounds();
    for (const char letter : std::string_view("ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789")) {
        const Bounds size = MakeLettering({&letter, 1}).GetBounds();
        EXPECT_NEAR(size.Min.Y, bar.Min.Y, 1e-3f) << letter;
        EXPECT_NEAR(size.Max.Y, bar.Max.Y, 1e-3f) << letter;
    }
    // The leg of the R starts under the bowl, whose inside stays open.
    const Mesh r = MakeLettering("R");
    const Bounds size = r.GetBounds();
    const auto covers = [&](float right, float up) {
        return Covers(r, {Lerp(size.Min.X, size.Max.X, right), Lerp(size.Min.Y, size.Max.Y, up), 0});
    };
    for (const float right : {0.35f, 0.45f, 0.5f, 0.55f, 0.6f}) EXPECT_FALSE(covers(right, 0.63f)) << right;
    EXPECT_TRUE(covers(0.5f, 0.5f)) << "the bowl's lower edge";
}

TEST(Mesh, AMirroredCopyFacesUpAndEqualPartsAreMerged) {
    Mesh one;
    one.Begin("a");
    one.Quad({0, 0, 0}, {0, 0, 1}, {1, 0, 1}, {1, 0, 0});
    Mesh all;
    for (const char* part : {"a", "b", "a"}) {
        Mesh copy = one;
        copy.Parts[0].Material = part;
        all.Append(copy, Matrix4::Transform({0, 1, 0}, {}, {-2, 1, 1}));
    }
    all.MergeParts();
    ASSERT_EQ(all.Parts.size(), 2u);
    EXPECT_EQ(all.Parts[0].Count, 2 * 6u) << "two squares of six indices";
    const auto corner = [&](std::size_t k) { return all.Vertices[all.Indices[k]].Position; };
    EXPECT_GT(Cross(corner(1) - corner(0), corner(2) - corner(0)).Y, 0);
    EXPECT_NEAR(all.Vertices[0].Normal.Y, 1, 1e-5f);
}

}  // namespace engine
