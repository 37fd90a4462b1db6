/*
 * Opens the TCP connection below a web socket, with or without TLS, and hides the difference
 * behind Wire. connectWire looks up the host, tries its addresses in turn and, if the connection
 * is to be secure, finishes the TLS handshake before it hands out the wire; wireOver wraps a
 * socket that the caller already has. Reads and writes are passed on to the stream in the same way
 * for both kinds, which differ in how they end. Time limits cover connecting and the handshake,
 * and are lifted before the wire is handed out.
 */
#include "framework/server/Wire.h"

#include <boost/asio/redirect_error.hpp>
#include <boost/asio/ssl/host_name_verification.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/ssl/ssl_stream.hpp>
#include <boost/beast/websocket/teardown.hpp>

#include "framework/server/PinnedCertificate.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
using asio::awaitable;
using asio::use_awaitable;

namespace Corvane::Core {

namespace {
constexpr std::chrono::seconds PATIENCE{10};

template <class Stream> struct WireOver : Wire {
  // Hands its arguments to the stream, so that it fits both a TCP stream and a TLS stream, which
  // also needs a context.
  template <class... Arguments> explicit WireOver(Arguments&&... of) : stream(std::forward<Arguments>(of)...) {}
  executor_type get_executor() override { return stream.get_executor(); }
  void read(std::vector<asio::mutable_buffer> into, Moved moved) override {
    stream.async_read_some(into, std::move(moved));
  }
  void write(std::vector<asio::const_buffer> from, Moved moved) override {
    stream.async_write_some(from, std::move(moved));
  }

  Stream stream;
};

// Also serves as the layer beneath TLS: the encrypted bytes of a SecuredWire pass through read and
// write here.
struct PlainWire : WireOver<beast::tcp_stream> {
  using WireOver::WireOver;
  void end(beast::role_type role, Ended ended) override {
    beast::websocket::async_teardown(role, stream.socket(), std::move(ended));
  }
  void cut() override { stream.close(); }
};

struct Trust {  // lives as long as the wire
  Trust(const std::string& host, std::string accepted) : certificate(std::move(accepted)) {
    tls.set_default_verify_paths();
    tls.set_verify_mode(asio::ssl::verify_peer);
    // Without a certificate of its own, the server needs one that the system trusts and that names
    // this host. Otherwise acceptOnly sets the rule.
    if (certificate.empty()) tls.set_verify_callback(asio::ssl::host_name_verification(host));
    else acceptOnly(*tls.native_handle(), certificate);
    SSL_CTX_set_min_proto_version(tls.native_handle(), TLS1_2_VERSION);
  }
  // Declared before the context, so that it is destroyed after it.
  std::string certificate;
  asio::ssl::context tls{asio::ssl::context::tls_client};
};

// Trust has to be the first base: the stream is built with its context, and must be gone before
// the context is.
struct SecuredWire : private Trust, public WireOver<beast::ssl_stream<PlainWire>> {
  SecuredWire(beast::tcp_stream&& tcp, const std::string& host, std::string certificate)
      : Trust(host, std::move(certificate)), WireOver(std::move(tcp), tls) {
    // Tells the server which host is meant (SNI), so that one with several names can choose its
    // certificate. Has to be set before the handshake.
    SSL_set_tlsext_host_name(stream.native_handle(), host.c_str());
  }
  awaitable<void> greet() {
    plain().stream.expires_after(PATIENCE);
    co_await stream.async_handshake(asio::ssl::stream_base::client, use_awaitable);
    // A web socket may be silent for longer than PATIENCE, and a limit left in place would break
    // off its reads.
    plain().stream.expires_never();
  }
  void end(beast::role_type role, Ended ended) override {
    // TCP is ended whatever the TLS goodbye reports, since the other side may be gone already. The
    // wire has to live until `ended` is called.
    stream.async_shutdown([this, role, ended = std::move(ended)](Error) { plain().end(role, ended); });
  }
  void cut() override { plain().cut(); }

 private:
  PlainWire& plain() { return stream.next_layer(); }
};
}  // namespace

// Tries a server's addresses in turn: one of them may lead nowhere, as with a broken IPv6.
static awaitable<void> connectToAny(beast::tcp_stream& tcp, asio::ip::tcp::resolver::results_type places) {
  constexpr std::chrono::seconds WITH_OTHERS_LEFT{3};
  Wire::Error error;
  for (auto place = places.begin(); place != places.end(); ++place) {
    tcp.close();  // the address before may have been of the other kind, IPv4 or IPv6
    // With three addresses the limits are 3, 3 and 10 seconds, so connecting takes 16 seconds at
    // most.
    tcp.expires_after(std::next(place) == places.end() ? PATIENCE : WITH_OTHERS_LEFT);
    // The error is stored and not thrown, so that the next address gets its turn. The last one is
    // thrown after the loop.
    co_await tcp.async_connect(place->endpoint(), asio::redirect_error(use_awaitable, error));
    if (!error) co_return;
  }
  throw boost::system::system_error(error);
}

awaitable<std::unique_ptr<Wire>> connectWire(asio::any_io_executor executor, std::string host, std::string port,
                                             bool isSecure, std::string certificate) {
  beast::tcp_stream tcp(executor);
  asio::ip::tcp::resolver resolver(executor);
  auto places = co_await resolver.async_resolve(host, port, use_awaitable);
  co_await connectToAny(tcp, std::move(places));
  if (!isSecure) {
    // Lifts the limit that connectToAny has set; greet does this for the secured wire.
    tcp.expires_never();
    co_return std::make_unique<PlainWire>(std::move(tcp));
  }
  auto wire = std::make_unique<SecuredWire>(std::move(tcp), host, std::move(certificate));
  co_await wire->greet();
  co_return wire;
}

std::unique_ptr<Wire> wireOver(asio::ip::tcp::socket socket) {
  return std::make_unique<PlainWire>(beast::tcp_stream(std::move(socket)));
}

}  // namespace Corvane::Core
