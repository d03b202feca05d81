#pragma once

#include <limits>

#include "career/RaceObject.h"
#include "core/flow/StateBase.h"
#include "engine/ui/text/Text.h"
#include "relay/room/Room.h"

namespace vexa {

// The screen of the menu behind which the game looks for people to race with. If it finds nobody, there is a race all
// the same.
class MultiplayerController : public StateBase {
public:
    Ref<Text> inspPlayersConnected, inspWaitingTime;
    Ref<Object> Drivers;
    std::string DriverCard;  // a template

    // For the buttons of menu pages. False when it can't open now.
    static bool Open();
    void Initialize();  // begins the wait anew
    // Goes to a room of friends instead.
    void RaceFriends();
    // Starts the race of a relay's room, on the track that the room has.
    void StartQuickRace(relay::Room& room);
    // Starts a race against bots; an empty track id stands for any track.
    void StartOfflineMultiplayer(std::string trackId);
    std::shared_ptr<RaceObject> BuildMultiplayerRaceObject(const relay::Room& room, std::string trackId,
                                                           int averageMatchMakingRating) const;

    // The rating of the room's bots: the average of its people.
    static int RatingOf(const relay::Room& room);
    // A member of the room as an opponent on the road.
    static std::shared_ptr<OpponentData> OpponentOf(const relay::Player& player);

    void OnCreated() override;
    void OnStateActivated() override;
    void UpdateState() override;
    void OnBackPressed() override;
    using StateBase::EndState;
    void EndState() override;

    static void Describe(auto& type) {
        StateBase::Describe(type);
        type.Field("inspPlayersConnected", &MultiplayerController::inspPlayersConnected);
        type.Field("inspWaitingTime", &MultiplayerController::inspWaitingTime);
        type.Field("Drivers", &MultiplayerController::Drivers);
        type.Field("DriverCard", &MultiplayerController::DriverCard);
    }

private:
    static bool IsOfflineWanted();
    // Shows the room's members one after the other, the player first, until there are `most`. True when all of them are
    // seen.
    bool ShowPlayers(const relay::Room& room, int most = std::numeric_limits<int>::max());
    void FillCards(const relay::Room& room);
    void ShowInPlace(std::size_t place, const relay::Player* driver);
    Routine BeginWhenAllAreSeen();
    // Shows the bots that have appeared by now. They appear one after the other, in the last seconds of the wait.
    void AwaitBots(double secondsLeft);
    void LayOutCards();
    void GatherBots();  // leaves the relay's room for an offline one with bots
    void WaitOffline();
    void WaitOnline();

    bool _initialized = false;           // the wait has begun
    bool _waitingDone = false;           // the race is being loaded: the player can't go back any more
    bool _hasBots = false;               // bots have been gathered in this wait
    RoutineHandle _beginning;            // runs when all drivers are there, and their cards turn
    std::vector<std::string> _others;    // whose card lies in each place; empty for a free one
    double _started = 0, _lastCame = 0;  // when the wait began, and when the last card appeared
    int _shown = 1;                      // cards, with the player's own
    int _secondsWaited = 0;
};

}  // namespace vexa
