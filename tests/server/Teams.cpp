/*
 * Plays whole scenes of the team game against a GameServer in the same process: players log in,
 * save, befriend each other, found and leave teams, chat and work on boards. Join makes a player
 * and returns the id and token with which the helpers of the fixture send their calls. Many rules
 * count by the caller's address, so tests about crowds call Handle themselves and pass one, while
 * the helpers pass none. Time is the shared Clock::Skipped, which decides on weeks, limits and
 * what the server believes. Some tests start a second server on the same folder to see what
 * outlives a start.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <thread>

#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "protocol/Endpoints.h"
#include "protocol/SocialRecords.h"
#include "protocol/TeamRecords.h"
#include "server/Clock.h"
#include "server/calls/Call.h"
#include "server/calls/GameServer.h"

using engine::Json;
using vexa::Endpoints;

namespace {

// Team boards are renewed at this pace, so adding it to the clock leads to the next set of boards.
constexpr std::int64_t Week = 7 * 86400;
constexpr int SecondsPerTrophy = 13;  // so slowly that the server believes every trophy

// Each test starts with an empty database and with Clock::Skipped at 0.
class TeamServer : public testing::Test {
protected:
    // What a caller needs to act as this player: the token goes with each call, and the id names
    // him in the data of others.
    struct Player {
        std::string Id, Token;
    };
    // A login with an empty id makes a new player, and the save that follows gives him his name
    // and trophies. Players get numbers in the order of these calls, which some tests rely on.
    Player Join(const std::string& name, int trophies = 0) {
        const auto answer = game.Handle(Endpoints::LOGIN, "", R"({"D":{"_id":"","PPW":"","PW":"key"}})");
        const Json login = engine::ParseJson(answer.Body).Value;
        const Player player{login["_id"].AsString(), login["AD"]["T"].AsString()};
        // Fits into an int for the largest number used here: 13 * 9,000,000 is 117,000,000.
        const int seconds = SecondsPerTrophy * trophies;
        // The save happens in the future, when there was time to win so much, and the clock goes
        // back by the same amount. Adding instead of setting keeps the skip that a test has made
        // before.
        server::Clock::Skipped += seconds;
        Ask(player, Endpoints::SYNC_PLAYER,
            Json::Object({{"_id", player.Id},
                          {"PD", Json::Object({{"N", name}})},
                          {"P", Json::Object({{"T", trophies}})},
                          {"CV", 12}}));
        server::Clock::Skipped -= seconds;
        return player;
    }
    // The server isn't told from which address this call comes.
    Json Ask(const Player& player, const char* path, const Json& data) {
        // Wraps the data in "D", as the server expects. A refusal by the rules of the game still
        // has status 200, so callers must look into the answer.
        const auto answer = game.Handle(path, player.Token, Json::Object({{"D", data}}).Text());
        EXPECT_EQ(answer.Status, 200) << path << answer.Body;
        return engine::ParseJson(answer.Body).Value;
    }
    // For calls that answer with a plain yes or no. Calls that return a record need another check,
    // like those of JoinTeam and Promote.
    bool IsDone(const Player& player, const char* path, const Json& data) {
        return Ask(player, path, data)["M"].AsString() == "ok";
    }
    // `access`: 0 is open to everybody, 1 only by request, and 2 only by invitation. `need`: trophies to join.
    std::string CreateTeam(const Player& player, int access = 0, int need = 0, const std::string& name = "Foxes") {
        // Returns the id of the new team, or an empty text when the server refuses, as the answer
        // then holds no id.
        const Json setup = Json::Object({{"A", access}, {"R", need}});
        return Ask(player, Endpoints::TEAM_CREATE,
                   Json::Object({{"M", Json::Object({{"TN", name}, {"TE", "emblem-paw"}, {"TS", setup}})}}))["_id"]
            .AsString();
    }
    // Early enough that the founder can have done much for this week's boards.
    std::string CreateTeamYesterday(const Player& player) {
        // The date on which the founder joined is then a day old, although the player himself is
        // younger. Both changes are relative and leave the clock as it was.
        server::Clock::Skipped -= 86400;
        const std::string team = CreateTeam(player);
        server::Clock::Skipped += 86400;
        return team;
    }
    // A successful join answers with the team, so the presence of its id is the sign of success.
    bool JoinTeam(const Player& player, const std::string& team) {
        return Ask(player, Endpoints::TEAM_JOIN, Json::Object({{"_id", team}})).Has("_id");
    }
    // A member who kicks himself leaves the team.
    bool Kick(const Player& player, const std::string& team, const Player& member) {
        return IsDone(player, Endpoints::TEAM_KICK, Json::Object({{"_id", team}, {"MI", member.Id}}));
    }
    // `role`: 0 is the leader, 1 an admin, and 2 a member.
    bool Promote(const Player& player, const std::string& team, const Player& member, int role) {
        const Json record = Json::Object({{"MI", member.Id}, {"MR", role}});
        // A refusal comes as an empty answer, and a success as one that holds something.
        return Ask(player, Endpoints::TEAM_UPDATE_MEMBER, Json::Object({{"TI", team}, {"M", record}})).Size() > 0;
    }
    // An empty `team` asks for the player's own team. When there is none, the result is a record
    // with an empty _id.
    vexa::TeamDTO Team(const Player& player, const std::string& team) {
        return engine::FromJson<vexa::TeamDTO>(Ask(player, Endpoints::TEAM_GET_TEAM, Json::Object({{"_id", team}})));
    }

    // Built anew for each test. The text "key" is the one that the logins send as "PW", so the two
    // must change together.
    server::GameServer game{engine::Files::Data(), "key"};
};

TEST_F(TeamServer, AnInvitationReachesTheFriendOnce) {
    const Player ada = Join("Ada <b>"), ben = Join("Ben");
    // Players have numbers, in the order in which they have joined the game: Ada is 1 and Ben is 2.
    const auto invite = [&](int number) {
        return IsDone(ada, Endpoints::FRIEND_INVITE, Json::Object({{"II", ada.Id}, {"FI", number}}));
    };
    EXPECT_TRUE(invite(2));
    // A repeated invitation is confirmed like the first one, but must not bring a second letter,
    // which the end of the test checks.
    EXPECT_TRUE(invite(2));
    EXPECT_FALSE(invite(1)) << "nobody invites himself";
    EXPECT_FALSE(invite(77)) << "no player has this number";
    const std::string mail = Ask(ben, Endpoints::MAILBOX_PLAYER_GET, Json::Object()).Text();
    // Ada's name was saved as "Ada <b>". The letter has it without the angle brackets.
    const auto first = mail.find("Ada b would like");
    ASSERT_NE(first, mail.npos) << mail;
    // The first "would like" begins 6 letters behind `first`, so a search from 20 letters behind
    // it finds just a second one.
    EXPECT_EQ(mail.find("would like", first + 20), mail.npos);
}

TEST_F(TeamServer, AMailboxKeepsOlderLettersHoweverManyInvitationsCome) {
    const Player ann = Join("Ann");
    const auto mail = [&] { return Ask(ann, Endpoints::MAILBOX_PLAYER_GET, Json::Object()); };
    // A new mailbox may already hold letters. They are the older ones that must survive, so the
    // checks below count from here.
    const std::size_t letters = mail().Size();
    for (int i = 0; i < 40; ++i) {
        const Player guest = Join("Guest " + std::to_string(i));
        for (int time = 0; time < 5; ++time) {
            // Works in each round because the guest has left his former team at the end of the
            // last one: a player can found a team only while he is in none.
            const std::string team = CreateTeam(guest);
            const Json invitation = Json::Object({{"ITI", team}, {"IPI", ann.Id}});
            EXPECT_TRUE(IsDone(guest, Endpoints::TEAM_INVITE, invitation));
            // The same invitation again: confirmed, but no further letter.
            EXPECT_TRUE(IsDone(guest, Endpoints::TEAM_INVITE, invitation));
            EXPECT_TRUE(Kick(guest, team, guest));
        }
        // At most three letters from each sender stay, and a hundred in all.
        EXPECT_EQ(mail().Size(), letters + std::min(100, (i + 1) * 3));
    }
    const Json all = mail();
    // With 100 invitations, the letters at 0 to 99 must name the team, and those from 100 on must
    // not.
    for (std::size_t i = 0; i < all.Size(); ++i)
        EXPECT_EQ(all[i]["H"].AsString().find("Foxes") != std::string::npos, i < all.Size() - letters)
            << i << ": invitations stand first, and behind them the older letters, which are all kept";
}

// Somebody can make up many players at his address, and let them all invite the same player.
TEST_F(TeamServer, ACrowdDoesntHideTheInvitationOfAFriend) {
    // Ann joins first and so has number 1, the one that the invitations name.
    const Player ann = Join("Ann"), ben = Join("Ben");
    const std::string invitation = Json::Object({{"D", Json::Object({{"FI", 1}})}}).Text();
    // Ben invites before the crowd, so a list that kept just the newest would lose him.
    EXPECT_TRUE(IsDone(ben, Endpoints::FRIEND_INVITE, Json::Object({{"FI", 1}})));
    for (int i = 0; i < 110; ++i)
        game.Handle(Endpoints::FRIEND_INVITE, Join("Guest " + std::to_string(i)).Token, invitation, "1.2.3.4");
    const Json inviting = Ask(ann, Endpoints::SOCIAL_GET_FRIENDS, Json::Object())["I"];
    // Of 110 guests at one address, five are shown. Ben's call had no address, so he doesn't use
    // up one of their places.
    EXPECT_EQ(inviting.Size(), 6u) << "five of the crowd, and Ben";
    EXPECT_NE(inviting.Text().find(ben.Id), std::string::npos);
    const Json mail = Ask(ann, Endpoints::MAILBOX_PLAYER_GET, Json::Object());
    EXPECT_NE(mail.Text().find("Ben"), std::string::npos);
    const auto isGuests = [](const Json& letter) { return letter["H"].AsString().find("Guest") != std::string::npos; };
    EXPECT_EQ(std::ranges::count_if(mail.Items(), isGuests), 3) << "a mailbox keeps three letters from one address";
}

TEST_F(TeamServer, ACrowdKeepsNobodyFromApplying) {
    const Player ann = Join("Ann"), ben = Join("Ben"), cem = Join("Cem");
    // Here players can't simply join but must apply, so requests pile up in the team's list.
    const std::string team = CreateTeam(ann, /*access=*/1);
    const Json application = Json::Object({{"TI", team}});
    // Ben applies before the crowd and Cem after it. The first must not be pushed out, and the
    // second must not find the list full.
    EXPECT_TRUE(IsDone(ben, Endpoints::TEAM_APPLY, application));
    // Each address sends 55 requests, five more than it may have in the list: 2 * 50 and the two
    // friends make 102.
    for (const char* home : {"1.2.3.4", "5.6.7.8"})
        for (int i = 0; i < 55; ++i)
            game.Handle(Endpoints::TEAM_APPLY, Join("").Token, Json::Object({{"D", application}}).Text(), home);
    EXPECT_TRUE(IsDone(cem, Endpoints::TEAM_APPLY, application));
    // The optional belongs to a temporary team, but `auto` makes a copy of the list, which stays
    // valid.
    const auto requests = *Team(ann, team).TeamMemberRequests;
    EXPECT_EQ(requests.size(), 102u) << "fifty from each address, as many as a team has members, and Ben and Cem";
    for (const Player& player : {ben, cem})
        EXPECT_EQ(std::ranges::count(requests, player.Id, &vexa::TeamMemberRequestDTO::RequesterId), 1);
    // Three more days with 50 new applicants each would bring the list to 252, far above the 150
    // that it may hold.
    for (int day = 0; day < 3; ++day) {
        server::Clock::Skipped += 86400;
        for (int i = 0; i < 50; ++i)
            game.Handle(Endpoints::TEAM_APPLY, Join("").Token, Json::Object({{"D", application}}).Text(), "1.2.3.4");
    }
    const auto later = *Team(ann, team).TeamMemberRequests;
    EXPECT_EQ(later.size(), 150u) << "a team keeps no more requests";
    // There are three groups: both addresses, and the calls without one, to which Ben and Cem
    // belong. Two requests from each fill the places 0 to 5.
    for (const Player& player : {ben, cem})
        EXPECT_LT(std::ranges::find(later, player.Id, &vexa::TeamMemberRequestDTO::RequesterId) - later.begin(), 6)
            << "the list begins with two requests from each address: those of Ben and Cem, and four of the crowd";
}

