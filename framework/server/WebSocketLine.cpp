/*
 * Puts Boost's web sockets on top of a Wire, for both ends of a connection. openWebSocket() takes
 * the address apart, connects the wire and shakes hands as the client; acceptWebSocket() answers a
 * request that has already been received. Failures up to this point are thrown. Afterwards read()
 * and write() report them by their results, and read() leaves the cause in `end`.
 */
#include "framework/server/WebSocketLine.h"

#include <boost/asio/redirect_error.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket.hpp>

#include "framework/server/Wire.h"

namespace asio = boost::asio;
namespace websocket = boost::beast::websocket;
using asio::awaitable;
using asio::use_awaitable;

namespace Corvane::Core {

namespace {
class LineOverWire : public WebSocketLine {
 public:
  explicit LineOverWire(std::unique_ptr<Wire> wire) : m_Wire(std::move(wire)), m_Stream(*m_Wire) {}

  awaitable<void> open(const std::string& host, const std::string& path, const Headers& headers) {
    constexpr std::chrono::seconds PATIENCE{30};
    // Has to be set before the handshake, which it limits to 30 seconds. Thanks to the pings, a
    // living peer that has nothing to say still causes traffic and isn't taken for dead.
    m_Stream.set_option(
        websocket::stream_base::timeout{.handshake_timeout = PATIENCE,
                                        .idle_timeout = PATIENCE,  // or a dead link looks like a quiet one
                                        .keep_alive_pings = true});
    // 4 MiB, or 4194304 bytes. A longer message makes read() fail, which ends the connection.
    m_Stream.read_message_max(4 << 20);
    // Runs only during the handshake below, and works on its own copy of the headers.
    m_Stream.set_option(websocket::stream_base::decorator([headers](websocket::request_type& opening) {
      for (const auto& [name, value] : headers) opening.set(name, value);
    }));
    co_await m_Stream.async_handshake(host, path, use_awaitable);
  }

  awaitable<void> accept(const std::string& opening) {
    m_Stream.set_option(websocket::stream_base::timeout::suggested(boost::beast::role_type::server));
    m_Stream.read_message_max(64 << 10);
    // The request has already been taken from the socket, so it is passed in as text instead of
    // being read again.
    co_await m_Stream.async_accept(asio::buffer(opening), use_awaitable);
  }

  awaitable<std::optional<std::string>> read() override {
    boost::beast::flat_buffer buffer;
    boost::system::error_code error;
    co_await m_Stream.async_read(buffer, asio::redirect_error(use_awaitable, error));
    if (!error) co_return boost::beast::buffers_to_string(buffer.data());
    const websocket::close_reason& goodbye = m_Stream.reason();
    // A goodbye with code 1001 and reason "restart" gives {1001, "restart", ""}. After any other
    // failure the code stays as it was, 1006 by default, and only the error is set.
    if (error == websocket::error::closed) end = {int(goodbye.code), goodbye.reason.c_str(), ""};
    else end.error = error.message();
    co_return std::nullopt;
  }

  awaitable<bool> write(const std::string& text) override {
    boost::system::error_code error;
    co_await m_Stream.async_write(asio::buffer(text), asio::redirect_error(use_awaitable, error));
    co_return !error;
  }

  awaitable<void> close() override {
    boost::system::error_code error;
    // Once the other side has said goodbye the stream is no longer open, and there is nothing left
    // to close.
    if (m_Stream.is_open())
      co_await m_Stream.async_close(websocket::close_code::normal, asio::redirect_error(use_awaitable, error));
  }

  void cut() override { m_Wire->cut(); }

 private:
  // Declared before m_Stream, which refers to it and so has to be destroyed first.
  const std::unique_ptr<Wire> m_Wire;
  websocket::stream<Wire&, false> m_Stream;  // false: it never compresses
};

struct WebSocketAddress {
  std::string host, port, path;
  bool isSecure = false;
};
}  // namespace

static WebSocketAddress parseUrl(const std::string& url) {
  WebSocketAddress address{.isSecure = url.starts_with("wss://")};
  if (!address.isSecure && !url.starts_with("ws://"))
    throw std::invalid_argument("not the address of a web socket: " + url);
  size_t host = url.find("//") + 2, path = std::min(url.find('/', host), url.size());
  address.host = url.substr(host, path - host);
  address.path = path < url.size() ? url.substr(path) : "/";
  size_t colon = address.host.rfind(':');
  // The port is taken before the next line cuts it off the host. Without a colon, that line leaves
  // the host as it is.
  address.port = colon == std::string::npos ? (address.isSecure ? "443" : "80") : address.host.substr(colon + 1);
  address.host.resize(std::min(colon, address.host.size()));
  return address;
}

// The texts are taken by value, because the coroutine still needs them after it has been
// suspended.
awaitable<std::unique_ptr<WebSocketLine>> openWebSocket(asio::any_io_executor executor, std::string url,
                                                        std::string certificate, WebSocketLine::Headers headers) {
  const WebSocketAddress address = parseUrl(url);
  auto line = std::make_unique<LineOverWire>(
      co_await connectWire(executor, address.host, address.port, address.isSecure, std::move(certificate)));
  co_await line->open(address.host + ":" + address.port, address.path, headers);
  co_return line;
}

awaitable<std::unique_ptr<WebSocketLine>> acceptWebSocket(asio::ip::tcp::socket socket, std::string opening) {
  auto line = std::make_unique<LineOverWire>(wireOver(std::move(socket)));
  co_await line->accept(opening);
  co_return line;
}

}  // namespace Corvane::Core
