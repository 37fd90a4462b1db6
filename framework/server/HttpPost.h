#pragma once
#include "engine/core/Engine.h"
#include "engine/core/Task.h"

namespace Corvane::Core {

struct HttpRequest {
  std::string url, body;
  std::vector<std::string> headers;  // "fileName: currentLogs.json"
  double timeOut = 0;                // seconds for which nothing may come; 0: any number
  std::string certificate;  // the only one that is accepted, as PEM or DER; empty: those that the system trusts
  int64_t largest = 0;      // bytes that `file` may have in the end; whoever sends more is cut off. 0: any number
  std::string file;  // for httpGet: there the body goes, instead of into the reply. What it holds already isn't fetched
};
struct HttpReply {
  long status = 0;
  std::string body;

  // A network that wants a login answers in the server's place, with its page or the way there.
  bool isLoginPage() const { return body.starts_with('<') || status / 100 == 3; }
};

// Goes on while the game draws its frames. Throws std::runtime_error, if there is no reply.
engine::Task<HttpReply> httpPost(HttpRequest request);
engine::Task<HttpReply> httpGet(HttpRequest request);
// A script goes on as fast as it can, but no faster than the clock while a server is asked.
void holdScripts(engine::Engine& engine);

std::string urlEncoded(std::string_view text);

}  // namespace Corvane::Core
