#include <gtest/gtest.h>

#include "engine/base/Application.h"
#include "multiplayer/CustomRaceHelper.h"
#include "multiplayer/StatePartyView.h"
#include "relay/session/GameHelper.h"

using namespace vexa;

// A finger that presses it finds it again when it lifts.
TEST(PartyRows, StayWhateverTheirMemberTells) {
    Application::SetHeadless(true);
    Object& page = Object::Create("Page");
    page.SetActive(false);
    auto& party = *Instantiate("widgets/friends/page", &page)->Get<StatePartyView>();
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
