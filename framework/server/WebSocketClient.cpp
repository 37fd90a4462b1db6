/*
 * Runs web sockets on a worker thread and reports to the main thread. Connect() spawns run(),
 * which opens the line, starts write() beside it and reads until the line ends. The client hands
 * work to a Connection by posting to the worker's context, and the Connection answers through
 * tell(), so they share no state that needs a lock. m_State belongs to the main thread, isClosing
 * and the queue to the worker's. A connection finishes with ended(), after which the next may
 * begin.
 */
#include "framework/server/WebSocketClient.h"

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <deque>
#include <thread>

#include "engine/core/Engine.h"
#include "framework/basics/Cipher.h"
#include "framework/server/WebSocketLine.h"

namespace asio = boost::asio;
using asio::awaitable;
using asio::use_awaitable;

namespace Corvane::Core {

// The thread is declared last, since it uses the context as soon as it is constructed. Without the
// work guard, run() would return when nothing is pending, and a later connection would find no
// thread.
struct WebSocketClient::Worker {
  asio::io_context context{1};
  asio::executor_work_guard<asio::io_context::executor_type> work{context.get_executor()};
  std::thread thread{[this] { context.run(); }};
  ~Worker() {
    context.stop();
    thread.join();
  }
};

// All its functions run on the worker's thread.
struct WebSocketClient::Connection : std::enable_shared_from_this<Connection> {
  Connection(asio::io_context& context, std::weak_ptr<WebSocketClient> client, std::string url, std::string certificate,
             Credentials credentials)
      : context(context),
        client(client),
        url(std::move(url)),
        certificate(std::move(certificate)),
        credentials(std::move(credentials)),
        wake(context) {}

  // The weak pointer is locked when the function runs, not when it is posted: what is still
  // waiting when the client is destroyed does nothing.
  void tell(std::function<void(WebSocketClient&)> what) const {
    engine::Engine::post([client = client, what = std::move(what)] {
      if (auto present = client.lock()) what(*present);
    });
  }

  awaitable<void> run() {
    auto self = shared_from_this();
    WebSocketLine::End end;
    try {
      WebSocketLine::Headers headers{
          {"Authorization", "Basic " + base64(bytesOf(credentials.user + ":" + credentials.password))},
          {"Cookie", credentials.cookies}};
      line = co_await openWebSocket(context.get_executor(), url, certificate, std::move(headers));
      tell([](WebSocketClient& client) {
        if (client.m_State != WebSocketState::Connecting) return;  // closed meanwhile
        client.m_State = WebSocketState::Open;
        if (client.onOpen) client.onOpen();
      });
      asio::co_spawn(context, write(), asio::detached);
      co_await read();
      // After the client's own close() the end counts as normal, whatever the line reports.
      // Otherwise the line's code is passed on, 1006 if the link broke.
      end = isClosing ? WebSocketLine::End{.code = 1000} : line->end;
    } catch (const std::exception& error) {
      end.error = error.what();
    }
    // Ends write() and makes send() refuse further texts, so that nothing joins the queue once it
    // has been emptied below.
    close();
    for (auto& outgoing : queue) answer(outgoing, false);
    queue.clear();
    tell([end](WebSocketClient& client) {
      if (!end.error.empty() && client.onError) client.onError(end.error);
      client.ended(end.code, end.reason);
    });
  }

  awaitable<void> read() {
    while (true) {
      std::optional<std::string> text = co_await line->read();
      if (!text) co_return;
      tell([text = std::move(*text)](WebSocketClient& client) {
        if (client.onMessage) client.onMessage(text);
      });
    }
  }

  awaitable<void> write() {
    // run() may return while write() is still saying goodbye, so write() keeps the connection
    // alive itself.
    auto self = shared_from_this();
    boost::system::error_code error;
    while (!isClosing) {
      if (queue.empty()) {
        // Sleeps until send() or close() cancels the timer; the resulting error is ignored and the
        // loop looks again. No text can slip in between the check and the wait, as one thread runs
        // both.
        wake.expires_at(std::chrono::steady_clock::time_point::max());
        co_await wake.async_wait(asio::redirect_error(use_awaitable, error));
        continue;
      }
      Outgoing next = std::move(queue.front());
      queue.pop_front();
      bool isSent = co_await line->write(next.text);
      answer(next, isSent);
    }
    // The goodbye also ends the read() in which run() waits.
    co_await line->close();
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
  std::unique_ptr<WebSocketLine> line;
  std::deque<Outgoing> queue;
  asio::steady_timer wake;
  bool isClosing = false;
};

WebSocketClient::WebSocketClient() : m_Self(this, [](WebSocketClient*) {}) {}
WebSocketClient::~WebSocketClient() = default;

void WebSocketClient::Connect(const Credentials& credentials) {
  // Only the latest credentials are kept. ended() uses them, and close() drops them.
  if (m_State == WebSocketState::Closing) m_Next = credentials;
  if (m_State != WebSocketState::Closed) return;
  m_State = WebSocketState::Connecting;
  if (!m_Worker) m_Worker = std::make_unique<Worker>();
  m_Connection = std::make_shared<Connection>(m_Worker->context, m_Self, url, certificate, credentials);
  asio::co_spawn(
      m_Worker->context, [connection = m_Connection] { return connection->run(); }, asio::detached);
}

void WebSocketClient::close() {
  m_Next.reset();
  if (m_State == WebSocketState::Closed || m_State == WebSocketState::Closing) return;
  m_State = WebSocketState::Closing;
  asio::post(m_Worker->context, [connection = m_Connection] { connection->close(); });
}

void WebSocketClient::Send(std::string text, std::function<void(bool)> done) {
  // Here done is called before Send() returns, in the other cases later, through tell().
  if (m_State != WebSocketState::Open) return done(false);
  asio::post(m_Worker->context,
             [connection = m_Connection, outgoing = Connection::Outgoing{std::move(text), std::move(done)}]() mutable {
               connection->send(std::move(outgoing));
             });
}

void WebSocketClient::ended(int code, const std::string& reason) {
  // Set before onClose, so that the listener may call Connect() itself; the Connect() below then
  // does nothing.
  m_State = WebSocketState::Closed;
  if (onClose) onClose(code, reason);
  if (auto next = std::exchange(m_Next, {})) Connect(*next);
}

}  // namespace Corvane::Core
