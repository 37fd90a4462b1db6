#pragma once
#include "engine/core/Engine.h"
#include "engine/core/Task.h"

namespace Corvane::Core {

struct HttpRequest {
  std::string url, body;
  std::vector<std::string> headers;  // "fileName: currentLogs.json"
  double timeOut = 0;                // seconds without any data after which the request fails; 0: no limit
  std::string certificate;  // the only one that is accepted, as PEM or DER; empty: those that the system trusts
  int64_t largest = 0;      // bytes that `file` may have in the end; a longer reply is cut off. 0: any number
  // For httpGet: the body goes into this file, not into the reply. What the file has already isn't fetched again.
  std::string file;
};
struct HttpReply {
  long status = 0;
  std::string body;

  // A network that wants a login answers in the server's place, with its login page or a redirection to it.
  bool isLoginPage() const { return body.starts_with('<') || status / 100 == 3; }
};

// The transfer goes on while the game draws its frames. Throws std::runtime_error, if there is no reply.
engine::Task<HttpReply> httpPost(HttpRequest request);
engine::Task<HttpReply> httpGet(HttpRequest request);
// Scripted runs of the game go as fast as they can. This holds them to real time while a request is under way. In a
// repeatable run (ScriptedRun.h), all replies count in the frame after their requests, which waits up to a second.
void holdScripts(engine::Engine& engine);

std::string urlEncoded(std::string_view text);

}  // namespace Corvane::Core
