#include "servers/relay/RelayServer.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ip/udp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/read.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/write.hpp>
#include <future>
#include <random>
#include <thread>

#include "engine/core/Usage.h"
#include "framework/basics/Cipher.h"
#include "framework/realtime/Frames.h"
#include "servers/database/Database.h"
#include "servers/relay/RelayRegion.h"

namespace asio = boost::asio;
using asio::ip::tcp;
using asio::ip::udp;
using Error = boost::system::error_code;
using Clock = std::chrono::steady_clock;
using Corvane::Core::Bytes;
using Corvane::Core::DatagramMark;
using Corvane::Core::FromRelay;
using Corvane::Core::ToRelay;
using namespace std::chrono_literals;

namespace {
constexpr size_t MOST_WAITING = 4 << 20;  // bytes that wait for a device which doesn't read them
constexpr auto DATAGRAMS_WORK_FOR = 3s;
constexpr size_t LARGEST_DATAGRAM = 1200;
constexpr int MOST_MESSAGES = 300;  // a second, of one device; a match alone has 60
constexpr uint32_t LONG = 4096;     // bytes, from which on a message counts as several
constexpr auto TICK = std::chrono::nanoseconds(1000000000 / 60);

uint64_t randomKey() {
  static std::random_device random;
  return uint64_t(random()) << 32 | random();
}

struct Region;

// A device's stream, and where its datagrams come from.
struct Line : std::enable_shared_from_this<Line> {
  Line(Region& region, tcp::socket socket, uint32_t device)
      : region(region), stream(std::move(socket)), mark{device, randomKey()} {}
  void readHead();
  void readBody();
  bool saysTooMuch();
  template <class Work> void arrive(Work work);
  void write(const Bytes& message);
  void flush();
  void close();

  Region& region;
  tcp::socket stream;
  DatagramMark mark;
  std::optional<udp::endpoint> datagramsFrom;
  Clock::time_point lastHeard = Clock::now(), lastDatagram{};
  Clock::time_point secondBegan{};
  int messages = 0;  // messages that it has sent in this second
  // With simulated delays: the earliest time for the next message in each direction, so that a stream keeps its order.
  Clock::time_point nextIn{}, nextOut{};
  std::string waiting, writing;
  std::array<uint8_t, 4> head;
  Bytes body;
};

struct Region {
  Region(asio::io_context& context, const RelayOptions& options, const RelayRegionOptions& weather, int port);
  void accept();
  void hearDatagrams();
  void take(const udp::endpoint& from, std::span<const uint8_t> datagram);
  void send(int device, const FromRelay& message);
  void sendDatagram(const Line& line, std::span<const uint8_t> bytes);
  void dropSilent();
  void drop(Line& line, bool hasClosed = false);

  template <class Work> void after(Clock::time_point time, Work work) {
    auto timer = std::make_shared<asio::steady_timer>(context, time);
    timer->async_wait([timer, work = std::move(work)](Error) mutable { work(); });
  }
  bool isCalm() const { return weather.delay == 0 && weather.jitter == 0; }
  Clock::time_point arrival() {
    int shift = weather.jitter ? int(random() % unsigned(2 * weather.jitter + 1)) - weather.jitter : 0;
    return Clock::now() + std::chrono::milliseconds(std::max(weather.delay / 2 + shift, 0));
  }
  bool isLost() { return weather.loss > 0 && int(random() % 100) < weather.loss; }

