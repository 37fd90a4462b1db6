/*
 * Tests a game client's requests against a test server that is told to fail: retries, errors,
 * buffered commands, logs and the frame in which a reply counts. The fixture notes the errors and
 * retries that the client announces, and answers an error by canceling unless a test sets another
 * answer. Typically a test logs in, sets the faults for the coming requests, sends an action and
 * compares these lists. Faults are used up in order, so a login has to come before they are set.
 * The lists grow through a test case unless it clears them.
 */
#include <doctest/doctest.h>

#include <mutex>
#include <set>

#include "engine/core/Random.h"
#include "engine/core/ScriptedRun.h"
#include "framework/modules/LogModule.h"
#include "framework/server/SendLogsAction.h"
#include "servers/gameserver/TestClient.h"

using namespace Corvane::Core;
using namespace QV::Server;

namespace {
struct Transport : TestClient {
  std::vector<std::string> errors;
  std::vector<int> retries;
  // Called for each error after its name has been noted, so a test can play the player who cancels
  // or retries. With Retry, the list of faults has to end, or the request would be sent again
  // without end.
  std::function<void(const ServerError&)> answer = [](const ServerError& error) { error.Cancel(); };

  Transport() { listen(); }
  void listen() {
    EventAggregator& bus = Project::current().container().get<EventAggregator>();
    bus.GetEvent<ServerError>().Subscribe([this](const ServerError& error) {
      errors.push_back(error.error);
      answer(error);
    });
    bus.GetEvent<RetryTimeoutEvent>().Subscribe(
        [this](const RetryTimeoutEvent& event) { retries.push_back(event.retryNumber); });
  }
  // Each request meets the next fault of the list; after the last one, none fails.
  void faults(std::vector<Fault> list) {
    // The list and `next` live in the lambda, so each call of faults begins at its first fault and
    // drops what was left of the former list.
    server->setFaults(
        [list, next = size_t(0)](const std::string&) mutable { return next < list.size() ? list[next++] : Fault{}; });
  }
};
}  // namespace

TEST_CASE_FIXTURE(Transport, "what fails on the way is tried three times, then the player decides") {
  login();
  // Two faults leave the third try free: the retries are numbered 1 and 2, and no error reaches
  // the player.
  faults({{Fault::BadGateway}, {Fault::EmptyError}});
  CHECK(send<StatusRefreshAction>()->isSuccess());
  CHECK(retries == std::vector{1, 2});
  CHECK(errors.empty());

  Fault dead{Fault::EmptyError};
  // Three faults use up all tries. The fixture's answer cancels, so there is one error, and the
  // module is free again.
  faults({dead, dead, dead});
  auto canceled = send<StatusRefreshAction>();
  CHECK(canceled->error->error == "ID_UnableToConnectToServer");
  CHECK(errors.size() == 1);
  CHECK_FALSE(module->isProcessing());

  answer = [](const ServerError& error) { error.Retry(); };
  // The late reply counts as a failed try like the two dead ones, so these three make one error.
  // After Retry, 9999 makes another, and the next request meets no fault. The first entry of the
  // list below is still the error of the canceled request.
  faults({dead, {Fault::None, 0, 1500}, dead, {Fault::ResultCode, 9999}});
  CHECK(send<StatusRefreshAction>()->isSuccess());
  CHECK(errors == std::vector<std::string>{"ID_UnableToConnectToServer", "ID_UnableToConnectToServer",
                                           "ID_TooManyServerRequests"});
}

TEST_CASE_FIXTURE(Transport, "whoever joins a network that wants a login can retry, and keeps his session") {
  login();
  const Fault deadLine{Fault::EmptyError}, page{Fault::WebPage};
  // An error that can't be retried would be canceled here, and the request would fail.
  answer = [](const ServerError& error) { error.canRetry ? error.Retry() : error.Cancel(); };
  for (const Fault& first : {deadLine, page}) {
    errors.clear();
    // With either first fault, the two pages fill up the three tries: one error, and after Retry
    // the list is empty.
    faults({first, page, page});
    CHECK(send<StatusRefreshAction>()->isSuccess());
    CHECK(errors == std::vector<std::string>{"ID_UnableToConnectToServer"});
  }
}