TEST_F(TeamServer, TwoAreFriendsWhenBothSaySo) {
    const Player ada = Join("Ada"), ben = Join("Ben"), cem = Join("Cem");
    const auto friends = [&](const Player& player) {
        return engine::FromJson<vexa::FriendsDTO>(Ask(player, Endpoints::SOCIAL_GET_FRIENDS, Json::Object()));
    };
    // Returns how many players the answer names: 1 after a success, and 0 when the other one
    // hasn't invited him.
    const auto add = [&](const Player& player, const Player& other) {
        return Ask(player, Endpoints::SOCIAL_ADD_FRIENDS, Json::Object({{"FI", Json::Array({other.Id})}})).Size();
    };
    EXPECT_EQ(add(ben, ada), 0u) << "Ada hasn't invited Ben";
    EXPECT_TRUE(IsDone(ada, Endpoints::FRIEND_INVITE, Json::Object({{"FI", 2}})));
    // One invitation alone makes nobody a friend. It stands in Ben's `Inviting` list until he
    // answers.
    EXPECT_TRUE(friends(ada).Friends.empty());
    ASSERT_EQ(friends(ben).Inviting.size(), 1u);
    EXPECT_EQ(friends(ben).Inviting[0].Profile->Name, "Ada");
    const auto mail = [&] { return Ask(ben, Endpoints::MAILBOX_PLAYER_GET, Json::Object()).Text(); };
    EXPECT_NE(mail().find("Ada would like"), std::string::npos);
    EXPECT_EQ(add(ben, ada), 1u);
    // Accepting also removes the letter, so that no answered invitation waits in the mailbox.
    EXPECT_EQ(mail().find("Ada would like"), std::string::npos) << "he has answered";
    EXPECT_TRUE(friends(ben).Inviting.empty());
    ASSERT_EQ(friends(ada).Friends.size(), 1u);
    EXPECT_EQ(friends(ada).Friends[0].Id, ben.Id);

    EXPECT_TRUE(IsDone(cem, Endpoints::FRIEND_INVITE, Json::Object({{"FI", 1}})));
    EXPECT_TRUE(IsDone(ada, Endpoints::FRIEND_INVITE, Json::Object({{"FI", 3}})))
        << "Ada accepts Cem's invitation by inviting him";
    // Two invitations that cross are as good as an invitation and its acceptance, without a call
    // to add a friend.
    EXPECT_EQ(friends(cem).Friends.size(), 1u);
    EXPECT_TRUE(IsDone(ada, Endpoints::SOCIAL_REMOVE_FRIENDS, Json::Object({{"FI", Json::Array({ben.Id})}})));
    // Ada has ended the friendship, and it is gone on Ben's side as well. Her friendship with Cem
    // must stay, which the next line checks.
    EXPECT_TRUE(friends(ben).Friends.empty());
    EXPECT_EQ(friends(ada).Friends.size(), 1u);
}

TEST_F(TeamServer, AClosedTeamTakesInPlayersThatAskedOrWereInvited) {
    const Player lea = Join("Lea"), ann = Join("Ann"), ben = Join("Ben", 50), cem = Join("Cem");
    const std::string team = CreateTeam(lea, /*access=*/1);
    const auto apply = [&](const Player& player) {
        return IsDone(player, Endpoints::TEAM_APPLY, Json::Object({{"TI", team}}));
    };
    const auto invite = [&](const Player& leader, const Player& player) {
        return IsDone(leader, Endpoints::TEAM_INVITE, Json::Object({{"ITI", team}, {"IPI", player.Id}}));
    };
    // The empty id asks for the team that the player is in, and the result is empty while he is in
    // none.
    const auto ownTeam = [&](const Player& player) { return Team(player, "")._id; };
    EXPECT_TRUE(apply(ann));
    EXPECT_EQ(ownTeam(ann), "");
    // Ann has already applied, so the invitation completes the pair and she is in at once. Her
    // request must then be gone from the list.
    EXPECT_TRUE(invite(lea, ann));
    EXPECT_EQ(ownTeam(ann), team);
    EXPECT_TRUE(Team(lea, team).TeamMemberRequests->empty());
    EXPECT_FALSE(invite(ann, ben)) << "only leaders and admins may invite";

    // The other order: Ben hasn't applied, so the invitation just waits, and his own application
    // lets him in.
    EXPECT_TRUE(invite(lea, ben));
    EXPECT_EQ(ownTeam(ben), "");
    // "T": 2 asks for teams that take this player, and 1 for teams by their name. "L" is how many he wants at most.
    const Json open = Ask(ben, Endpoints::TEAM_FIND, Json::Object({{"T", 2}, {"PT", 50}, {"L", 100}}));
    EXPECT_NE(open.Text().find(team), std::string::npos) << "a player finds a closed team that has invited him";
    EXPECT_TRUE(apply(ben));
    EXPECT_EQ(ownTeam(ben), team);
    // How often `text` stands in the player's letters.
    const auto letters = [&](const Player& player, std::string_view text) {
        const std::string mail = Ask(player, Endpoints::MAILBOX_PLAYER_GET, Json::Object()).Text();
        int count = 0;
        // Goes on behind each hit, so hits don't overlap. With the last position at npos, the loop
        // ends.
        for (std::size_t at = 0; (at = mail.find(text, at)) != mail.npos; at += text.size()) ++count;
        return count;
    };
    EXPECT_EQ(letters(ann, "taken you in"), 1);
    EXPECT_TRUE(Kick(ann, team, ann)) << "a member may leave";
    // Both halves are needed again, in this order: her membership has ended, and the earlier
    // invitation was used up.
    EXPECT_TRUE(apply(ann) && invite(lea, ann));
    // The second time she is taken in brings a second letter, although player and team are the
    // same.
    EXPECT_EQ(letters(ann, "taken you in"), 2);

    EXPECT_TRUE(apply(cem));
    EXPECT_TRUE(IsDone(lea, Endpoints::TEAM_DECLINE, Json::Object({{"_id", team}, {"MI", cem.Id}})));
    EXPECT_TRUE(Team(lea, team).TeamMemberRequests->empty());
    // Declining removes the request and gives no right to join.
    EXPECT_FALSE(JoinTeam(cem, team));

    // A declined player may apply again. This request ends in another way: Cem founds a team of
    // his own.
    EXPECT_TRUE(apply(cem));
    EXPECT_NE(CreateTeam(cem), "");
    EXPECT_TRUE(Team(lea, team).TeamMemberRequests->empty()) << "a player who founds a team no longer asks for another";
}

TEST_F(TeamServer, TheTeamThatInvitedAPlayerLastStandsFirstInHisList) {
    const Player lea = Join("Lea"), ben = Join("Ben");
    const std::string team = CreateTeam(lea);
    const auto first = [&] {
        return Ask(ben, Endpoints::TEAM_FIND, Json::Object({{"T", 2}, {"L", 5}}))["T"][0]["_id"].AsString();
    };
    // A team without trophies is far down at first. That makes its rise below the work of the
    // invitation.
    EXPECT_NE(first(), team) << "the teams that the server has made up have more trophies";
    EXPECT_TRUE(IsDone(lea, Endpoints::TEAM_INVITE, Json::Object({{"ITI", team}, {"IPI", ben.Id}})));
    EXPECT_EQ(first(), team);
    const Player mia = Join("Mia");
    const std::string newest = CreateTeam(mia);
    EXPECT_TRUE(IsDone(mia, Endpoints::TEAM_INVITE, Json::Object({{"ITI", newest}, {"IPI", ben.Id}})));
    // Now two teams have invited Ben, and the later one stands first.
    EXPECT_EQ(first(), newest);
    // The older invitation is still good, though a newer one stands above it.
    EXPECT_TRUE(JoinTeam(ben, team));
}

TEST_F(TeamServer, InvitationsFillOnlyHalfOfTheListOfTeams) {
    const Player ben = Join("Ben");
    const auto suggested = [&] { return Ask(ben, Endpoints::TEAM_FIND, Json::Object({{"T", 2}, {"L", 10}}))["T"]; };
    const std::string best = suggested()[0]["_id"].AsString();
    for (int i = 0; i < 10; ++i) {
        const Player guest = Join("Guest");
        // The guest founds his team while the data of his call is being put together, so the id is
        // ready when the invitation is sent.
        EXPECT_TRUE(IsDone(guest, Endpoints::TEAM_INVITE, Json::Object({{"ITI", CreateTeam(guest)}, {"IPI", ben.Id}})));
    }
    // Ten teams have invited Ben, but they fill places 0 to 4 of the ten. What was best before now
    // follows at place 5.
    EXPECT_EQ(suggested()[5]["_id"].AsString(), best);
}

