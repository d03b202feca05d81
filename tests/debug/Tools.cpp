/*
 * Tests the tools for tuning and drawing while the game runs: debug lines, the text that describes
 * a track segment, and sliders bound to values. A slider's move goes through the row's Set
 * function into the value and also into the label, so the tests check both ends. The fixture
 * clears the World after each test.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "core/flow/BaseController.h"
#include "core/values/DebugDraw.h"
#include "debug/tuning/InGameTuneCar.h"
#include "engine/base/Files.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/effects/DebugLines.h"
#include "track/build/SegmentInfo.h"
#include "track/build/Track.h"

using namespace vexa;

namespace {

struct Tools : testing::Test {
    ~Tools() override { World::Instance().Clear(); }
};

}  // namespace

TEST_F(Tools, LinesLastOneFrameAndOnlyWhileShown) {
    // Lines are dropped, not kept for later, while AreShown is false. The flag is static and is
    // therefore set back at the end.
    DebugDraw::DrawLine({}, {1, 0, 0}, {});
    EXPECT_EQ(DebugLines::Count(), 0);
    DebugLines::AreShown = true;
    DebugDraw::DrawLine({}, {1, 0, 0}, {});
    EXPECT_EQ(DebugLines::Count(), 5) << "the line itself, and a cross of two lines at each end";
    constexpr int unknownType = 2;
    EXPECT_THROW(DebugDraw::DrawCross({}, {}, 1, unknownType), std::invalid_argument);
    World::Instance().Frame(0.02f);
    EXPECT_EQ(DebugLines::Count(), 0);
    DebugLines::AreShown = false;
}

TEST_F(Tools, ASegmentTellsItsPlace) {
    auto& track = Object::Create("Track").Add<Track>();
    EXPECT_EQ(SegmentInfoInfo(track, nullptr, "Here"), (std::vector<std::string>{"Here", "segment null"}));
    // Resized first, as growing the list later could leave the reference to its second element
    // dangling.
    track.TrackSegments().resize(2);
    TrackSegment& second = track.TrackSegments()[1];
    second.FromDirection = SegmentDirections::DownLeft;
    EXPECT_EQ(SegmentInfoInfo(track, &second, "Here"),
              (std::vector<std::string>{"Here", "From : DownLeft", "To   : None", "Index: 1"}));
}

TEST_F(Tools, SlidersWriteWhatTheyTune) {
    float gravity = -9;
    Object& list = Object::Create("List");
    // Get and Set capture gravity by reference, so the local variable must live as long as the
    // rows are used. Moving the slider to -20 writes through Set, and Print makes the new label.
    TuningRow::Fill(list, {{.Name = "World",
                            .Min = -30,
                            .Max = 0,
                            .Get = [&] { return gravity; },
                            .Set = [&](float value) { gravity = value; },
                            .Print = [](float value) { return fmt::format("Gravity: {:g}", value); }}});
    const TuningRow& row = *list.GetInChildren<TuningRow>();
    EXPECT_EQ(row.Number->Value, "Gravity: -9");
    row.Slider->Set(-20);
    EXPECT_EQ(gravity, -20);
    EXPECT_EQ(row.Number->Value, "Gravity: -20");

    auto& part = *Instantiate("widgets/race/tuning-part")->Get<InGameTuneCar>();
    part.inspCarPartType = CarPartType::Gearbox;
    // In spite of its name, this slider sets the part's quality. It rounds down, and 2 is Steel.
    part.Manufacturer->Slider->Set(2.7f);
    EXPECT_EQ(part.GetPartData().PartQuality, PartQuality::Steel);
    EXPECT_EQ(part.Manufacturer->Number->Value, "Steel");
    EXPECT_EQ(part.GetPartData().CarPartType, CarPartType::Gearbox);
}
