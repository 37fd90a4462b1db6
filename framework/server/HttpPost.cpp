#include "framework/server/HttpPost.h"

#include <curl/curl.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <stdexcept>

#include "engine/core/ScriptedRun.h"
#include "framework/modules/Project.h"
#include "framework/server/PinnedCertificate.h"

namespace Corvane::Core {
using engine::ScriptedRun;
using std::chrono::steady_clock;

// All requests of the program, which share their connections.
static CURLM* all() {
  static CURLM* multi = curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK ? curl_multi_init() : nullptr;
  if (!multi) throw std::runtime_error("the HTTP library doesn't start");
  return multi;
}

// A transfer breaks off when the coroutine that waits for it ends.
struct Transfer {
  Transfer(const HttpRequest& request, bool isPost);
  ~Transfer() {
    pending--;
    if (result) answered--;
    curl_multi_remove_handle(all(), easy);
    curl_easy_cleanup(easy);
    curl_slist_free_all(m_Headers);
  }
  Transfer(const Transfer&) = delete;
  static void pollAll();
  inline static int pending = 0, answered = 0;  // how many transfers exist, and how many of them have a result

  CURL* easy = curl_easy_init();
  std::optional<CURLcode> result;
  HttpReply reply;
  char error[CURL_ERROR_SIZE] = "";

 private:
  template <class T> void set(CURLoption option, T value) {
    if (curl_easy_setopt(easy, option, value) != CURLE_OK) throw std::runtime_error("the HTTP library lacks an option");
  }
  static size_t receive(char* data, size_t, size_t size, void* transfer) {
    return static_cast<Transfer*>(transfer)->take({data, size}) ? size : 0;
  }
  bool take(std::string_view data);
  void setEnd();
  void forgetFormerNetwork();
  void goOnWith(const std::string& file);
  inline static steady_clock::time_point s_LastFailure{};
  const steady_clock::time_point m_Start = steady_clock::now();
  const double m_TimeOut;
  size_t m_Received = 0;  // bytes
  curl_slist* m_Headers = nullptr;
  std::string m_FileName;
  std::ofstream m_File;
  int64_t m_Largest = 0, m_Size = 0;  // bytes that the file may have (0: any number), and those that it has
};

static CURLcode pinCertificate(CURL*, void* context, void* request) {
  acceptOnly(*static_cast<ssl_ctx_st*>(context), static_cast<const HttpRequest*>(request)->certificate);
  return CURLE_OK;
}

Transfer::Transfer(const HttpRequest& request, bool isPost) : m_TimeOut(request.timeOut) {
  set(CURLOPT_URL, request.url.c_str());
  set(CURLOPT_PROTOCOLS_STR, "http,https");
  if (isPost) {
    set(CURLOPT_POST, 1L);
    set(CURLOPT_POSTFIELDS, request.body.data());
    set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
  }
  m_Largest = request.largest;
  if (!request.file.empty()) goOnWith(request.file);
  else set(CURLOPT_ACCEPT_ENCODING, "gzip");  // other encodings come in large blocks: a slow network would seem silent
  m_Headers = curl_slist_append(m_Headers, "Expect:");  // or curl waits a second before it sends a longer body
  for (const std::string& header : request.headers) m_Headers = curl_slist_append(m_Headers, header.c_str());
  set(CURLOPT_HTTPHEADER, m_Headers);
  setEnd();
  forgetFormerNetwork();
  set(CURLOPT_NOSIGNAL, 1L);
  set(CURLOPT_QUICK_EXIT, 1L);  // or the game stands still until a name server has answered
  set(CURLOPT_PRIVATE, this);
  set(CURLOPT_ERRORBUFFER, error);
  set(CURLOPT_WRITEFUNCTION, &receive);
  set(CURLOPT_WRITEDATA, this);
  if (!request.certificate.empty()) {
    set(CURLOPT_SSL_VERIFYHOST, 0L);       // the whole certificate is compared, so the host's name needn't be checked
    set(CURLOPT_SSL_SESSIONID_CACHE, 0L);  // a resumed session shows no certificate
    set(CURLOPT_SSL_CTX_FUNCTION, pinCertificate);
    set(CURLOPT_SSL_CTX_DATA, &request);
  }
  curl_multi_add_handle(all(), easy);
  pending++;
}

// All data that arrives puts off the time-out: a slow connection isn't a dead one. But data slower than SLOWEST doesn't
// count in full, or a connection that brings a byte now and then would hold up the player for ever.
void Transfer::setEnd() {
  constexpr double SLOWEST = 100;  // bytes a second
  if (m_TimeOut <= 0) return;
  const std::chrono::duration<double> passed = steady_clock::now() - m_Start;
  const double counted = std::min(passed.count(), double(m_Received) / SLOWEST);
  set(CURLOPT_TIMEOUT_MS, long((counted + m_TimeOut) * 1000));
}

// When the player leaves his Wi-Fi, nobody answers on its connections any more, and host names may lead elsewhere. So
// connections and addresses from before the latest failure aren't used again: otherwise each of them would have to time
// out in turn.
void Transfer::forgetFormerNetwork() {
  constexpr long LONGEST = 60;  // seconds
  const auto sinceFailure = std::chrono::floor<std::chrono::seconds>(m_Start - s_LastFailure).count();
  const long age = std::clamp(long(sinceFailure), 0L, LONGEST);
  set(CURLOPT_DNS_CACHE_TIMEOUT, age);
  set(CURLOPT_MAXAGE_CONN, std::max(age, 1L));       // 0 may mean any age
  set(CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);  // connections of newer versions outlive a request that times out
}

void Transfer::goOnWith(const std::string& file) {
  constexpr long SILENCE = 15;  // seconds without data; the whole file may take any time
  m_FileName = file;
  set(CURLOPT_CONNECTTIMEOUT, SILENCE);
  set(CURLOPT_LOW_SPEED_LIMIT, 1L);
  set(CURLOPT_LOW_SPEED_TIME, SILENCE);
  std::error_code missing;
  const auto there = std::filesystem::file_size(file, missing);
  if (missing || there == 0) return;
  set(CURLOPT_RESUME_FROM_LARGE, curl_off_t(there));
  m_Size = int64_t(there);
}

// Adds data to the file that the request names or, if it names none, to the reply's body. If the server sends the whole
// file though only the rest was asked for, the file begins anew. The text of an error isn't written into the file.
bool Transfer::take(std::string_view data) {
  constexpr size_t LARGEST = 64 << 20;  // bytes that are kept in memory; a reply with all game tables is below 1 MB
  m_Received += data.size();
  setEnd();
  curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &reply.status);
  if (m_FileName.empty() || (reply.status != 200 && reply.status != 206)) {
    reply.body.append(data);
    return reply.body.size() <= LARGEST;
  }
  if (!m_File.is_open()) {
    m_File.open(m_FileName, std::ios::binary | (reply.status == 206 ? std::ios::app : std::ios::trunc));
    if (reply.status != 206) m_Size = 0;
  }
  m_Size += int64_t(data.size());
  if (m_Largest > 0 && m_Size > m_Largest) return false;
  m_File.write(data.data(), std::streamsize(data.size()));
  return bool(m_File.flush());
}

