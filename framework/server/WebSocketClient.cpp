#include "framework/server/WebSocketClient.h"

#include <openssl/evp.h>

#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/ssl/host_name_verification.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <deque>
#include <thread>

#include "engine/core/Engine.h"
#include "framework/server/PinnedCertificate.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::awaitable;
using asio::use_awaitable;

namespace Corvane::Core {

namespace {
struct Address {
  std::string host, port, path;
  bool isSecure = false;
};

Address parseUrl(const std::string& url) {
  Address address{.isSecure = url.starts_with("wss://")};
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

std::string base64(const std::string& text) {
  std::string encoded(text.size() / 3 * 4 + 5, '\0');
  encoded.resize(size_t(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(encoded.data()),
                                        reinterpret_cast<const unsigned char*>(text.data()), int(text.size()))));
  return encoded;
}
}  // namespace

struct WebSocketClient::Worker {
  asio::io_context context{1};
  asio::executor_work_guard<asio::io_context::executor_type> work{context.get_executor()};
  std::thread thread{[this] { context.run(); }};
  ~Worker() {
    context.stop();
    thread.join();
  }
};

// All of it happens on the worker's thread.
struct WebSocketClient::Connection : std::enable_shared_from_this<Connection> {
  Connection(asio::io_context& context, std::weak_ptr<WebSocketClient> client, std::string url, std::string certificate,
             Credentials credentials)
      : context(context),
        client(client),
        url(std::move(url)),
        certificate(std::move(certificate)),
        credentials(std::move(credentials)),
        wake(context) {}

  void tell(std::function<void(WebSocketClient&)> what) const {
    engine::Engine::post([client = client, what = std::move(what)] {
      if (auto present = client.lock()) what(*present);
    });
  }

  awaitable<void> run() {
    auto self = shared_from_this();
    websocket::close_reason reason(websocket::close_code::abnormal);
    try {
      Address address = parseUrl(url);
      beast::tcp_stream tcp(context);
      tcp.expires_after(std::chrono::seconds(10));
      asio::ip::tcp::resolver resolver(context);
      auto places = co_await resolver.async_resolve(address.host, address.port, use_awaitable);
      co_await tcp.async_connect(places, use_awaitable);
      if (address.isSecure) {
        asio::ssl::context tls(asio::ssl::context::tls_client);
        tls.set_default_verify_paths();
        tls.set_verify_mode(asio::ssl::verify_peer);
        if (certificate.empty()) tls.set_verify_callback(asio::ssl::host_name_verification(address.host));
        else acceptOnly(*tls.native_handle(), certificate);
        SSL_CTX_set_min_proto_version(tls.native_handle(), TLS1_2_VERSION);
        auto stream = std::make_shared<websocket::stream<beast::ssl_stream<beast::tcp_stream>>>(std::move(tcp), tls);
        SSL_set_tlsext_host_name(stream->next_layer().native_handle(), address.host.c_str());
        co_await stream->next_layer().async_handshake(asio::ssl::stream_base::client, use_awaitable);
        co_await talk(stream, address, reason);
      } else {
        auto stream = std::make_shared<websocket::stream<beast::tcp_stream>>(std::move(tcp));
        co_await talk(stream, address, reason);
      }
    } catch (const std::exception& error) {
      tell([text = std::string(error.what())](WebSocketClient& client) {
        if (client.onError) client.onError(text);
      });
    }
    close();
    for (auto& outgoing : queue) answer(outgoing, false);
    queue.clear();
    tell([code = int(reason.code), text = std::string(reason.reason.c_str())](WebSocketClient& client) {
      client.ended(code, text);
    });
  }

