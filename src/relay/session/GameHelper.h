#pragma once

#include "relay/session/NetHelper.h"

namespace vexa::relay {

// The room in which the player races, and himself in it. While no relay is connected these are a room and a member
// of this device's own, so that nobody has to ask which they are.
class GameHelper : public NetHelper<GameHelper> {
public:
    // Made on first use.
    static GameHelper& Session();

    std::shared_ptr<Room> GetRoom();
    std::shared_ptr<Player> GetLocalPlayer();

    // Tells the others, when there are any.
    void UpdateClientData(std::string_view key, Json value);
    void UpdateRoomData(std::string_view key, Json value);  // the master only
    void UpdateBotData();                                   // the master only
    void KickPlayer(std::uint32_t id);                      // the master only

    // Who starts where. The master only.
    void SetSpawnOrder(std::vector<std::uint32_t> ids, bool random);
    bool IsSpawnOrderSet() { return GetRoom()->RoomData["spawnOrder"].Size() > 0; }
    // A fresh room for playing offline.
    void Reset();

    void OnAwake() override;
    void OnDestroyed() override;

protected:
    void ThisDataReceived(Protocol protocol, Message& message) override;
    void ThisBeginConnect(Protocol protocol) override;

private:
    bool IsOnline() const { return netClient && netClient->IsConnectedOrConnecting(); }
    void UpdateOffline();

    std::shared_ptr<Player> _offlinePlayer;
    std::shared_ptr<Room> _offlineRoom;
    int _itemListener = 0;
};

}  // namespace vexa::relay
