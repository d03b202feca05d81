#pragma once

#include <memory>
#include <vector>

#include "engine/base/Random.h"
#include "protocol/relay/RoomWords.h"
#include "relay/room/Player.h"

namespace vexa::relay {

// This device's copy of a room on a relay: its members and the data that they share.
class Room : public std::enable_shared_from_this<Room> {
public:
    using Member = std::shared_ptr<Player>;

    std::string Name;
    std::vector<Member> Clients;              // by the time of their joining
    std::vector<Member> DisconnectedClients;  // left, but still have a place in the results
    std::uint32_t MasterClientID = 0;
    Json RoomData = Json::Object();
    bool HasJoinedRoom = false;
    bool isOfflineRoom = false;
    bool GameFinishCalled = false;  // GameHelper has sent OnGameFinished for this room

    Signal<> OnJoinedRoom, OnRoomDataChanged;
    Signal<Player&> OnPlayerJoined, OnPlayerLeft, OnPlayerDataChanged;
    Signal<Player*> OnMasterChanged;
    Signal<> OnBotAdopted;  // the local member drives a new bot, and must send its data

    explicit Room(std::string name) : Name(std::move(name)) {}

    void Reset();  // removes all members and data: the room then counts as not joined
    // The functions from Parse to SetClientData take over what the relay tells. When the relay tells of a change that
    // doesn't fit the data that is here, they throw std::invalid_argument.
    void Parse(const Json& snapshot, const Member& me);  // the whole room
    // Takes over the record of one member. Returns null when the record holds no data. `isRoomInit` is true while the
    // whole room is being read: then the member isn't announced as new.
    Member ParseClient(const Json& record, const Member& me, bool isRoomInit);
    void ParseClientLeft(const Json& message);
    void SetRoomData(const Json& delta);
    void SetClientData(Player& player, const Json& delta);

    // For the lookups below: only who is here, or also those in DisconnectedClients.
    static constexpr bool OnlyPresent = false, AlsoDisconnected = true;
    Member Master() const { return GetPlayer(MasterClientID, OnlyPresent); }
    Member GetPlayer(std::uint32_t id, bool includeDisconnected) const;  // by the number in the room
    Member GetUser(int id, bool includeDisconnected) const;              // by the account's number
    Member GetUserByName(const std::string& name, bool includeDisconnected) const;
    double TimeInRoom() const;  // seconds
    int BotCount() const;

    // True for a room that friends have named themselves, to race there again and again. Only such a room has
    // MaxPlayers.
    bool IsOfFriends() const { return RoomData.Has(RoomWords::MaxPlayers); }
    // True for a player on the grid of the room's race.
    bool HasPlace(const Player& player) const;
    bool HasPlayerFinished(const Player& player) const { return player.TotalTime() > 0; }
    bool HasAllPlayersFinished() const;
    // The member's place, from 0. While he hasn't come in, it is the last place.
    int GetPlacement(const Player& player) const;
    const Json& Results() const { return RoomData[RoomWords::Results]; }
    bool IsFinished() const { return Results().IsArray() && Results().Size() > 0; }
    // Members that have come in: first those that the relay has placed, in its order, then the others by their times.
    // Of equal times the smaller id comes first, as on the relay.
    std::vector<Member> Finishers() const;
    // Results as a relay would write them, for an offline room.
    Json GetResults() const;
    void SetResultsOffline() { RoomData.Set(RoomWords::Results, GetResults()); }

    // Adds bots that only this device knows, and no relay. They are about as strong as the user `model`.
    void AddBots(int botCount, const User& model);
    void AddGhosts(int ghostCount);  // cars that replay a drive, and touch nobody
    std::uint32_t GetBotId() const;  // an id that nobody in the room has
    Member CreateLocalBot(const User& model);
    // Draws a car for a bot and returns the car's id. The more trophies the player has, the rarer the car may be.
    std::string GetRandomBotCar(int playerTrophyCount);
    // Bots that haven't come in get a time.
    void FakeBotResults();

    // Looks for an object with this id among the objects of all members, such as their cars. Returns the first one that
    // it finds, or null.
    PlayerItem* GetItem(std::int64_t itemId) const;

private:
    // Takes over the record of a member on another device, or of a bot.
    void TakeRecord(Player& other, const Json& record, const Player& me, bool isRoomInit);
    std::vector<Member> Everyone() const;  // in Clients, then in DisconnectedClients
    template <class Condition>
    Member Find(bool includeDisconnected, const Condition& condition) const;

    // Draws the names of the bots, unless the room has them already.
    void InitializeRandomBotNames();
    std::string GenerateBotName();

    double _joinedAt = 0;
    Random _random;
    std::vector<std::string> _botNames;
    std::size_t _nextBotName = 0;
};

}  // namespace vexa::relay
