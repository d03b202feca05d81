#include "relay/room/Player.h"

#include <limits>
#include <utility>

#include "core/values/EnvironmentSettings.h"
#include "protocol/relay/Bytes.h"
#include "protocol/relay/JsonDelta.h"
#include "protocol/relay/RoomWords.h"
#include "relay/room/LevelHelper.h"
#include "relay/room/Room.h"

namespace vexa::relay {

// Not in PlayerItem.h, as it needs the class Player.
void PlayerItem::Send() {
    if (!SendsData || !GetBytes) return;
    std::string bytes;
    AddBytes(bytes, Owner->ID);
    AddBytes(bytes, ItemId);
    bytes += GetBytes();
    if (ItemId == CarId) bytes += Message::CarStateEnd;
    Message message(std::move(bytes), Message::RelayPacket);
    message.PlayerID = Owner->ID;
    OnSend(message);
}

void Player::Init() {
    IsMe = true;
    PlayerItems.clear();
    User::Me().Refresh();
    ClientData = Json::Object({{"User", ToJson(User::Me())}});
    _previousClientData.reset();
}

bool Player::IsMaster() const {
    const auto room = Room.lock();
    return room && room->MasterClientID == ID;
}

// True on the master's own device, whichever member is asked.
bool Player::IsPlayerMaster() const {
    const auto room = Room.lock();
    const auto master = room ? room->Master() : nullptr;
    return master && master->IsMe;
}

Object* Player::Car() const {
    const auto car = PlayerItems.find(PlayerItem::CarId);
    return car == PlayerItems.end() ? nullptr : car->second.Item.Get();
}

Message Player::ClientDataMessage() const {
    return {Json::Object({{"ID", static_cast<std::int64_t>(ID)}, {"ClientData", ClientDataDiff}}),
            Message::CommandPacket};
}

std::optional<User> Player::user() const {
    if (!ClientData.Has("User")) return {};
    return FromJson<User>(ClientData["User"]);
}

const Json& Player::UpdateDeltaClientData() {
    ClientDataDiff = JsonDelta::Diff(_previousClientData.value_or(Json::Object()), ClientData);
    _previousClientData = ClientData;
    return ClientDataDiff;
}

void Player::TakeDelta(const Json& delta) {
    ClientData = JsonDelta::Patch(ClientData, delta);
    _previousClientData = ClientData;
}

PlayerItem& Player::RegisterItem(PlayerItem item) {
    item.Owner = this;
    Log("Register item " + (item.Item ? item.Item->Name : "NULL") + " for player " + std::to_string(ID));
    PlayerItem& kept = PlayerItems[item.ItemId];
    kept = std::move(item);
    return kept;
}

void Player::OnReceiveData(std::string_view data, std::size_t offset) {
    if (!LevelHelper::IsLevel()) return;
    ByteReader reader(data, offset);
    const auto itemId = reader.Read<std::int64_t>();
    if (const auto own = PlayerItems.find(itemId); own != PlayerItems.end())
        return ReceiveItemData(own->second, data, reader.Offset());
    // All cars have the same item id. So the packet can only mean this member's own car, and he has none now.
    if (itemId == PlayerItem::CarId) return;
    // Any other item has an id of its own, and may have passed to another member.
    const auto room = Room.lock();
    if (PlayerItem* moved = room ? room->GetItem(itemId) : nullptr)
        return ReceiveItemData(*moved, data, reader.Offset());
    // Logged only once, because this member may go on to send such packets.
    if (!_hasLoggedMissingItem)
        LogError("Player " + std::to_string(ID) + " does not have item " + std::to_string(itemId));
    _hasLoggedMissingItem = true;
    OnPlayerItemNotFound(*this, itemId, data, reader.Offset());
}

void Player::OnReceiveCarKilled(std::string_view data, std::size_t offset) {
    // The reason is sent as two bytes, the lower one first. All reasons are small numbers, so the lower byte is
    // enough.
    const int reason = ByteReader(data, offset).Read<std::uint8_t>();
    const auto car = PlayerItems.find(PlayerItem::CarId);
    if (car != PlayerItems.end() && car->second.OnKilled) car->second.OnKilled(reason);
}

void Player::ReceiveItemData(PlayerItem& item, std::string_view data, std::size_t offset) {
    if (item.OnReceiveData) return item.OnReceiveData(data, offset);
    LogError("Player " + std::to_string(ID) + " does not have function for item " + std::to_string(item.ItemId));
}

void Player::Update(float deltaTime) {
    if (deltaTime < 0) {
        LogError("Player::Update(): Illegal negative deltaTime: " + std::to_string(deltaTime));
        deltaTime = 0;
    }
    _sinceSending += static_cast<double>(deltaTime);
    constexpr double Rounding = 1e-6;  // five steps of 0.02f are a little less than a tenth
    const double interval = 1 / EnvironmentSettings::Active().NetworkUpdatesPerSecond;
    if (_sinceSending < interval - Rounding) return;
    _sinceSending = 0;
    for (auto& [id, item] : PlayerItems)
        if (item.Item) item.Send();
}

void Player::Cleanup() {
    for (auto& [id, item] : PlayerItems)
        if (item.Item) item.Item->Destroy();
    PlayerItems.clear();
}

double Player::SortedTime(double time) {
    constexpr double last = std::numeric_limits<double>::max();
    const bool hasNotStarted = time == -1, isOnTheRoad = time == 0;
    if (hasNotStarted) return last;
    return isOnTheRoad ? last / 2 : time;
}

bool Player::CompareTimes(const Player& a, const Player& b) {
    return SortedTime(a.ClientData[MemberWords::TotalTime].AsNumber(-1)) <
           SortedTime(b.ClientData[MemberWords::TotalTime].AsNumber(-1));
}

}  // namespace vexa::relay