  asio::io_context& context;
  RelayRegionOptions weather;
  tcp::acceptor acceptor;
  udp::socket datagrams;
  std::unique_ptr<RelayRegion> rooms;
  std::map<int, std::shared_ptr<Line>> lines;
  std::mt19937 random{1};
  const int mostMessages;
  static inline uint32_t lastDevice = 0;
};

// ---- Streams

// Messages of a device that sends too many are read later: they would hold up the matches of others.
bool Line::saysTooMuch() {
  if (Clock::now() - secondBegan >= 1s) {
    secondBegan = Clock::now();
    messages = 0;
  }
  return messages++ >= region.mostMessages;
}

// Does `work`, which answers a message of the device or the end of its stream: at once or, with simulated delays, when
// that would have arrived. What was sent first also arrives first.
template <class Work> void Line::arrive(Work work) {
  if (region.isCalm()) return work();
  region.after(nextIn = std::max(nextIn + 1us, region.arrival()), std::move(work));
}

void Line::readHead() {
  if (saysTooMuch()) return region.after(secondBegan + 1s, [self = shared_from_this()] { self->readHead(); });
  asio::async_read(stream, asio::buffer(head), [self = shared_from_this()](Error error, size_t) {
    uint32_t length = Corvane::Core::frameLength(self->head);
    if (error || length > Corvane::Core::LARGEST_MESSAGE)
      return self->arrive([self, hasClosed = error == asio::error::eof] { self->region.drop(*self, hasClosed); });
    self->messages += int(length / LONG);
    self->body.resize(length);
    self->readBody();
  });
}

void Line::readBody() {
  asio::async_read(stream, asio::buffer(body), [self = shared_from_this()](Error error, size_t) {
    if (error) return self->arrive([self] { self->region.drop(*self); });
    self->lastHeard = Clock::now();
    if (auto message = Corvane::Core::unpack<ToRelay>(self->body))
      self->arrive([self, message = std::move(*message)]() mutable {
        if (self->region.lines.contains(int(self->mark.device)))
          self->region.rooms->receive(int(self->mark.device), std::move(message));
      });
    self->readHead();
  });
}

void Line::write(const Bytes& message) {
  Corvane::Core::appendFrame(waiting, message);
  if (waiting.size() > MOST_WAITING) return close();  // reading from the device then fails, and the line is dropped
  flush();
}

void Line::flush() {
  if (!writing.empty() || waiting.empty()) return;
  std::swap(writing, waiting);
  asio::async_write(stream, asio::buffer(writing), [self = shared_from_this()](Error error, size_t) {
    self->writing.clear();
    if (!error) self->flush();
  });
}

void Line::close() {
  Error ignored;
  stream.close(ignored);
}

// ---- Regions

Region::Region(asio::io_context& context, const RelayOptions& options, const RelayRegionOptions& weather, int port)
    : context(context),
      weather(weather),
      acceptor(context, {asio::ip::make_address(options.listen), uint16_t(port)}),
      datagrams(context, {acceptor.local_endpoint().address(), acceptor.local_endpoint().port()}),
      mostMessages(MOST_MESSAGES * options.speed) {
  datagrams.non_blocking(true);
  Error ignored;
  datagrams.set_option(asio::socket_base::receive_buffer_size(4 << 20), ignored);
  datagrams.set_option(asio::socket_base::send_buffer_size(4 << 20), ignored);
}

void Region::accept() {
  acceptor.async_accept([this](Error error, tcp::socket socket) {
    if (!error) {
      socket.set_option(tcp::no_delay(true), error);
      auto line = std::make_shared<Line>(*this, std::move(socket), ++lastDevice);
      lines[int(line->mark.device)] = line;
      line->readHead();
    }
    if (error == asio::error::operation_aborted) return;
    if (!error) return accept();
    after(Clock::now() + 100ms, [this] { accept(); });  // too many are connected: it waits until some have gone
  });
}

void Region::drop(Line& line, bool hasClosed) {
  auto keep = line.shared_from_this();
  if (!lines.erase(int(line.mark.device))) return;
  line.close();
  rooms->lost(int(line.mark.device), hasClosed);
}

void Region::dropSilent() {
  auto now = Clock::now();
  std::vector<std::shared_ptr<Line>> silent;
  for (auto& [device, line] : lines)
    if (!rooms->awaits(device, std::chrono::duration<double>(now - line->lastHeard).count())) silent.push_back(line);
  for (auto& line : silent) drop(*line);
}

void Region::send(int device, const FromRelay& message) {
  auto known = lines.find(device);
  if (known == lines.end()) return;
  Line& line = *known->second;
  auto* match = std::get_if<Corvane::Core::relay::Match>(&message);
  if (match && match->message.size() <= LARGEST_DATAGRAM && Clock::now() - line.lastDatagram < DATAGRAMS_WORK_FOR)
    return sendDatagram(line, match->message);

  Bytes bytes;
  if (auto* welcome = std::get_if<Corvane::Core::relay::Welcome>(&message))
    bytes =
        Corvane::Core::pack(FromRelay(Corvane::Core::relay::Welcome{welcome->ticket, line.mark.device, line.mark.key}));
  else bytes = Corvane::Core::pack(message);
  if (isCalm()) return line.write(bytes);
  after(line.nextOut = std::max(line.nextOut + 1us, arrival()),
        [line = known->second, bytes = std::move(bytes)] { line->write(bytes); });
}

// ---- Datagrams

void Region::hearDatagrams() {
  datagrams.async_wait(udp::socket::wait_read, [this](Error error) {
    if (error) return;
    std::array<uint8_t, 2048> bytes;
    udp::endpoint from;
    while (true) {
      size_t size = datagrams.receive_from(asio::buffer(bytes), from, 0, error);
      if (error == asio::error::connection_refused) continue;  // this error is about a datagram sent before
      if (error) break;
      take(from, {bytes.data(), size});
    }
    hearDatagrams();
  });
}

void Region::take(const udp::endpoint& from, std::span<const uint8_t> datagram) {
  if (datagram.size() < DatagramMark::SIZE) return;
  DatagramMark mark = DatagramMark::read(datagram.data());
  auto known = lines.find(int(mark.device));
  if (known == lines.end() || known->second->mark != mark || isLost()) return;
  Line& line = *known->second;
  line.datagramsFrom = from;
  line.lastHeard = Clock::now();
  auto content = datagram.subspan(DatagramMark::SIZE);
  if (line.saysTooMuch()) return;
  if (content.empty()) return sendDatagram(line, {});  // it asks whether datagrams come through
  // Remembers that datagrams work in both directions: a device sends content by datagram only after the relay has
  // answered an empty one.
  line.lastDatagram = line.lastHeard;
  if (isCalm()) return rooms->receiveMatch(int(mark.device), content);
  after(arrival(), [this, device = int(mark.device), bytes = Bytes(content.begin(), content.end())] {
    rooms->receiveMatch(device, bytes);
  });
}

void Region::sendDatagram(const Line& line, std::span<const uint8_t> content) {
  if (isLost()) return;
  Bytes bytes(DatagramMark::SIZE);
  line.mark.write(bytes.data());
  bytes.insert(bytes.end(), content.begin(), content.end());
  auto go = [this, to = *line.datagramsFrom, bytes = std::move(bytes)] {
    Error ignored;  // what the system doesn't take is lost
    datagrams.send_to(asio::buffer(bytes), to, 0, ignored);
  };
  isCalm() ? go() : after(arrival(), std::move(go));
}

// Port 0 stands for any port that is free for streams. If datagrams can't use the same port, another one is tried.
std::unique_ptr<Region> openRegion(asio::io_context& context, const RelayOptions& options,
                                   const RelayRegionOptions& weather, int port) {
  constexpr int TRIES = 10;
  for (int i = 1;; i++) try {
      return std::make_unique<Region>(context, options, weather, port);
    } catch (const boost::system::system_error&) {
      if (port != 0 || i == TRIES) throw;
    }
}
}  // namespace

