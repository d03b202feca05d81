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

// A member of a room: the local player, another player, a bot or a ghost. The room's master is the player whose device
// drives the bots. A member's items are his car and whatever else of him moves in a race.
class Player {
public:
    // Sent when a packet comes for an item that no member has. Arguments: the packet's sender, the item's id, the
    // packet, and the offset of the item's state in it.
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
    bool IsMaster() const;        // whether this member is the master
    bool IsPlayerMaster() const;  // whether the local player is the master, whichever member is asked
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
    // Puts a change from the relay into ClientData. UpdateDeltaClientData won't return it: all members know it already.
    void TakeDelta(const Json& delta);

    PlayerItem& RegisterItem(PlayerItem item);
    // Throws std::out_of_range for packets that are too short.
    void OnReceiveData(std::string_view data, std::size_t offset);
    void OnReceiveCarKilled(std::string_view data, std::size_t offset);
    // Called in each step of the race. Sends the items as often as the settings say.
    void Update(float deltaTime);
    void Cleanup();  // destroys the items

    // Turns a TotalTime into a number to sort members by. Finished members come first, the quickest at the top. Then
    // come those still driving (`time` is 0), and last those who never started (-1).
    static double SortedTime(double time);
    static bool CompareTimes(const Player& a, const Player& b);

private:
    // A name in ClientData, cut to one line and the length of a name: members choose such texts themselves.
    std::string NameAt(std::string_view place) const {
        return OneLine(FirstCharacters(ClientData.At(place).AsString(), vexa::Limits::NameCharacters));
    }
    void ReceiveItemData(PlayerItem& item, std::string_view data, std::size_t offset);

    std::optional<Json> _previousClientData;  // ClientData as the other members know it; none before it was first sent
    double _sinceSending = 0;                 // seconds since the items were sent
    bool _hasLoggedMissingItem = false;       // a packet for an item that no member has is logged only once
};

}  // namespace vexa::relay