TEST_CASE_FIXTURE(Transport, "whoever takes up his phone, or changes networks, isn't told of one that comes soon") {
  // The new server has to listen on the same port, where the client still looks for the old one.
  const int port = server->port();
  for (const auto& [seconds, hasSlept] : {std::pair(3, true), {7, true}, {3, false}, {7, false}}) {
    CAPTURE(seconds);
    CAPTURE(hasSlept);
    errors.clear();
    login();
    server.reset();
    // Pausing and then resuming is the sleep; without it, the connection just drops out.
    for (const bool isPaused : {true, false})
      if (hasSlept) engine->pauseApp(isPaused);
    const auto action = std::make_shared<StatusRefreshAction>();
    const auto task = module->LoadRequest(action);
    // 50 frames make a second, so the server comes back after 150 or 350 of them. After 3 seconds
    // the request still succeeds; after 7 the error has been announced and canceled, whether he
    // slept or not.
    for (int frames = seconds * 50; frames > 0; frames--) step();
    startServer(port);
    REQUIRE(waitFor([&] { return task.isDone(); }));
    CHECK(action->isSuccess() == (seconds < 5));
    CHECK(errors.size() == (seconds < 5 ? 0 : 1));
  }
}

TEST_CASE_FIXTURE(Transport, "what can't be tidied up keeps no program from starting") {
  const std::string file = ServerModule::requestLogPaht();
  // A directory with something in it takes the place of the log file, so it can't be removed as a
  // file can.
  std::filesystem::create_directories(file + "/full");
  startClient();
  login();
  CHECK(log.problems.empty());
}

TEST_CASE_FIXTURE(Transport, "a client of another version reads that it is too old") {
  module->clientVersion->version = "0.9.0";
  CHECK_FALSE(registered("guest")->isSuccess());
  CHECK(errors == std::vector<std::string>{"ID_PleaseUpdateYourClient"});
}

TEST_CASE_FIXTURE(Transport, "a request that is sent again bears the same uid, until the server has decided on it") {
  // Notes the uid whenever a form is made ready, which doesn't happen again for the automatic
  // tries.
  struct Watched : StatusRefreshAction {
    std::vector<std::string> uids;
    void onFormReady(TextMap& form) override { uids.push_back(form.get("uid")); }
  };
  login();
  answer = [](const ServerError& error) { error.Retry(); };
  Fault lost{Fault::EmptyError};
  // Six requests, but four forms: the three lost tries share the first, 9999 meets the second,
  // 4193 the third, and the fourth succeeds. Of these answers, 4193 alone leads to a new uid, so
  // it counts as the server's decision and 9999 doesn't.
  faults({lost, lost, lost, {Fault::ResultCode, 9999}, {Fault::ResultCode, 4193}});
  auto watched = send<Watched>();
  CHECK(watched->isSuccess());
  REQUIRE(watched->uids.size() == 4);
  CHECK(watched->uids[0] == watched->uids[1]);
  CHECK(watched->uids[1] == watched->uids[2]);
  CHECK(watched->uids[2] != watched->uids[3]);
  CHECK(send<Watched>()->uids[0] != watched->uids[0]);
}

TEST_CASE_FIXTURE(Transport, "urgent requests go at once, others one after the other") {
  login();
  std::mutex mutex;
  std::vector<std::string> order;
  // The server calls this while the test runs on, hence the mutex. The delay keeps the first
  // request under way while the others are queued.
  server->setFaults([&](const std::string& id) {
    std::lock_guard lock(mutex);
    order.push_back(id);
    return Fault{Fault::None, 0, 50};
  });
  auto first = module->LoadRequest(std::make_shared<StatusRefreshAction>());
  auto second = module->LoadRequest(std::make_shared<TestServerAction>());
  // The first request must have arrived before the urgent one is loaded, or their order would be
  // left to chance.
  waitFor([&] {
    std::lock_guard lock(mutex);
    return order.size() == 1;
  });
  auto urgent = module->LoadRequest(std::make_shared<SessionReportServerAction>(3), ServerRequest::High);
  waitFor([&] { return second.isDone(); });
  CHECK(order == std::vector<std::string>{"statusrefresh", "sessionEnd", "healthcheck"});
  CHECK(urgent.isDone());
}