TEST_F(TeamServer, ManyInvitationsFromOneAddressDontHideAnother) {
    const Player ben = Join("Ben");
    const auto ask = [&](const Player& player, const char* path, const Json& data, const char* home) {
        const std::string body = Json::Object({{"D", data}}).Text();
        return engine::ParseJson(game.Handle(path, player.Token, body, home).Body).Value;
    };
    const auto invite = [&](const char* name, const char* home) {
        const Player leader = Join("Leader");
        // Such a team is open to invited players only, so Ben finds it because of its invitation
        // and not because of its rank.
        const Json wish = Json::Object({{"TN", name}, {"TS", Json::Object({{"A", 2}})}});
        const Json team = ask(leader, Endpoints::TEAM_CREATE, Json::Object({{"M", wish}}), home);
        ask(leader, Endpoints::TEAM_INVITE, Json::Object({{"ITI", team["_id"]}, {"IPI", ben.Id}}), home);
    };
    invite("Foxes", "5.6.7.8");
    // The twenty invitations are newer than the one from Foxes. If age alone decided, they would
    // fill the list of 20.
    for (int i = 0; i < 20; ++i) invite("Spam", "1.2.3.4");
    const Json found = ask(ben, Endpoints::TEAM_FIND, Json::Object({{"T", 2}, {"L", 20}}), "9.9.9.9");
    const auto seen = [&](const char* name) {
        return std::ranges::count(found["T"].Items(), name, [](const Json& team) { return team["TN"].AsString(); });
    };
    EXPECT_EQ(seen("Foxes"), 1);
    // Of the twenty teams from one address, three are shown, which leaves room for the others.
    EXPECT_EQ(seen("Spam"), 3);
}

TEST_F(TeamServer, ListsShowOthersOnlyThreeTeamsFromOneAddress) {
    const Player ben = Join("Ben");
    constexpr int founded = 20;
    for (int i = 0; i < founded; ++i) {
        // Winning so many takes 117,000,000 seconds at this pace, and Join moves the clock for
        // that long. So these teams lead the lists, and only the limit for an address can keep
        // them out.
        const Player guest = Join("Guest", 9'000'000);  // more trophies than any made-up team has
        const std::string body = R"({"D":{"M":{"TN":"Spam","TE":"emblem-paw"}}})";
        ASSERT_EQ(game.Handle(Endpoints::TEAM_CREATE, guest.Token, body, "1.2.3.4").Status, 200);
    }
    // The same rule must hold for the suggested teams and for the ranking, so both calls get the
    // same data.
    for (const char* path : {Endpoints::TEAM_FIND, Endpoints::TEAM_TOP}) {
        const auto seen = [&](const char* address) {
            const std::string body = R"({"D":{"T":2,"L":20}})";
            const Json teams = engine::ParseJson(game.Handle(path, ben.Token, body, address).Body).Value;
            return std::ranges::count(teams["T"].Items(), "Spam",
                                      [](const Json& team) { return team["TN"].AsString(); });
        };
        EXPECT_EQ(seen("5.6.7.8"), 3) << path;
        EXPECT_EQ(seen("1.2.3.4"), founded) << path << ": a school sees all teams that were founded there";
    }
}

TEST_F(TeamServer, ACrowdFillsOnlyATeamThatWasFoundedAtItsAddress) {
    const std::string founded = R"({"D":{"M":{"TN":"Foxes","TE":"emblem-paw"}}})";
    for (const char* home : {"5.6.7.8", "1.2.3.4"}) {
        const Player ann = Join("Ann");
        const std::string answer = game.Handle(Endpoints::TEAM_CREATE, ann.Token, founded, home).Body;
        const std::string team = engine::ParseJson(answer).Value["_id"].AsString();
        const std::string body = R"({"D":{"_id":")" + team + R"("}})";
        // As many guests as a team can hold, which is more than the free places, since the founder
        // has one already.
        for (int i = 0; i < server::Teams::Capacity; ++i)
            game.Handle(Endpoints::TEAM_JOIN, Join("Guest").Token, body, "1.2.3.4");
        // Compares the text. Two `const char*` would be compared by their addresses.
        const bool isFoundedThere = std::string_view(home) == "1.2.3.4";
        // In a team from elsewhere, a crowd gets half of the free places, rounded up: 25 of 49.
        EXPECT_EQ(Team(ann, team).TeamMembers.size(), isFoundedThere ? 50u : 26u);
        // Ben calls from no known address, so just a full team can refuse him: the one with 50
        // members does, and the one with 26 doesn't.
        EXPECT_EQ(JoinTeam(Join("Ben"), team), !isFoundedThere);
    }
}

TEST_F(TeamServer, ACrowdTakesHalfOfTheFreePlacesOrFive) {
    // Sends a crowd from one address into the team and returns how many members it has then. Ben
    // asks from outside, so the count doesn't depend on a membership.
    const auto sizeAfterCrowd = [&](const std::string& team) {
        server::Clock::Skipped += 3600;  // without a pause, so many newcomers would be refused
        const std::string body = R"({"D":{"_id":")" + team + R"("}})";
        for (int i = 0; i < server::Teams::Capacity; ++i)
            game.Handle(Endpoints::TEAM_JOIN, Join("Guest").Token, body, "1.2.3.4");
        return Team(Join("Ben"), team).TeamMembers.size();
    };
    // With the founder, 30 members leave 20 free places, and 45 members leave 5.
    for (const auto& [friends, all] : {std::pair(29, 40u), std::pair(44, 50u)}) {
        const std::string team = CreateTeam(Join("Ann"));
        // These friends come without an address, so the share for one address doesn't stop them.
        for (int i = 0; i < friends; ++i) ASSERT_TRUE(JoinTeam(Join("Friend"), team));
        // With 20 free places, half is 10 and makes 40. With 5 free places, half would be 3, but
        // the five that may join in any case make 50.
        EXPECT_EQ(sizeAfterCrowd(team), all) << "five may always join, like a family";
    }
    // The best team that the server has made up.
    const Json best = Ask(Join("Ben"), Endpoints::TEAM_FIND, Json::Object({{"T", 2}, {"L", 1}}))["T"][0];
    const std::size_t people = best["TM"].Size();
    // Half of the free places, rounded up: 31 people would leave 19, of which 10 are taken. This
    // needs at least nine free places, as with fewer the minimum of five would be more than the
    // half.
    EXPECT_EQ(sizeAfterCrowd(best["_id"].AsString()), people + (server::Teams::Capacity - people + 1) / 2);
}

// The leader lets the friends in, at an address that has changed since he founded the team. If they all counted for his
// address, only two of them would make the work on the boards grow.
TEST_F(TeamServer, ANewMemberCountsForHisOwnHome) {
    constexpr int Friends = 9;
    const auto ask = [&](const Player& player, const char* path, const Json& data, const std::string& home) {
        const std::string body = Json::Object({{"D", data}}).Text();
        return engine::ParseJson(game.Handle(path, player.Token, body, home).Body).Value;
    };
    const Player ann = Join("Ann");
    const Json wish = Json::Object({{"TN", "Foxes"}, {"TS", Json::Object({{"A", 1}})}});
    // The team takes players by request, so it is Ann's call below that lets them in, and the
    // server sees her address at that moment.
    const Json team = ask(ann, Endpoints::TEAM_CREATE, Json::Object({{"M", wish}}), "1.2.3.4")["_id"];
    // What the first task asks for grows with the number of members that count, so it serves as
    // their measure.
    const auto work = [&] { return Team(ann, team.AsString()).TeamCollaboration->Boards[0].Tasks[0].Requirement; };
    const int alone = work();
    for (int i = 0; i < Friends; ++i) {
        const Player each = Join("Friend");
        ask(each, Endpoints::TEAM_APPLY, Json::Object({{"TI", team}}), "5.6.7." + std::to_string(i));
        ask(ann, Endpoints::TEAM_INVITE, Json::Object({{"ITI", team}, {"IPI", each.Id}}), "9.9.9.9");
    }
    // The friends count from the next boards on, so the clock must move before the work is read.
    server::Clock::Skipped += Week;
    // Nine friends and Ann make ten times the work of one. If Ann's address counted, it would be
    // less.
    EXPECT_EQ(work(), alone * (Friends + 1));
}

TEST_F(TeamServer, OnlySomeOfACrowdCountForTheTrophiesAndTheWorkOfATeam) {
    constexpr int Ranked = 10, Counted = 2, Crowd = 20;  // of the crowd, 10 count for the trophies and 2 for the work
    const Player ann = Join("Ann");
    const std::string team = CreateTeam(ann), wish = R"({"D":{"_id":")" + team + R"("}})";
    const auto work = [&] { return Team(ann, team).TeamCollaboration->Boards[0].Tasks[0].Requirement; };
    const int alone = work();
    std::string password;
    Player last;
    // Logs `last` in and stores the id, token and password that come back. The call brings an
    // address, unlike Join, and that is what the limits count by.
    const auto logIn = [&] {
        const Json login = Json::Object({{"_id", last.Id}, {"PPW", password}, {"PW", "key"}});
        const auto answer = game.Handle(Endpoints::LOGIN, "", Json::Object({{"D", login}}).Text(), "1.2.3.4");
        const Json record = engine::ParseJson(answer.Body).Value;
        // `login` was built from the old values before this, so they can be replaced now.
        last = {record["_id"].AsString(), record["AD"]["T"].AsString()};
        password = record["A"]["PW"].AsString();
    };
    const auto save = [&](int trophies) {
        // Sent through Ask and so without an address. The guest counts by the one of his login and
        // his join.
        Ask(last, Endpoints::SYNC_PLAYER, Json::Object({{"_id", last.Id}, {"P", Json::Object({{"T", trophies}})}}));
    };
    for (int i = 0; i < Crowd; ++i) {
        // The empty id asks for a new player, whatever `password` still holds from the guest
        // before.
        last = {};
        logIn();
        save(100);
        EXPECT_EQ(game.Handle(Endpoints::TEAM_JOIN, last.Token, wish, "1.2.3.4").Status, 200);
        save(1000);  // what a member wins counts for the team, too
    }
    EXPECT_EQ(Team(ann, team).TeamMembers.size(), Crowd + 1);
    // Ann has no trophies. The guests joined with 100 and won the rest later, so 10 * 1000 shows
    // that members' later saves reach the sum of the team.
    EXPECT_EQ(Team(ann, team).TeamTrophies, Ranked * 1000);
    server::Clock::Skipped += Week;
    // Two of the crowd and Ann make three times the work of one.
    EXPECT_EQ(work(), alone * (Counted + 1));
    server::Clock::Skipped += 30 * 86400;
    // `last` is still the twentieth guest, who didn't count so far.
    logIn();
    EXPECT_EQ(Team(ann, team).TeamTrophies, (Ranked + 1) * 1000)
        << "after a month, more players from the same address may count: this login adds the eleventh";
    // He leaves, and his 1000 trophies go with him, so the sum is that of ten again.
    Kick(last, team, last);
    EXPECT_EQ(Team(ann, team).TeamTrophies, Ranked * 1000);
    // A server mends its database when it starts. That must not change the trophies.
    const server::GameServer again(engine::Files::Data(), "key");
    EXPECT_EQ(Team(ann, team).TeamTrophies, Ranked * 1000);
}