void Transfer::pollAll() {
  // Added to s_LastFailure after a public Wi-Fi has answered with its login page. Otherwise curl, which counts the ages
  // of connections in whole seconds, could use the same connection again and get the same page.
  constexpr std::chrono::seconds AFTER_ITS_PAGE(1);
  int count;
  curl_multi_perform(all(), &count);
  while (CURLMsg* message = curl_multi_info_read(all(), &count)) {
    char* context = nullptr;
    curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &context);
    if (message->msg != CURLMSG_DONE) continue;
    auto& transfer = *reinterpret_cast<Transfer*>(context);
    transfer.result = message->data.result;
    curl_easy_getinfo(message->easy_handle, CURLINFO_RESPONSE_CODE, &transfer.reply.status);
    // After a failure, new connections are used (forgetFormerNetwork). A network's login page counts as a failure: its
    // connection would bring the page again, even after the player has logged in.
    if (*transfer.result != CURLE_OK) s_LastFailure = steady_clock::now();
    else if (transfer.reply.isLoginPage()) s_LastFailure = steady_clock::now() + AFTER_ITS_PAGE;
    answered++;
  }
}

static engine::Task<HttpReply> transfer(HttpRequest request, bool isPost) {
  Transfer transfer(request, isPost);
  co_await engine::until([&, asked = engine::Time::frame()] {
    Transfer::pollAll();
    return transfer.result.has_value() && !(ScriptedRun::isRepeatable && engine::Time::frame() == asked);
  });
  if (*transfer.result != CURLE_OK)
    throw std::runtime_error(*transfer.error ? transfer.error : curl_easy_strerror(*transfer.result));
  co_return std::move(transfer.reply);
}

engine::Task<HttpReply> httpPost(HttpRequest request) { return transfer(std::move(request), true); }
engine::Task<HttpReply> httpGet(HttpRequest request) { return transfer(std::move(request), false); }

void holdScripts(engine::Engine& engine) {
  engine.at(engine::Stage::Input).add(&Project::current(), [] {
    using namespace std::chrono;
    constexpr float LONGEST = 1;  // seconds; a scripted run may skip whole days in one frame
    const bool isRepeatable = ScriptedRun::isRepeatable;
    const int awaited = isRepeatable ? Transfer::pending : std::min(Transfer::pending, 1);
    const float longest = isRepeatable ? LONGEST : std::min(engine::Time::unscaledDelta(), LONGEST);
    const auto end = steady_clock::now() + duration<float>(longest);
    while (Transfer::answered < awaited) {
      const auto left = ceil<milliseconds>(end - steady_clock::now()).count();
      if (left <= 0) return;
      curl_multi_poll(all(), nullptr, 0, int(left), nullptr);
      Transfer::pollAll();
    }
  });
}

std::string urlEncoded(std::string_view text) {
  if (text.empty()) return "";  // for curl, length 0 means: up to the first zero byte
  const std::unique_ptr<char, decltype(&curl_free)> encoded(curl_easy_escape(nullptr, text.data(), int(text.size())),
                                                            curl_free);
  if (!encoded) throw std::runtime_error("a text is too long for a request");
  return encoded.get();
}

}  // namespace Corvane::Core
