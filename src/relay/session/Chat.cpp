#include "relay/session/Chat.h"

#include "core/ports/Relays.h"
#include "core/values/EnvironmentSettings.h"
#include "protocol/IsoDate.h"

namespace vexa::relay {

static constexpr std::size_t LongestRecord = 4096;  // bytes

ChatMessage ChatMessage::Create(std::string content, ChatMessageType type) {
    return {static_cast<int>(type), IsoDate::Of(static_cast<std::int64_t>(Time::UnixNow())), User::Me().PublicUsername,
            std::move(content)};
}

std::optional<ChatMessage> ChatMessage::Read(const Message& message) {
    if (message.Data.size() > LongestRecord || !message.Json()["Content"].IsString()) return {};
    return FromJson<ChatMessage>(message.Json());
}

ConnectData Chat::PlaceOf(const std::string& room) {
    const EnvironmentSetting& settings = EnvironmentSettings::Active();
    return {settings.ChatHost, settings.ChatPort, room, {}};  // the room of a chat begins without data
}

void Chat::StartRelay() {
    const EnvironmentSetting& settings = EnvironmentSettings::Active();
    // A relay has three ports in a row. `Serve` wants the first one, and chats use the third.
    const int firstPort = settings.ChatPort - 2;
    Ask<Relays>().Serve(settings.ChatHost, firstPort);
}

Message Chat::CreateChatMessage(const std::string& content, ChatMessageType type) {
    return {ToJson(ChatMessage::Create(content, type)), Message::RelayPacket};
}

void Chat::NewMessage(Message message) {
    messages.Enqueue(message);
    OnNewMessage(message);
}

void Chat::Clear() {
    messages.Clear();
    OnShouldClearMessages();
}

}  // namespace vexa::relay