// Players may bring trophies from elsewhere. Of several newcomers from one address, only the first counts at once.
TEST_F(TeamServer, BroughtTrophiesOfFurtherNewcomersCountForTheTeamAfterADay) {
    constexpr int Brought = 25000;
    const Player ann = Join("Ann");
    const std::string team = CreateTeam(ann);
    // Logs in the player whose record is `known`. A record with an empty id makes a new one, and
    // later calls with the full record log the same player in again.
    const auto logIn = [&](const char* home, const Json& known) {
        const Json login = Json::Object({{"_id", known["_id"]}, {"PPW", known["A"]["PW"]}, {"PW", "key"}});
        return engine::ParseJson(game.Handle(Endpoints::LOGIN, "", Json::Object({{"D", login}}).Text(), home).Body)
            .Value;
    };
    // Brings one newcomer with his trophies into the team, who either joins and then saves, or
    // saves and then joins. Both orders must lead to the same sum.
    const auto come = [&](const char* home, bool joinsFirst) {
        const Json record = logIn(home, Json::Object({{"_id", ""}}));
        const Player guest{record["_id"].AsString(), record["AD"]["T"].AsString()};
        if (joinsFirst) JoinTeam(guest, team);
        const Json won = Json::Object({{"_id", guest.Id}, {"P", Json::Object({{"T", Brought}})}});
        for (int i = 0; i < 2; ++i)  // a game saves again and again: that must not change what counts
            game.Handle(Endpoints::SYNC_PLAYER, guest.Token, Json::Object({{"D", won}}).Text(), home);
        if (!joinsFirst) JoinTeam(guest, team);
        logIn(home, record);  // another login must not change what counts, either
    };
    for (int i = 0; i < 5; ++i) come("1.2.3.4", i % 2 == 0);
    // Guests 0, 2 and 4 join first, and 1 and 3 save first. All five are members, but the trophies
    // of one are counted: 25000.
    EXPECT_EQ(Team(ann, team).TeamTrophies, Brought);
    come("5.6.7.8", /*joinsFirst=*/true);
    EXPECT_EQ(Team(ann, team).TeamTrophies, 2 * Brought) << "the first newcomer from another address counts, too";
    server::Clock::Skipped += 86400;
    // The server's regular work is started by hand, after the clock has moved and before the sum
    // is read.
    game.Tidy();
    EXPECT_EQ(Team(ann, team).TeamTrophies, 6 * Brought) << "now all six newcomers count";
}

TEST_F(TeamServer, AfterThreeRemovalsAnAddressNeedsAnInvitation) {
    const Player ann = Join("Ann");
    const std::string team = CreateTeam(ann), wish = R"({"D":{"_id":")" + team + R"("}})";
    Player guest;
    // Lets the current guest try to join from `home`, and tells whether the team is in the answer.
    const auto comes = [&](const char* home) {
        const std::string answer = game.Handle(Endpoints::TEAM_JOIN, guest.Token, wish, home).Body;
        return engine::ParseJson(answer).Value.Has("_id");
    };
    int came = 0;
    for (int i = 0; i < 10; ++i) {
        guest = Join("Guest");
        // A refused guest stays outside, so there is nobody to remove, and the count stays.
        if (!comes("1.2.3.4")) continue;
        ++came;
        EXPECT_TRUE(Kick(ann, team, guest));
    }
    // The first three come in and are removed. The other seven are refused.
    EXPECT_EQ(came, 3);
    // `guest` is now the tenth, who was refused a moment ago. The leader's invitation counts more
    // than the removals.
    EXPECT_TRUE(IsDone(ann, Endpoints::TEAM_INVITE, Json::Object({{"ITI", team}, {"IPI", guest.Id}})));
    EXPECT_TRUE(comes("1.2.3.4"));
    guest = Join("Ben");
    // Another address is free of these removals and needs no invitation.
    EXPECT_TRUE(comes("5.6.7.8"));
}

TEST_F(TeamServer, AMemberWhoLeavesIsNoLongerListedOnTheBoards) {
    const Player ann = Join("Ann");
    const std::string team = CreateTeam(ann);
    const auto first = [&] { return Team(ann, team).TeamCollaboration->Boards[0].Tasks[0]; };
    // The id is read now and used two weeks later. It still names the first task then.
    const Json work = Json::Array({Json::Object({{"ID", first().Id}, {"A", 1}})});
    const Json done = Json::Object({{"TI", team}, {"T", work}});
    std::vector<Player> guests;
    // emplace_back returns the new element, so the guest is stored and joins in one step.
    for (int i = 0; i < 3; ++i) ASSERT_TRUE(JoinTeam(guests.emplace_back(Join("Guest")), team));
    server::Clock::Skipped += 2 * Week;  // when a newcomer leaves, his work is deleted
    Ask(ann, Endpoints::BOARD_UPDATE_TASK, done);
    for (const Player& guest : guests) {
        Ask(guest, Endpoints::BOARD_UPDATE_TASK, done);
        // Ann and the one guest who is there now: those who came before him have left the list.
        EXPECT_EQ(first().Participants.size(), 2u);
        Kick(guest, team, guest);
    }
    EXPECT_EQ(first().Participants.size(), 1u);
    // One unit from Ann and one from each of the three guests. They were members for two weeks, so
    // their work stays when they go.
    EXPECT_EQ(first().Amount, 4) << "the work of those who have left still counts";
}

TEST_F(TeamServer, WorkOfANewcomerWhoSoonLeavesDoesntCount) {
    const Player ann = Join("Ann"), founder = Join("Eve");
    const std::string team = CreateTeam(ann);
    // Claims 1e9 for every task on every board and returns how many boards are cleared by it. The
    // server believes as much as the time as a member allows.
    const auto clear = [&](const Player& player, const std::string& id) {
        Json work = Json::Array();
        // Must have a name: a loop over a part of a temporary team would read boards that are
        // already gone.
        const vexa::TeamDTO before = Team(player, id);
        for (const auto& board : before.TeamCollaboration->Boards)
            for (const auto& task : board.Tasks) work.Add(Json::Object({{"ID", task.Id}, {"A", 1e9}}));
        Ask(player, Endpoints::BOARD_UPDATE_TASK, Json::Object({{"TI", id}, {"T", work}}));
        return Team(player, id).TeamCollaboration->BoardsCleared;
    };
    EXPECT_EQ(clear(founder, CreateTeam(founder, 0, 0, "Others")), 0) << "a founder can't have driven so much yet";
    // Once the leader removes the guest, and once he leaves himself. The work must vanish in both
    // cases.
    for (const bool isRemoved : {true, false}) {
        const Player guest = Join("Guest");
        ASSERT_TRUE(JoinTeam(guest, team));
        EXPECT_EQ(clear(guest, team), 0) << "nobody can have driven so much yet";
        const std::int64_t now = server::Clock::Now(), monday = server::TeamBoards::WeekOf(now) + Week;
        // Goes to the first minute of the next week. There the newcomer counts, but has had 60
        // seconds.
        server::Clock::Skipped += monday + 60 - now;
        EXPECT_EQ(clear(guest, team), 0) << "nor in the first minute of the next week";
        server::Clock::Skipped += 86400;
        // After a day as much is believable as the three boards ask for.
        EXPECT_EQ(clear(guest, team), 3);
        EXPECT_TRUE(Kick(isRemoved ? ann : guest, team, guest));
        // He goes before he has been a member for long, so the boards are as if he hadn't come.
        EXPECT_EQ(Team(ann, team).TeamCollaboration->BoardsCleared, 0);
    }
    server::Clock::Skipped += Week;
    // Cleared boards would have raised the tier of the next ones, which tests further down show.
    // Here nothing is left that could raise it.
    EXPECT_EQ(Team(ann, team).TeamCollaboration->TeamBoardTier, 0) << "the next boards are no harder";
}

TEST_F(TeamServer, AMemberSentAwayTakesPartElsewhereThisWeek) {
    const Player ann = Join("Ann"), eve = Join("Eve"), ben = Join("Ben");
    const std::string team = CreateTeam(ann), trap = CreateTeam(eve, 0, 0, "Trap");
    // Lets Ben do one unit of the first task and tells whether it shows. A true result leaves the
    // amount above 0, so a second use means something only when the work has been deleted in
    // between.
    const auto isCounted = [&] {
        const std::string id = Team(ann, team).TeamCollaboration->Boards[0].Tasks[0].Id;
        const Json work = Json::Array({Json::Object({{"ID", id}, {"A", 1}})});
        Ask(ben, Endpoints::BOARD_UPDATE_TASK, Json::Object({{"TI", team}, {"T", work}}));
        return Team(ann, team).TeamCollaboration->Boards[0].Tasks[0].Amount > 0;
    };
    ASSERT_TRUE(JoinTeam(ben, trap));
    // Eve removes him: he hasn't left by his own will, so his work counts in the next team at
    // once.
    ASSERT_TRUE(Kick(eve, trap, ben));
    ASSERT_TRUE(JoinTeam(ben, team));
    EXPECT_TRUE(isCounted());
    ASSERT_TRUE(Kick(ben, team, ben));  // this also deletes his work: the task is at 0 again
    ASSERT_TRUE(JoinTeam(ben, team));
    // This time he left himself. The amount stays at 0 because his new unit isn't taken.
    EXPECT_FALSE(isCounted()) << "a player who has left a team himself must wait for the next boards";
}

