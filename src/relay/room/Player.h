#pragma once

#include <map>
#include <memory>
#include <optional>

#include "engine/base/text/OneLine.h"
#include "engine/base/text/Utf8.h"
#include "protocol/Limits.h"
#include "protocol/relay/RoomWords.h"
#include "relay/room/PlayerItem.h"
#include "relay/room/User.h"

namespace vexa::relay {

class Room;

// A member of a room: the local player, another one, a bot or a ghost. The room's master is the player whose device
// drives its bots. What the others see of a member in a race are his items: his car, and whatever else moves.
class Player {
public:
    // Sent when a packet comes for an item that no member has. The arguments are the sender of the packet, the item's
    // id, the packet itself, and the offset in the packet at which the item's state begins.
    static inline Signal<Player&, std::int64_t, std::string_view, std::size_t> OnPlayerItemNotFound;

    std::uint32_t ID;  // given by the relay; 0 until then
    Json ClientData = Json::Object();
    Json ClientDataDiff;  // the newest change of ClientData, to be sent
    std::weak_ptr<relay::Room> Room;
    bool IsMe = false, IsBot = false, IsGhost = false;
    std::map<std::int64_t, PlayerItem> PlayerItems;  // by id

    explicit Player(std::uint32_t id) : ID(id) {}

    // Makes this member the local player, and fills ClientData with what the player's record says: his name, his car
    // and the like.
    void Init();

    bool IsOtherPlayer() const { return !IsMe && !IsBot && !IsGhost; }
    // True when this member is the master.
    bool IsMaster() const;
    // True when the local player is the room's master, so that this device drives the bots. It doesn't matter which
    // member of the room is asked.
    bool IsPlayerMaster() const;
    bool IsControllerByPlayer() const { return IsMe || IsBotAndPlayerIsMaster(); }  // driven on this device
    bool IsBotAndPlayerIsMaster() const { return IsBot && IsPlayerMaster(); }
    bool IsBotAndPlayerIsNotMaster() const { return IsBot && !IsPlayerMaster(); }
    Object* Car() const;
    Message ClientDataMessage() const;  // tells the other members ClientDataDiff
    // None for ghosts.
    std::optional<User> user() const;
    std::string Username() const { return NameAt("User.PublicUsername"); }
    std::string Team() const { return NameAt("User.UserData.Team"); }
    int UserId() const { return static_cast<int>(ClientData.At("User.Id").AsInt()); }
    int SkillRating() const { return static_cast<int>(ClientData.At("User.SkillRating").AsInt()); }
    int VeterancyRating() const { return static_cast<int>(ClientData.At("User.VeterancyRating").AsInt()); }
    double TotalTime() const { return ClientData[MemberWords::TotalTime].AsNumber(); }
    std::string ToString() const { return "#" + std::to_string(ID) + " " + Username(); }

    // What changed since the last call; null when nothing did.
    const Json& UpdateDeltaClientData();
    // Puts a change that the relay has sent into ClientData. UpdateDeltaClientData won't return this change, because
    // the other members know it already.
    void TakeDelta(const Json& delta);

    PlayerItem& RegisterItem(PlayerItem item);
    // Throws std::out_of_range for packets that are too short.
    void OnReceiveData(std::string_view data, std::size_t offset);
    void OnReceiveCarKilled(std::string_view data, std::size_t offset);
    // Called in each step of the race. Sends the items as often as the settings say.
    void Update(float deltaTime);
    void Cleanup();  // destroys the items

    // Turns a member's TotalTime into a number by which members can be sorted. First come members who have finished,
    // the quickest first, then members who are still driving, whose `time` is 0, and last members who have never
    // started, whose `time` is -1.
    static double SortedTime(double time);
    static bool CompareTimes(const Player& a, const Player& b);

private:
    // The text at this place in ClientData. It is cut to one line, and to the length that a name may have: members
    // choose such texts themselves.
    std::string NameAt(std::string_view place) const {
        return OneLine(FirstCharacters(ClientData.At(place).AsString(), vexa::Limits::NameCharacters));
    }
    void ReceiveItemData(PlayerItem& item, std::string_view data, std::size_t offset);

    std::optional<Json> _previousClientData;  // ClientData as the other members know it; none before it was first sent
    double _sinceSending = 0;                 // seconds since the items were sent
    bool _hasLoggedMissingItem = false;       // a packet for an item that no member has is logged only once
};

}  // namespace vexa::relay
