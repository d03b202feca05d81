/*
 * Loads the widget that lists people and checks how its rows look, open, close and outlast
 * updates. Changes to the data reach the rows as frames run, so the tests call Run before they
 * look at a row. A click opens a row and closes the one that was open before. Since the height
 * changes over several frames, the tests note the height of a closed row first and compare with it
 * after half a second.
 */
#include "engine/ui/Canvas.h"
#include "engine/ui/RecyclingList.h"
#include "social/list/UIListScroller.h"
#include "social/list/UITeamLeaderboardItem.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

class Lists : public SignedIn {
protected:
    void SetUp() override {
        SignedIn::SetUp();
        // Rows of this player and this team are highlighted, so the items in the tests use these
        // ids or others on purpose.
        Player->Profile.Id = "me";
        Player->TeamInfo.TeamId = "us";
        Object& canvas = Object::Create("Canvas");
        canvas.Add<Canvas>();
        List = Instantiate("widgets/list/people", &canvas)->Get<UIListScroller>();
        Run(0.1f);
    }
    void Run(float seconds) {
        for (float t = 0; t < seconds; t += 1 / 60.0f) World::Instance().Frame(1 / 60.0f);
    }
    UITeamLeaderboardItem& Row(int index) {
        // A recycling list may show another item in the same row later, so the row is looked up
        // anew for each check rather than kept.
        return *List->Owner().Get<RecyclingList>()->RowAt(index)->Get<UITeamLeaderboardItem>();
    }
    bool IsHighlighted(int index) { return Row(index).inspItemBorder->Tint == Row(index).inspHighlightColor; }
    float Height(int index) { return Row(index).Owner().Get<Rect>()->Height(); }

    Ref<UIListScroller> List;
};

TEST_F(Lists, ShowTeamsPlayersAndGhosts) {
    auto team = std::make_shared<TeamData>();
    team->Id = "us";
    team->TeamName = "Late <b>Brakers";
    team->TeamMembers.resize(50);
    auto player = std::make_shared<PlayerItemData>();
    player->Id = "me";
    player->VIP = true;
    player->Trophies = 1234;
    auto ghost = std::make_shared<GhostPlayerItemData>();
    ghost->Id = "other";
    List->SetItems({team, player, ghost});
    Run(0.1f);
    EXPECT_EQ(Row(0).inspNameText->Value, Text::Escape("Late <b>Brakers"));
    EXPECT_EQ(Row(0).inspAdditionalInfo->Value, "50/50<sprite=30>");
    EXPECT_TRUE(IsHighlighted(0));
    // Places count from 1 unless FirstPosition says otherwise, so the second item gets 2.
    EXPECT_EQ(Row(1).inspPositionText->Value, "2.");
    EXPECT_EQ(Row(1).inspScore->Value, "1,234<sprite=2>");
    EXPECT_TRUE(IsHighlighted(1));
    EXPECT_EQ(Row(2).inspPositionText->Value, "-") << "A ghost without a lap has no place.";
    EXPECT_FALSE(IsHighlighted(2));
    // The plain base type has no kind of row to show it and is refused with an exception.
    EXPECT_THROW(List->SetItems({std::make_shared<ItemDataBaseModel>()}), std::invalid_argument);
}

TEST_F(Lists, OpenOneMemberAtATime) {
    UIListScroller::Items members;
    for (int i = 0; i < 4; ++i) {
        auto member = std::make_shared<TeamMemberData>();
        const bool isLast = i == 3;
        member->PossibleActions = isLast ? TeamMemberActions::NONE : TeamMemberActions::ALL;
        members.push_back(member);
    }
    List->SetItems(members);
    Run(0.1f);
    const float closed = Height(0);
    // This goes through the button of the row, while the later clicks call the list directly. Both
    // must open the row in the same way.
    Row(0).Owner().Get<Button>()->Clicked();
    Run(0.5f);
    EXPECT_GT(Height(0), closed * 1.5f);
    List->OnItemClicked(2);
    Run(0.5f);
    EXPECT_EQ(Height(0), closed);
    EXPECT_GT(Height(2), closed * 1.5f);
    EXPECT_TRUE(members[2]->expanded);
    EXPECT_FALSE(members[0]->expanded);
    List->OnItemClicked(3);
    Run(0.5f);
    EXPECT_FALSE(members[3]->expanded) << "A row without actions doesn't open.";
}