TEST_F(TeamServer, ManyTeamsOfOneNameDontHideTheFirst) {
    const std::string team = CreateTeam(Join("Ann"), 0, 0, "Night Owls");
    // With 30 more teams of the same name and a list of 20, the first one could fall off the end.
    for (int i = 0; i < 30; ++i)
        game.Handle(Endpoints::TEAM_CREATE, Join("Guest").Token, R"({"D":{"M":{"TN":"Night Owls"}}})", "1.2.3.4");
    // Written in small letters, while the team is called "Night Owls": the search must not mind.
    const std::string wish = R"({"D":{"T":1,"TN":"night owls","L":20}})";
    const std::string found = game.Handle(Endpoints::TEAM_FIND, Join("Ben").Token, wish, "5.6.7.8").Body;
    EXPECT_NE(found.find(team), std::string::npos);
}

TEST_F(TeamServer, SuggestsNoTeamThatIsFull) {
    const Player ben = Join("Ben");
    const auto suggested = [&] { return Ask(ben, Endpoints::TEAM_FIND, Json::Object({{"T", 2}, {"L", 20}}))["T"]; };
    const std::string best = suggested()[0]["_id"].AsString();
    // The condition does the work: guests join until one is refused because the team is full.
    while (JoinTeam(Join("Guest"), best)) {
    }
    // Searches with the quotation marks, so that a longer id which contains this one isn't
    // mistaken for it.
    EXPECT_EQ(suggested().Text().find('"' + best + '"'), std::string::npos);
    // Another team fills the gap, so the list is as long as was asked for.
    EXPECT_EQ(suggested().Size(), 20u);
}

TEST_F(TeamServer, ComingAndGoingDoesntPushMessagesOutOfTheChat) {
    const Player ann = Join("Ann"), guest = Join("Guest");
    const std::string team = CreateTeam(ann);
    EXPECT_TRUE(IsDone(ann, Endpoints::CHAT_SEND_MESSAGE,
                       Json::Object({{"TI", team}, {"MD", Json::Object({{"M", "hello"}})}})));
    const auto come = [&](const char* address) {
        const std::string body = Json::Object({{"D", Json::Object({{"_id", team}})}}).Text();
        // The guest leaves only after he has come in, and a refused join ends the loop below. The
        // limit of 1000 there makes the test end even if nobody is refused.
        return game.Handle(Endpoints::TEAM_JOIN, guest.Token, body, address).Body.find("TN") != std::string::npos &&
               Kick(guest, team, guest);
    };
    int times = 0;
    while (times < 1000 && come("1.2.3.4")) ++times;
    EXPECT_EQ(times, 100) << "enough for fifty members from one address who all leave and come back";
    const Json chat = Ask(ann, Endpoints::CHAT_GET_CHAT, Json::Object({{"TI", team}}));
    EXPECT_EQ(chat["CM"].Size(), 1u);
    // Of a hundred visits, the chat tells one coming and one leaving, so the message from Ann
    // keeps its place.
    EXPECT_EQ(chat["CE"].Size(), 3u) << "Ann has joined, and the guest has joined and left";
}

TEST_F(TeamServer, WritingAllTheTimeDoesntPushMessagesOutOfTheChat) {
    const Player ann = Join("Ann"), ben = Join("Ben"), cem = Join("Cem");
    const std::string team = CreateTeam(ann);
    for (const Player& each : {ben, cem}) ASSERT_TRUE(JoinTeam(each, team));
    // Sends one message from the given address and tells whether the server took it.
    const auto say = [&](const Player& player, const char* text, const char* address) {
        const Json line = Json::Object({{"TI", team}, {"MD", Json::Object({{"M", text}})}});
        const std::string body = Json::Object({{"D", line}}).Text();
        return game.Handle(Endpoints::CHAT_SEND_MESSAGE, player.Token, body, address).Body.find("ok") !=
               std::string::npos;
    };
    ASSERT_TRUE(say(ann, "hello", "1.2.3.4"));
    // Each step of 31 seconds begins a new window for both writers. From 0 up to 2387 there are 78
    // steps with 30 messages, so at most 2340 can be said.
    int said = 0;
    // In 30 seconds, a player may write 15 messages.
    for (; server::Clock::Skipped < 2400; server::Clock::Skipped += 31)
        for (int i = 0; i < 15; ++i)
            for (const Player& each : {ben, cem}) said += say(each, "spam", "5.6.7.8");
    ASSERT_GT(said, 1000);
    const std::string chat = Ask(ann, Endpoints::CHAT_GET_CHAT, Json::Object({{"TI", team}})).Text();
    // Ann's single message is the oldest, and it must survive more than a thousand that came after
    // it.
    EXPECT_NE(chat.find("hello"), std::string::npos);

    // The last step of the loop has moved the clock past the window, so counting begins afresh.
    // Three players with 15 each would make 45.
    int together = 0;
    for (const Player& each : {ann, ben, cem})
        for (int i = 0; i < 15; ++i) together += say(each, "spam", "5.6.7.8");
    EXPECT_EQ(together, 30) << "the limit for one address";
}

TEST_F(TeamServer, AnAddressMayJoinMadeUpTeamsOnlySoOften) {
    const Player ann = Join("Ann");
    const Json teams = Ask(ann, Endpoints::TEAM_FIND, Json::Object({{"T", 2}, {"L", 10}}))["T"];
    // Joins a team and leaves it at once, so the same player can try the next one. Leaving happens
    // only after a successful join.
    const auto come = [&](const Json& team, const char* address) {
        const std::string body = Json::Object({{"D", Json::Object({{"_id", team["_id"]}})}}).Text();
        return game.Handle(Endpoints::TEAM_JOIN, ann.Token, body, address).Body.find("TN") != std::string::npos &&
               Kick(ann, team["_id"].AsString(), ann);
    };
    int times = 0;
    // Ten teams with 50 tries each are 500 tries. If the limit held for each team alone, more than
    // 200 would succeed.
    for (const Json& team : teams.Items())
        for (int i = 0; i < 50; ++i) times += come(team, "1.2.3.4");
    EXPECT_EQ(times, 200) << "the limit for one address, in all made-up teams together";
    // The same player succeeds from another address, so it is the address that has used up its
    // share, and not Ann.
    EXPECT_TRUE(come(teams[9], "5.6.7.8"));
}

// Works below the server, on a Call over its own Stores, because a count that is taken twice
// wouldn't show in an answer.
TEST(Call, CountsEachJoinOnce) {
    const std::filesystem::path folder = engine::Files::Data();
    // No fixture has prepared the folder here, so it must exist before the databases are opened in
    // it.
    std::filesystem::create_directories(folder);
    server::Stores kept(folder, folder / "game.sqlite", folder / "copy.sqlite");
    const Json nothing;
    const server::Call call{kept, "ann", nothing, "1.2.3.4"};
    const std::string madeUp = kept.People.Teams().front().Id, founded = "team";
    // Asking is what uses up the share, for a made-up team as well as for one with an id like
    // those of players' teams.
    EXPECT_TRUE(call.MayJoin(madeUp));
    EXPECT_TRUE(call.MayJoin(founded));
    // Counts what is left for this address by using it up. Two of 5000 are gone: if one question
    // took two, less would be left.
    int left = 0;
    while (kept.Dealings.Take(call.Address, server::Clock::Now())) ++left;
    EXPECT_EQ(left, 5000 - 2);
}

TEST_F(TeamServer, LetsInOnlyPlayersThatTheTeamTakes) {
    const Player ann = Join("Ann", 500);
    const std::string open = CreateTeam(ann, /*access=*/0, /*need=*/100);
    ASSERT_FALSE(open.empty());
    EXPECT_EQ(CreateTeam(ann), "") << "one team for each player";
    // 99 and 100 lie on both sides of the border: the number that the team asks for is itself
    // enough.
    const Player weak = Join("Ben", 99), strong = Join("Cem", 100);
    EXPECT_FALSE(JoinTeam(weak, open));
    EXPECT_TRUE(JoinTeam(strong, open));
    // Joining again as a member is confirmed and not refused.
    EXPECT_TRUE(JoinTeam(strong, open)) << "the first answer may have been lost";

    const Player dan = Join("Dan"), eve = Join("Eve");
    const std::string closed = CreateTeam(dan, /*access=*/1);
    EXPECT_FALSE(JoinTeam(eve, closed));
    EXPECT_TRUE(IsDone(eve, Endpoints::TEAM_APPLY, Json::Object({{"TI", closed}})));
    EXPECT_EQ(Team(dan, closed).TeamMemberRequests->size(), 1u);
    // The leader sees the requests. Eve, who isn't a member, gets a record without that list, not
    // one with an empty list.
    EXPECT_FALSE(Team(eve, closed).TeamMemberRequests.has_value());
    const Json invitation = Json::Object({{"ITI", closed}, {"IPI", eve.Id}});
    EXPECT_FALSE(IsDone(eve, Endpoints::TEAM_INVITE, invitation)) << "nobody invites himself";
    EXPECT_FALSE(JoinTeam(eve, closed)) << "the leader hasn't answered her request";

    const Player leader = Join("Lea");
    const std::string full = CreateTeam(leader, 0, 0, "Crowd");
    // 49 drivers and the leader make 50, so each of these joins must still succeed.
    for (int i = 1; i < 50; ++i) EXPECT_TRUE(JoinTeam(Join("Driver"), full));
    // This team asks for no trophies, so Ben's 99 aren't the reason: it is full.
    EXPECT_FALSE(JoinTeam(weak, full));
    EXPECT_EQ(Team(weak, full).TeamMembers.size(), 50u);
}

