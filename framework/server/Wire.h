#pragma once
// The connection below a web socket: TCP, with or without TLS. Boost's web socket is a template over the type of this
// connection, and takes half a minute to compile for each type. Wire is the one type for all connections.

#include <boost/asio/any_io_executor.hpp>
#include <boost/asio/async_result.hpp>
#include <boost/asio/awaitable.hpp>
#include <boost/asio/buffer.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core/role.hpp>
#include <concepts>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Corvane::Core {

class Wire {
 public:
  using Error = boost::system::error_code;
  using Moved = std::function<void(Error, std::size_t)>;  // called with the number of bytes that were read or written
  using Ended = std::function<void(Error)>;
  using executor_type = boost::asio::any_io_executor;
  using lowest_layer_type = Wire;

  virtual ~Wire() = default;
  virtual executor_type get_executor() = 0;
  virtual void read(std::vector<boost::asio::mutable_buffer> into, Moved moved) = 0;
  virtual void write(std::vector<boost::asio::const_buffer> from, Moved moved) = 0;
  virtual void end(boost::beast::role_type role, Ended ended) = 0;  // closes it with a goodbye
  virtual void cut() = 0;

  Wire& lowest_layer() { return *this; }
  template <class Buffers, class Token> auto async_read_some(const Buffers& buffers, Token&& token) {
    return boost::asio::async_initiate<Token, void(Error, std::size_t)>(
        [this](auto moved, auto into) { read(std::move(into), shared(std::move(moved))); }, token,
        listOf<boost::asio::mutable_buffer>(buffers));
  }
  template <class Buffers, class Token> auto async_write_some(const Buffers& buffers, Token&& token) {
    return boost::asio::async_initiate<Token, void(Error, std::size_t)>(
        [this](auto moved, auto from) { write(std::move(from), shared(std::move(moved))); }, token,
        listOf<boost::asio::const_buffer>(buffers));
  }
  friend void async_teardown(boost::beast::role_type role, std::derived_from<Wire> auto& wire, auto&& ended) {
    wire.end(role, shared(std::forward<decltype(ended)>(ended)));
  }
  friend void beast_close_socket(Wire& wire) { wire.cut(); }

 private:
  static auto shared(auto waiting) {  // std::function can only hold what can be copied
    return [held = std::make_shared<decltype(waiting)>(std::move(waiting))](auto... result) { (*held)(result...); };
  }
  template <class Buffer> static std::vector<Buffer> listOf(const auto& buffers) {
    return {boost::asio::buffer_sequence_begin(buffers), boost::asio::buffer_sequence_end(buffers)};
  }
};

// Throws std::exception. `certificate` is the only one that is accepted; empty: those that the system trusts.
boost::asio::awaitable<std::unique_ptr<Wire>> connectWire(boost::asio::any_io_executor executor, std::string host,
                                                          std::string port, bool isSecure, std::string certificate);
std::unique_ptr<Wire> wireOver(boost::asio::ip::tcp::socket socket);

}  // namespace Corvane::Core
