/*
 * Runs the HTTP client and the web socket client against small servers on the loopback address,
 * which live on threads of the same process. A test starts a server, starts a request and steps
 * the engine until its task is done; then it looks at the reply or the exception. TlsServer serves
 * one connection at a time with a fixed body, while PlainServer lets a function of the test decide
 * what each connection gets and when. An engine must exist before the first request.
 */
#include "framework/server/HttpPost.h"

#include <doctest/doctest.h>
#include <netinet/in.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <thread>

#include "engine/core/Engine.h"
#include "framework/basics/TestFolder.h"
#include "framework/server/WebSocketClient.h"

using namespace Corvane::Core;

namespace {
// A server with a certificate of its own, which answers each request that gets through.
class TlsServer {
 public:
  explicit TlsServer(std::string body = "{}")
      : m_Body(std::move(body)),
        m_Key(EVP_EC_gen("P-256"), EVP_PKEY_free),
        m_Certificate(X509_new(), X509_free),
        m_Context(SSL_CTX_new(TLS_server_method()), SSL_CTX_free) {
    signal(SIGPIPE, SIG_IGN);  // comes when a client leaves before the reply is out
    X509_gmtime_adj(X509_getm_notBefore(m_Certificate.get()), 0);
    X509_gmtime_adj(X509_getm_notAfter(m_Certificate.get()), 3600);
    X509_set_pubkey(m_Certificate.get(), m_Key.get());
    X509_NAME* name = X509_get_subject_name(m_Certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("test"), -1, -1, 0);
    // Issuer and subject are the same and the key signs its own certificate, so no authority that
    // the system trusts stands behind it. The test row with an empty certificate relies on this.
    X509_set_issuer_name(m_Certificate.get(), name);
    X509_sign(m_Certificate.get(), m_Key.get(), EVP_sha256());
    SSL_CTX_use_certificate(m_Context.get(), m_Certificate.get());
    SSL_CTX_use_PrivateKey(m_Context.get(), m_Key.get());
    REQUIRE(BIO_do_accept(m_Door.get()) == 1);  // the first call listens
    m_Thread = std::thread([this] { serve(); });
  }
  ~TlsServer() {
    // Ends the BIO_do_accept() that serve() waits in; otherwise join() would not return.
    shutdown(int(BIO_get_fd(m_Door.get(), nullptr)), SHUT_RDWR);
    m_Thread.join();
  }
  std::string url() const { return std::string("https://127.0.0.1:") + BIO_get_accept_port(m_Door.get()) + "/x"; }
  std::string certificate(bool asText) const {
    BIO* memory = BIO_new(BIO_s_mem());
    asText ? PEM_write_bio_X509(memory, m_Certificate.get()) : i2d_X509_bio(memory, m_Certificate.get());
    char* data;
    long size = BIO_get_mem_data(memory, &data);
    std::string written(data, size_t(size));
    BIO_free(memory);
    return written;
  }

 private:
  void serve() {
    while (BIO_do_accept(m_Door.get()) == 1) {
      BIO* guest = BIO_pop(m_Door.get());
      SSL* talk = SSL_new(m_Context.get());
      // The SSL owns the connection from here on, for both directions, so SSL_free() closes it
      // after a failed handshake too.
      SSL_set_bio(talk, guest, guest);
      char request[4096];
      // A client that refuses the certificate breaks off the handshake; then nothing is sent and
      // the next guest gets his turn.
      if (SSL_accept(talk) == 1 && SSL_read(talk, request, sizeof request) > 0) {
        const std::string reply = "HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n" + m_Body;
        SSL_write(talk, reply.data(), int(reply.size()));
        SSL_shutdown(talk);  // without it, the client takes the reply for cut short
      }
      SSL_free(talk);
    }
  }
  const std::string m_Body;
  template <class T> using Owned = std::unique_ptr<T, void (*)(T*)>;
  Owned<EVP_PKEY> m_Key;
  Owned<X509> m_Certificate;
  Owned<SSL_CTX> m_Context;
  Owned<BIO> m_Door{BIO_new_accept("127.0.0.1:0"), BIO_free_all};
  std::thread m_Thread;
};

// A server without TLS, which serves each connection on a thread of its own.
class PlainServer {
 public:
  explicit PlainServer(std::function<void(int line)> serve) {
    sockaddr_in place{};
    socklen_t size = sizeof place;
    place.sin_family = AF_INET;
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    REQUIRE(bind(m_Door, reinterpret_cast<sockaddr*>(&place), size) == 0);
    REQUIRE(listen(m_Door, 8) == 0);
    getsockname(m_Door, reinterpret_cast<sockaddr*>(&place), &size);
    url = "http://127.0.0.1:" + std::to_string(ntohs(place.sin_port)) + "/x";
    m_Thread = std::thread([this, serve] {
      std::vector<std::pair<int, std::thread>> lines;
      // accept() fails once the destructor has shut the door, which ends the loop. Each thread has
      // its own copies of `serve` and `line`.
      for (int line; (line = accept(m_Door, nullptr, nullptr)) >= 0;) lines.emplace_back(line, [=] { serve(line); });
      for (auto& [line, thread] : lines) {
        // Wakes a thread that still waits in recv(). The line is closed only after join(), or its
        // number could go to another connection while the thread still uses it.
        shutdown(line, SHUT_RDWR);
        thread.join();
        close(line);
      }
    });
  }
  ~PlainServer() {
    shutdown(m_Door, SHUT_RDWR);
    m_Thread.join();
    close(m_Door);
  }
  // False when the client has closed the connection or the server shuts it down, so a loop over
  // hears() ends by itself.
  static bool hears(int line) {
    char request[4096];
    return recv(line, request, sizeof request, 0) > 0;
  }
  static void say(int line, std::string_view text) { (void)!send(line, text.data(), text.size(), MSG_NOSIGNAL); }

