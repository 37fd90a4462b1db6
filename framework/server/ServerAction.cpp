/*
 * Turns a reply into the action's outcome, a result without an error or an error that says what
 * failed, and keeps track of the commands sent along. SendBuffers notes their ids before sending;
 * CheckSentBuffers needs both the ids and the result, so it comes after OnResponse.
 */
#include "framework/server/ServerAction.h"

#include "engine/core/Log.h"
#include "framework/content/config/JsonFields.h"
#include "framework/server/RequestBuffer.h"
#include "framework/server/ServerError.h"

namespace Corvane::Core {

void ServerAction::OnResponse(const std::string& response) {
  try {
    if (jsonfields::isTooDeep(response)) throw std::invalid_argument("a reply that nests too deeply");
    readResult(response);
    if (dataBaseResultObject()->id == DatabaseResult::None)
      throw std::invalid_argument("a reply without a result code");
  } catch (...) {
    engine::logCaught("the reply to " + id());
    // readResult may have filled serverResult in part; if it stayed, CheckSentBuffers would
    // confirm commands with it.
    forgetResult();
    error = errorOfUnreadable(response);
    return;
  }
  error = errorOf(*dataBaseResultObject(), response, id());
  if (error) return;
  try {
    OnSuccess();
  } catch (...) {
    engine::logCaught("the success of " + id());
    error = std::make_shared<ServerError>("ID_ErrorOnClient");
  }
}

void ServerAction::SendBuffers(RequestBuffer& buffer, TextMap& form) {
  sentBuffersIds.clear();
  if (sendBuffer()) sentBuffersIds = buffer.attachTo(form);
}

void ServerAction::CheckSentBuffers(RequestBuffer& buffer) {
  if (!sentBuffersIds.empty() && dataBaseResultObject()) buffer.confirm(sentBuffersIds, *dataBaseResultObject());
}

void ServerAction::logResult() const {
  engine::logInfo("#Server# DatabaseResult = " + nameOf(dataBaseResultObject()->id));
}

}  // namespace Corvane::Core
