// Connections to the relay, over TCP and UDP. The only file of the client that includes the network library.
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ip/udp.hpp>
#include <boost/asio/read.hpp>
#include <boost/asio/write.hpp>
#include <deque>

#include "framework/realtime/Frames.h"
#include "framework/realtime/RelayLine.h"

namespace asio = boost::asio;
using asio::ip::tcp;
using asio::ip::udp;
using Error = boost::system::error_code;

namespace Corvane::Core {
namespace {

// What the handlers of a connection share; it lives until the last of them has run.
struct Sockets : std::enable_shared_from_this<Sockets> {
  explicit Sockets(asio::io_context& context) : resolver(context), stream(context), datagrams(context) {}

  void connect(const std::string& host, uint16_t port) {
    // Each handler holds `self`, so this object outlives its SocketLine while an operation is
    // under way.
    resolver.async_resolve(host, std::to_string(port), [self = shared_from_this()](Error error, auto found) {
      if (error) return self->fail();
      for (const auto& each : found) self->tryAt(each);
    });
  }
  // Connects to one of the relay's addresses. connect() tries all of them at once; the first connection that succeeds
  // is kept.
  void tryAt(const tcp::endpoint& address) {
    auto attempt = attempts.emplace_back(std::make_shared<tcp::socket>(stream.get_executor()));
    attempt->async_connect(address, [self = shared_from_this(), attempt](Error error) {
      if (std::erase(self->attempts, attempt) == 0) return;  // another attempt was faster, or the connection was closed
      if (!error) return self->begin(std::move(*attempt));
      // connect() has started all attempts before a handler of theirs runs, so an empty list means
      // that the last one has failed.
      if (self->attempts.empty()) self->fail();
    });
  }
  void begin(tcp::socket answered) {
    endAttempts();
    stream = std::move(answered);
    Error ignored;
    // Small messages leave at once instead of waiting to be joined with later ones.
    stream.set_option(tcp::no_delay(true), ignored);
    isOpen = true;
    // Sends what send() has gathered while there was no connection.
    write();
    readHead();
  }
  void endAttempts() {
    Error ignored;
    for (const auto& attempt : std::exchange(attempts, {})) attempt->close(ignored);
  }
  void fail() {
    isBroken = true;
    close();
  }
  void close() {
    Error ignored;
    resolver.cancel();
    endAttempts();
    stream.close(ignored);
    datagrams.close(ignored);
  }

  void write() {
    // `writing` must not change while async_write() reads from it, so new messages gather in
    // `waiting`: three that are sent during one write go out together in the next. A non-empty
    // `writing` means that a write is under way.
    if (!isOpen || !writing.empty() || waiting.empty()) return;
    std::swap(writing, waiting);
    asio::async_write(stream, asio::buffer(writing), [self = shared_from_this()](Error error, size_t) {
      self->writing.clear();
      error ? self->fail() : self->write();
    });
  }
  void readHead() {
    asio::async_read(stream, asio::buffer(head), [self = shared_from_this()](Error error, size_t) {
      uint32_t length = frameLength(self->head);
      // Checked before the buffer grows, so that a wrong length can't ask for a huge one.
      if (error || length > LARGEST_MESSAGE) return self->fail();
      self->body.resize(length);
      self->readBody();
    });
  }
  void readBody() {
    asio::async_read(stream, asio::buffer(body), [self = shared_from_this()](Error error, size_t) {
      if (error) return self->fail();
      self->arrived.push_back(std::move(self->body));
      // Reading goes on by itself, head and body in turn, until an error ends it.
      self->readHead();
    });
  }

  tcp::resolver resolver;
  std::vector<std::shared_ptr<tcp::socket>> attempts;
  tcp::socket stream;
  udp::socket datagrams;
  bool isOpen = false, isBroken = false;
  std::string waiting, writing;
  std::array<uint8_t, 4> head;
  Bytes body;
  std::deque<Bytes> arrived;
};

class SocketLine final : public RelayLine {
 public:
  SocketLine(std::shared_ptr<asio::io_context> context, const std::string& host, uint16_t port)
      : m_Context(std::move(context)), m_Sockets(std::make_shared<Sockets>(*m_Context)) {
    // Can't happen in the constructor of Sockets, as shared_from_this() needs a shared_ptr that
    // already owns the object.
    m_Sockets->connect(host, port);
  }
  // The first poll() still sends messages that were waiting for an earlier write to end, as far as the network takes
  // them at once.
  ~SocketLine() override {
    poll();
    m_Sockets->close();
    // close() makes pending operations end with an error; their handlers run here and let go of
    // the Sockets.
    m_Context->poll();
  }
  bool isOpen() const override {
    poll();
    return m_Sockets->isOpen && !m_Sockets->isBroken;
  }
  bool isBroken() const override {
    poll();
    return m_Sockets->isBroken;
  }