TEST_F(TeamServer, GivesEachRoleItsRights) {
    const Player leader = Join("Lea"), admin = Join("Ada"), other = Join("Oli"), member = Join("Max"),
                 guest = Join("Gus");
    const std::string team = CreateTeam(leader);
    // The order of joining matters below: Ada comes before Oli, and both become admins.
    for (const Player& player : {admin, other, member}) ASSERT_TRUE(JoinTeam(player, team));
    EXPECT_FALSE(Promote(admin, team, admin, 1));
    EXPECT_TRUE(Promote(leader, team, admin, 1));
    EXPECT_TRUE(Promote(leader, team, other, 1));
    // The role of the leader can't be given away while he is there. It passes on when he leaves.
    EXPECT_FALSE(Promote(leader, team, member, 0)) << "there is one leader";
    EXPECT_FALSE(Kick(member, team, admin));
    EXPECT_FALSE(Kick(guest, team, member));
    EXPECT_FALSE(Kick(admin, team, leader));
    // An admin can remove neither the leader nor another admin, but a plain member, as is shown
    // further down.
    EXPECT_FALSE(Kick(admin, team, other));
    const Json renamed = Json::Object({{"_id", team}, {"TN", "Wolves"}, {"TS", Json::Object({{"A", 2}})}});
    // The same change is refused for an admin and done for the leader, so the cause is the role
    // and not the data.
    EXPECT_FALSE(IsDone(admin, Endpoints::TEAM_UPDATE, renamed));
    EXPECT_TRUE(IsDone(leader, Endpoints::TEAM_UPDATE, renamed));
    EXPECT_EQ(Team(leader, team).TeamName, "Wolves");
    EXPECT_TRUE(Kick(admin, team, member));
    EXPECT_EQ(Team(leader, team).TeamMembers.size(), 3u);

    EXPECT_TRUE(Kick(leader, team, leader)) << "the leader may leave";
    // Ada takes over: she and Oli have the same role, and she joined first. The leader stands at
    // the front of the list.
    EXPECT_EQ(Team(guest, team).TeamMembers.front().MemberId, admin.Id);
    EXPECT_EQ(Team(guest, team).TeamMembers.front().MemberRole, vexa::TeamRoles::Leader);
    // The call that was refused when both were admins works now that Ada leads.
    EXPECT_TRUE(Kick(admin, team, other));
    EXPECT_TRUE(Kick(admin, team, admin));
    EXPECT_EQ(Team(guest, team)._id, "") << "a team without members is gone";
}

TEST_F(TeamServer, WhenTheLeaderLeavesTheMemberWhoCameFirstLeads) {
    const Player ann = Join("Ann"), ben = Join("Ben"), eve = Join("Eve");
    const std::string other = CreateTeam(ben), team = CreateTeam(ann);
    // Ben can join Ann's team only after he has left his own. That is also why his work doesn't
    // count this week.
    ASSERT_TRUE(Kick(ben, other, ben));
    ASSERT_TRUE(JoinTeam(ben, team));  // for the boards he counts only from next week, but for the lead from now
    ASSERT_TRUE(JoinTeam(eve, team));
    ASSERT_TRUE(Kick(ann, team, ann));
    // Eve's work would count earlier than Ben's, but he joined before her, and that decides.
    EXPECT_EQ(Team(ben, team).TeamMembers.front().MemberId, ben.Id);
}

TEST_F(TeamServer, TellsEachMessageOnceAndUnderItsOwnName) {
    const Player ann = Join("Ann"), ben = Join("Ben"), spy = Join("Spy");
    const std::string team = CreateTeam(ann);
    ASSERT_TRUE(JoinTeam(ben, team));
    const auto say = [&](const Player& player, const std::string& text) {
        // The message claims to come from Ann. The server must put in the name of the player to
        // whom the token belongs, as the check for "Ben: hello" shows.
        const Json sender = Json::Object({{"SN", "Ann"}, {"SID", ann.Id}, {"VIP", true}});
        return IsDone(player, Endpoints::CHAT_SEND_MESSAGE,
                      Json::Object({{"TI", team}, {"MD", Json::Object({{"M", text}, {"S", sender}})}}));
    };
    std::int64_t last = 0;
    std::vector<std::string> heard;
    // Asks for what is newer than `last`, then moves `last` to the newest time it has heard.
    // Returns the number of messages and events together.
    const auto poll = [&](const Player& player) {
        const Json news = Ask(player, Endpoints::CHAT_GET_CHAT, Json::Object({{"TI", team}, {"LTS", last}}));
        for (const char* kind : {"CM", "CE"})
            for (const Json& item : news[kind].Items()) {
                last = std::max(last, item["TS"].AsInt());
                heard.push_back(item["S"]["SN"].AsString() + ": " + item["M"].AsString());
            }
        return news["CM"].Size() + news["CE"].Size();
    };
    EXPECT_EQ(poll(ann), 2u) << "two members have joined";
    for (int i = 0; i < 5; ++i) {  // all within one second
        EXPECT_TRUE(say(ben, "hello " + std::to_string(i)));
        // The clock may stand still between two messages, but each must get a later time than the
        // one before. With equal times, `last` would hide the second.
        EXPECT_EQ(poll(ann), 1u);
        EXPECT_EQ(poll(ann), 0u);
        EXPECT_EQ(heard.back(), "Ben: hello " + std::to_string(i));
    }
    // A second connection to the same file. In SQLite, data_version changes for a connection when
    // another one has written, so it sees the writes of the server and not its own.
    server::Database watcher(engine::Files::Data() / "players.sqlite");
    const auto version = watcher.Run("PRAGMA data_version");
    EXPECT_EQ(poll(ann), 0u);
    EXPECT_EQ(watcher.Run("PRAGMA data_version"), version) << "a poll without news writes nothing";
    EXPECT_TRUE(say(ben, "bye"));
    // The control for the check above: a real message does change the number, so an unchanged one
    // means something.
    EXPECT_NE(watcher.Run("PRAGMA data_version"), version);
    EXPECT_FALSE(say(spy, "let me in"));
    EXPECT_FALSE(say(ann, "  "));
    // From the start again: the spy must get nothing even though there is much to hear, and Ann
    // then hears the old messages a second time.
    last = 0;
    EXPECT_EQ(poll(spy), 0u);
    Ask(ben, Endpoints::SYNC_PLAYER, Json::Object({{"_id", ben.Id}, {"PD", Json::Object({{"N", "Benny"}})}}));
    poll(ann);
    // An old message is told under the new name, so the chat follows the player's present name and
    // not the one at the time of writing.
    EXPECT_TRUE(std::ranges::count(heard, "Benny: hello 0")) << "he has another name now";
}

TEST_F(TeamServer, CountsWorkOnceAndPaysOnce) {
    const Player ann = Join("Ann"), ben = Join("Ben"), hopper = Join("Hop");
    // Ann must have been a member since yesterday, as the work that she reports below would be too
    // much for a newcomer.
    const std::string team = CreateTeamYesterday(ann), formerTeam = CreateTeam(hopper, 0, 0, "Others");
    ASSERT_TRUE(JoinTeam(ben, team));
    ASSERT_TRUE(Kick(hopper, formerTeam, hopper));
    ASSERT_TRUE(JoinTeam(hopper, team));
    // Reports an amount for one task and returns the boards as they are after that.
    const auto work = [&](const Player& player, const std::string& task, double amount) {
        const Json done = Json::Array({Json::Object({{"ID", task}, {"A", amount}})});
        return engine::FromJson<vexa::TeamCollaborationDTO>(
            Ask(player, Endpoints::BOARD_UPDATE_TASK, Json::Object({{"TI", team}, {"T", done}})));
    };
    const auto look = [&] { return work(ann, "nothing", 1); };  // changes nothing: no task has this id
    const auto boards = look().Boards;
    ASSERT_EQ(boards.size(), 3u);
    const vexa::TeamBoardTaskDTO task = boards[0].Tasks[0];
    const Json claim = Json::Object({{"TI", team}, {"TID", task.Id}, {"ABI", 0}});
    // One below the goal, so that the single unit from Ben below is what completes the task.
    EXPECT_EQ(work(ann, task.Id, task.Requirement - 1).Boards[0].Tasks[0].Amount, task.Requirement - 1);
    EXPECT_EQ(work(hopper, task.Id, 1).Boards[0].Tasks[0].Amount, task.Requirement - 1)
        << "work of a member who has just left another team doesn't count";
    // A negative amount changes nothing. It can't take back work that was done.
    EXPECT_EQ(work(ann, task.Id, -5).Boards[0].Tasks[0].Amount, task.Requirement - 1);
    EXPECT_FALSE(IsDone(ann, Endpoints::BOARD_CLAIM_TASK, claim));
    EXPECT_TRUE(work(ben, task.Id, 1).Boards[0].Tasks[0].Completed);
    // The task is complete, but Hop's work didn't count, so he has no part in it and no reward.
    EXPECT_FALSE(IsDone(hopper, Endpoints::BOARD_CLAIM_TASK, claim));
    // The second claim is confirmed as well, since the first answer may have got lost. The
    // participants still show one claim by Ann and none by Ben.
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(IsDone(ann, Endpoints::BOARD_CLAIM_TASK, claim));
        const auto participants = look().Boards[0].Tasks[0].Participants;
        EXPECT_EQ(participants.size(), 2u);
        for (const auto& each : participants) EXPECT_EQ(each.RewardClaimed, each.Id == ann.Id);
    }

    EXPECT_FALSE(IsDone(ann, Endpoints::BOARD_CLAIM, claim));
    // Ann does the whole requirement of every task, including the one that is already complete, so
    // that all boards are cleared.
    for (const auto& board : boards)
        for (const auto& each : board.Tasks) work(ann, each.Id, each.Requirement);
    EXPECT_TRUE(IsDone(ann, Endpoints::BOARD_CLAIM, claim));
    EXPECT_TRUE(IsDone(ann, Endpoints::BOARD_CLAIM, claim));
    // Two successful claims leave Ann in the list once.
    EXPECT_EQ(look().Boards[0].BoardClaimants, std::vector{ann.Id});

    const std::string done = engine::ToJson(look()).Text();
    for (const int wrong : {-1, -300, 52}) {
        // Looks at the boards of another week, before or after this one. That must show nothing
        // cleared, and must not touch what is stored for the present week.
        server::Clock::Skipped = wrong * Week;
        EXPECT_EQ(look().BoardsCleared, 0);
        server::Clock::Skipped = 0;
        EXPECT_EQ(engine::ToJson(look()).Text(), done) << "the clock was off by weeks: " << wrong;
    }

    server::Clock::Skipped = Week;
    // The id of the task is that of last week and still fits. Hop is no longer a newcomer from
    // another team, so his unit counts.
    const auto next = work(hopper, task.Id, 1);
    EXPECT_EQ(next.TeamBoardTier, 1) << "all three were cleared";
    EXPECT_GT(next.ResetDate, server::Clock::Now());
    EXPECT_EQ(next.Boards[0].Tasks[0].Amount, 1) << "the new boards begin at 0, and now all members count";
    EXPECT_TRUE(next.Boards[0].BoardClaimants.empty());
    server::Clock::Skipped = 2 * Week;
    // The tier rises after a week with all boards cleared and falls back after one without: 0, 1,
    // 0.
    EXPECT_EQ(look().TeamBoardTier, 0) << "no board was cleared in the second week";
}

