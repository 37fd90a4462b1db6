/*
 * Opens a web socket over TLS in three steps that depend on each other: SecuredLine sets up whom
 * to trust, secure() shakes hands for TLS, and open() does so for the web socket, whose headers
 * are thus sent encrypted. A failure in any step is thrown, and the line is destroyed with it.
 */
#include <boost/asio/ssl/host_name_verification.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket/ssl.hpp>

#include "framework/server/PinnedCertificate.h"
#include "framework/server/WebSocketLineOver.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
using asio::awaitable;
using asio::use_awaitable;

namespace Corvane::Core {

namespace {
struct Trust {  // lives as long as the line
  Trust(const std::string& host, std::string accepted) : certificate(std::move(accepted)) {
    tls.set_default_verify_paths();
    tls.set_verify_mode(asio::ssl::verify_peer);
    // Without a given certificate, the server's must come from an authority that the system trusts
    // and be issued for this host.
    if (certificate.empty()) tls.set_verify_callback(asio::ssl::host_name_verification(host));
    else acceptOnly(*tls.native_handle(), certificate);
    SSL_CTX_set_min_proto_version(tls.native_handle(), TLS1_2_VERSION);
  }
  std::string certificate;
  asio::ssl::context tls{asio::ssl::context::tls_client};
};

// Trust is the first base, so its context exists before the stream that uses it and is destroyed
// after it.
struct SecuredLine : private Trust, public WebSocketLineOver<beast::ssl_stream<beast::tcp_stream>> {
  SecuredLine(beast::tcp_stream tcp, const std::string& host, std::string certificate)
      : Trust(host, std::move(certificate)), WebSocketLineOver(std::move(tcp), tls) {
    // Names the host in the TLS handshake, so that a server with several certificates can choose;
    // it must be set before secure().
    SSL_set_tlsext_host_name(m_Stream.next_layer().native_handle(), host.c_str());
  }
  awaitable<void> secure() {
    // The web socket's limits don't apply yet. A deadline that was set on the TCP stream still
    // does, until open() lifts it.
    co_await m_Stream.next_layer().async_handshake(asio::ssl::stream_base::client, use_awaitable);
  }
};
}  // namespace

awaitable<std::unique_ptr<WebSocketLine>> openSecured(beast::tcp_stream tcp, const WebSocketAddress& address,
                                                      std::string certificate, const WebSocketLine::Headers& headers) {
  auto line = std::make_unique<SecuredLine>(std::move(tcp), address.host, std::move(certificate));
  co_await line->secure();
  co_await line->open(address, headers);
  co_return line;
}

}  // namespace Corvane::Core
