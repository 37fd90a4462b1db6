/*
 * Answers HTTP requests and holds the chat's WebSockets on one thread, which runs one io_context.
 * acceptAll() starts serve() for a new connection; serve() reads one request after the other and
 * passes it to answer(), which hands the form to Requests and returns its text as the reply. A
 * request for the chat leaves this path: talk() keeps its connection as a Socket until the client
 * goes. What Requests has to tell players waits there until tellAll() gives it to Chat, after a
 * game request or at the next tick of passTime(). Other threads hand in pushes through asio::post.
 */
#include "servers/gameserver/GameServer.h"

#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <deque>
#include <mutex>
#include <thread>

#include "framework/basics/Cipher.h"
#include "framework/server/ServerModule.h"
#include "framework/server/StompMessage.h"
#include "framework/server/WebSocketLine.h"
#include "servers/gameserver/Chat.h"
#include "servers/gameserver/Files.h"
#include "servers/gameserver/Granting.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using tcp = asio::ip::tcp;
using asio::awaitable;
using asio::use_awaitable;
using Corvane::Core::WebSocketLine;
using Received = http::request<http::string_body>;
using Reply = http::response<http::string_body>;

namespace {
constexpr size_t MOST_WAITING = 4 << 20;  // bytes that wait for a client which doesn't read them
constexpr size_t LARGEST_FORM = 1 << 20;  // bytes; a longer form would hold up the requests of all other players

// One player's socket. Texts go out one after the other.
class Socket : public ChatSession, public std::enable_shared_from_this<Socket> {
 public:
  Socket(asio::io_context& context, std::unique_ptr<WebSocketLine> open) : line(std::move(open)), m_Context(context) {}
  void send(const std::string& text) override {
    m_WaitingBytes += text.size();
    if (m_WaitingBytes > MOST_WAITING) return line->cut();  // talk() ends, as it can't read any more
    m_Waiting.push_back(text);
    // A text stays at the front until it is sent, so size 1 means that the queue was empty and no
    // write() is running. Two writers at once would both send the front text.
    if (m_Waiting.size() == 1) asio::co_spawn(m_Context, write(), asio::detached);
  }
  const std::unique_ptr<WebSocketLine> line;

 private:
  awaitable<void> write() {
    auto self = shared_from_this();
    // The front text is removed only after its write has ended, as the write reads from it. send()
    // may add texts meanwhile: push_back() on a deque leaves references to its elements valid. A
    // failed write ends the loop, and the remaining texts stay unsent.
    for (bool isSent = true; isSent && !m_Waiting.empty(); m_Waiting.pop_front()) {
      isSent = co_await line->write(m_Waiting.front());
      m_WaitingBytes -= m_Waiting.front().size();
    }
  }
  asio::io_context& m_Context;
  std::deque<std::string> m_Waiting;
  size_t m_WaitingBytes = 0;
};

// The player's id and token, from the request that opened his socket: "Basic bmFtZTp3b3Jk".
std::pair<std::string, std::string> credentialsOf(const Received& received) try {
  const std::string_view value = received[http::field::authorization];
  if (!value.starts_with("Basic ")) return {};
  const Corvane::Core::Bytes bytes = Corvane::Core::fromBase64(value.substr(6));
  const std::string text(bytes.begin(), bytes.end());
  // The first colon divides the text, so "a:b:c" gives the id "a" and the token "b:c". Without a
  // colon, both minimums stop at the end of the text: all of it is the id, and the token is empty.
  const size_t colon = std::min(text.find(':'), text.size());
  return {text.substr(0, colon), text.substr(std::min(colon + 1, text.size()))};
} catch (const std::runtime_error&) {
  return {};  // no proper credentials
}
}  // namespace

