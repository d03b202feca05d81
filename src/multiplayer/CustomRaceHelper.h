#pragma once

#include <string>

#include "core/values/MonoSingleton.h"
#include "protocol/Limits.h"
#include "relay/session/GameHelper.h"

namespace vexa {

// Races among friends: they meet in a relay room that they name, and race as soon as all of them are ready. The room
// stays when the race is over, and a player who loses his link comes back by himself.
class CustomRaceHelper : public MonoSingleton<CustomRaceHelper> {
public:
    // True while the player is in a room of friends, or on his way there.
    static inline bool IsCustomRace = false;
    // Sent when the player is out of the room. The string is the key of a text that tells him why; it is empty when he
    // has left the room himself.
    static inline Signal<const std::string&> OnEnded;

    // The one helper, made on first use. Before that, Instance() is null.
    static CustomRaceHelper& Meeting();

    // Enters the room of that name on the relay that all players share.
    void Enter(const std::string& name);
    // Leaves the room, also while the link is lost.
    void Leave();
    // The room's name as the player typed it, maybe on an earlier day.
    static std::string RoomName();

    // Tells the room whether the player wants to race. What the room still knows of his last race, such as his lap
    // times, is removed.
    static void SetReady(bool ready);
    // True while members of the room drive.
    static bool IsRacing();
    // True when the link to the room has broken, and the player is on his way back.
    bool IsLost() const;
    // Makes the room ready for its next race: removes what is left of the last one, such as its cars.
    static void Reset();

    void OnAwake() override;
    void OnFrame() override;
    void OnDestroyed() override { IsCustomRace = false; }

private:
    // Connects to the room, for the first time or after the link was lost.
    void Connect();
    void OnJoinedRoom();
    void OnDisconnected(relay::DisconnectReason reason);
    // OnFrame calls the next three in each frame, the first and the last only in the menu. Most of the time they find
    // nothing to do.
    void ReturnWhenUnlinked();  // connects to the room again when the link is lost
    void ChooseTrack(const relay::Room& room);
    void GoToRace(relay::Room& room);

    bool _hasBeenThere = false;  // true once the relay has let the player into the room that he named last
    float _untilReturn = 0;      // seconds until the next attempt to connect again
    std::string _lastTrack;      // where the room has raced last; the next race gets another track
    bool _wasInRace = false;     // whether the player had a place in a running race when GoToRace last looked
};

}  // namespace vexa
