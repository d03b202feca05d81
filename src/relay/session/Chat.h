#pragma once

#include "protocol/relay/RoomWords.h"
#include "relay/session/NetHelper.h"

namespace vexa::relay {

enum class ChatMessageType { MESSAGE, INFO };

// A line of a chat: what somebody wrote, or a notice.
struct ChatMessage {
    int MessageType = 0;  // a ChatMessageType
    std::string Timestamp, Username, Content;

    static ChatMessage Create(std::string content, ChatMessageType type);
    // Nothing when the message can't be a line of a chat.
    static std::optional<ChatMessage> Read(const Message& message);

    static void Describe(auto& type) {
        type.Field("MessageType", &ChatMessage::MessageType);
        type.Field("Timestamp", &ChatMessage::Timestamp);
        type.Field("Username", &ChatMessage::Username);
        type.Field("Content", &ChatMessage::Content);
    }
};

// The lines of a chat room on a relay.
class Chat {
public:
    static constexpr std::size_t LongestLine = 200;  // characters

    FixedSizedQueue<Message> messages{100};  // also notices, and what the player wrote himself
    Signal<const Message&> OnNewMessage;
    Signal<> OnShouldClearMessages;

    virtual ~Chat() = default;
    // The message waits while there is no link.
    virtual void SendMessage(const std::string& text, ChatMessageType type) = 0;

    static Message CreateChatMessage(const std::string& content, ChatMessageType type);
    void NewMessage(Message message);

protected:
    // The address of a chat room, which is on the relay for chats.
    static ConnectData PlaceOf(const std::string& room);
    // Starts the relay for chats if this machine has to run it. When that relay runs already, nothing happens.
    static void StartRelay();
    void ShowNotice(const std::string& text) { NewMessage(CreateChatMessage(text, ChatMessageType::INFO)); }
    void Clear();  // takes all lines off the screen; `_sendQueue` stays

    std::vector<Message> _sendQueue;  // what the player has written while there was no link
};

// A chat that connects again by itself when its link breaks. Once it is back in the room, it sends what the player has
// written in the meantime. The lines from before vanish from the screen, but a relay that keeps a log of the room sends
// the last ones again.
template <class T>
class ChatHelper : public NetHelper<T>, public Chat {
public:
    bool KeepConnected = true;

    // With `keepOfflineLog` the player also reads what was said before he came.
    void Join(const std::string& room, bool keepOfflineLog = false) {
        _isLossShown = false;
        Clear();
        ConnectData place = PlaceOf(room);
        if (keepOfflineLog) place.roomData = Json::Object({{RoomWords::KeepOfflineLog, true}});
        this->Connect(place);
    }
    void Leave() {
        Pause();
        _sendQueue.clear();
    }
    // What is written from now on waits for the next `Join`.
    void Pause() {
        _untilReconnect = 0;
        this->Disconnect(DisconnectReason::GRACEFUL);
    }
    void SendMessage(const std::string& text, ChatMessageType type) override {
        Message message = CreateChatMessage(text, type);
        if (this->netClient->IsConnected())
            this->Send(std::move(message));
        else
            _sendQueue.push_back(std::move(message));
    }

    void OnFrame() override {
        NetHelper<T>::OnFrame();
        if (_untilReconnect <= 0) return;
        _untilReconnect -= Time::UnscaledDelta();
        if (_untilReconnect <= 0) this->Reconnect();
    }

protected:
    void ThisBeginConnect(Protocol) override { StartRelay(); }
    void ThisConnected(Protocol) override { Clear(); }
    void ThisDisconnected(DisconnectReason reason) override {
        // Each failed try to connect again ends here, too. The player is told only the first time.
        const bool wasShown = std::exchange(_isLossShown, true);
        if (!wasShown) ShowNotice("Disconnected.");
        if (reason != DisconnectReason::GRACEFUL && KeepConnected)
            _untilReconnect = reason == DisconnectReason::CONNECTION_FAILED ? 5 : 2;  // longer when no relay answers
    }
    void ThisJoinedRoom() override {
        _isLossShown = false;
        ShowNotice("Connected.");
        for (Message& message : std::exchange(_sendQueue, {})) this->Send(std::move(message));
    }
    // The members of a room send each line of their chat as a relay packet. All other packets hold no lines.
    void ThisDataReceived(Protocol, Message& message) override {
        if (message.IsRelay()) NewMessage(message);
    }
    void ThisDataSent(Protocol, Message& message) override {
        if (!message.IsRelay()) return;
        // The message was sent as encoded text, with one byte for its type behind it. The chat shows the plain text.
        Message own = message;
        const std::size_t encodedTextSize = own.Data.size() - 1;
        own.DecompressData(0, encodedTextSize);
        NewMessage(std::move(own));
    }
    void ThisPlayerJoined(Player& player) override { ShowNotice(player.Username() + " is online"); }
    void ThisPlayerLeft(Player& player) override { ShowNotice(player.Username() + " is offline"); }

private:
    float _untilReconnect = 0;  // seconds; 0 when no new link is planned
    bool _isLossShown = false;  // the chat has shown "Disconnected.", and isn't back in its room yet
};

// The chat of the menu, for everybody.
struct MenuChatHelper : ChatHelper<MenuChatHelper> {};
// The chat of friends in a room of their own.
struct CustomRaceChatHelper : ChatHelper<CustomRaceChatHelper> {};

}  // namespace vexa::relay
