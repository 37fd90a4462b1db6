/*
 * Sorts what the server sent back into error objects. Readable replies go to errorOf, which picks
 * a class and a text by the result code, asks gameErrorOf about codes it has no case for, and
 * falls back to a general error. Texts that are no reply go to errorOfUnreadable, which tells the
 * server's own error report from other texts. The objects are shared and const; the answer to them
 * comes later through their mutable events.
 */
#include "framework/server/ServerError.h"

#include "engine/core/Log.h"
#include "framework/server/GameServerErrors.h"
#include "framework/server/ReplyRecord.h"
#include "framework/server/Secrets.h"

namespace Corvane::Core {

JSON_RECORD(BanServerResponse)
JSON_RECORD(DatabaseResultObject)

namespace {
// What the server sends if none of its request handlers has answered, for example for an unknown address.
struct ServerErrorObject {
  // Optional, so that errorOfUnreadable can tell a missing field from an empty one.
  std::optional<int> status;
  std::optional<std::string> error, message, path;
  FIELDS(status, error, message, path)
};
}  // namespace

std::string nameOf(DatabaseResult result) {
  switch (result) {
    case DatabaseResult::Success: return "Success";
    case DatabaseResult::AccountUsedOnOtherDevice: return "AccountUsedOnOtherDevice";
    case DatabaseResult::BadToken: return "BadToken";
    case DatabaseResult::OldClientVersion: return "OldClientVersion";
    case DatabaseResult::InAppValidationFailed: return "InAppValidationFailed";
    case DatabaseResult::InAppValidationReceiptAlreadyUsed: return "InAppValidationReceiptAlreadyUsed";
    case DatabaseResult::InAppValidationWrongProductId: return "InAppValidationWrongProductId";
    case DatabaseResult::NameAlreadyTaken: return "NameAlreadyTaken";
    case DatabaseResult::PlayerBanned: return "PlayerBanned";
    case DatabaseResult::InAppValidationServerNotResponding: return "InAppValidationServerNotResponding";
    case DatabaseResult::AllianceNameAlreadyTaken: return "AllianceNameAlreadyTaken";
    case DatabaseResult::Maintenance: return "Maintenance";
    case DatabaseResult::ThroughputException: return "ThroughputException";
    case DatabaseResult::None: break;
  }
  // None and codes without a case come out as their number, such as 77.
  return std::to_string(int(result));
}

void ServerError::Retry() const {
  // With canRetry false the event doesn't fire, so a request that waits for an answer goes on
  // waiting for Cancel().
  if (canRetry) retried();
  else engine::logError("This error could not be retried");
}

PlayerBannedServerError::PlayerBannedServerError(const std::string& reply)
    : ServerResultError("ID_ACCOUNT_HAS_BEEN_BANNED", DatabaseResult::PlayerBanned) {
  try {
    readJsonText(reply, responce);
  } catch (...) {
    engine::logCaught("who is banned");
    responce = {};
  }
}

static void logRefusal(const DatabaseResultObject& reply, const std::string& response) {
  engine::logError("Client-Server error.\nReason = " + reply.error +
                   " !\n\nFull response for developers = " + withoutSecrets(response));
}

std::shared_ptr<const ServerError> errorOf(const DatabaseResultObject& reply, const std::string& response,
                                           const std::string& actionId) {
  using enum DatabaseResult;
  switch (reply.id) {
    case Success: return nullptr;
    case AccountUsedOnOtherDevice:
      return std::make_shared<AccountUsedOnOtherDeviceServerError>("ID_AccountBeingUsedOtherDevice", reply.id);
    case BadToken: return std::make_shared<ServerResultError>("ID_ExpiredOrBadToken", reply.id);
    case OldClientVersion: return std::make_shared<OldClientServerError>("ID_PleaseUpdateYourClient", reply.id);
    case DatabaseResult::InAppValidationFailed:
    case InAppValidationReceiptAlreadyUsed:
    case InAppValidationWrongProductId:
      logRefusal(reply, response);
      // The using enum above makes the bare name mean the result code here, so the class needs its
      // full name.
      return std::make_shared<Corvane::Core::InAppValidationFailed>("ID_InAppValidationFailed", reply.id);
    case NameAlreadyTaken:
    case AllianceNameAlreadyTaken:
      return std::make_shared<NameAlreadyTakenServerError>("ID_ThisNameIsAlreadyTaken", reply.id);
    case PlayerBanned: return std::make_shared<PlayerBannedServerError>(response);
    case InAppValidationServerNotResponding: return std::make_shared<ServerSideError>(true);
    case Maintenance: return std::make_shared<MaintenanceServerError>(reply);
    case ThroughputException: return std::make_shared<ServerResultError>("ID_TooManyServerRequests", reply.id, true);
    case None: break;
  }
  // Codes without a return above get here and are logged with the whole reply. gameErrorOf may
  // know the code: 4000 becomes a FatalServerError. If it returns null, as for 77, the general
  // error is used. It also takes the action's id, because a code can mean different things for
  // different actions.
  logRefusal(reply, response);
  if (auto error = QV::Server::gameErrorOf(int(reply.id), actionId)) return error;
  return std::make_shared<ServerResultError>("ID_ErrorBetweenClientServer", reply.id);
}

std::shared_ptr<const ServerError> errorOfUnreadable(const std::string& response) {
  ServerErrorObject report;
  try {
    readJsonText(response, report);
  } catch (const std::exception&) {
  }
  // All four must be there: JSON with only some of them, or a text that is no JSON, ends as a
  // ServerParsingError.
  if (report.status && report.error && report.message && report.path) {
    engine::logError(*report.message + "\n\n" + *report.path);
    return std::make_shared<ServerSideError>(false);
  }
  engine::logError("Error While parsing ServerErrorObject, its not a valid ServerObject!");
  return std::make_shared<ServerParsingError>();
}

}  // namespace Corvane::Core