struct GameServer::Listener {
  explicit Listener(const GameServerOptions& options)
      : requests(options.data, options.version, options.veterans, options.isShared),
        files(options.files),
        variant(options.variant),
        address(asio::ip::make_address(options.address)),
        acceptor(context, {address, static_cast<uint16_t>(options.port)}) {
    requests.hasTesters = options.testers;
    if (options.neighbours) requests.settleNeighbours();
    spawn(passTime());  // what is overdue is done before the first request
    spawn(acceptAll());
    // The thread starts in the constructor's body, when all members exist. The seed is set inside
    // it, as the generator of the draws is thread_local: a call from the constructor's own thread
    // would not reach the draws of requests.
    thread = std::thread([this, seed = options.seed] {
      if (seed) repeatDraws(seed);
      context.run();
    });
  }
  // stop() lets the handler that is running finish, and join() waits for that, so no coroutine
  // uses the members while they are destroyed.
  ~Listener() {
    context.stop();
    thread.join();
  }

  // Takes in what a coroutine throws, so that one broken connection ends alone and doesn't stop
  // context.run(). A system_error passes silently, as clients may hang up at any time; its catch
  // must stay first, since it is a std::exception, too.
  void spawn(awaitable<void> work) {
    asio::co_spawn(context, std::move(work), [](std::exception_ptr error) {
      try {
        if (error) std::rethrow_exception(error);
      } catch (const boost::system::system_error&) {  // the other side is gone
      } catch (const std::exception& e) {
        std::fprintf(stderr, "game server: %s\n", e.what());
      }
    });
  }
  awaitable<void> acceptAll();
  awaitable<void> passTime();
  void tellAll();  // sends the pushes and chat lines that the last requests caused
  awaitable<void> serve(beast::tcp_stream stream);
  awaitable<void> talk(tcp::socket socket, Received opening);
  Reply answer(const Received& received, const Fault& fault);
  void send(const std::string& file, std::string_view range, Reply& reply);
  Fault faultFor(const std::string& id);
  std::string idOf(const Received& received) const;  // the request's name, without the version; empty: no such path

  asio::io_context context{1};
  Requests requests;
  Files files;
  std::string variant;
  Chat chat{requests};
  asio::ip::address address;
  tcp::acceptor acceptor;
  std::thread thread;
  std::mutex mutex;
  Faults chooseFault;
};

awaitable<void> GameServer::Listener::passTime() {
  for (asio::steady_timer timer(context);;) {
    try {
      requests.passTime();
      tellAll();
    } catch (const std::exception& error) {  // it is tried again a second later
      std::fprintf(stderr, "game server: %s\n", error.what());
    }
    timer.expires_after(std::chrono::seconds(1));
    co_await timer.async_wait(use_awaitable);
  }
}

void GameServer::Listener::tellAll() {
  for (auto& [player, code] : requests.takePushes()) chat.push(player, code);
  for (const ChannelLine& line : requests.takeLines()) chat.announce(line);
}

awaitable<void> GameServer::Listener::acceptAll() {
  while (true) {
    boost::system::error_code error;
    tcp::socket socket = co_await acceptor.async_accept(asio::redirect_error(use_awaitable, error));
    if (error) {  // too many are connected, for example: it waits until some have gone
      asio::steady_timer timer(context, std::chrono::milliseconds(100));
      co_await timer.async_wait(use_awaitable);
      continue;
    }
    socket.set_option(tcp::no_delay(true), error);
    spawn(serve(beast::tcp_stream(std::move(socket))));
  }
}

std::string GameServer::Listener::idOf(const Received& received) const {
  std::string target(received.target());
  if (target.starts_with("/identity/") || target.starts_with("/store/") || target.starts_with("/files/") ||
      target == "/remoteconfig" || target == "/tickets")
    return target.substr(1);
  // Other paths begin with the client's version, "/1-2-0/login". The version is skipped here: the form names it, too,
  // and Requests tells an old client why it is refused.
  const size_t end = target.find('/', 1);
  // The search begins behind the leading slash: in "/1-2-0/login" it finds the slash at 6 and
  // returns "login". "/login" has no second slash and gives the empty id, for which answer()
  // replies 404.
  return end == target.npos ? "" : target.substr(end + 1);
}

Fault GameServer::Listener::faultFor(const std::string& id) {
  std::lock_guard lock(mutex);
  return chooseFault ? chooseFault(id) : Fault{};
}

