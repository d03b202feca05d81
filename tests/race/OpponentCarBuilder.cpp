#include "race/OpponentCarBuilder.h"

#include <gtest/gtest.h>

#include "career/CompetitorData.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Physics.h"

namespace vexa {
namespace {

TEST(GhostCar, IsSeenButNotTouched) {
    auto opponent = std::make_shared<OpponentData>();
    opponent->Name = "Echo";
    opponent->Build.Car = std::make_shared<InventoryCarData>("v_str#6", 1);
    OpponentCar& ghost = OpponentCarBuilder::BuildGhostCar(opponent);
    EXPECT_EQ(ghost.Name(), "Echo");
    EXPECT_EQ(ghost.CompetitorData->Name, "Echo");
    EXPECT_GE(ghost.Owner().GetAllInChildren<MeshRenderer>().size(), 5u);
    EXPECT_TRUE(Physics::OverlapSphere({}, 5, AllLayers, true).empty());
    World::Instance().Clear();
}

}  // namespace
}  // namespace vexa