TEST_CASE_FIXTURE(Transport, "a new login ends what waits, and what comes too late changes nothing") {
  login();
  faults({{Fault::None, 0, 100}});
  int finished = 0;
  Project::current().container().get<EventAggregator>().GetEvent<ServerAction>().Subscribe([&](auto&) { finished++; });
  auto sent = std::make_shared<StatusRefreshAction>(), waiting = std::make_shared<StatusRefreshAction>();
  auto first = module->LoadRequest(sent), second = module->LoadRequest(waiting);
  // Two frames let the first request go out, so that one is under way and the other still waits.
  step();
  step();
  module->RemoveUnprocessedActions();
  // Both tasks have to end although neither action succeeds; otherwise, whoever awaits them would
  // hang.
  CHECK(waitFor([&] { return first.isDone() && second.isDone(); }));
  CHECK_FALSE(sent->isSuccess());
  CHECK_FALSE(waiting->isSuccess());
  CHECK(finished == 0);
}

TEST_CASE_FIXTURE(Transport, "commands travel together, 15 seconds after the last one, or with the next request") {
  login();
  std::mutex mutex;
  std::vector<std::string> ids;
  server->setFaults([&](const std::string& id) {
    std::lock_guard lock(mutex);
    ids.push_back(id);
    return Fault{};
  });
  RequestBuffer& buffer = module->requestBuffer;
  buffer.StartBuffer();
  // Each command is followed by 100 frames of 0.05, which is 5 seconds. With the 190 frames after
  // the loop, 14.5 seconds have passed since the last command, but 24.5 since the first. A timer
  // that a new command didn't start again would have sent them by then.
  for (int i = 0; i < 3; i++) {
    module->BufferAction(RateUsResultCommand(true));
    for (int frame = 0; frame < 100; frame++) engine->step(0.05);
  }
  for (int frame = 0; frame < 190; frame++) engine->step(0.05);
  CHECK(ids.empty());
  CHECK(buffer.currentBuffer().serverActions.size() == 3);
  CHECK(waitFor([&] { return buffer.currentBuffer().isEmpty() && buffer.savedCount() == 0; }));
  CHECK(ids == std::vector<std::string>{"processbuffer"});

  module->BufferAction(RateUsResultCommand(true));
  engine->focusApp(false);  // saves the command; the next one goes into a buffer with the same number
  module->BufferAction(RateUsResultCommand(false));
  auto carrier = send<StatusRefreshAction>();
  // The saved buffer and the current one travel together. Their equal numbers mustn't make one
  // pass for the other, or a command would be left behind.
  CHECK(carrier->sentBuffersIds.size() == 2);
  CHECK(carrier->sentBuffersIds[0] == carrier->sentBuffersIds[1]);
  CHECK(buffer.savedCount() == 0);
  CHECK(errors.empty());
}

TEST_CASE_FIXTURE(Transport, "commands outlive the program, refusals for a while, and unreadable replies") {
  login();
  RequestBuffer& buffer = module->requestBuffer;
  struct Row {
    Fault fault;
    bool isKept;
  };
  // The fixture cancels each error, so the answer decides whether the command stays saved. In this
  // table, 4310 alone is final. The second request meets no fault and takes along what was kept,
  // so each row begins with nothing saved.
  for (const Row& row :
       {Row{{Fault::ResultCode, 3001}, true}, Row{{Fault::ResultCode, 4156}, true},
        Row{{Fault::ResultCode, 9999}, true}, Row{{Fault::Nonsense}, true}, Row{{Fault::ResultCode, 4310}, false}}) {
    module->BufferAction(RateUsResultCommand(true));
    faults({row.fault});
    send<StatusRefreshAction>();
    CHECK((buffer.savedCount() > 0) == row.isKept);
    CHECK(send<StatusRefreshAction>()->isSuccess());
    CHECK(buffer.savedCount() == 0);
  }

  module->BufferAction(RateUsResultCommand(true));
  engine->quit();
  startClient();
  // `buffer` was bound before the restart, so the new client's buffer is reached through `module`.
  CHECK(module->requestBuffer.savedCount() == 1);
  login();  // a login takes no commands with it
  CHECK(module->requestBuffer.savedCount() == 1);
  CHECK(send<StatusRefreshAction>()->sentBuffersIds.size() == 1);
  CHECK(module->requestBuffer.savedCount() == 0);
}

