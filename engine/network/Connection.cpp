/*
 * Exchanges messages over non-blocking sockets, packed into frames that begin with their length.
 * Add collects messages in an open frame, Flush fills in the length and sends what the socket
 * takes, and later writes send the rest. Read gathers incoming bytes, from which TakeFrame cuts
 * one complete frame at a time. WaitForFrames drives both directions for several connections until
 * each has a frame or is closed, or time runs out. A connection that ends keeps the reason, and
 * its socket stays open until it is destroyed.
 */
#include "engine/network/Connection.h"

#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <optional>

#include "engine/core/Engine.h"

namespace GAME {

namespace {

constexpr int kSocketType = SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC;
constexpr size_t kFrameHeaderSize = sizeof(uint32_t);
// Type at byte 0, body size at byte 2, object size at byte 6: 10 bytes without padding. Numbers
// are copied in the machine's own byte order, so both ends have to share it.
constexpr size_t kMessageHeaderSize = sizeof(uint16_t) + 2 * sizeof(uint32_t);
constexpr size_t kReadSize = 64 << 10;

template <class Number>
Number ReadNumber(const unsigned char* bytes) {
    Number number;
    // Copied rather than cast, because numbers in a frame needn't be aligned.
    std::memcpy(&number, bytes, sizeof number);
    return number;
}

template <class Number>
unsigned char* WriteNumber(unsigned char* bytes, size_t value) {
    const auto number = static_cast<Number>(value);
    std::memcpy(bytes, &number, sizeof number);
    return bytes + sizeof number;
}

// False when the sizes don't add up to the frame.
bool SplitIntoMessages(std::span<unsigned char> bytes, std::vector<NetMessage>& messages) {
    messages.clear();
    while (bytes.size() >= kMessageHeaderSize) {
        const auto type = ReadNumber<uint16_t>(&bytes[0]);
        const size_t bodySize = ReadNumber<uint32_t>(&bytes[2]), objectSize = ReadNumber<uint32_t>(&bytes[6]);
        bytes = bytes.subspan(kMessageHeaderSize);
        if (bodySize + objectSize > bytes.size()) return false;
        // The message only refers to the frame's bytes, so those have to outlive it and stay where
        // they are.
        messages.push_back({PACKET_TYPE{type}, bytes.first(bodySize), bytes.subspan(bodySize, objectSize)});
        bytes = bytes.subspan(bodySize + objectSize);
    }
    // A frame of 25 bytes holds, for example, one message with a body of 10 and an object of 5. An
    // empty frame is valid and gives no messages; 1 to 9 bytes left over are an error.
    return bytes.empty();
}

struct SocketAddress {
    sockaddr_storage storage{};
    socklen_t size = sizeof storage;
    sockaddr* Get() { return reinterpret_cast<sockaddr*>(&storage); }
};

// For a name with several addresses IPv4 is preferred, so that server and client resolve "localhost" alike.
std::optional<SocketAddress> FindAddress(const std::string& address, int port) {
    const addrinfo hints{.ai_flags = AI_NUMERICSERV, .ai_socktype = SOCK_STREAM};
    const char* name = address.empty() ? "127.0.0.1" : address.c_str();
    addrinfo* all = nullptr;
    const bool isPort = port >= 0 && port <= UINT16_MAX;
    // A port out of range takes the same way out as a failed lookup, without asking the resolver.
    const int error = isPort ? getaddrinfo(name, std::to_string(port).c_str(), &hints, &all) : EAI_SERVICE;
    if (error != 0) {
        gEngine->Log(kLogFailure, "%s:%d is no address: %s.", name, port, gai_strerror(error));
        return {};
    }
    const addrinfo* chosen = all;
    while (chosen && chosen->ai_family != AF_INET) chosen = chosen->ai_next;
    if (!chosen) chosen = all;
    SocketAddress found{.size = chosen->ai_addrlen};
    std::memcpy(&found.storage, chosen->ai_addr, chosen->ai_addrlen);
    freeaddrinfo(all);
    return found;
}

void SetSocketOption(int socket, int level, int option, int value) {
    setsockopt(socket, level, option, &value, sizeof value);
}

// The kernel answers keep-alive probes even while the program is busy loading, so only an unreachable machine times
// out.
void SetUpForPlaying(int socket) {
    constexpr int kSilenceMs = 30'000, kProbeSeconds = 5;
    // Sends small frames at once instead of holding them back until earlier data is acknowledged.
    SetSocketOption(socket, IPPROTO_TCP, TCP_NODELAY, 1);
    SetSocketOption(socket, SOL_SOCKET, SO_KEEPALIVE, 1);
    SetSocketOption(socket, IPPROTO_TCP, TCP_KEEPIDLE, kProbeSeconds);
    SetSocketOption(socket, IPPROTO_TCP, TCP_KEEPINTVL, kProbeSeconds);
    // Decides how long probes or sent data may go unanswered, so no number of probes is set.
    SetSocketOption(socket, IPPROTO_TCP, TCP_USER_TIMEOUT, kSilenceMs);
}

bool IsTemporary(int error) { return error == EAGAIN || error == EINTR; }

}  // namespace

std::unique_ptr<Connection> Connection::Dial(const std::string& address, int port) {
    std::optional<SocketAddress> server = FindAddress(address, port);
    if (!server) return nullptr;
    auto connection = std::make_unique<Connection>(socket(server->storage.ss_family, kSocketType, 0));
    SetUpForPlaying(connection->m_socket);
    // A non-blocking connect normally reports EINPROGRESS. Only an unusable address gives null; a
    // connect that fails at once gives a closed connection with its reason, and a later failure
    // shows when reading or writing.
    if (connect(connection->m_socket, server->Get(), server->size) != 0 && errno != EINPROGRESS)
        connection->NoteClosed(errno);
    return connection;
}

std::pair<std::unique_ptr<Connection>, std::unique_ptr<Connection>> Connection::Pair() {
    int sockets[2] = {-1, -1};  // if socketpair fails, both connections end at their first Read
    socketpair(AF_UNIX, kSocketType, 0, sockets);
    return {std::make_unique<Connection>(sockets[0]), std::make_unique<Connection>(sockets[1])};
}

Connection::Connection(int socket) : m_socket(socket) {}

Connection::~Connection() {
    if (m_socket < 0) return;
    // TCP resets a socket that is closed with unread bytes, and the other machine would miss the last frame.
    unsigned char unread[kReadSize];
    // Doesn't wait if nothing has arrived, as the socket is non-blocking.
    if (m_traffic.bytesSent > 0) recv(m_socket, unread, sizeof unread, 0);
    close(m_socket);
}

// --- Sending ---------------------------------------------------------------------------------------------------------

void Connection::BeginFrame() {
    // Does nothing while a frame is open, so Add can call it for each message. Without any Add, an
    // opened frame is sent empty.
    if (m_frameStart != kNoFrame) return;
    m_frameStart = m_out.size();
    // Room for the length, which is known only in Flush.
    m_out.resize(m_out.size() + kFrameHeaderSize);
}

void Connection::Add(const NetMessage& message) {
    if (m_isClosed) return;
    BeginFrame();
    unsigned char header[kMessageHeaderSize];
    unsigned char* end = WriteNumber<uint16_t>(header, message.type);
    end = WriteNumber<uint32_t>(end, message.body.size());
    end = WriteNumber<uint32_t>(end, message.object.size());
    m_out.insert(m_out.end(), header, end);
    m_out.insert(m_out.end(), message.body.begin(), message.body.end());
    m_out.insert(m_out.end(), message.object.begin(), message.object.end());
    // Counts all bytes not yet sent, those of the open frame included.
    if (m_out.size() - m_numWritten > kMaxWaiting) Break("The other machine doesn't read what it is sent.");
}

void Connection::Flush() {
    // The length leaves out its own four bytes: one message with a body of 5 gives 15. Without an
    // open frame, Flush just goes on sending the rest.
    if (m_frameStart != kNoFrame)
        WriteNumber<uint32_t>(&m_out[m_frameStart], m_out.size() - m_frameStart - kFrameHeaderSize);
    m_frameStart = kNoFrame;
    Write();
}

// A failed write doesn't end the connection: received frames may still be waiting, the goodbye among them.
void Connection::Write() {
    // The open frame is held back, since its length is still missing. This relies on kNoFrame
    // being larger than any buffer, so that without an open frame everything may go.
    const size_t end = std::min(m_frameStart, m_out.size());
    while (m_numWritten < end && !m_isClosed && m_writeError == 0) {
        // Without MSG_NOSIGNAL a connection closed by the other side would raise SIGPIPE, which
        // ends the program by default.
        const ssize_t count = send(m_socket, &m_out[m_numWritten], end - m_numWritten, MSG_NOSIGNAL);
        if (count < 0) {
            if (!IsTemporary(errno)) m_writeError = errno;
            break;
        }
        m_numWritten += static_cast<size_t>(count);
        m_traffic.bytesSent += static_cast<size_t>(count);
    }
    // What can no longer be sent counts as written, so that it doesn't pile up until Add breaks
    // the connection and discards the received frames.
    if (m_isClosed || m_writeError != 0) m_numWritten = end;
    // Moving the rest to the front pays only once at least half is written: of 1000 bytes, 400
    // written stay and 500 are erased. With a frame open nothing may move, because m_frameStart
    // would then point to the wrong place.
    if (m_frameStart != kNoFrame || m_numWritten < m_out.size() / 2) return;
    m_out.erase(m_out.begin(), m_out.begin() + static_cast<ptrdiff_t>(std::exchange(m_numWritten, 0)));
}

// --- Receiving -------------------------------------------------------------------------------------------------------

void Connection::Read() {
    // Frames already taken are removed here in one go; TakeFrame only advances m_numTaken.
    m_in.erase(m_in.begin(), m_in.begin() + static_cast<ptrdiff_t>(std::exchange(m_numTaken, 0)));
    // Holds at most one frame of the largest size with its header. Further data waits in the
    // kernel until frames are taken, which in time slows the sender down.
    const size_t most = kFrameHeaderSize + m_frameLimit;
    while (!m_isClosed && m_in.size() < most) {
        unsigned char bytes[kReadSize];
        const ssize_t count = recv(m_socket, bytes, std::min(sizeof bytes, most - m_in.size()), 0);
        if (count <= 0) {
            // At a plain end of stream, an earlier write error says more about the cause. Bytes
            // received before the end stay in m_in and can still be taken as frames.
            if (count == 0 || !IsTemporary(errno)) NoteClosed(count == 0 ? m_writeError : errno);
            break;
        }
        m_in.insert(m_in.end(), bytes, bytes + count);
        m_traffic.bytesReceived += static_cast<size_t>(count);
    }
    const size_t size = GetNextFrameSize();
    // Such a frame would never fit into m_in, so waiting for its end would be futile.
    if (size != kNoFrame && size > m_frameLimit) Break("A frame of " + std::to_string(size) + " bytes is too large.");
}

size_t Connection::GetNextFrameSize() const {
    return GetNumUnread() < kFrameHeaderSize ? kNoFrame : ReadNumber<uint32_t>(&m_in[m_numTaken]);
}

bool Connection::HasFrame() const {
    const size_t size = GetNextFrameSize();
    // The first test also rejects kNoFrame. It has to come first: with fewer than four unread
    // bytes the subtraction would wrap around to a huge number.
    return size <= m_frameLimit && size <= GetNumUnread() - kFrameHeaderSize;
}

bool Connection::TakeFrame(NetFrame& frame) {
    if (!HasFrame()) return false;
    const unsigned char* first = m_in.data() + m_numTaken + kFrameHeaderSize;
    // A copy, because the next Read moves or extends m_in while the messages still refer to these
    // bytes.
    frame.bytes.assign(first, first + GetNextFrameSize());
    m_numTaken += kFrameHeaderSize + frame.bytes.size();
    if (SplitIntoMessages(frame.bytes, frame.messages)) return true;
    Break("A frame ends in the middle of a message.");
    return false;
}

// Keeps writing while it waits: the other machine may need the rest of a large frame before it sends its own.
void Connection::WaitForFrames(std::span<Connection* const> connections, int patienceMs) {
    using std::chrono::milliseconds, std::chrono::steady_clock;
    const steady_clock::time_point deadline = steady_clock::now() + milliseconds(patienceMs);
    const auto isAwaited = [](const Connection* connection) {
        return !connection->m_isClosed && !connection->HasFrame();
    };
    while (true) {
        std::vector<pollfd> sockets;
        for (Connection* connection : connections) {
            // Each round writes and reads before it looks at the clock, so even a patience of 0
            // picks up what has already arrived.
            connection->Write();
            connection->Read();
            const bool hasRest =
                connection->m_numWritten < std::min(connection->m_frameStart, connection->m_out.size());
            // A connection that has its frame isn't polled for input, and one with nothing to send
            // isn't polled for output. Either would wake poll at once, again and again.
            const auto events = static_cast<short>((isAwaited(connection) ? POLLIN : 0) | (hasRest ? POLLOUT : 0));
            if (events != 0) sockets.push_back({.fd = connection->m_socket, .events = events});
        }
        // Rounded up, so that the last 0.3 ms become a wait of 1 ms rather than a busy loop with a
        // timeout of 0.
        const auto msLeft = std::chrono::ceil<milliseconds>(deadline - steady_clock::now()).count();
        if (msLeft <= 0 || std::ranges::none_of(connections, isAwaited)) break;
        // The result doesn't matter, as the next round tries every connection anyway.
        poll(sockets.data(), sockets.size(), static_cast<int>(msLeft));
    }
    for (Connection* connection : connections) {
        if (isAwaited(connection)) connection->Break("The other machine doesn't keep step.");
    }
}

// --- Closing ---------------------------------------------------------------------------------------------------------

void Connection::NoteClosed(int error) {
    // Unlike Break, this keeps the buffers, so that complete frames can still be taken.
    m_isClosed = true;
    // Whether a disconnect shows as a reset, a broken pipe or a plain end of stream is a matter of timing.
    const bool hasGone = error == 0 || error == ECONNRESET || error == EPIPE;
    m_endReason = hasGone ? "The connection was lost." : std::string(std::strerror(error)) + ".";
}

void Connection::Break(const std::string& reason) {
    m_isClosed = true;
    m_endReason = reason;
    m_in = {};
    m_out = {};
    // These are positions in the buffers just emptied, so they have to be reset with them.
    m_numTaken = m_numWritten = 0;
    m_frameStart = kNoFrame;
}

// --- Listener --------------------------------------------------------------------------------------------------------

std::unique_ptr<Listener> Listener::Open(const std::string& address, int port) {
    std::optional<SocketAddress> own = FindAddress(address, port);
    if (!own) return nullptr;
    auto listener = std::make_unique<Listener>(socket(own->storage.ss_family, kSocketType, 0));
    SetSocketOption(listener->m_socket, SOL_SOCKET, SO_REUSEADDR, 1);  // the port of the last game is free at once
    // Has to be set before bind. The listener then takes IPv6 connections only and leaves the
    // port's IPv4 side alone.
    if (own->storage.ss_family == AF_INET6) SetSocketOption(listener->m_socket, IPPROTO_IPV6, IPV6_V6ONLY, 1);
    if (bind(listener->m_socket, own->Get(), own->size) == 0 && listen(listener->m_socket, SOMAXCONN) == 0)
        return listener;
    gEngine->Log(kLogFailure, "Can't serve at %s:%d: %s.", address.c_str(), port, std::strerror(errno));
    return nullptr;
}

Listener::~Listener() {
    if (m_socket >= 0) close(m_socket);
}

std::unique_ptr<Connection> Listener::Accept() {
    // Returns at once when nobody is waiting. On Linux an accepted socket doesn't inherit the
    // listener's flags, so they are given again.
    const int socket = accept4(m_socket, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (socket < 0) return nullptr;
    SetUpForPlaying(socket);
    return std::make_unique<Connection>(socket);
}

int Listener::GetPort() const {
    SocketAddress own;
    // Asks the kernel, because a listener opened with port 0 is given a free port of the kernel's
    // choice.
    getsockname(m_socket, own.Get(), &own.size);
    return ntohs(own.storage.ss_family == AF_INET6 ? reinterpret_cast<sockaddr_in6*>(own.Get())->sin6_port
                                                   : reinterpret_cast<sockaddr_in*>(own.Get())->sin_port);
}

}  // namespace GAME
