#include "framework/accounts/EmptyAccount.h"

#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "framework/basics/TestFolder.h"
#include "framework/modules/PersistenceModule.h"
#include "framework/modules/Project.h"

using namespace Corvane::Core;

TEST_CASE("without an identity service, a device proves its guest by the same text at each start") {
  TestFolder folder;
  folder.write("Project.template",
               "Project off + CoreManager + ModuleManager\n  Modules\n    Store PersistenceModule\n");
  auto tokenOfRun = [] {
    engine::Engine engine;
    EmptyAccount account(Project::start().container().get<PersistenceModule>());
    auto token = account.GetLoginToken();
    for (int frames = 0; frames < 10 && !token.isDone(); frames++) engine.step(0.1);
    REQUIRE(token.isDone());
    return token.result();
  };
  const std::string token = tokenOfRun();
  CHECK(token.size() > 32 + 6);
  CHECK(token[token.size() - 32 - 1] == '-');
  CHECK(tokenOfRun() == token);
}