TEST_CASE_FIXTURE(Transport, "a new run doesn't name its commands like the one before") {
  login();
  std::set<std::string> numbers;
  for (int run = 0; run < 3; run++) {
    // With the same seed in each run, numbers drawn from it alone would be equal, and the set
    // would hold one instead of three.
    engine::Random::setSeed(7);
    startClient();
    module->BufferAction(RateUsResultCommand(true));
    std::string id = send<StatusRefreshAction>()->sentBuffersIds.at(0);
    // What stands before the first dash is left out, so a difference there doesn't count.
    numbers.insert(id.substr(id.find('-')));
  }
  CHECK(numbers.size() == 3);
}

TEST_CASE_FIXTURE(Transport, "the log goes to the support, without secrets") {
  LogModule& logs = Project::current().container().bindNew<LogModule>(module->object());
  // This has to be set before the login, or the file would lack that request.
  module->requestLogToFile = true;
  login("anna");
  module->BufferAction(RegisterPushCommand("push-me"));
  send<StatusRefreshAction>();
  const auto write = [&] {
    const auto file = logs.CreateLogFile();
    waitFor([&] { return file.isDone(); });
  };
  write();
  // Both files are searched as one text: a request may be named in either, a secret in neither.
  std::string text = folder.read("data/currentLogs.json") + folder.read("data/requests.txt");
  CHECK(text.find("registerorlogin") != text.npos);
  CHECK(text.find("registerPush") != text.npos);
  for (std::string secret : {token, std::string("push-me"), identityToken, std::string("\"secret")})
    CHECK(text.find(secret) == text.npos);

  CHECK(send<SendLogsAction>(logs, std::string())->isSuccess());
  CHECK(logs.logId == "1");
  // Once the log has been sent, its file is gone, so it is written anew before each further
  // sending.
  CHECK_FALSE(std::filesystem::exists(LogModule::logsPath()));
  write();
  send<SendLogsAction>(logs, std::string("anna"));
  CHECK(logs.logId == "2");

  // Over a bad connection the log may not arrive: the player isn't told of that.
  write();
  const Fault dead{Fault::EmptyError};
  faults({dead, dead, dead});
  CHECK_FALSE(send<SendLogsAction>(logs, std::string("anna"))->isSuccess());
  CHECK(errors.empty());
}

TEST_CASE_FIXTURE(Transport, "in a repeatable run, all replies count in the frame after their requests") {
  engine::ScriptedRun::isRepeatable = true;
  server->setFaults([](const std::string& id) { return Fault{.delay = id == "remoteconfig" ? 100 : 0}; });
  engine::Task<HttpReply> slow, quick;
  const auto pause = []() -> engine::Task<> {
    co_await engine::until([] { return usleep(20000) == 0; });  // long enough for the quick reply
  };
  engine::Engine::post([&] {
    slow = httpGet({.url = server->url() + "/remoteconfig"});
    (void)pause();
    quick = httpGet({.url = server->url() + "/files/none"});
  });
  engine->step(0.02);
  // The quick reply came during the pause, but has to wait for the next frame. That frame waits
  // for the slow one too, so real delays don't decide in which frame a reply counts.
  CHECK_FALSE(quick.isDone());
  engine->step(0.02);
  CHECK(quick.isDone());
  CHECK(slow.isDone());
  // The switch is static, so it would stay on for the test cases that follow.
  engine::ScriptedRun::isRepeatable = false;
}
