/*
 * Implements a web socket over any stream of Beast, with `Lower` as the layer beneath it: a bare
 * TCP stream or one with TLS around it. The lower layer has to be connected, and secured if it is
 * to be, before open() is called. After that, read() is repeated until it returns none, and `end`
 * then tells why.
 */
#pragma once
// A web socket over a plain or a secured line.

#include <boost/asio/redirect_error.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>

#include "framework/server/WebSocketLine.h"

namespace Corvane::Core {

struct WebSocketAddress {
  std::string host, port, path;
  bool isSecure = false;
};

template <class Lower> class WebSocketLineOver : public WebSocketLine {
 public:
  // Passes everything on to the lower layer's constructor, so a secured layer can take its TLS
  // context along with the TCP stream.
  template <class... Arguments> explicit WebSocketLineOver(Arguments&&... lower)
      : m_Stream(std::forward<Arguments>(lower)...) {}

  boost::asio::awaitable<void> open(const WebSocketAddress& address, const Headers& headers) {
    constexpr std::chrono::seconds PATIENCE{30};
    // Comes before the handshake, so that its limit already applies there. A peer that answers the
    // pings is never idle for 30 seconds.
    watch({.handshake_timeout = PATIENCE,
           .idle_timeout = PATIENCE,  // or a dead link looks like a quiet one
           .keep_alive_pings = true});
    m_Stream.read_message_max(4 << 20);
    m_Stream.set_option(
        boost::beast::websocket::stream_base::decorator([headers](boost::beast::websocket::request_type& opening) {
          for (const auto& [name, value] : headers) opening.set(name, value);
        }));
    // The Host header names the port even if it is the default one, as in "h:443".
    co_await m_Stream.async_handshake(address.host + ":" + address.port, address.path, boost::asio::use_awaitable);
  }

  boost::asio::awaitable<std::optional<std::string>> read() override {
    boost::beast::flat_buffer buffer;
    boost::system::error_code error;
    co_await m_Stream.async_read(buffer, boost::asio::redirect_error(boost::asio::use_awaitable, error));
    if (!error) co_return boost::beast::buffers_to_string(buffer.data());
    const boost::beast::websocket::close_reason& goodbye = m_Stream.reason();
    // Only a proper goodbye brings a code and a reason; other failures leave the code alone and
    // set the error.
    if (error == boost::beast::websocket::error::closed) end = {int(goodbye.code), goodbye.reason.c_str(), ""};
    else end.error = error.message();
    co_return std::nullopt;
  }

  boost::asio::awaitable<bool> write(const std::string& text) override {
    boost::system::error_code error;
    co_await m_Stream.async_write(boost::asio::buffer(text),
                                  boost::asio::redirect_error(boost::asio::use_awaitable, error));
    co_return !error;
  }

  boost::asio::awaitable<void> close() override {
    boost::system::error_code error;
    if (m_Stream.is_open())
      co_await m_Stream.async_close(boost::beast::websocket::close_code::normal,
                                    boost::asio::redirect_error(boost::asio::use_awaitable, error));
  }

  // Closes the socket beneath all layers. A read() that is waiting then fails without a goodbye,
  // so its code stays 1006.
  void cut() override { boost::beast::get_lowest_layer(m_Stream).close(); }

 protected:
  // From now on the web socket watches over its time itself.
  void watch(const boost::beast::websocket::stream_base::timeout& patience) {
    // The TCP stream has a timer of its own. Left running, it could break off the connection
    // although the web socket's limits are kept.
    boost::beast::get_lowest_layer(m_Stream).expires_never();
    m_Stream.set_option(patience);
  }

  boost::beast::websocket::stream<Lower, false> m_Stream;
};

// `tcp` must already be connected, as the TLS handshake starts at once. `address` and `headers`
// are references and have to live until the coroutine has ended.
boost::asio::awaitable<std::unique_ptr<WebSocketLine>> openSecured(boost::beast::tcp_stream tcp,
                                                                   const WebSocketAddress& address,
                                                                   std::string certificate,
                                                                   const WebSocketLine::Headers& headers);

}  // namespace Corvane::Core
