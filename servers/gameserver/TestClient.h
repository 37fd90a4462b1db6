/*
 * Runs client and server in one process, with their files in a folder of the test. The constructor
 * writes a small project, then starts the server and the client, and connect() gives the client
 * the server's addresses. login() fetches the token that later requests carry. The client only
 * moves on in step(), so whatever waits for an answer has to go through await(), waitFor() or
 * send(), which keep stepping.
 */
#pragma once
// For tests: a client without a window, and a game server that it talks to.

#include <unistd.h>

#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "framework/accounts/IdentityClient.h"
#include "framework/basics/HeardLog.h"
#include "framework/basics/TestFolder.h"
#include "framework/modules/Project.h"
#include "framework/server/HttpPost.h"
#include "framework/server/ServerError.h"
#include "framework/server/ServerModule.h"
#include "game/requests/AccountRequests.h"
#include "servers/gameserver/ChangedContent.h"
#include "servers/gameserver/GameServer.h"

struct TestClient {
  // Declared first, so it is in force before the server starts and until after the server is gone.
  const ChangedContent isQuiet{"Letters", "/toAll", nlohmann::json::array()};  // switches off letters to all players
  HeardLog log;
  TestFolder folder;
  std::optional<GameServer> server;
  std::optional<engine::Engine> engine;
  Corvane::Core::ServerModule* module = nullptr;
  std::string token, identityToken;

  TestClient() {
    folder.write("Project.template",
                 "Project off + CoreManager + ModuleManager\n"
                 "  Modules\n    Store PersistenceModule\n    Server ServerModule\n    Socket WebSocketModule\n    "
                 "Languages LocalizationModule\n    Identity IdentityClient\n    Login PlayerLogin\n    Loader "
                 "FirebaseServiceLoader\n    Platform SocialPlatform\n    Facebook "
                 "FacebookLoginProvider\n    Accounts Authentication\n    Remote RemoteConfigs\n    Consent "
                 "GDPRModuleAutoAccept\n"
                 "    Tables TablesModule tableKey=00112233445566778899aabbccddeeff "
                 "fileNameKey=0123456789abcdef0123456789abcdef fileNameVector=fedcba9876543210fedcba9876543210\n"
                 "  Configs\n    Local ServerEnviroment timeOuts=[1 1 1]\n    Version ClientVersion\n");
    folder.write("Definitions/Language/Languages.json",
                 R"({"languages": [{"name": "en", "textFile": "English", "regions": ["en-us"]}]})");
    folder.write("Definitions/Language/Critical Localization.json", "{}");
    folder.write("English.txt", "ID_Ok = Ok");
    folder.write(
        "Configurations/ConfigurationsData.json",
        R"({"configurationList": [{"name": "WeaponLevels"}], "includedConfigs": {"version": "1.0.0", "environment": "Local"}})");
    folder.write("Configurations/WeaponLevels.json", R"([["Level", "Xp"], ["int", "int"], ["1", "7"]])");
    startServer();
    startClient();
  }
  // The token is declared after the engine and would be destroyed before it, though the header
  // callback reads it. So the engine has to go first.
  virtual ~TestClient() { engine.reset(); }
  // The constructor calls this through startClient(), where C++ still picks this version. An
  // override takes effect only from the next startClient() on.
  virtual void connect() {
    module->enviroment->url = server->url();
    module->enviroment->wsUrl = server->wsUrl();
  }