TEST_F(Lists, CloseARowEvenIfItsMemberIsUpdatedMeanwhile) {
    auto member = std::make_shared<TeamMemberData>();
    member->PossibleActions = TeamMemberActions::ALL;
    List->SetItems(UIListScroller::Items{member});
    Run(0.1f);
    const float closed = Height(0);
    List->OnItemClicked(0);
    Run(0.5f);
    List->OnItemClicked(0);
    // A tenth of a second is less than the half second given to a row elsewhere, so the update
    // arrives while the row is still closing. The copy put in must not stop that.
    Run(0.1f);
    List->Update({std::make_shared<TeamMemberData>(*member)});
    Run(0.5f);
    EXPECT_EQ(Height(0), closed);
}

TEST_F(Lists, CloseTheOpenRowWhenRowsAreAddedOrRemoved) {
    UIListScroller::Items members;
    for (int i = 0; i < 3; ++i) {
        members.push_back(std::make_shared<TeamMemberData>());
        static_cast<TeamMemberData&>(*members.back()).PossibleActions = TeamMemberActions::ALL;
    }
    List->SetItems(members);
    Run(0.1f);
    const float closed = Height(0);
    List->OnItemClicked(2);
    Run(0.5f);
    // This removes the open row itself. The next click must not try to close it.
    List->RemoveItemFrom(2, /*count=*/1);
    Run(0.5f);
    List->OnItemClicked(0);
    Run(0.5f);
    // The new item pushes the open row from index 0 to 1. It must be closed at its new place, and
    // no other row may be left open.
    List->AddItemsAt(0, {std::make_shared<TeamMemberData>()});
    Run(0.5f);
    // Three at first, less the one removed, plus the one added.
    ASSERT_EQ(List->Data().size(), 3u);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(Height(i), closed) << i;
}

TEST_F(Lists, ShowARequestAboveTheMembers) {
    auto request = std::make_shared<PlayerChoiceData>();
    request->Id = "ann";
    request->Note = "wants to join";
    std::string answer;
    request->Yes = {"Teams/Requests/Accept", [&] { answer = "yes"; }};
    auto member = std::make_shared<TeamMemberData>();
    member->Id = "me";
    member->PossibleActions = TeamMemberActions::ALL;
    List->FirstPosition = 0;  // of the request, so that the first member has the place 1
    List->Update({request, member});
    Run(0.1f);
    EXPECT_EQ(Row(0).inspPositionText->Value, "");
    EXPECT_EQ(Row(0).inspTitle->Value, "wants to join");
    EXPECT_FALSE(Row(0).inspKickButton->Owner().ActiveSelf()) << "Without a choice for No, its button is hidden.";
    EXPECT_EQ(Row(1).inspPositionText->Value, "1.");
    Row(0).inspPromoteDemoteButton->Clicked();
    EXPECT_EQ(answer, "yes") << "In the row of a request, this button accepts.";

    List->OnItemClicked(1);
    Run(0.5f);
    const float open = Height(1);
    auto newer = std::make_shared<TeamMemberData>(*member);
    // The new data says closed although the row is open. The row must keep its height, so the
    // incoming flag doesn't decide whether it is open, while the new trophies do appear.
    newer->expanded = false;
    newer->Trophies = 12;
    List->Update({request, newer});
    Run(0.1f);
    EXPECT_EQ(Height(1), open) << "An update closes no row.";
    EXPECT_EQ(Row(1).inspScore->Value, "12<sprite=2>");
}

}  // namespace
}  // namespace vexa