  void send(const Bytes& message) override {
    appendFrame(m_Sockets->waiting, message);
    m_Sockets->write();
  }
  std::optional<Bytes> receive() override {
    // Polls when the queue is empty, so a loop over receive() doesn't go to the system for each
    // message.
    if (m_Sockets->arrived.empty()) poll();
    if (m_Sockets->arrived.empty()) return std::nullopt;
    Bytes message = std::move(m_Sockets->arrived.front());
    m_Sockets->arrived.pop_front();
    return message;
  }

  void beginDatagrams(uint32_t device, uint64_t key) override {
    Error error;
    m_Mark = {device, key};
    // Datagrams go to the very address that the stream has reached, as the host may have several.
    // If the stream has no peer any more, the datagram socket stays closed, and sending and
    // receiving datagrams does nothing.
    tcp::endpoint relay = m_Sockets->stream.remote_endpoint(error);
    if (!error) m_Sockets->datagrams.connect({relay.address(), relay.port()}, error);
    // receiveDatagram() reads until nothing is left, and would otherwise wait there.
    if (!error) m_Sockets->datagrams.non_blocking(true, error);
  }
  // A datagram that the system doesn't take counts as lost.
  void sendDatagram(std::span<const uint8_t> bytes) override {
    if (!m_Sockets->datagrams.is_open()) return;
    std::array<uint8_t, DatagramMark::SIZE> mark;
    m_Mark.write(mark.data());
    Error ignored;
    // Both parts leave as one datagram, without being copied together first.
    std::array parts{asio::const_buffer(mark.data(), mark.size()), asio::const_buffer(bytes.data(), bytes.size())};
    m_Sockets->datagrams.send(parts, 0, ignored);
  }
  std::optional<Bytes> receiveDatagram() override {
    while (m_Sockets->datagrams.is_open()) {
      Error error;
      std::array<uint8_t, 2048> bytes;
      size_t size = m_Sockets->datagrams.receive(asio::buffer(bytes), 0, error);
      if (error == asio::error::would_block) break;
      if (error == asio::error::connection_refused) continue;  // an earlier datagram was refused; others may follow
      if (error) break;
      // Datagrams that are too short or have another mark are passed over. One that is nothing but
      // the mark comes out as empty bytes, not as nullopt, and RealtimeClient::pump() takes it as
      // a sign of life.
      if (size >= DatagramMark::SIZE && DatagramMark::read(bytes.data()) == m_Mark)
        return Bytes(bytes.begin() + DatagramMark::SIZE, bytes.begin() + long(size));
    }
    return std::nullopt;
  }

 private:
  void poll() const {
    // A context that ran out of work stays stopped, and poll() would do nothing without restart().
    // All lines of a network share the context, so handlers of the others run here too.
    m_Context->restart();
    m_Context->poll();
  }
  std::shared_ptr<asio::io_context> m_Context;
  std::shared_ptr<Sockets> m_Sockets;
  DatagramMark m_Mark;
};

class SocketNetwork final : public RelayNetwork {
 public:
  explicit SocketNetwork(const std::string& address) {
    // Without a colon, rfind() gives the largest size_t, which min() turns into the length: all of
    // it is the host, and the port stays 0. "relay.example:5055" is cut at 13, into
    // "relay.example" and 5055.
    size_t colon = std::min(address.rfind(':'), address.size());
    m_Host = address.substr(0, colon);
    if (colon < address.size()) m_Port = uint16_t(std::atoi(address.c_str() + colon + 1));
  }
  std::unique_ptr<RelayLine> open(uint16_t port) override {
    return std::make_unique<SocketLine>(m_Context, m_Host, port ? port : m_Port);
  }

 private:
  // The 1 tells Asio to expect a single thread.
  std::shared_ptr<asio::io_context> m_Context = std::make_shared<asio::io_context>(1);
  std::string m_Host;
  uint16_t m_Port = 0;
};
}  // namespace

std::unique_ptr<RelayNetwork> relayAt(const std::string& address) { return std::make_unique<SocketNetwork>(address); }

}  // namespace Corvane::Core