// ---- The server

struct RelayServer::Listener {
  explicit Listener(const RelayOptions& options) : listen(options.listen), tickLength(TICK / options.speed) {
    // Throws, if the file isn't one of players.
    if (!options.players.empty()) Database::reader(options.players).run("SELECT id FROM players LIMIT 1");
    std::vector<Corvane::Core::RegionInfo> all;
    for (const RelayRegionOptions& each : options.regions) {
      regions.push_back(openRegion(context, options, each, regions.empty() ? options.port : 0));
      all.push_back({each.code, regions.back()->acceptor.local_endpoint().port()});
    }
    for (auto& region : regions) {
      region->rooms = std::make_unique<RelayRegion>(
          RelayRegion::Options{all, options.users, options.players.empty() ? nullptr : isHis(options.players)},
          [region = region.get()](int device, const FromRelay& message) { region->send(device, message); });
      region->accept();
      region->hearDatagrams();
    }
    nextTick = Clock::now();
    tick();
    thread = std::thread([this] { context.run(); });
  }
  ~Listener() {
    context.stop();
    thread.join();
  }

  // The file of players is opened for each check. If the relay kept it open, SQLite couldn't remove its -wal file when
  // the game server ends, and the relay wouldn't see a new copy of the file.
  static std::function<bool(const std::string&, const std::string&)> isHis(const std::string& players) {
    return [players](const std::string& user, const std::string& proof) {
      try {
        const std::string session = Database::reader(players).value(
            "SELECT token FROM players WHERE id = ? AND json_extract(record, '$.server.banned') IS NOT 1", {user});
        return !session.empty() && proof == Corvane::Core::sha256(session + user);  // as RealtimeConnection makes it
      } catch (const std::runtime_error& error) {
        std::fprintf(stderr, "relay: %s\n", error.what());
        return false;
      }
    };
  }

  void tick() {
    nextTick += tickLength;
    timer.expires_at(nextTick);
    timer.async_wait([this](Error error) {
      if (error) return;
      double late = std::chrono::duration<double, std::milli>(Clock::now() - nextTick).count();
      if (late > 1000) forgive(Clock::now() - nextTick);
      pace.ticks++;
      pace.late += late > 5;
      pace.worst = std::max(pace.worst, late);
      for (auto& region : regions) region->rooms->tick();
      if (++ticks % 60 == 0)
        for (auto& region : regions) region->dropSilent();
      tick();
    });
  }

  // While the relay itself stood still, it could hear nobody: that time doesn't count as silence.
  void forgive(Clock::duration pause) {
    for (auto& region : regions)
      for (auto& [device, line] : region->lines) line->lastHeard += pause;
    nextTick += pause;
  }

  Pace takePace() {
    auto now = Clock::now();
    double busy = engine::cpuSeconds();
    pace.busy = (busy - paceBusy) / std::max(std::chrono::duration<double>(now - paceStart).count(), 1e-9);
    paceStart = now;
    paceBusy = busy;
    return std::exchange(pace, {});
  }

  asio::io_context context{1};
  std::string listen;
  const std::chrono::nanoseconds tickLength;
  std::vector<std::unique_ptr<Region>> regions;
  asio::steady_timer timer{context};
  Clock::time_point nextTick, paceStart = Clock::now();
  double paceBusy = 0;
  int64_t ticks = 0;
  Pace pace;
  std::thread thread;
};

RelayServer::RelayServer(RelayOptions options) : m_Listener(std::make_unique<Listener>(options)) {}
RelayServer::~RelayServer() = default;

std::string RelayServer::address() const {
  return m_Listener->listen + ":" + std::to_string(m_Listener->regions[0]->acceptor.local_endpoint().port());
}

RelayServer::Pace RelayServer::takePace() {
  std::promise<Pace> pace;
  asio::post(m_Listener->context, [&] { pace.set_value(m_Listener->takePace()); });
  return pace.get_future().get();
}
