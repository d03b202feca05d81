/*
 * Checks two parts of a race's start and display without driving a car. KeepPaintsApart changes
 * the builds through pointers, and the test then reads the colours from the same builds. The
 * position list is filled through UpdatePosition, and one frame must run before the rows' texts
 * are read as a single string.
 */
#include <gtest/gtest.h>

#include <set>

#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "race/display/RacePositionsContainer.h"
#include "race/rules/GridPaints.h"

namespace vexa {

TEST(Grid, NoTwoCarsHaveTheSameColour) {
    const auto build = [](const char* paint) {
        CarPartBuild made;
        made.Car = std::make_shared<InventoryCarData>();
        made.Car->Id = MasterCatalog::AllCars().front()->Id;
        made.Car->ColorIds = {paint, "col#1", "col#2"};
        return made;
    };
    CarPartBuild player = build("col#3");
    std::vector<CarPartBuild> rivals{build("col#3"), build("col#5"), build("col#5"), build("col#3"), build("col#1")};
    std::vector<CarPartBuild*> grid;
    for (CarPartBuild& rival : rivals) grid.push_back(&rival);
    // Six cars begin with only three paints: col#3 three times, col#5 twice and col#1 once. The
    // player is in the first list and keeps his paint, so rivals 0, 2 and 3 are left to change
    // theirs.
    KeepPaintsApart({&player}, grid);

    std::set<std::string> paints{player.Car->ColorIds[0]};
    for (const CarPartBuild& rival : rivals) paints.insert(rival.Car->ColorIds[0]);
    EXPECT_EQ(paints.size(), 6u);
    EXPECT_EQ(player.Car->ColorIds[0], "col#3");
    EXPECT_EQ(rivals[1].Car->ColorIds[0], "col#5") << "the first driver in this paint keeps it";
}

// The list has four rows for six drivers.
TEST(Grid, TheListAlwaysHasThePlayerAndTheDriverAheadOfHim) {
    World::Instance().Clear();
    Object& display = *Instantiate("widgets/race/display");
    auto& list = *display.Find("Positions")->Get<RacePositionsContainer>();
    std::vector<PositionData> entries(6);
    for (std::size_t i = 0; i < entries.size(); ++i)
        entries[i].CompetitorName = std::string(1, static_cast<char>('A' + i));
    entries[5].IsLocal = true;  // F is the player
    list.Initialize(entries);
    // The list when the drivers come in this order; 0 stands for A.
    const auto listOf = [&](std::vector<std::size_t> order) {
        for (std::size_t place = 0; place < order.size(); ++place)
            list.UpdatePosition(static_cast<int>(place) + 1, entries[order[place]]);
        World::Instance().Frame(0.02f);
        std::string shown;
        for (Object* row : list.Owner().Children())
            shown += row->Find("Place")->Get<Text>()->Value + row->Find("Name")->Get<Text>()->Value + " ";
        return shown;
    };
    // The player is last: the two leaders stay, and the other two rows go to E, just ahead of him,
    // and to F.
    EXPECT_EQ(listOf({0, 1, 2, 3, 4, 5}), "1.A 2.B 5.E 6.F ");
    EXPECT_EQ(listOf({0, 1, 2, 3, 5, 4}), "1.A 2.B 4.D 5.F ");
    // Here the player is among the first two, so the rows are simply places 1 to 4.
    EXPECT_EQ(listOf({0, 5, 1, 2, 3, 4}), "1.A 2.F 3.B 4.C ");
}

}  // namespace vexa
