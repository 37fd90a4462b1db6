#include "framework/server/WebSocketLine.h"

#include <boost/asio/ip/tcp.hpp>

#include "framework/server/WebSocketLineOver.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
using asio::awaitable;
using asio::use_awaitable;

namespace Corvane::Core {

using PlainLine = WebSocketLineOver<beast::tcp_stream>;

static WebSocketAddress parseUrl(const std::string& url) {
  WebSocketAddress address{.isSecure = url.starts_with("wss://")};
  if (!address.isSecure && !url.starts_with("ws://"))
    throw std::invalid_argument("not the address of a web socket: " + url);
  size_t host = url.find("//") + 2, path = std::min(url.find('/', host), url.size());
  address.host = url.substr(host, path - host);
  address.path = path < url.size() ? url.substr(path) : "/";
  size_t colon = address.host.rfind(':');
  address.port = colon == std::string::npos ? (address.isSecure ? "443" : "80") : address.host.substr(colon + 1);
  address.host.resize(std::min(colon, address.host.size()));
  return address;
}

awaitable<std::unique_ptr<WebSocketLine>> openWebSocket(asio::any_io_executor executor, std::string url,
                                                        std::string certificate, WebSocketLine::Headers headers) {
  const WebSocketAddress address = parseUrl(url);
  beast::tcp_stream tcp(executor);
  tcp.expires_after(std::chrono::seconds(10));
  asio::ip::tcp::resolver resolver(executor);
  auto places = co_await resolver.async_resolve(address.host, address.port, use_awaitable);
  co_await tcp.async_connect(places, use_awaitable);
  if (address.isSecure) {
    auto secured = co_await openSecured(std::move(tcp), address, std::move(certificate), headers);
    co_return secured;
  }
  auto line = std::make_unique<PlainLine>(std::move(tcp));
  co_await line->open(address, headers);
  co_return line;
}

namespace {
struct ServedLine : PlainLine {
  using PlainLine::PlainLine;
  awaitable<void> accept(const std::string& opening) {
    watch(beast::websocket::stream_base::timeout::suggested(beast::role_type::server));
    m_Stream.read_message_max(64 << 10);
    co_await m_Stream.async_accept(asio::buffer(opening), use_awaitable);
  }
};
}  // namespace

awaitable<std::unique_ptr<WebSocketLine>> acceptWebSocket(asio::ip::tcp::socket socket, std::string opening) {
  auto line = std::make_unique<ServedLine>(std::move(socket));
  co_await line->accept(opening);
  co_return line;
}

}  // namespace Corvane::Core
