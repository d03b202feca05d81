#pragma once

#include <limits>

#include "career/RaceObject.h"
#include "core/flow/StateBase.h"
#include "engine/ui/text/Text.h"
#include "relay/room/Room.h"

namespace vexa {

// The menu shows this screen while the game looks for people to race with. If it finds nobody, the player races against
// bots.
class MultiplayerController : public StateBase {
public:
    Ref<Text> inspPlayersConnected, inspWaitingTime;
    Ref<Object> Drivers;
    std::string DriverCard;  // a template

    // Opens this screen, for the buttons of menu pages. Returns false when it can't open now.
    static bool Open();
    void Initialize();  // begins the wait anew
    // Stops looking for people, and opens the page where friends meet for a race of their own.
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
    void EndState() override;

    static void Describe(auto& type) {
        StateBase::Describe(type);
        type.Field("inspPlayersConnected", &MultiplayerController::inspPlayersConnected);
        type.Field("inspWaitingTime", &MultiplayerController::inspWaitingTime);
        type.Field("Drivers", &MultiplayerController::Drivers);
        type.Field("DriverCard", &MultiplayerController::DriverCard);
    }

private:
    static bool IsOfflineWanted();  // true when the player is to race only bots
    // Called in each frame: lets up to `most` members of the room appear on the cards, one by one. Returns true when
    // all of them are shown.
    bool ShowPlayers(const relay::Room& room, int most = std::numeric_limits<int>::max());
    void FillCards(const relay::Room& room);  // puts `_shown` drivers on the cards, the player among them
    // Shows the driver on the card at `place`. When `driver` is null, the place is free.
    void ShowInPlace(std::size_t place, const relay::Player* driver);
    Routine BeginWhenAllAreSeen();  // starts the race once each driver is on a card
    // Called in each frame while nobody has been found: in the last seconds of the wait, lets bots appear one by one.
    void AwaitBots(double secondsLeft);
    void LayOutCards();
    void GatherBots();  // leaves the relay's room for an offline one with bots
    void WaitOffline();
    void WaitOnline();

    bool _initialized = false;  // the wait has begun
    bool _waitingDone = false;  // the race is being loaded: the player can't go back any more
    bool _hasBots = false;      // bots have been gathered in this wait
    RoutineHandle _beginning;   // BeginWhenAllAreSeen, while it runs
    // The driver on each card, as in "#7 Ann". Empty for a free place, and for the player's own card.
    std::vector<std::string> _driverOnCard;
    double _started = 0, _lastCame = 0;  // when the wait began, and when the last driver appeared
    int _shown = 1;                      // how many drivers are shown, with the player himself
    int _secondsWaited = 0;
};

}  // namespace vexa
