#include "engine/core/Container.h"

#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"

using namespace engine;

namespace {
std::string history;

struct Spender {
  virtual ~Spender() = default;
  virtual int spend() = 0;
};
class Service : public Component {
 public:
  void Construct(Container& container) {
    history += "service ";
    m_Container = &container;
  }
  Ref<Container> m_Container;
};
class Wallet : public Service, public Spender, public Ticked {
 public:
  void Constructor(Service* other) { history += other ? "wallet " : "lonely "; }
  int spend() override { return 5; }
  void Tick() override { history += "tick "; }
};
class BigWallet : public Wallet {};
class Shop : public Component {
 public:
  void Construct(Wallet& wallet, Spender* spender, std::vector<Service*> all) {
    history += "shop" + std::to_string(wallet.spend() + spender->spend()) + std::to_string(all.size()) + " ";
  }
  void onCreated() override { history += "created "; }
};
COMPONENT(Service)
COMPONENT(Wallet)
COMPONENT(BigWallet)
COMPONENT(Shop)

std::string since() { return std::exchange(history, ""); }
}  // namespace

TEST_CASE("a container gives components what they need") {
  Engine engine;
  Container project, scene(&project);
  Object& object = Object::create("services");
  Wallet& wallet = object.add<BigWallet>();
  project.bind(wallet);
  CHECK(scene.find<Spender>() == &wallet);
  CHECK(scene.find<BigWallet>() == &wallet);
  CHECK(scene.find<Shop>() == nullptr);
  CHECK(scene.find<Container>() == &scene);

  Wallet& exact = object.add<Wallet>();
  project.bind(exact);
  CHECK(project.find<Wallet>() == &exact);  // its own class comes before derived ones

  project.inject(object);
  CHECK(since() == "service wallet service wallet ");  // bases first
  project.bindNew<Shop>(object);
  CHECK(since() == "shop102 created ");

  engine.step(0.1);
  CHECK(since() == "tick tick ");
  exact.remove();
  CHECK(project.find<Wallet>() == &wallet);

  Container empty;
  std::string logged;
  int listener = addLogListener([&](std::string_view text, std::string_view, LogLevel) { logged = text; });
  printLog(false);
  empty.inject(*object.get<Shop>());
  printLog(true);
  removeLogListener(listener);
  CHECK(since() == "");
  CHECK(logged.find("injecting Shop of services: nothing is bound as ") == 0);
}
