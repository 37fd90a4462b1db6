/*
 * Checks that a login's token still serves after a server restart, that the next login brings
 * another, and that this new one isn't in the log.
 */
#include <doctest/doctest.h>

#include "outside/gameserver/TestClient.h"

using namespace Corvane::Core;
using namespace QV::Server;

TEST_CASE_FIXTURE(TestClient, "a player registers, and is the same one after the server has been away") {
  login();
  std::string first = token;
  CHECK(send<StatusRefreshAction>()->isSuccess());
  restartServer();
  CHECK(send<StatusRefreshAction>()->isSuccess());
  login();
  CHECK(token != first);
  CHECK(log.problems.empty());
  CHECK_FALSE(log.has(token));
}
