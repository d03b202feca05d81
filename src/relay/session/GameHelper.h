#pragma once

#include "protocol/relay/RoomWords.h"
#include "relay/session/NetHelper.h"

namespace vexa::relay {

// The relay room in which the player races, and the player as its member. Without a relay, a room on this device alone
// takes its place, and callers need not ask which it is.
class GameHelper : public NetHelper<GameHelper> {
public:
    // Told once for each room, when its results are complete.
    static inline Signal<> OnGameFinished;
    // The link broke during a race, which goes on without the others.
    static inline Signal<> OnLeftAlone;

    // Made on first use.
    static GameHelper& Session();

    std::shared_ptr<Room> GetRoom();
    std::shared_ptr<Player> GetLocalPlayer();

    // Sets a field of the local player's data and tells the other members, if there are any.
    void UpdateClientData(std::string_view key, Json value);
    // Only the room's master may call the next four functions.
    void UpdateRoomData(std::string_view key, Json value);
    void UpdateBotData();  // sends what has changed in the bots' data
    void KickPlayer(std::uint32_t id);
    // Gives out the places on the grid, in the order of the list `ids`. With `random` they are shuffled first.
    void SetSpawnOrder(std::vector<std::uint32_t> ids, bool random);

    // The places on the grid are known.
    bool IsSpawnOrderSet() { return GetRoom()->RoomData[RoomWords::SpawnOrder].Size() > 0; }
    // True when the player is in a room on a relay, and the relay has answered a ping. The list of members may come
    // later: see Room::HasJoinedRoom.
    bool IsRoomReady() const;
    static std::string GetRandomTrackId();  // a race track of any league
    // Fills the offline room with the local player, bots and ghosts.
    void InitOfflineRoom(int botCount, int ghostCount);
    // Ends the race of an offline room when the player has finished. Bots that still drive get made-up times.
    void CheckOfflineGame();
    // Puts the room's results into ResultsController, and sends OnGameFinished.
    void FinishGame();
    // Leaves the room on the relay. From now on the player is in a new offline room.
    void Leave();
    // Replaces the offline room and its player by new ones.
    void Reset();

    void OnAwake() override;
    void OnDestroyed() override;

protected:
    void ThisDataReceived(Protocol protocol, Message& message) override;
    void ThisBeginConnect(Protocol protocol) override;
    void ThisRoomDataChanged() override;
    void ThisDisconnected(DisconnectReason reason) override;

private:
    // True while the player is in a room on a relay. When the link breaks, this stays true until the game has handled
    // the loss in ThisDisconnected. Before that, GetRoom must not switch to the offline room.
    bool IsOnline() const { return netClient->Tcp != nullptr; }
    void PrepareOffline();  // fills the offline room with the player alone, unless somebody is in it
    void GoOnAlone();       // goes on with the race in an offline room, after the link broke

    std::shared_ptr<Player> _offlinePlayer;
    std::shared_ptr<Room> _offlineRoom;
    int _itemListener = 0, _matchListener = 0;  // for PlayerItem::OnSend and MatchmakingHelper::OnMatchFound
};

}  // namespace vexa::relay