  std::string url;

 private:
  const int m_Door = socket(AF_INET, SOCK_STREAM, 0);
  std::thread m_Thread;
};

// The reply's body; none, if the request fails.
std::optional<std::string> bodyOf(HttpRequest request) {
  engine::Engine& engine = engine::Engine::current();
  const auto task = httpGet(std::move(request));
  while (!task.isDone()) engine.step(0.001);
  try {
    return task.result().body;
  } catch (const std::runtime_error&) {
    return std::nullopt;
  }
}
}  // namespace

TEST_CASE("only the server with the pinned certificate is talked to") {
  engine::Engine engine;
  TlsServer server, impostor;
  struct Row {
    const char* what;
    std::string certificate;
    bool isAccepted;
  };
  for (const Row& row :
       {Row{"its own, as text", server.certificate(true), true},
        Row{"its own, as bytes", server.certificate(false), true},
        Row{"another one", impostor.certificate(true), false}, Row{"no certificate at all", "nonsense", false},
        Row{"those that the system trusts", "", false}}) {
    CAPTURE(row.what);
    std::string body;
    // The lambda captures nothing, because the closure is gone after this statement while the
    // coroutine still runs. What it needs comes as parameters: the request is moved in, and `body`
    // outlives the task.
    auto task = [](HttpRequest request, std::string& body) -> engine::Task<> {
      try {
        HttpReply reply = co_await httpPost(std::move(request));
        body = reply.body;
      } catch (const std::runtime_error&) {
      }
    }({.url = server.url(), .body = "a=1", .timeOut = 5, .certificate = row.certificate}, body);
    while (!task.isDone()) engine.step(0.001);
    CHECK((body == "{}") == row.isAccepted);

    // The server speaks no web sockets: a client that trusts it complains of that, not of the certificate.
    WebSocketClient socket;
    std::string error;
    bool isClosed = false;
    socket.url = "wss" + server.url().substr(5);
    socket.certificate = row.certificate;
    socket.onError = [&](const std::string& text) { error = text; };
    socket.onClose = [&](int, const std::string&) { isClosed = true; };
    socket.Connect({});
    while (!isClosed) engine.step(0.001);
    CHECK((error.find("certificate verify failed") == error.npos) == row.isAccepted);
  }
}

TEST_CASE("a reply without end fills no device") {
  engine::Engine engine;
  // 1 << 20 is 1048576 bytes and must arrive whole; 100 << 20 is 104857600 and must fail, though
  // the request itself sets no limit.
  for (const auto& [size, isTaken] : {std::pair(1 << 20, true), std::pair(100 << 20, false)}) {
    CAPTURE(size);
    TlsServer server(std::string(size_t(size), 'a'));
    auto task = httpGet({.url = server.url(), .timeOut = 60, .certificate = server.certificate(true)});
    while (!task.isDone()) engine.step(0.001);
    if (isTaken) CHECK(task.result().body.size() == size_t(size));
    else CHECK_THROWS_AS(task.result(), std::runtime_error);
  }
}

TEST_CASE("a file becomes no larger than it was said to be") {
  engine::Engine engine;
  TestFolder folder;
  // 1000 bytes are exactly `largest` and still pass; 1048576 are too many. The reply has no
  // Content-Length, so the excess shows only while the data comes in.
  for (const auto& [size, isTaken] : {std::pair(1000, true), std::pair(1 << 20, false)}) {
    CAPTURE(size);
    TlsServer server(std::string(size_t(size), 'a'));
    const std::string file = folder.path / std::to_string(size);
    auto task = httpGet({.url = server.url(), .certificate = server.certificate(true), .largest = 1000, .file = file});
    while (!task.isDone()) engine.step(0.001);
    if (isTaken) CHECK(task.result().status == 200);
    else CHECK_THROWS_AS(task.result(), std::runtime_error);
    CHECK(std::filesystem::file_size(file) <= 1000);
  }
}

