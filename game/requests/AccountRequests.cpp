/*
 * Writes a log line when a session report has succeeded.
 */
#include "game/requests/AccountRequests.h"

#include "engine/core/Log.h"

namespace QV::Server {

void SessionReportServerAction::OnSuccess() { engine::logInfo("Session time reported to served done"); }

}  // namespace QV::Server