  template <class Stream>
  awaitable<void> talk(std::shared_ptr<Stream> stream, const Address& address, websocket::close_reason& reason) {
    beast::get_lowest_layer(*stream).expires_never();  // the web socket watches over its time itself
    stream->set_option(websocket::stream_base::timeout{
        .handshake_timeout = std::chrono::seconds(30),
        .idle_timeout = std::chrono::seconds(30),  // or a dead link looks like a quiet one
        .keep_alive_pings = true});
    stream->read_message_max(4 << 20);
    stream->set_option(websocket::stream_base::decorator([this](websocket::request_type& request) {
      request.set(beast::http::field::authorization, "Basic " + base64(credentials.user + ":" + credentials.password));
      request.set(beast::http::field::cookie, credentials.cookies);
    }));
    co_await stream->async_handshake(address.host + ":" + address.port, address.path, use_awaitable);
    tell([](WebSocketClient& client) {
      if (client.m_State != WebSocketState::Connecting) return;  // closed meanwhile
      client.m_State = WebSocketState::Open;
      if (client.onOpen) client.onOpen();
    });
    asio::co_spawn(context, write(stream), asio::detached);
    while (true) {
      beast::flat_buffer buffer;
      boost::system::error_code error;
      co_await stream->async_read(buffer, asio::redirect_error(use_awaitable, error));
      if (error) {
        if (isClosing) reason = websocket::close_code::normal;
        else if (error == websocket::error::closed) reason = stream->reason();
        else throw boost::system::system_error(error);
        wake.cancel();
        co_return;
      }
      tell([text = beast::buffers_to_string(buffer.data())](WebSocketClient& client) {
        if (client.onMessage) client.onMessage(text);
      });
    }
  }

  template <class Stream> awaitable<void> write(std::shared_ptr<Stream> stream) {
    auto self = shared_from_this();
    boost::system::error_code error;
    while (!isClosing) {
      if (queue.empty()) {
        wake.expires_at(std::chrono::steady_clock::time_point::max());
        co_await wake.async_wait(asio::redirect_error(use_awaitable, error));
        continue;
      }
      Outgoing next = std::move(queue.front());
      queue.pop_front();
      co_await stream->async_write(asio::buffer(next.text), asio::redirect_error(use_awaitable, error));
      answer(next, !error);
    }
    if (stream->is_open())
      co_await stream->async_close(websocket::close_code::normal, asio::redirect_error(use_awaitable, error));
  }

  struct Outgoing {
    std::string text;
    std::function<void(bool)> done;
  };
  void answer(const Outgoing& outgoing, bool isSent) const {
    tell([done = outgoing.done, isSent](WebSocketClient&) { done(isSent); });
  }
  void send(Outgoing outgoing) {
    if (isClosing) return answer(outgoing, false);
    queue.push_back(std::move(outgoing));
    wake.cancel();
  }
  void close() {
    isClosing = true;
    wake.cancel();
  }

  asio::io_context& context;
  std::weak_ptr<WebSocketClient> client;
  std::string url, certificate;
  Credentials credentials;
  std::deque<Outgoing> queue;
  asio::steady_timer wake;
  bool isClosing = false;
};

WebSocketClient::WebSocketClient() : m_Self(this, [](WebSocketClient*) {}) {}
WebSocketClient::~WebSocketClient() = default;

void WebSocketClient::Connect(const Credentials& credentials) {
  if (m_State == WebSocketState::Closing) m_Next = credentials;
  if (m_State != WebSocketState::Closed) return;
  m_State = WebSocketState::Connecting;
  if (!m_Worker) m_Worker = std::make_unique<Worker>();
  m_Connection = std::make_shared<Connection>(m_Worker->context, m_Self, url, certificate, credentials);
  asio::co_spawn(
      m_Worker->context, [connection = m_Connection] { return connection->run(); }, asio::detached);
}

void WebSocketClient::Close() {
  m_Next.reset();
  if (m_State == WebSocketState::Closed || m_State == WebSocketState::Closing) return;
  m_State = WebSocketState::Closing;
  asio::post(m_Worker->context, [connection = m_Connection] { connection->close(); });
}

void WebSocketClient::Send(std::string text, std::function<void(bool)> done) {
  if (m_State != WebSocketState::Open) return done(false);
  asio::post(m_Worker->context,
             [connection = m_Connection, outgoing = Connection::Outgoing{std::move(text), std::move(done)}]() mutable {
               connection->send(std::move(outgoing));
             });
}

void WebSocketClient::ended(int code, const std::string& reason) {
  m_State = WebSocketState::Closed;
  if (onClose) onClose(code, reason);
  if (auto next = std::exchange(m_Next, {})) Connect(*next);
}

}  // namespace Corvane::Core
