#pragma once
// Why a request failed. It is published on the event bus, and the code that talks to the player answers it:
//
//   hear<ServerError>([this](const ServerError& error) {
//     if (!error.isInfoError()) ask(error.error, [answer = engine::Ref(error)] { if (answer) answer->Retry(); });
//   });
//
// The request waits until Retry() or Cancel() is called, unless isInfoError() is true.

#include "engine/core/Event.h"
#include "framework/events/EventAggregator.h"
#include "framework/server/DatabaseResult.h"

namespace Corvane::Core {

class ServerError : public engine::Referable, public PolymorphicEvent {
 public:
  explicit ServerError(std::string text, bool retry = false) : error(std::move(text)), canRetry(retry) {}
  virtual bool isInfoError() const { return false; }
  void Retry() const;  // only logs, if canRetry is false
  void Cancel() const { canceled(); }

  const std::string error;  // the id of a text
  const bool canRetry;
  mutable engine::Event<> retried, canceled;
};

struct ServerNetworkError : ServerError {
  static constexpr int SERVER_REQUEST = -1, FIREBASE_ACCOUNT = -2, REMOTE_CONFIGS = -3, CONSENT = -4;
  explicit ServerNetworkError(int why) : ServerError("ID_UnableToConnectToServer", true), code(why) {}
  const int code;
};

struct ServerParsingError : ServerError {
  ServerParsingError() : ServerError("ID_ParsingError") {}
};

struct ServerSideError : ServerError {
  explicit ServerSideError(bool retry) : ServerError("ID_ErrorOnServer", retry) {}
};

// The server has refused the request; `result` says why.
struct ServerResultError : ServerError {
  ServerResultError(std::string text, DatabaseResult why, bool retry = false)
      : ServerError(std::move(text), retry), result(why) {}
  const DatabaseResult result;
};

struct AccountUsedOnOtherDeviceServerError : ServerResultError {
  using ServerResultError::ServerResultError;
};
struct InAppValidationFailed : ServerResultError {
  using ServerResultError::ServerResultError;
};
struct OldClientServerError : ServerResultError {
  using ServerResultError::ServerResultError;
};
struct NameAlreadyTakenServerError : ServerResultError {
  using ServerResultError::ServerResultError;
  bool isInfoError() const override { return true; }
};
struct MaintenanceServerError : ServerResultError {
  explicit MaintenanceServerError(const DatabaseResultObject& reply)
      : ServerResultError("", reply.id), data(reply.data) {}
  bool isInfoError() const override { return true; }
  const std::map<std::string, std::string> data;
};

struct BanServerResponse {
  std::string playerId = "????", playerName = "????";
  FIELDS(playerId, playerName)
};
struct PlayerBannedServerError : ServerResultError {
  explicit PlayerBannedServerError(const std::string& reply);
  bool isInfoError() const override { return true; }
  BanServerResponse responce;
};

// None for success.
std::shared_ptr<const ServerError> errorOf(const DatabaseResultObject& reply, const std::string& response,
                                           const std::string& actionId);
// For a text that is no reply: an error page of the server itself, or something else.
std::shared_ptr<const ServerError> errorOfUnreadable(const std::string& response);

}  // namespace Corvane::Core