TEST_F(TeamServer, SendsRewardsThatWereLeftOnTheBoards) {
    const Player ann = Join("Ann"), ben = Join("Ben"), cat = Join("Cat"), idle = Join("Idle");
    const std::string team = CreateTeamYesterday(ann);
    for (const Player& each : {ben, cat, idle}) ASSERT_TRUE(JoinTeam(each, team));
    // A copy from the beginning. Its ids and requirements are used through the whole test, also
    // after the clock has moved.
    const vexa::TeamBoardDTO board = Team(ann, team).TeamCollaboration->Boards[0];
    const auto work = [&](const Player& player, const std::string& task, double amount) {
        const Json done = Json::Array({Json::Object({{"ID", task}, {"A", amount}})});
        Ask(player, Endpoints::BOARD_UPDATE_TASK, Json::Object({{"TI", team}, {"T", done}}));
    };
    // The rewards in each letter that brings some.
    const auto letters = [&](const Player& player) {
        std::vector<std::vector<std::string>> all;
        const Json mail = Ask(player, Endpoints::MAILBOX_PLAYER_GET, Json::Object());
        for (const Json& letter : mail.Items())
            if (letter.Has("TR")) all.push_back(engine::FromJson<vexa::TeamRewardsDTO>(letter["TR"]).Claims);
        return all;
    };
    using Letters = std::vector<std::vector<std::string>>;
    // Tasks[0] counts races, and newcomers can't have finished enough of them yet.
    const std::string &first = board.Tasks[1].Id, &second = board.Tasks[2].Id;
    // A member who has worked on any task gets the rewards of all completed ones.
    for (const Player& each : {ann, ben, cat}) work(each, first, board.Tasks[1].Requirement);
    // Ann alone works on the second task, but everybody who has worked on something shares its
    // reward.
    work(ann, second, board.Tasks[2].Requirement);
    ASSERT_TRUE(IsDone(ben, Endpoints::BOARD_CLAIM_TASK, Json::Object({{"TI", team}, {"TID", first}, {"ABI", 0}})));
    ASSERT_TRUE(Kick(cat, team, cat));
    // Cat worked on the first task, and gets the rewards of both in one letter.
    EXPECT_EQ(letters(cat), (Letters{{first, second}})) << "a member who leaves gets her rewards at once";
    EXPECT_EQ(letters(ann), Letters()) << "a member can still take her rewards from the board";

    server::Clock::Skipped = 3 * Week;
    for (int time = 0; time < 2; ++time) {  // no letter comes twice
        EXPECT_EQ(letters(ann), (Letters{{first, second}}));
        // What a member has taken himself is left out, so of two rewards one remains.
        EXPECT_EQ(letters(ben), (Letters{{second}})) << "Ben has taken the first reward himself";
        EXPECT_EQ(letters(cat).size(), 1u);
        EXPECT_EQ(letters(idle), Letters()) << "a member who has done nothing gets nothing";
    }
    // The clock was wrong by three weeks. Now the first week goes on, and the other tasks are done, too.
    server::Clock::Skipped = 0;

    // Completes the whole board in the week for which letters were already sent. The reward for
    // the board is new and must still arrive, without the others getting lost.
    for (const vexa::TeamBoardTaskDTO& task : board.Tasks) work(ann, task.Id, task.Requirement);
    server::Clock::Skipped = Week;
    // The newest letter stands first, and the reward for the board is the last in it.
    EXPECT_EQ(letters(ann).front().back(), vexa::TeamRewardsDTO::ClaimOfBoard(0)) << "the reward for the whole board";
}

TEST_F(TeamServer, AMemberGetsALetterEachTimeHeIsSentAway) {
    const Player ann = Join("Ann"), ben = Join("Ben");
    const std::string team = CreateTeam(ann);
    const auto letters = [&] {
        const Json mail = Ask(ben, Endpoints::MAILBOX_PLAYER_GET, Json::Object());
        return std::ranges::count(mail.Items(), "You're out of Foxes",
                                  [](const Json& each) { return each["H"].AsString(); });
    };
    for (int time = 1; time <= 2; ++time) {
        ASSERT_TRUE(JoinTeam(ben, team));
        ASSERT_TRUE(Kick(ann, team, ben));
        // Ben is already out, so the second call is refused, and it must not bring another letter.
        EXPECT_FALSE(Kick(ann, team, ben)) << "the first answer may have been lost";
        EXPECT_EQ(letters(), time);
        ++server::Clock::Skipped;  // a mailbox takes only one such letter in a second
    }
    // He is taken in again after two removals. Joining from no known address isn't limited here.
    ASSERT_TRUE(JoinTeam(ben, team));
    ASSERT_TRUE(Kick(ben, team, ben));
    EXPECT_EQ(letters(), 2) << "a member who leaves by himself gets no letter";
}

// When an answer got lost, the game sends the same call again.
TEST_F(TeamServer, DoesOnlyOnceWhatACallAsksTwice) {
    const Player ann = Join("Ann"), ben = Join("Ben");
    // The game picks the id of the new team itself. By that the server recognizes a repeated call.
    const std::string id = "0123abcd-0000-4000-8000-00000000000f";
    const auto create = [&](const Player& player) {
        const Json wish = Json::Object({{"_id", id}, {"TN", "Foxes"}});
        return Ask(player, Endpoints::TEAM_CREATE, Json::Object({{"M", wish}}))["_id"].AsString();
    };
    EXPECT_EQ(create(ann), id);
    EXPECT_EQ(create(ann), id) << "the first answer may have been lost";
    // The same id from another player isn't a repetition, so Ben doesn't get Ann's team as his
    // answer.
    EXPECT_EQ(create(ben), "") << "this id belongs to Ann's team";

    const auto say = [&](const char* request) {
        const Json message = Json::Object({{"_id", request}, {"M", "hello"}});
        return IsDone(ann, Endpoints::CHAT_SEND_MESSAGE, Json::Object({{"TI", id}, {"MD", message}}));
    };
    // Four calls with two different ids: each is confirmed, but two messages are stored. The last
    // "one" shows that a repetition is recognized even after another message.
    for (const char* request : {"one", "one", "two", "one"}) EXPECT_TRUE(say(request));
    EXPECT_EQ(Ask(ann, Endpoints::CHAT_GET_CHAT, Json::Object({{"TI", id}}))["CM"].Size(), 2u);

    const std::string task = Team(ann, id).TeamCollaboration->Boards[0].Tasks[0].Id;
    double done = 0;
    server::Clock::Skipped = 60;  // time for the second race
    // Two different calls with one unit each make 2. If the repeated "a" counted, it would be 3.
    for (const char* request : {"a", "a", "b"}) {
        const Json work = Json::Array({Json::Object({{"ID", task}, {"A", 1}})});
        const Json boards =
            Ask(ann, Endpoints::BOARD_UPDATE_TASK, Json::Object({{"TI", id}, {"T", work}, {"_id", request}}));
        done = boards["B"][0]["T"][0]["A"].AsNumber();
    }
    EXPECT_EQ(done, 2);

    ASSERT_TRUE(JoinTeam(ben, id));
    // The list names Ben three times, but he can be removed only once, so the chat tells it once.
    EXPECT_TRUE(IsDone(ann, Endpoints::TEAM_KICK_INACTIVE,
                       Json::Object({{"TI", id}, {"IDS", Json::Array({ben.Id, ben.Id, ben.Id})}})));
    EXPECT_EQ(Ask(ann, Endpoints::CHAT_GET_CHAT, Json::Object({{"TI", id}}))["CE"].Size(), 3u)
        << "two came and one was removed";
}

TEST_F(TeamServer, KeepsAllMessagesOfALivelyMinute) {
    const Player ann = Join("Ann");
    const std::string team = CreateTeam(ann);
    // Tries `count` times and returns how many messages were taken. The sum of these is what the
    // chat must hold.
    const auto say = [&](const Player& player, int count) {
        int said = 0;
        for (int i = 0; i < count; ++i)
            said += IsDone(player, Endpoints::CHAT_SEND_MESSAGE,
                           Json::Object({{"TI", team}, {"MD", Json::Object({{"M", "hello"}})}}));
        return said;
    };
    // Takes the server as a parameter, so that the same question can go to one that has just
    // started.
    const auto held = [&](server::GameServer& server) {
        const std::string body = Json::Object({{"D", Json::Object({{"TI", team}})}}).Text();
        return engine::ParseJson(server.Handle(Endpoints::CHAT_GET_CHAT, ann.Token, body).Body).Value["CM"].Size();
    };
    // The clock hardly moves during these tries, so most of the hundred are refused. The bounds
    // leave room for the real seconds that pass.
    int said = say(ann, 100);
    EXPECT_GE(said, 10);
    EXPECT_LT(said, 20) << "nobody writes so fast";
    for (int i = 0; i < 5; ++i) {
        const Player other = Join("Driver");
        ASSERT_TRUE(JoinTeam(other, team));
        said += say(other, 10);
    }
    EXPECT_EQ(held(game), static_cast<std::size_t>(said));
    // Reads from the file what the first server has stored. Nothing may live in the memory of that
    // one alone.
    server::GameServer again(engine::Files::Data(), "key");
    EXPECT_EQ(held(again), static_cast<std::size_t>(said));

    // Messages from nine days ahead must not make those of the present look old and be dropped,
    // nor be lost themselves when the clock is right again.
    server::Clock::Skipped = 9 * 86400;  // the clock runs ahead
    said += say(ann, 5);
    server::Clock::Skipped = 0;
    server::GameServer mended(engine::Files::Data(), "key");
    EXPECT_EQ(held(mended), static_cast<std::size_t>(said));
}