TEST_CASE("a reply may come slowly, but neither stand still nor drip") {
  engine::Engine engine;
  struct Way {
    // length: bytes of the reply; piece: bytes that are sent every 0.1 s; pieces: how many pieces are sent
    int length, piece, pieces;
    bool arrives;
  };
  // The first way needs about 1.2 s, longer than the time-out of 1 s, but is never quiet that
  // long, so it arrives. The second stops after 100 of 1200 bytes. The third is never quiet either
  // and would be complete after 2 s, but at about 10 bytes per second it must fail.
  for (const Way way : {Way{1200, 100, 12, true}, Way{1200, 100, 1, false}, Way{20, 1, 20, false}}) {
    CAPTURE(way.piece);
    CAPTURE(way.pieces);
    const PlainServer server([&](int line) {
      PlainServer::hears(line);
      PlainServer::say(line, "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(way.length) + "\r\n\r\n");
      for (int i = 0; i < way.pieces; i++, usleep(100000)) PlainServer::say(line, std::string(size_t(way.piece), 'a'));
      // Keeps the line open until the client leaves. If it closed here, the second way would fail
      // because of the closed connection and not because of the silence.
      PlainServer::hears(line);
    });
    CHECK(bodyOf({.url = server.url, .timeOut = 1}).has_value() == way.arrives);
  }
}

TEST_CASE("any bytes may stand in an address, and no others than those") {
  // The length is given because the text has a zero byte in it, at which a plain literal would
  // end.
  constexpr std::string_view TEXT("a/\0\xc3\xa9-._~", 9);
  CHECK(urlEncoded(TEXT) == "a%2F%00%C3%A9-._~");
  CHECK(urlEncoded(TEXT.substr(0, 0)).empty());
}

TEST_CASE("a packed reply is unpacked") {
  engine::Engine engine;
  const PlainServer server([](int line) {
    constexpr std::string_view PACKED("\x1f\x8b\x08\0\0\0\0\0\0\x03\xab\xae\x05\0\x43\xbf\xa6\xa3\x02\0\0\0", 22);
    PlainServer::hears(line);
    PlainServer::say(line, "HTTP/1.1 200 OK\r\nContent-Encoding: gzip\r\nContent-Length: 22\r\n\r\n");
    PlainServer::say(line, PACKED);
  });
  CHECK(bodyOf({.url = server.url, .timeOut = 5}) == "{}");
}

TEST_CASE("whoever has logged into a network reaches the server, though the line of its login page is still open") {
  engine::Engine engine;
  const std::string before = "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\n";
  std::string login;
  SUBCASE("which is sent at once") { login = before + "<>"; }
  SUBCASE("to which it leads") { login = "HTTP/1.1 302 Found\r\nLocation: /login\r\nContent-Length: 0\r\n\r\n"; }
  std::atomic<int> lines = 0;
  const PlainServer server([&](int line) {
    // The first connection gets the login page for as long as it lives, and later ones get "{}".
    // So the second request can succeed only on a new connection.
    const std::string reply = lines++ == 0 ? login : before + "{}";
    while (PlainServer::hears(line)) PlainServer::say(line, reply);
  });
  CHECK(bodyOf({.url = server.url, .timeOut = 5}) != "{}");
  sleep(2);  // without this pause, the next request might still use the connection that brought the login page
  CHECK(bodyOf({.url = server.url, .timeOut = 5}) == "{}");
}

TEST_CASE("whoever has left a network waits for one of its lines, not for each") {
  engine::Engine engine;
  std::atomic<int> lines = 0;
  std::atomic<bool> hasMoved = false;
  const PlainServer server([&](int line) {
    // Fixed when the connection opens: once hasMoved is set, the lines from before still take
    // requests but no longer answer, as after a change of network.
    const bool isOfFormer = !hasMoved;
    lines++;
    while (PlainServer::hears(line)) {
      while (lines < 2) usleep(1000);  // waits until each of the two requests has a connection of its own
      if (!isOfFormer || !hasMoved) PlainServer::say(line, "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\n{}");
    }
  });
  // Both requests must be under way together. Neither is answered before the other has its line,
  // so two open connections are left for the client to use again.
  const auto first = httpGet({.url = server.url, .timeOut = 10}), second = httpGet({.url = server.url, .timeOut = 10});
  while (!first.isDone() || !second.isDone()) engine.step(0.001);
  hasMoved = true;
  // This request goes out on one of the two dead lines and uses up its 2.1 s there.
  CHECK_FALSE(bodyOf({.url = server.url, .timeOut = 2.1}));
  // The other dead line is still left. Waiting for that one too would take the whole 2.1 s again,
  // so this passes only if the client has given up both.
  CHECK(bodyOf({.url = server.url, .timeOut = 2.1}));
}