  void startServer(int port = 0) {
    server.emplace(GameServerOptions{.data = folder.path / "players.db", .port = port});
  }
  // The same port, because the running client keeps the address it got in connect(). The players
  // survive as well, since their database is a file in the folder.
  void restartServer() {
    int port = server->port();
    server.reset();
    startServer(port);
  }
  // A new run of the program on the same device.
  void startClient() {
    engine.reset();
    engine.emplace();
    engine::Device::get().hasNetwork = [] { return true; };  // even on a machine with nothing but loopback
    // The module of the former run is gone with it, so the pointer must be renewed at each start.
    module = &Corvane::Core::Project::start().container().get<Corvane::Core::ServerModule>();
    Corvane::Core::holdScripts(*engine);
    connect();
    // Reads the token when it is called, so a login after the start still counts.
    module->headers.push_back([this] { return Corvane::Core::TextMap::Entry("token", token); });
    // Joins process id, a random number and a counter, such as "4242-77-0" and then "4242-91-1".
    // The counter begins at 0 again with each start.
    module->headers.push_back([n = 0]() mutable {
      return Corvane::Core::TextMap::Entry(
          "uid", std::to_string(getpid()) + "-" + std::to_string(std::rand()) + "-" + std::to_string(n++));
    });
    engine->step(0.02);
  }

  void step(double seconds = 0.02) {
    engine->step(seconds);
    engine::Time::setDate(double(std::time(nullptr)));  // in the game, Window::run() does this
    usleep(100);
  }
  // Ends the test if the task isn't done in time, as there would be no result to return.
  template <class T> T await(engine::Task<T> task) {
    REQUIRE(waitFor([&] { return task.isDone(); }));
    return task.result();
  }
  // Returns whether the condition came true. The first frames pass quickly; from frame 1001 on
  // each sleeps 1.1 ms, so the default limit is reached after 21 seconds at the earliest.
  bool waitFor(const std::function<bool()>& condition, int frames = 20000) {
    constexpr int SOON = 1000;  // frames; after them, a busy server gets more time
    for (int frame = 0; !condition() && frame < frames; frame++) {
      step();
      if (frame > SOON) usleep(1000);
    }
    // Asked once more, because the last step may have fulfilled it.
    return condition();
  }
  // Returns the action even if the request failed or wasn't answered in time. Callers ask it for
  // isSuccess().
  template <class Action> std::shared_ptr<Action> send(std::shared_ptr<Action> action) {
    auto task = module->LoadRequest(action);
    CHECK(waitFor([&] { return task.isDone(); }));
    return action;
  }
  template <class Action, class... Arguments> std::shared_ptr<Action> send(Arguments&&... arguments) {
    return send(std::make_shared<Action>(arguments...));
  }
  // Pays for the product in the server's simulated store, and returns the receipt.
  std::string receiptFor(const std::string& product) {
    const auto ask = [&](const std::string& operation, const std::string& what) {
      const std::string body = R"({"secret": "the tester's own purse", )" + what + "}";
      return await(Corvane::Core::httpPost(
                       {.url = module->enviroment->url + "/store/" + operation, .body = body, .timeOut = 10}))
          .body;
    };
    const std::string answer = ask("buy", R"("product": ")" + product + "\"");
    // The 10 is the length of receipt":" with its quotes and colon. In {"receipt":"abc"} it is
    // found at 2, the value begins at 12, and the next quote at 15 ends it.
    const size_t begin = answer.find("receipt\":\"") + 10;
    const std::string receipt = answer.substr(begin, answer.find('"', begin) - begin);
    ask("confirm", R"("receipt": ")" + receipt + "\"");
    return receipt;
  }
  // Signs in under this name, and registers a player for it or logs him in. Each name has a player of its own.
  auto registered(const std::string& account) {
    auto& instance =
        Corvane::Core::Project::current().container().get<Corvane::Core::IdentityClient>().instance(account);
    // Signs in only if the name has no user yet, so a second call leads to the same player.
    if (!instance.user()) await(instance.signInAnonymously());
    identityToken = await(instance.idToken());
    return send<QV::Server::QvRegisterOrLoginAction>("secret", identityToken, instance.user()->id, "English", "base");
  }
  // Only this sets the token. After registered() alone, requests still go out for the player
  // before.
  void login(const std::string& account = "guest") {
    auto login = registered(account);
    REQUIRE(login->isSuccess());
    token = login->serverResult->token;
  }
};
