#pragma once
// One end of a web socket, for coroutines of asio. Boost's web sockets take long to compile: only WebSocketLine.cpp
// includes all of them.

#include <boost/asio/awaitable.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <map>
#include <memory>
#include <optional>
#include <string>

namespace Corvane::Core {

class WebSocketLine {
 public:
  struct End {
    int code = 1006;     // the connection broke without a goodbye
    std::string reason;  // from the other side's goodbye
    std::string error;   // message of the failure that broke the connection, if any
  };
  using Headers = std::map<std::string, std::string>;  // of the request that opens it
  virtual ~WebSocketLine() = default;
  // None: the connection has ended.
  virtual boost::asio::awaitable<std::optional<std::string>> read() = 0;
  // One call at a time. False: the text never went out.
  virtual boost::asio::awaitable<bool> write(const std::string& text) = 0;
  virtual boost::asio::awaitable<void> close() = 0;
  virtual void cut() = 0;  // without a goodbye

  End end;
};

// The client's end. Throws std::exception. `certificate` is the only one that is accepted; empty: those that the system
// trusts.
boost::asio::awaitable<std::unique_ptr<WebSocketLine>> openWebSocket(boost::asio::any_io_executor executor,
                                                                     std::string url, std::string certificate,
                                                                     WebSocketLine::Headers headers);
// The server's end. `opening` is the HTTP request with which the client asked for the web socket, as it came.
boost::asio::awaitable<std::unique_ptr<WebSocketLine>> acceptWebSocket(boost::asio::ip::tcp::socket socket,
                                                                       std::string opening);

}  // namespace Corvane::Core
