#pragma once
// Sends requests to the game server. They wait in one queue: those of high priority are sent at once, the others one
// after the other. A request that gets no reply is sent again a few times, then the player decides (ServerError.h).

#include "engine/core/Device.h"
#include "framework/modules/PersistenceModule.h"
#include "framework/server/RequestBuffer.h"
#include "framework/server/ServerAction.h"

namespace Corvane::Core {

class ServerError;
struct HttpReply;

// Where the game server is.
class ServerEnviroment : public engine::Component {
 public:
  std::string url, wsUrl;
  std::vector<int> timeOuts{5, 8, 11};  // seconds that each attempt may take
  std::string certificate;              // file with the only accepted certificate, as PEM or DER; empty: any valid one
  FIELDS(url, wsUrl, timeOuts, certificate)
  std::string certificateText() const;  // throws std::runtime_error, if it can't be read
};

// How the client introduces itself to the server.
class ClientVersion : public engine::Component {
 public:
  std::string version = engine::Device::get().appVersion, gamePrefix, platform;
  std::string contentRemoteUrl;  // where further content is fetched from; empty: from the game server
  std::string storePage;         // address of the game's page in the store, for updates and ratings
  FIELDS(version, gamePrefix, platform, contentRemoteUrl, storePage)
  std::string pathPiece() const;  // "1-2-0" for the version 1.2.0
  static std::string versionBuild();
};

struct ServerRequest {
  enum Priority { High, Normal };
  std::shared_ptr<ServerAction> serverAction;
  Priority priority = Normal;
  bool isQueued = false;   // despite the name: false while the request waits for its turn, true once it is being sent
  bool isDropped = false;  // a new login has dropped the request; its reply is ignored
  // In seconds of real time. duration: from startTime to the latest reply.
  double startTime = 0, successfulStartTime = 0, duration = 0;

  bool isSuccess() const { return serverAction->isSuccess(); }
};

struct RequestDoneEvent {
  const ServerRequest& request;
  double requestDuration;
};
struct RetryTimeoutEvent {
  int retryNumber;
};

enum class ServerLogs { None, Errors, Info, All };

class ServerModule : public BaseModule {
 public:
  using Priority = ServerRequest::Priority;
  NEEDS(m_PersistenceModule, enviroment, clientVersion)
  void InstallBindings(engine::Container& container) override;
  void Init(ModuleManager& moduleManager) override;
  void DoUpdate() override;
  void onAppFocused(bool focused) override;
  void onAppPaused(bool isPaused) override;
  void onAppQuit() override;

  // Ends when the reply has been applied, or the player gave up; the action then knows how it went.
  engine::Task<> LoadRequest(std::shared_ptr<ServerAction> action, Priority priority = Priority::Normal);
  template <class T> void BufferAction(const T& command) { requestBuffer.AddCommand(command); }
  void RemoveUnprocessedActions();  // the removed actions fail
  bool isProcessing() const { return !m_RequestsQueue.empty(); }
  bool isAsked(std::string_view requestId) const;   // a request of this kind waits for its reply
  bool isAsked(const ServerAction& request) const;  // the same, for a request with the same fields

  // Functions that return fields which all requests carry. They are called for each request.
  using FieldProvider = std::function<std::optional<TextMap::Entry>()>;
  std::vector<FieldProvider> headers;

  RequestBuffer requestBuffer;
  engine::Ref<ServerEnviroment> enviroment;
  engine::Ref<ClientVersion> clientVersion;
  int logLevel = int(ServerLogs::All);
  bool requestLogToFile = false;
  FIELDS(logLevel, requestLogToFile)
  static std::string requestLogPaht();

 private:
  using RequestPtr = std::shared_ptr<ServerRequest>;
  engine::Task<> send(RequestPtr request);
  // Returns the error on which the player has to decide; null: there is none.
  engine::Task<std::shared_ptr<const ServerError>> attempt(RequestPtr request);
  engine::Task<HttpReply> post(std::string url, std::string body, std::string file, int timeOut);
  TextMap formOf(ServerAction& action);
  std::shared_ptr<const ServerError> finish(ServerRequest& request, const std::string& response);
  void awaitNetwork();
  void logRequest(const std::string& url, const TextMap& form) const;
  void logError(const std::string& text) const;
  bool logs(ServerLogs level) const { return logLevel >= int(level); }

  engine::Ref<PersistenceModule> m_PersistenceModule;
  std::vector<RequestPtr> m_RequestsQueue;
  bool m_HasNetwork = false;         // a reply of any kind has come since the last awaitNetwork()
  double m_NetworkReturnsUntil = 0;  // until this unscaled time, attempt() counts no failures: the network may return
};

}  // namespace Corvane::Core