awaitable<void> GameServer::Listener::serve(beast::tcp_stream stream) {
  beast::flat_buffer buffer;
  bool isOpen = true;
  while (isOpen) {
    http::request_parser<http::string_body> parser;
    // 16 MiB, more than LARGEST_FORM, for the sake of file logs. Forms between the two limits are
    // still read, and answer() refuses them with a status; a body beyond this limit makes the read
    // throw, which drops the connection.
    parser.body_limit(16 << 20);
    // The minute covers one full round: waiting for a request, reading it, a fault's delay and
    // writing the reply. A connection that stays idle for longer is closed.
    stream.expires_after(std::chrono::minutes(1));
    co_await http::async_read(stream, buffer, parser, use_awaitable);
    Received received = parser.release();
    if (received.find(http::field::upgrade) != received.end() && idOf(received) == "chat/websocket") {
      co_await talk(stream.release_socket(), std::move(received));
      co_return;
    }

    Fault fault = faultFor(idOf(received));
    if (fault.delay > 0) {
      asio::steady_timer timer(context, std::chrono::milliseconds(fault.delay));
      co_await timer.async_wait(use_awaitable);
    }
    // CutBefore leaves the request undone, while CutAfter drops the connection when the request
    // has taken effect. The client sees the same in both cases and has to cope with either.
    if (fault.kind == Fault::CutBefore) co_return;
    Reply reply = answer(received, fault);
    if (fault.kind == Fault::CutAfter) co_return;
    reply.keep_alive(received.keep_alive());
    reply.prepare_payload();
    if (fault.kind == Fault::CutInside) {
      std::ostringstream all;
      all << reply;
      // The header, with the full Content-Length, is sent whole, but half of the body is missing:
      // of a header of 80 bytes and a body of 100, 180 - 50 = 130 bytes go out.
      const std::string half = all.str().substr(0, all.str().size() - reply.body().size() / 2);
      co_await asio::async_write(stream, asio::buffer(half), use_awaitable);
      co_return;
    }
    co_await http::async_write(stream, reply, use_awaitable);
    isOpen = reply.keep_alive();
  }
}

awaitable<void> GameServer::Listener::talk(tcp::socket tcp, Received opening) {
  const auto [playerId, token] = credentialsOf(opening);
  // A connection without proper credentials ends here without a reply. The empty id is tested by
  // itself, or it would pass whenever playerWithToken() returned an empty name as well.
  if (playerId.empty() || requests.playerWithToken(token) != playerId) co_return;
  std::ostringstream text;
  text << opening;
  auto line = co_await Corvane::Core::acceptWebSocket(std::move(tcp), text.str());
  auto socket = std::make_shared<Socket>(context, std::move(line));
  socket->playerId = playerId;
  socket->token = token;
  chat.enter(*socket);
  while (true) {
    std::optional<std::string> message = co_await socket->line->read();
    if (!message) break;
    // The pause is asked for again after each wait, as it may have changed. No further message is
    // read meanwhile, so a hasty client is slowed down, and its messages aren't dropped.
    for (auto pause = chat.pauseOf(*socket); pause.count() > 0; pause = chat.pauseOf(*socket)) {
      asio::steady_timer timer(context, pause);
      co_await timer.async_wait(use_awaitable);
    }
    try {
      chat.receive(*socket, *message);
    } catch (const std::exception& refusal) {  // one bad message is no reason to leave all channels
      socket->send(StompHelper::StompMessageSerializer::Serialize(
          StompHelper::StompMessage(StompHelper::StompFrame::ERROR, refusal.what())));
    }
  }
  chat.leave(*socket);
}

void GameServer::Listener::send(const std::string& file, std::string_view range, Reply& reply) {
  const std::optional<std::string> whole = files.read(file);
  if (!whole) return reply.result(404);
  reply.set(http::field::content_type, "application/octet-stream");
  // Only the start of a range counts. Of a file with 1000 bytes, "bytes=100-" gives status 206,
  // "bytes 100-999/1000" and 900 bytes; a start of 1000 gives 416, and a start of 0 the whole file
  // with status 200.
  const size_t from = range.starts_with("bytes=") ? size_t(std::atoll(range.data() + 6)) : 0;
  if (from == 0) {
    reply.body() = *whole;
  } else if (from >= whole->size()) {
    reply.result(416);
  } else {
    reply.result(206);
    reply.set(http::field::content_range, "bytes " + std::to_string(from) + "-" + std::to_string(whole->size() - 1) +
                                              "/" + std::to_string(whole->size()));
    reply.body() = whole->substr(from);
  }
}

