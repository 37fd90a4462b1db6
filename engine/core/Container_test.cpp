/*
 * Checks how containers look up, inject and tick components, and what happens if a need is
 * missing. The test classes append words to a shared history, so one comparison shows both which
 * methods ran and in what order. The steps build on each other: later checks rely on the two
 * wallets bound at the start.
 */
#include "engine/core/Container.h"

#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"

using namespace engine;

namespace {
// since() returns this and empties it, so each check sees only what was added after the one
// before.
std::string history;

struct Spender {
  virtual ~Spender() = default;
  virtual int spend() = 0;
};
class Service : public Component {
 public:
  NEEDS(m_Container)
  void Construct() { history += "service "; }
  Ref<Container> m_Container;
};
class Wallet : public Service, public Spender, public Ticked {
 public:
  // A pointer is an optional need: with no Service bound it would be null, and the word would be
  // "lonely".
  void Constructor(Service* other) { history += other ? "wallet " : "lonely "; }
  int spend() override { return 5; }
  void Tick() override { history += "tick "; }
};
class BigWallet : public Wallet {};
struct Guard : Component {};
class Shop : public Component {
 public:
  NEEDS(m_Wallet, m_Spender, m_Guard, m_All)
  void Construct(Wallet& wallet, Guard* guard, std::vector<Service*> all) {
    // Members and parameters are looked up separately but must agree. The guard is null in both,
    // and both lists hold the two wallets.
    const bool isSame = m_Wallet == &wallet && m_Guard == guard && m_All.size() == all.size();
    history += "shop" + std::to_string(m_Wallet->spend() + m_Spender->spend()) + (isSame ? "same " : "other ");
  }
  void onCreated() override { history += "created "; }

 private:
  Ref<Wallet> m_Wallet;
  Ref<Spender> m_Spender;
  OptionalRef<Guard> m_Guard;
  std::vector<Ref<Service>> m_All;
};
// Market and Fair need a guard, and none is bound.
struct Market : Component {
  NEEDS(wallet, guard)
  OptionalRef<Wallet> wallet;
  Ref<Guard> guard;
};
struct Fair : Component {
  NEEDS(wallet)
  void Construct(Guard&) { history += "guarded"; }
  Ref<Wallet> wallet;
};
COMPONENT(Service)
COMPONENT(Wallet)
COMPONENT(BigWallet)
COMPONENT(Guard)
COMPONENT(Shop)
COMPONENT(Market)
COMPONENT(Fair)

std::string since() { return std::exchange(history, ""); }
}  // namespace

TEST_CASE("a container gives components what they need") {
  // Declared before the containers and so destroyed after them, as their destructors still use the
  // engine.
  Engine engine;
  Container project, scene(&project);
  Object& object = Object::create("services");
  Wallet& wallet = object.add<BigWallet>();
  project.bind(wallet);
  // The scene has only itself bound, so the wallet comes from the parent. It was added as a
  // BigWallet and is found under its interface and its own class.
  CHECK(scene.find<Spender>() == &wallet);
  CHECK(scene.find<BigWallet>() == &wallet);
  CHECK(scene.find<Shop>() == nullptr);
  CHECK(scene.find<Container>() == &scene);

  Wallet& exact = object.add<Wallet>();
  project.bind(exact);
  CHECK(project.find<Wallet>() == &exact);  // an instance of the class itself comes before those of derived classes

  project.inject(object);
  CHECK(since() == "service wallet service wallet ");  // base classes come first
  project.bindNew<Shop>(object);
  // The 10 is 5 from the wallet plus 5 from the spender.
  CHECK(since() == "shop10same created ");

  engine.step(0.1);
  CHECK(since() == "tick tick ");
  exact.remove();
  // The cached exact Wallet is gone, so the search runs again and falls back to the BigWallet.
  CHECK(project.find<Wallet>() == &wallet);

  std::string logged;
  int listener = addLogListener([&](std::string_view text, std::string_view, LogLevel) { logged = text; });
  printLog(false);
  Market& market = project.bindNew<Market>(object);
  CHECK(logged.find("injecting Market of services: nothing is bound as ") == 0);
  Fair& fair = project.bindNew<Fair>(object);
  CHECK(logged.find("injecting Fair of services: nothing is bound as ") == 0);
  printLog(true);
  removeLogListener(listener);
  // Market and Fair need a Wallet and a Guard. As no Guard is bound, the container gives them no Wallet either.
  CHECK_FALSE((market.wallet || fair.wallet));
  // Fair's Construct never ran, as its Guard& is looked up before the call.
  CHECK(since() == "");
}
