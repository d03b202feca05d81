#include <gtest/gtest.h>

#include "core/popups/PopupConfirmation.h"
#include "engine/base/Application.h"
#include "engine/base/Localization.h"
#include "multiplayer/CustomRaceHelper.h"
#include "multiplayer/PartyMember.h"
#include "multiplayer/StatePartyView.h"
#include "protocol/relay/RoomWords.h"
#include "relay/session/GameHelper.h"

using namespace vexa;

// A finger that presses a row must still be on the same row when it lifts.
TEST(PartyRows, StayWhenTheirMembersTellSomethingNew) {
    Application::SetHeadless(true);
    auto& party = *Instantiate("widgets/friends/page")->Get<StatePartyView>();
    relay::Room& room = *relay::GameHelper::Session().netClient->Room;
    const auto join = [&](std::uint32_t id) { room.Clients.push_back(std::make_shared<relay::Player>(id)); };
    CustomRaceHelper::IsCustomRace = true;
    join(7);
    join(8);
    party.UpdateState();
    const Ref<Object> first = party.Members->Children().at(0), second = party.Members->Children().at(1);
    room.Clients[1]->ClientData = ParseJson(R"({"User":{"VeterancyRating":12}})").Value;
    party.UpdateState();
    EXPECT_EQ(party.Members->Children(), (std::vector{first.Get(), second.Get()}));
    room.Clients.erase(room.Clients.begin());
    join(9);
    party.UpdateState();
    EXPECT_FALSE(first);
    EXPECT_EQ(party.Members->Children().front(), second.Get());
    EXPECT_EQ(party.Members->Children().size(), 2u);
    CustomRaceHelper::IsCustomRace = false;
    World::Instance().Clear();
}

TEST(PartyRows, TellAMemberThatTheOthersWontWaitAndAskBeforeHeIsSentAway) {
    Application::SetHeadless(true);
    auto& popups = Object::Create("Popups").Add<PopUpManager>();
    auto& party = *Instantiate("widgets/friends/page")->Get<StatePartyView>();
    relay::NetClient& link = *relay::GameHelper::Session().netClient;
    relay::Room& room = *link.Room;
    room.Clients = {link.Me};
    room.HasJoinedRoom = CustomRaceHelper::IsCustomRace = true;
    for (const std::uint32_t id : {7, 8}) room.Clients.push_back(std::make_shared<relay::Player>(id));
    // After each round, one more of the two others is ready. "All Ready" says that the race starts when everybody is.
    // "Others Ready" comes when both are, since two are enough for a race: they wait for the player a minute at most.
    for (const char* hint : {"Menu/Friends/All Ready", "Menu/Friends/All Ready", "Menu/Friends/Others Ready"}) {
        party.UpdateState();
        EXPECT_EQ(party.Hint->Value, Localization::Translate(hint));
        for (std::size_t i = 1; i < room.Clients.size(); ++i)
            if (!room.Clients[i]->ClientData.Has(MemberWords::WantsToRace)) {
                room.Clients[i]->ClientData.Set(MemberWords::WantsToRace, true);
                break;
            }
    }
    party.Members->Children().back()->Get<PartyMember>()->SendAway();
    EXPECT_TRUE(dynamic_cast<PopupConfirmation*>(popups.ActivePopup()));
    room.Reset();
    CustomRaceHelper::IsCustomRace = false;
    World::Instance().Clear();
}
