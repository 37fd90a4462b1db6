/*
 * Feeds reply texts to OnResponse without a server and checks what becomes of them. The first case
 * runs a table of replies and compares the class, text and flags of the errors. The second checks
 * that one code gives different errors for different actions, and that an error which can't be
 * retried doesn't fire its event.
 */
#include <doctest/doctest.h>

#include "engine/core/ClassName.h"
#include "framework/basics/HeardLog.h"
#include "framework/server/GameServerErrors.h"
#include "framework/server/ServerAction.h"

using namespace Corvane::Core;
using namespace QV::Server;

namespace {
// Counts how often OnSuccess runs, and plays one that fails if a successful reply has the error
// text "throw".
struct AnyRequest : ServerActionOf<DatabaseResultObject> {
  explicit AnyRequest(std::string id = "friendlist") : ServerActionOf(std::move(id)) {}
  void OnSuccess() override {
    successes++;
    if (serverResult->error == "throw") throw std::runtime_error("a service failed");
  }
  int successes = 0;
};
}  // namespace

TEST_CASE("each reply is a success or an error of its own class") {
  HeardLog log;
  struct Row {
    std::string reply, error, text;
    bool canRetry = false, isInfo = false;
  };
  for (const Row& row : {
           // After the two complete replies with code 1 come texts that can't be read or have no
           // result code, among them the server's own error report. From 1020 on, the code decides
           // the class.
           Row{R"({"id":1})", "", ""},
           Row{R"({"id":1,"error":"throw"})", "ServerError", "ID_ErrorOnClient"},
           Row{"", "ServerParsingError", "ID_ParsingError"},
           Row{"null", "ServerParsingError", "ID_ParsingError"},
           Row{"<html>Sorry</html>", "ServerParsingError", "ID_ParsingError"},
           Row{R"({"id":1,"bfs":[)", "ServerParsingError", "ID_ParsingError"},
           Row{R"({"id":{}})", "ServerParsingError", "ID_ParsingError"},
           Row{R"({"rewards":[]})", "ServerParsingError", "ID_ParsingError"},
           Row{R"({"status":500,"error":"a","message":"b","path":"c"})", "ServerSideError", "ID_ErrorOnServer"},
           Row{R"({"id":1020})", "AccountUsedOnOtherDeviceServerError", "ID_AccountBeingUsedOtherDevice"},
           Row{R"({"id":3000})", "ServerResultError", "ID_ExpiredOrBadToken"},
           Row{R"({"id":3001})", "OldClientServerError", "ID_PleaseUpdateYourClient"},
           Row{R"({"id":4051})", "InAppValidationFailed", "ID_InAppValidationFailed"},
           Row{R"({"id":4133})", "NameAlreadyTakenServerError", "ID_ThisNameIsAlreadyTaken", false, true},
           Row{R"({"id":4079,"playerId":7})", "PlayerBannedServerError", "ID_ACCOUNT_HAS_BEEN_BANNED", false, true},
           Row{R"({"id":4131})", "ServerSideError", "ID_ErrorOnServer", true},
           Row{R"({"id":4156,"d":{"end":"12","why":null}})", "MaintenanceServerError", "", false, true},
           Row{R"({"id":9999})", "ServerResultError", "ID_TooManyServerRequests", true},
           Row{R"({"id":4000})", "FatalServerError", "PlayerDataNotExist"},
           Row{R"({"id":4193})", "AutoRetryError", "friendlistChanged while friendlist", true},
           Row{R"({"id":4207})", "SilentServerError", "Nothing to offer", false, true},
           Row{R"({"id":4508})", "ClanJoinFail", "ID_Clan_Can_Not_Join", false, true},
           Row{R"({"id":4499})", "ServerResultError", "ID_ErrorBetweenClientServer"},
           Row{R"({"id":0})", "ServerResultError", "ID_ErrorBetweenClientServer"},
           Row{R"({"id":77})", "ServerResultError", "ID_ErrorBetweenClientServer"},
       }) {
    CAPTURE(row.reply);
    AnyRequest request;
    request.OnResponse(row.reply);
    CHECK(request.isSuccess() == row.error.empty());
    // The bool compares as 1 or 0: OnSuccess runs once for the two complete replies with code 1,
    // since the throwing one counts before it fails, and not at all for the others.
    CHECK(request.successes == (row.reply.starts_with(R"({"id":1,"error)") || row.error.empty()));
    if (row.error.empty()) continue;
    // REQUIRE ends the test case here, as the next line would dereference null.
    REQUIRE(request.error);
    const ServerError& error = *request.error;
    // typeid of a reference to a polymorphic object gives its real class, so a base class in place
    // of the expected one is noticed.
    CHECK(engine::shortName(engine::className(typeid(error))) == row.error);
    CHECK(error.error == row.text);
    CHECK(error.canRetry == row.canRetry);
    CHECK(error.isInfoError() == row.isInfo);
  }
}

TEST_CASE("the same code can mean more or less of the clan is old") {
  HeardLog log;
  AnyRequest accept("acceptclanrequest"), other("joinClan");
  for (AnyRequest* request : {&accept, &other}) request->OnResponse(R"({"id":4500})");
  using Refresh = ClanServerError::DataRefresh;
  // The cast to a reference throws std::bad_cast for another class, so this checks the class as
  // well.
  CHECK(dynamic_cast<const ClanServerError&>(*accept.error).dataToRefresh == Refresh::ClanRequest);
  CHECK(dynamic_cast<const ClanServerError&>(*other.error).dataToRefresh == Refresh::Full);
  // canRetry is false for this error, so Retry() must write to the log and leave this listener
  // uncalled.
  accept.error->retried.add([] { FAIL("it can't be retried"); });
  accept.error->Retry();
  CHECK(log.has("This error could not be retried"));
}