TEST_F(TeamServer, KeepsNamesThatDisturbNothing) {
    const auto nameOf = [&](const Player& player) {
        return Ask(player, Endpoints::GET_PLAYER, Json::Object())["PD"]["N"].AsString();
    };
    // The line break and the tab turn into blanks, and blanks in a row into one. The signs that
    // change the direction of writing or have no width are left out.
    EXPECT_EQ(nameOf(Join("A\nB \t \u202EFay\u200B")), "A B Fay");
    EXPECT_EQ(nameOf(Join("Zo\u00EB \u5C71\u7530")), "Zo\u00EB \u5C71\u7530");
    // Cut after 18 letters.
    EXPECT_EQ(nameOf(Join(std::string(3900, 'W'))), std::string(18, 'W'));
    // \xC3 needs a second byte that "(" isn't, \xFF doesn't occur in UTF-8, and \xE2\x80 stops
    // before its third byte. What remains is "x".
    EXPECT_EQ(nameOf(Join("\xC3(\xFFx\xE2\x80")), "x") << "the sign and the broken letters are left out";
    const Player ann = Join("Ann");
    Ask(ann, Endpoints::SYNC_PLAYER, Json::Object({{"_id", ann.Id}, {"PD", Json::Object({{"N", " \u3000\n"}})}}));
    EXPECT_EQ(nameOf(ann), "Ann") << "blanks are no name";
    const Json picture = Json::Object({{"A", std::string(3000, 'x')}});
    const Json saved = Ask(ann, Endpoints::SYNC_PLAYER, Json::Object({{"_id", ann.Id}, {"PD", picture}}));
    EXPECT_EQ(saved["PD"]["A"].AsString(), "") << "a text of 3000 letters names no picture";
    // A separator of lines, a blank and a mark of direction: no name remains, and so no team is
    // founded.
    EXPECT_EQ(CreateTeam(ann, 0, 0, "\u2028 \u200F"), "");
    // Two line breaks become one blank, and the angle brackets go, while the letter between them
    // stays.
    EXPECT_EQ(Team(ann, CreateTeam(ann, 0, 0, "Red\n\n<b>Foxes")).TeamName, "Red bFoxes");
}

TEST_F(TeamServer, ATeamThatWasFoundedWhileTheClockWasAheadGoesOn) {
    server::Clock::Skipped = 3000 * 86400LL;
    const Player ann = Join("Ann"), ben = Join("Ben");
    const std::string team = CreateTeam(ann);
    ASSERT_TRUE(JoinTeam(ben, team));
    server::Clock::Skipped = 0;
    // The start of another server mends the dates in the database, which both servers share.
    server::GameServer later(engine::Files::Data(), "key");
    const vexa::TeamDTO now = Team(ann, team);
    // Their dates lay 3000 days ahead. Left that way, the members would count as newcomers for all
    // the time until then.
    for (const auto& member : now.TeamMembers)
        EXPECT_LE(member.JoinDate, server::TeamBoards::WeekOf(server::Clock::Now()))
            << "all members count for this week's boards";
    const Json chat = Ask(ann, Endpoints::CHAT_GET_CHAT, Json::Object({{"TI", team}}));
    ASSERT_EQ(chat["CE"].Size(), 2u);
    // A time in the future would be worse than a wrong date: players who ask for news since that
    // time would hear nothing new for years.
    EXPECT_LE(chat["CE"][1]["TS"].AsInt(), server::Clock::Now());
}

TEST_F(TeamServer, MembersOfMadeUpTeamsTalkAndWork) {
    const Player ann = Join("Ann");
    const Json found = Ask(ann, Endpoints::TEAM_FIND, Json::Object({{"T", 2}, {"L", 20}}));
    ASSERT_EQ(found["T"].Size(), 20u);
    const Json named = Ask(ann, Endpoints::TEAM_FIND, Json::Object({{"T", 1}, {"L", 20}, {"TN", "CHOIR"}}));
    ASSERT_EQ(named["T"].Size(), 1u) << "only the Gravel Choir has this word in its name";
    const std::string team = found["T"][0]["_id"].AsString();
    ASSERT_TRUE(JoinTeam(ann, team));
    const auto hear = [&] { return Ask(ann, Endpoints::CHAT_GET_CHAT, Json::Object({{"TI", team}})); };
    // Ten minutes after Ann has joined, somebody must have written something. The loop looks for a
    // message from within that time.
    server::Clock::Skipped = 600;
    bool isGreeted = false;
    const Json chat = hear();
    for (const Json& message : chat["CM"].Items())
        isGreeted = isGreeted || message["TS"].AsInt() > server::Clock::Now() - 600;
    EXPECT_TRUE(isGreeted);
    server::Clock::Skipped += 3 * 86400;
    const Json days = hear();
    ASSERT_GT(days["CM"].Size(), 8u);
    // Starts at 1 to compare each message with the one before it: no two neighbours may have the
    // same text.
    for (std::size_t i = 1; i < days["CM"].Size(); ++i)
        EXPECT_NE(days["CM"][i]["M"].AsString(), days["CM"][i - 1]["M"].AsString());
    // The chat and the list of members are two ways to the same made-up person, and must show the
    // same picture.
    const vexa::TeamDTO shown = Team(ann, team);
    for (const Json& message : days["CM"].Items())
        for (const vexa::PlayerDTO& member : *shown.TeamMembersExpanded)
            if (member.Id == message["S"]["SID"].AsString())
                EXPECT_EQ(member.Profile->Avatar, message["S"]["SA"].AsString()) << member.Profile->Name;
    // Adds up the finished share of each task: one that is half done brings 0.5, and a complete
    // one 1.
    const auto tasksDone = [&] {
        double all = 0;
        const vexa::TeamDTO now = Team(ann, team);
        for (const auto& board : now.TeamCollaboration->Boards)
            for (const auto& task : board.Tasks) all += task.Amount / task.Requirement;
        return all;
    };
    const std::int64_t now = server::Clock::Now(), monday = server::TeamBoards::WeekOf(now) + Week;
    // Goes to the exact start of a week, so that the first sum is taken from fresh boards and the
    // second six days later from the same ones.
    server::Clock::Skipped += monday - now;
    const double before = tasksDone();
    server::Clock::Skipped += 6 * 86400;
    EXPECT_GT(tasksDone(), before + 5);
}

TEST_F(TeamServer, TasksAskForRoundNumbers) {
    const Player ann = Join("Ann");
    const Json best = Ask(ann, Endpoints::TEAM_FIND, Json::Object({{"T", 2}, {"L", 1}}))["T"][0];
    ASSERT_TRUE(JoinTeam(ann, best["_id"].AsString()));
    const vexa::TeamDTO team = Team(ann, best["_id"].AsString());
    ASSERT_FALSE(team.TeamCollaboration->Boards.empty());
    for (const auto& board : team.TeamCollaboration->Boards)
        for (const auto& task : board.Tasks) {
            const std::string amount = std::to_string(task.Requirement);
            // The search begins at the third digit: 1500 passes, and 1250 fails at its 5. Numbers
            // of one or two digits pass, since nothing stands behind them.
            EXPECT_EQ(amount.find_first_not_of('0', 2), amount.npos)
                << task.Id << ": behind the second digit of " << amount << " all should be 0";
        }
}

// A game may save any name as its player's team. Rankings, lists and cards show the true one.
TEST_F(TeamServer, ShowsPlayersWithTheTeamThatTheyAreIn) {
    const Player ann = Join("Ann", 900'000), eve = Join("Eve", 800'000);
    const std::string team = CreateTeam(ann);
    server::Clock::Skipped += SecondsPerTrophy * 900'000;  // each save checks again whether the trophies are believable
    for (const Player& each : {ann, eve})
        Ask(each, Endpoints::SYNC_PLAYER,
            Json::Object({{"_id", each.Id}, {"TI", Json::Object({{"TID", team}, {"TN", "SERVER CLOSES TONIGHT"}})}}));
    // Ann has number 1 and Eve number 2. Each invites the other, which makes them friends without
    // a further call.
    for (const Player& each : {ann, eve})
        Ask(each, Endpoints::FRIEND_INVITE, Json::Object({{"FI", each.Id == ann.Id ? 2 : 1}}));
    // Their trophies put Ann and Eve at the first two places, so top[0] is Ann and top[1] is Eve.
    const Json top = Ask(ann, Endpoints::TOP_PLAYERS, Json::Object({{"L", 2}, {"S", 0}}))["P"];
    const auto friendOf = [&](const Player& player) {
        return Ask(player, Endpoints::SOCIAL_GET_FRIENDS, Json::Object())["F"][0];
    };
    const auto card = [&](const Player& player) {
        return Ask(ann, Endpoints::PLAYERCARD, Json::Object({{"_id", player.Id}}));
    };
    const auto named = [&](const char* name) {
        return Ask(ann, Endpoints::PLAYER_CHECK_DUPLICATE, Json::Object({{"N", name}}));
    };
    const Json link = Json::Object({{"TID", team}, {"TN", "Foxes"}}), none = Json::Object({{"TID", ""}, {"TN", ""}});
    // Four ways to see Ann: the ranking, a friend's list, her card and the search by name. All
    // must show "Foxes" and not the text that her game has saved.
    for (const Json& shown : {top[0], friendOf(eve), card(ann), named("Ann")})
        EXPECT_EQ(shown["TI"], link) << shown.Text();
    // Eve has saved the id of the real team as well, but she isn't a member, so both fields must
    // be empty.
    for (const Json& shown : {top[1], friendOf(ann), card(eve), named("Eve")})
        EXPECT_EQ(shown["TI"], none) << shown.Text();
}

// Calls come from many threads: between a change and its answer the team may have ended.
TEST_F(TeamServer, AnswersForATeamThatEndsMeanwhile) {
    const Player ann = Join("Ann"), ben = Join("Ben");
    // The same id in every round, so the threads keep calling for a team that ends and comes into
    // being again.
    const Json wish = Json::Object({{"_id", engine::NewGuid()}, {"TN", "Foxes"}});
    const std::string& team = wish["_id"].AsString();
    std::atomic<bool> isOver = false;
    std::vector<std::thread> changes;
    for (int i = 0; i < 4; ++i)
        changes.emplace_back([&] {
            // Changes Ben's role between 1 and 2, as 3 - 1 is 2 and 3 - 2 is 1. Results are
            // ignored, since the team may be gone. What counts is the status 200, which Ask
            // checks.
            for (int role = 1; !isOver; role = 3 - role) Promote(ann, team, ben, role);
        });
    for (int round = 0; round < 250; ++round) {
        Ask(ann, Endpoints::TEAM_CREATE, Json::Object({{"M", wish}}));
        JoinTeam(ben, team);
        Kick(ben, team, ben);
        // Ben has gone before, so the team ends when Ann leaves, perhaps while a thread waits for
        // its answer.
        Kick(ann, team, ann);
    }
    // Must come before the joins: the threads run until they see it, and it is atomic because they
    // read it while this thread writes.
    isOver = true;
    // A std::thread that is destroyed without a join ends the whole program. The threads also use
    // local variables of this test, which must outlive them.
    for (std::thread& each : changes) each.join();
}

}  // namespace
