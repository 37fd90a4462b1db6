/*
 * Carries actions to the server and their replies back. LoadRequest puts an action into
 * m_RequestsQueue and waits until DoUpdate releases it. Then send repeats it as long as the answer
 * is Retry, attempt builds the form and makes several tries, post does one HTTP exchange, and
 * finish hands the reply to the action and publishes the outcome. A released request holds back
 * normal ones until LoadRequest takes it off the queue. Dropping only sets a flag, which has to be
 * looked at again after a wait.
 */
#include "framework/server/ServerModule.h"

#include <filesystem>
#include <fstream>
#include <stdexcept>

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "framework/modules/LogModule.h"
#include "framework/server/HttpPost.h"
#include "framework/server/Secrets.h"
#include "framework/server/ServerError.h"

namespace Corvane::Core {

COMPONENT(ServerEnviroment)
COMPONENT(ClientVersion)
COMPONENT(ServerModule)

using engine::Time;

std::string ServerEnviroment::certificateText() const {
  if (certificate.empty()) return "";
  std::string text = engine::Content::read(certificate).value_or("");
  // Going on with an empty text would look the same as having no certificate configured.
  if (text.empty()) throw std::runtime_error("the certificate " + certificate + " can't be read");
  return text;
}

std::string ClientVersion::pathPiece() const {
  // Version 1.12.0 becomes 1-12-0 in the address, while formOf sends it with its dots.
  std::string piece = version;
  std::replace(piece.begin(), piece.end(), '.', '-');
  return piece;
}
std::string ClientVersion::versionBuild() { return std::to_string(engine::Device::get().packageVersion); }

std::string ServerModule::requestLogPaht() { return engine::Device::get().dataFolder + "/requests.txt"; }

void ServerModule::InstallBindings(engine::Container& container) {
  BaseModule::InstallBindings(container);
  container.bind(requestBuffer);
}

void ServerModule::Init(ModuleManager& moduleManager) {
  BaseModule::Init(moduleManager);
  std::error_code ignored;  // the folder may be read-only
  // logRequest only appends, so without this the file would go on growing from one run to the
  // next.
  std::filesystem::remove(requestLogPaht(), ignored);
  engine::logInfo("ServerModule environment: " + enviroment->object().name());
  requestBuffer.Init(m_Core->eventAggregator, *this, *m_PersistenceModule);
}

void ServerModule::onAppFocused(bool focused) {
  engine::logInfo(std::string("ServerModule OnApplicationFocus ") + (focused ? "True" : "False"));
  if (!focused && WasInitialized()) requestBuffer.SaveCurrentBuffer();
}

// When the player takes up his phone, he sees the game before the phone has found its network. So failures don't count
// for a moment.
void ServerModule::onAppPaused(bool isPaused) {
  if (!isPaused) awaitNetwork();
}

void ServerModule::awaitNetwork() {
  constexpr double RETURNS_WITHIN = 5;  // seconds; a phone that changes networks is offline for 1 to 3 seconds
  // Stays false until a reply arrives, so that further failures in post can't prolong the window.
  m_HasNetwork = false;
  m_NetworkReturnsUntil = Time::unscaledNow() + RETURNS_WITHIN;
}

void ServerModule::onAppQuit() {
  engine::logInfo("ServerModule OnApplicationQuit");
  if (WasInitialized()) requestBuffer.SaveCurrentBuffer();
  engine::Engine::current().isBusy = [module = engine::Ref(this)] { return module && module->isProcessing(); };
}

// ---- The queue

void ServerModule::DoUpdate() {
  bool isBusy = false;
  for (const RequestPtr& request : m_RequestsQueue) {
    if (request->priority == Priority::High) request->isQueued = true;
    isBusy |= request->isQueued;
  }
  // Normal requests go one at a time, in order. With A under way, B normal and C high in the
  // queue, C is released at once beside A, and B waits until both have left the queue.
  if (!isBusy && !m_RequestsQueue.empty()) m_RequestsQueue.front()->isQueued = true;
}

engine::Task<> ServerModule::LoadRequest(std::shared_ptr<ServerAction> action, Priority priority) {
  if (action->id().empty()) {
    logError("a request without an id isn't sent");
    action->error = std::make_shared<ServerError>("ID_ErrorOnClient");
    co_return;
  }
  double now = Time::unscaledNow();
  auto request = std::make_shared<ServerRequest>(ServerRequest{action, priority, false, false, now, now});
  m_RequestsQueue.push_back(request);
  co_await engine::until([&] { return request->isQueued || request->isDropped; });
  std::exception_ptr error;
  try {
    if (!request->isDropped) co_await send(request);
  } catch (const std::exception& e) {
    // Kept until the request is off the queue: if it stayed there with isQueued set, DoUpdate
    // would release no more normal requests.
    error = std::current_exception();
    logError(e.what());
  }
  std::erase(m_RequestsQueue, request);
  if (error) std::rethrow_exception(error);
  // A dropped request comes back from send without an error, and the caller must not take it for a
  // success.
  if (request->isDropped) action->error = std::make_shared<ServerError>("ID_ErrorBetweenClientServer");
}

bool ServerModule::isAsked(std::string_view requestId) const {
  return std::ranges::any_of(m_RequestsQueue, [&](auto& request) { return request->serverAction->id() == requestId; });
}

bool ServerModule::isAsked(const ServerAction& request) const {
  return std::ranges::any_of(m_RequestsQueue, [&](const RequestPtr& other) {
    return other->serverAction->id() == request.id() && other->serverAction->postData == request.postData;
  });
}

void ServerModule::RemoveUnprocessedActions() {
  // This drops requests already under way too. Their coroutines hold them by shared pointer, so
  // they end by themselves and the later erase finds nothing.
  for (const RequestPtr& request : std::exchange(m_RequestsQueue, {})) request->isDropped = true;
}

// Sends the request, and again each time the player wants another attempt.
engine::Task<> ServerModule::send(RequestPtr request) {
  while (true) {
    // Null also covers an error that finish has published itself; action.error is then still set,
    // so isSuccess() is false.
    std::shared_ptr<const ServerError> error = co_await attempt(request);
    if (!error || request->isDropped) co_return;
    logError(error->error);
    enum class Answer { None, Retry, Cancel };
    // Shared, because the listeners belong to the error, which others may keep after this
    // coroutine has ended.
    auto answer = std::make_shared<Answer>(Answer::None);
    error->retried.add([answer] { *answer = Answer::Retry; });
    error->canceled.add([answer] { *answer = Answer::Cancel; });
    // A silent action gives up at once: Cancel() calls the listener added above, so the wait below
    // ends without anybody being asked.
    request->serverAction->isSilent() ? error->Cancel() : Publish(*error);
    co_await engine::until([&] { return *answer != Answer::None || request->isDropped; });
    if (*answer == Answer::Retry) continue;
    request->serverAction->error = error;
    co_return;
  }
}

// ---- One request

TextMap ServerModule::formOf(ServerAction& action) {
  // A copy, so postData stays as the caller made it: isAsked compares it, and a retry starts from
  // it again.
  TextMap form = action.postData;
  form.set("clientVersion", clientVersion->version);
  form.set("appVersion", engine::Device::get().appVersion);
  form.setIf(!isBlank(clientVersion->gamePrefix), "gameprefix", clientVersion->gamePrefix);
  action.SendBuffers(requestBuffer, form);
  for (const FieldProvider& provider : headers)
    if (auto field = provider()) form.set(field->first, field->second);
  // The first form supplies the uid and later ones reuse it, so the server can recognise a
  // repeated request.
  if (action.uid.empty()) action.uid = form.get("uid");
  else form.set("uid", action.uid);
  action.onFormReady(form);
  return form;
}

static std::string encoded(const TextMap& form) {
  std::string body;
  for (const auto& [name, value] : form) body += (body.empty() ? "" : "&") + urlEncoded(name) + "=" + urlEncoded(value);
  return body;
}

engine::Task<std::shared_ptr<const ServerError>> ServerModule::attempt(RequestPtr request) {
  ServerAction& action = *request->serverAction;
  std::string url = enviroment->url + "/" + clientVersion->pathPiece() + "/" + action.id();
  TextMap form = formOf(action);
  logRequest(url, form);
  std::string body = encoded(form);
  std::vector<int> timeOuts = enviroment->timeOuts;
  // An empty list would mean no attempt at all.
  if (timeOuts.empty()) timeOuts = ServerEnviroment().timeOuts;
  for (int i = 0, sent = 0; i < std::min(int(timeOuts.size()), 3); sent++) {
    if (sent > 0) {
      co_await engine::unscaledSeconds(0.2);
      if (logs(ServerLogs::Info))
        engine::logInfo("Retrying for " + action.id() + " in time " + std::to_string(Time::unscaledNow()));
      request->successfulStartTime = Time::unscaledNow();
      Publish(RetryTimeoutEvent{sent});
    }
    std::optional<HttpReply> reply;
    try {
      reply = co_await post(url, body, action.fileToUpload, timeOuts[size_t(i)]);
    } catch (const std::exception& e) {
      logError(e.what());
    }
    // A reply to a dropped request is ignored; LoadRequest sets its error.
    if (request->isDropped) co_return nullptr;
    // An empty reply or a network's login page doesn't come from the server, so this attempt has failed.
    if (reply && !reply->body.empty() && !reply->isLoginPage()) co_return finish(*request, reply->body);
    // i picks the timeout and counts failures, sent counts all sendings. If awaitNetwork ran at
    // 100, the window ends at 105: failures at 101 and 104 leave i at 0, one at 106 makes it 1,
    // and the next try gets the second timeout.
    if (Time::unscaledNow() > m_NetworkReturnsUntil) i++;  // until then, failed attempts don't count
  }
  co_return std::make_shared<ServerNetworkError>(ServerNetworkError::SERVER_REQUEST);
}

engine::Task<HttpReply> ServerModule::post(std::string url, std::string body, std::string file, int timeOut) {
  HttpRequest request{url, std::move(body), {}, double(timeOut), {}};
  if (!file.empty()) {
    std::optional<std::string> content = engine::Content::read(file);
    if (!content) throw std::runtime_error(file + " can't be read");
    request.body = std::move(*content);
    request.headers = {"fileName: " + std::filesystem::path(file).filename().string(),
                       "Content-Type: application/octet-stream"};
  }
  request.certificate = enviroment->certificateText();
  const double sentAt = Time::unscaledNow();
  HttpReply reply;
  try {
    reply = co_await httpPost(std::move(request));
  } catch (...) {
    // With a timeout of 10 seconds, a failure after 3 opens the waiting window and one after 6
    // doesn't. m_HasNetwork lets only the first quick failure after a reply do so; otherwise quick
    // failures would renew the window again and again, and attempt would never run out of tries.
    const bool hasFailedAtOnce = Time::unscaledNow() - sentAt < timeOut / 2.0;
    if (m_HasNetwork && hasFailedAtOnce) awaitNetwork();
    throw;
  }
  m_HasNetwork = true;
  // A reply of whatever status shows that the network is back, so failures count again from here
  // on.
  m_NetworkReturnsUntil = 0;
  // Other error statuses with a body are passed on, because errorOfUnreadable can read the
  // server's own report from it. A 502 comes from a gateway, so its body isn't the game server's
  // answer.
  if (reply.status == 502 || (reply.status >= 400 && reply.body.empty()))
    throw std::runtime_error("Server error with: " + std::to_string(reply.status));
  co_return reply;
}

// Handles the server's reply and returns its error, or null. Errors that only inform the player are published instead.
std::shared_ptr<const ServerError> ServerModule::finish(ServerRequest& request, const std::string& response) {
  ServerAction& action = *request.serverAction;
  if (logs(ServerLogs::Info)) LogModule::Log("#Server# Server response: " + withoutSecrets(response));
  // Counted from the call of LoadRequest, so the time in the queue and earlier attempts are
  // included.
  request.duration = Time::unscaledNow() - request.startTime;
  Publish(RequestDoneEvent{request, request.duration});
  action.OnResponse(response);
  // The server always gives the same answer to the same uid. So after a final answer the uid is cleared, and another
  // attempt gets a new one.
  const DatabaseResultObject* result = action.dataBaseResultObject();
  // An unreadable reply leaves no result, so like ThroughputException it keeps the uid, and a
  // retry counts as the same request.
  if (result && result->id != DatabaseResult::ThroughputException) action.uid.clear();
  action.CheckSentBuffers(requestBuffer);
  if (!action.error) Publish(action);
  else if (action.error->isInfoError()) Publish(*action.error);
  else return action.error;
  return nullptr;
}

void ServerModule::logRequest(const std::string& url, const TextMap& form) const {
  if (!logs(ServerLogs::Info)) return;
  std::string text = withoutSecrets(form);
  LogModule::Log("#Server# Request url = " + url + ", postData : " + text);
  // Reached only if Info logging is on; requestLogToFile alone writes nothing.
  if (!requestLogToFile) return;
  char date[32];
  std::time_t now = std::time_t(Time::date());
  std::strftime(date, sizeof date, "%F %T", std::localtime(&now));
  std::ofstream(requestLogPaht(), std::ios::app) << date << "\t" << url << " postdata " << text << "\n";
}

void ServerModule::logError(const std::string& text) const {
  if (logs(ServerLogs::Errors)) engine::logError(text);
}

}  // namespace Corvane::Core
