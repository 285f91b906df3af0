#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "engine/network/NetPacket.h"

namespace GAME {

// An encoded packet. The bytes belong to the packet that is sent, or to the frame that was received.
struct NetMessage {
    PACKET_TYPE type{};
    std::span<unsigned char> body;
    std::span<unsigned char> object;  // of an ObjectContainerPacket
};

// All that a machine sent in one of its frames.
struct NetFrame {
    std::vector<unsigned char> bytes;
    std::vector<NetMessage> messages;
};

struct NetTraffic {
    uint64_t bytesSent = 0, bytesReceived = 0;
};

// A TCP socket to another machine, with its send and receive buffers. Only WaitForFrames blocks. Owned by the
// connection manager.
//
// A frame on the wire is its size in 4 bytes, then its messages: type (2 bytes), size of the body (4), size of the
// object (4), body, object.
class Connection {
public:
    static constexpr size_t kMaxFrame = 16 << 20;    // bytes
    static constexpr size_t kMaxWaiting = 16 << 20;  // bytes that the other machine hasn't taken yet

    // Logs and returns null for an invalid address. If the machine doesn't answer, the connection ends later.
    static std::unique_ptr<Connection> Dial(const std::string& address, int port);
    static std::pair<std::unique_ptr<Connection>, std::unique_ptr<Connection>> Pair();  // two ends on this machine

    explicit Connection(int socket);  // takes ownership of the socket
    ~Connection();
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    // Sending
    void Add(const NetMessage&);
    void BeginFrame();  // so that the next Flush sends a frame even without messages
    void Flush();       // ends the frame, writes what the socket takes and keeps the rest

    // Receiving
    void SetFrameLimit(size_t bytes) { m_frameLimit = bytes; }  // a larger frame ends the connection
    void Read();                                                // reads what has arrived, up to the frame limit
    bool TakeFrame(NetFrame&);                                  // false: no complete frame has arrived
    bool HasPartOfFrame() const { return GetNumUnread() > 0 && !HasFrame(); }
    // Blocks until every connection has a frame or has ended. Those that time out are ended.
    static void WaitForFrames(std::span<Connection* const>, int patienceMs);

    // Closing. Frames that were complete before the other machine disconnected can still be taken.
    bool HasEnded() const { return m_isClosed && !HasFrame(); }
    const std::string& GetEndReason() const { return m_endReason; }

    const NetTraffic& GetTraffic() const { return m_traffic; }

private:
    static constexpr size_t kNoFrame = SIZE_MAX;

    size_t GetNumUnread() const { return m_in.size() - m_numTaken; }
    size_t GetNextFrameSize() const;  // kNoFrame while it hasn't arrived
    bool HasFrame() const;
    void Write();
    void NoteClosed(int error);
    void Break(const std::string& reason);  // nothing more is sent or received

    int m_socket;
    std::vector<unsigned char> m_out, m_in;
    size_t m_numWritten = 0, m_numTaken = 0;  // bytes already consumed from the two buffers above
    size_t m_frameStart = kNoFrame;           // offset in m_out of the frame being filled
    size_t m_frameLimit = kMaxFrame;
    int m_writeError = 0;
    bool m_isClosed = false;
    std::string m_endReason;
    NetTraffic m_traffic;
};

// Where a server waits for clients.
class Listener {
public:
    // An empty address listens on this machine only; port 0 picks a free port. Logs and returns null on failure.
    static std::unique_ptr<Listener> Open(const std::string& address, int port);

    explicit Listener(int socket) : m_socket(socket) {}  // takes ownership of the socket
    ~Listener();
    Listener(const Listener&) = delete;
    Listener& operator=(const Listener&) = delete;

    std::unique_ptr<Connection> Accept();  // null: no pending connection
    int GetPort() const;

private:
    int m_socket;
};

}  // namespace GAME
