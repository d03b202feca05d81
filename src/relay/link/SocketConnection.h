#pragma once

#include <atomic>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "engine/scene/Signal.h"
#include "protocol/relay/Message.h"
#include "protocol/relay/PacketStream.h"
#include "relay/link/NetUtils.h"
#include "relay/link/PingData.h"

namespace vexa::relay {

enum class Protocol { Tcp = 6, Udp = 17 };  // numbered as in the header of an IP packet
const char* NameOf(Protocol protocol);

enum class DisconnectReason { GRACEFUL, SERVER_CLOSED, CONNECTION_FAILED, ERROR, KICKED, RACE_ACTIVE };

// Hands items from the sockets' thread to the game.
template <class T>
class LockedQueue {
public:
    void Push(T item) {
        const std::lock_guard lock(_lock);
        _items.push_back(std::move(item));
    }
    std::optional<T> Pop() {
        const std::lock_guard lock(_lock);
        if (_items.empty()) return {};
        std::optional<T> item(std::move(_items.front()));
        _items.pop_front();
        return item;
    }

private:
    std::mutex _lock;
    std::deque<T> _items;
};

// One link to a relay. It is connected once, after the relay's address was looked up, and is never opened again when it
// has ended. Bytes come and go on the sockets' thread. What happens there waits in queues, until the game's thread
// takes it out in its next frame and tells the listeners.
//
// Now and then the game sends a ping, which the relay answers at once. The answers tell how far away the relay is, and
// what its clock shows: PingData. Without answers the link is silent.
class SocketConnection : public std::enable_shared_from_this<SocketConnection> {
public:
    // Shared by all links, and sent on the game's thread.
    static inline Signal<SocketConnection&> OnConnected, OnConnectionFailed;
    static inline Signal<SocketConnection&, DisconnectReason> OnDisconnected;  // after a failed connection, too
    static inline Signal<SocketConnection&, Message&> OnDataReceived, OnDataSent;

    static inline double LongestSilence = 10;  // seconds that an answer may take

    SocketConnection(std::string host, int port, relay::Protocol protocol);
    virtual ~SocketConnection() = default;

    const std::string& Host() const { return _host; }
    int Port() const { return _port; }
    relay::Protocol Protocol() const { return _protocol; }
    bool IsConnected() const { return _isConnected; }
    bool IsConnecting() const { return _isConnecting; }  // also while the address is looked up
    // Null before the first answer to a ping.
    PingData* Ping() const { return _hasPing ? _ping.get() : nullptr; }
    // True when a ping has had no answer for too long: the relay hangs, or the way to it is cut.
    bool IsSilent() const;

    // Takes a message that CompressData has packed, and sends it at the end of the frame. Throws std::length_error when
    // the messages of this frame become too long together.
    void Send(Message message);
    virtual void Disconnect() = 0;
    // True when the link can send. For a TCP link, this is the same as IsConnected.
    virtual bool IsReady() const = 0;
    // How many writes wait until an earlier one is finished.
    virtual std::size_t QueueSize() const = 0;

    // Called by SocketHelper in each frame.
    void Update();                           // goes on connecting, and tells the listeners what has happened
    virtual void EndOfFrame(float seconds);  // sends the frame's messages; `seconds` is how long the frame took
    // Tells the listeners what has happened. Update calls this in each frame. When SocketHelper ends, it calls this a
    // last time, because no frame follows.
    void HandleEvents();

protected:
    virtual void Connect() = 0;
    virtual void SendData(std::string bytes) = 0;

    // May be called on any thread.
    void ReportConnected();
    void ReportFailed();
    // Returns false, and reports nothing, when the link has already ended.
    bool ReportDisconnected(DisconnectReason reason);
    // Throws for bytes that no relay would send.
    void Receive(std::string_view bytes);

private:
    void GoOnConnecting();
    void UpdatePing(const std::string& answer);

    std::string _host;  // the relay's name; replaced by its address once that is found
    const int _port;
    const relay::Protocol _protocol;

    std::mutex _stateLock;  // held while _isConnected or _isConnecting changes
    std::atomic<bool> _isConnected = false, _isConnecting = true;
    std::optional<RelayServerClientNetUtils::Lookup> _lookup;  // looks up the relay's address; empty afterwards
    const double _madeAt;                                      // when connecting began; TimestampSeconds

    // What Send has gathered in this frame.
    std::string _toSend;
    bool _hasPingToSend = false;

    // TimestampSeconds of the oldest ping that has no answer yet; 0 when all were answered.
    std::atomic<double> _pingSentAt = 0;
    std::unique_ptr<PingData> _ping;     // made on the sockets' thread, at the first answer
    std::atomic<bool> _hasPing = false;  // from then on the game's thread may use _ping, too
    PacketStream _stream;                // what was received, and isn't a whole message yet

    // What HandleEvents will tell the listeners.
    LockedQueue<bool> _connects;  // true: the link is made; false: that failed
    LockedQueue<DisconnectReason> _disconnects;
    LockedQueue<Message> _received, _sent;
};

}  // namespace vexa::relay
