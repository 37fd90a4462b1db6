#include "framework/server/Wire.h"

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
struct PlainWire : Wire {
  explicit PlainWire(beast::tcp_stream&& stream) : tcp(std::move(stream)) {}
  executor_type get_executor() override { return tcp.get_executor(); }
  void read(std::vector<asio::mutable_buffer> into, Moved moved) override {
    tcp.async_read_some(into, std::move(moved));
  }
  void write(std::vector<asio::const_buffer> from, Moved moved) override {
    tcp.async_write_some(from, std::move(moved));
  }
  void end(beast::role_type role, Ended ended) override {
    beast::websocket::async_teardown(role, tcp.socket(), std::move(ended));
  }
  void cut() override { tcp.close(); }

  beast::tcp_stream tcp;
};

struct Trust {  // lives as long as the wire
  Trust(const std::string& host, std::string accepted) : certificate(std::move(accepted)) {
    tls.set_default_verify_paths();
    tls.set_verify_mode(asio::ssl::verify_peer);
    if (certificate.empty()) tls.set_verify_callback(asio::ssl::host_name_verification(host));
    else acceptOnly(*tls.native_handle(), certificate);
    SSL_CTX_set_min_proto_version(tls.native_handle(), TLS1_2_VERSION);
  }
  std::string certificate;
  asio::ssl::context tls{asio::ssl::context::tls_client};
};

class SecuredWire : private Trust, public Wire {
 public:
  SecuredWire(beast::tcp_stream&& tcp, const std::string& host, std::string certificate)
      : Trust(host, std::move(certificate)), m_Tls(std::move(tcp), tls) {
    SSL_set_tlsext_host_name(m_Tls.native_handle(), host.c_str());
  }
  awaitable<void> greet() {
    co_await m_Tls.async_handshake(asio::ssl::stream_base::client, use_awaitable);
    m_Tls.next_layer().tcp.expires_never();
  }

  executor_type get_executor() override { return m_Tls.get_executor(); }
  void read(std::vector<asio::mutable_buffer> into, Moved moved) override {
    m_Tls.async_read_some(into, std::move(moved));
  }
  void write(std::vector<asio::const_buffer> from, Moved moved) override {
    m_Tls.async_write_some(from, std::move(moved));
  }
  void end(beast::role_type role, Ended ended) override {
    m_Tls.async_shutdown([this, role, ended = std::move(ended)](Error) { m_Tls.next_layer().end(role, ended); });
  }
  void cut() override { m_Tls.next_layer().cut(); }

 private:
  beast::ssl_stream<PlainWire> m_Tls;
};
}  // namespace

awaitable<std::unique_ptr<Wire>> connectWire(asio::any_io_executor executor, std::string host, std::string port,
                                             bool isSecure, std::string certificate) {
  beast::tcp_stream tcp(executor);
  tcp.expires_after(std::chrono::seconds(10));
  asio::ip::tcp::resolver resolver(executor);
  auto places = co_await resolver.async_resolve(host, port, use_awaitable);
  co_await tcp.async_connect(places, use_awaitable);
  if (!isSecure) {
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