Reply GameServer::Listener::answer(const Received& received, const Fault& fault) {
  Reply reply{http::status::ok, 11};
  reply.set(http::field::content_type, "application/json");
  std::string id = idOf(received);
  // Faults are looked at first, so a request that meets one of these kinds isn't carried out.
  if (fault.kind == Fault::BadGateway) {
    reply.result(502);
    reply.body() = "<html>Bad Gateway</html>";
  } else if (fault.kind == Fault::EmptyError) {
    reply.result(500);
  } else if (fault.kind == Fault::ResultCode) {
    reply.body() = json{{"id", fault.resultCode}, {"error", "a fault that was asked for"}}.dump();
  } else if (fault.kind == Fault::Nonsense) {
    reply.body() = R"({"id":1,"bfs":[)";
  } else if (fault.kind == Fault::WebPage) {
    reply.body() = "<html>Welcome</html>";
  } else if (received.method() == http::verb::get && id.starts_with("files/")) {
    send(id.substr(6), received[http::field::range], reply);
  } else if (received.method() == http::verb::get && id == "remoteconfig") {
    reply.body() = json{{"config_variant", variant}}.dump();
  } else if (received.method() != http::verb::post || id.empty()) {
    reply.result(404);
    reply.body() = json{{"status", 404},
                        {"error", "Not Found"},
                        {"message", "only requests are answered"},
                        {"path", std::string(received.target())}}
                       .dump();
  } else if (received.body().size() > LARGEST_FORM && !id.starts_with("sendfilelogs/")) {
    reply.result(http::status::payload_too_large);
  } else if (id.starts_with("identity/")) {
    reply.body() = requests.answerIdentity(id.substr(9), received.body());
  } else if (id.starts_with("store/")) {
    reply.body() = requests.answerStore(id.substr(6), received.body());
  } else if (id.starts_with("sendfilelogs/")) {
    reply.body() = requests.keepLog(id.substr(13), std::string(received["fileName"]), received.body());
  } else if (id == "tickets") {  // a player's message to the support
    reply.body() = requests.keepTicket(received.body());
  } else {
    reply.body() = requests.answer(id, received.body());
    // Only game requests are followed by this. What other requests have to tell waits for
    // passTime(), about a second at most.
    tellAll();
  }
  return reply;
}

GameServer::GameServer(GameServerOptions options) : m_Listener(std::make_unique<Listener>(options)) {}
GameServer::~GameServer() = default;

std::unique_ptr<GameServer> GameServer::unlessSet(Corvane::Core::ServerEnviroment& enviroment,
                                                  GameServerOptions options) {
  if (!enviroment.url.empty()) return nullptr;
  options.data = engine::Device::get().dataFolder + "/players.db";
  options.isShared = false;
  auto server = std::make_unique<GameServer>(options);
  enviroment.url = server->url();
  enviroment.wsUrl = server->wsUrl();
  return server;
}

int GameServer::port() const { return m_Listener->acceptor.local_endpoint().port(); }
std::string GameServer::url() const {
  return "http://" + m_Listener->address.to_string() + ":" + std::to_string(port());
}
std::string GameServer::wsUrl() const { return "ws" + url().substr(4); }

void GameServer::setFaults(Faults choose) {
  std::lock_guard lock(m_Listener->mutex);
  m_Listener->chooseFault = std::move(choose);
}

void GameServer::skipTime(int64_t seconds) { m_Listener->requests.ahead += seconds; }

void GameServer::push(const std::string& playerId, int code) {
  // Chat is used on the server's thread, so the push is queued there. A raw pointer is enough,
  // since the destructor ends that thread before the listener is gone.
  asio::post(m_Listener->context,
             [listener = m_Listener.get(), playerId, code] { listener->chat.push(playerId, code); });
}
