#include "outside/gameserver/GameServer.h"

#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <mutex>
#include <thread>

#include "outside/gameserver/Requests.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using tcp = asio::ip::tcp;
using asio::awaitable;
using asio::use_awaitable;
using Received = http::request<http::string_body>;
using Reply = http::response<http::string_body>;

struct GameServer::Listener {
  explicit Listener(const GameServerOptions& options)
      : requests(options.data, options.version), address(asio::ip::make_address(options.address)),
        acceptor(context, {address, static_cast<uint16_t>(options.port)}) {
    versionPath = "/" + options.version + "/";
    std::replace(versionPath.begin(), versionPath.end(), '.', '-');
    spawn(acceptAll());
    thread = std::thread([this] { context.run(); });
  }
  ~Listener() {
    context.stop();
    thread.join();
  }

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
  awaitable<void> serve(beast::tcp_stream stream);
  Reply answer(const Received& received, const Fault& fault);
  Fault faultFor(const std::string& id);
  std::string idOf(const Received& received) const;  // empty for another path

  asio::io_context context{1};
  Requests requests;
  asio::ip::address address;
  tcp::acceptor acceptor;
  std::string versionPath;
  std::thread thread;
  std::mutex mutex;
  std::function<Fault(const std::string&)> chooseFault;
};

awaitable<void> GameServer::Listener::acceptAll() {
  while (true) {
    tcp::socket socket = co_await acceptor.async_accept(use_awaitable);
    socket.set_option(tcp::no_delay(true));
    spawn(serve(beast::tcp_stream(std::move(socket))));
  }
}

std::string GameServer::Listener::idOf(const Received& received) const {
  std::string target(received.target());
  return target.starts_with(versionPath) ? target.substr(versionPath.size()) : "";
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
    parser.body_limit(16 << 20);
    stream.expires_after(std::chrono::minutes(1));
    co_await http::async_read(stream, buffer, parser, use_awaitable);
    Received received = parser.release();

    Fault fault = faultFor(idOf(received));
    if (fault.delay > 0) {
      asio::steady_timer timer(context, std::chrono::milliseconds(fault.delay));
      co_await timer.async_wait(use_awaitable);
    }
    if (fault.kind == Fault::CutBefore) co_return;
    Reply reply = answer(received, fault);
    if (fault.kind == Fault::CutAfter) co_return;
    reply.keep_alive(received.keep_alive());
    reply.prepare_payload();
    co_await http::async_write(stream, reply, use_awaitable);
    isOpen = reply.keep_alive();
  }
}

Reply GameServer::Listener::answer(const Received& received, const Fault& fault) {
  Reply reply{http::status::ok, 11};
  reply.set(http::field::content_type, "application/json");
  std::string id = idOf(received);
  if (fault.kind == Fault::BadGateway) {
    reply.result(502), reply.body() = "<html>Bad Gateway</html>";
  } else if (fault.kind == Fault::EmptyError) {
    reply.result(500);
  } else if (fault.kind == Fault::ResultCode) {
    reply.body() = json{{"id", fault.resultCode}, {"error", "a fault that was asked for"}}.dump();
  } else if (fault.kind == Fault::Nonsense) {
    reply.body() = R"({"id":1,"bfs":[)";
  } else if (received.method() != http::verb::post || id.empty()) {
    reply.result(404);
    reply.body() = json{{"status", 404}, {"error", "Not Found"}, {"message", "only requests are answered"}, {"path", std::string(received.target())}}.dump();
  } else if (id.starts_with("sendfilelogs/")) {
    reply.body() = requests.keepLog(id.substr(13), std::string(received["fileName"]), received.body());
  } else {
    reply.body() = requests.answer(id, received.body());
  }
  return reply;
}

GameServer::GameServer(GameServerOptions options) : m_Listener(std::make_unique<Listener>(options)) {}
GameServer::~GameServer() = default;

int GameServer::port() const { return m_Listener->acceptor.local_endpoint().port(); }
std::string GameServer::url() const { return "http://" + m_Listener->address.to_string() + ":" + std::to_string(port()); }
std::string GameServer::wsUrl() const { return "ws" + url().substr(4); }

void GameServer::setFaults(std::function<Fault(const std::string&)> choose) {
  std::lock_guard lock(m_Listener->mutex);
  m_Listener->chooseFault = std::move(choose);
}
