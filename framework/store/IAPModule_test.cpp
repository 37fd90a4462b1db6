#include "framework/store/IAPModule.h"

#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "framework/basics/HeardLog.h"

using namespace Corvane::Core;

namespace {
// Slow: each list of orders is that of the moment at which it was asked for.
struct SlowStore : engine::Referable, IPlatformStore {
  engine::Task<std::vector<StoreItem>> fetchProducts(std::vector<std::string>) override {
    co_return std::vector{StoreItem{.id = "pass"}};
  }
  engine::Task<std::vector<StoreOrder>> fetchPurchases() override {
    if (isDown) throw std::runtime_error("no line");
    const std::vector<StoreOrder> known = orders;
    const int number = ++asked;
    co_await engine::until([&] { return answered >= number; });
    co_return known;
  }
  engine::Task<StoreAnswer> Purchase(StoreItem item) override {
    co_await engine::until([this] { return isSheetClosed; });
    if (!isDown) co_return StoreAnswer{{}, StoreFailure::UserCancelled};
    orders.push_back({.receipt = "1", .product = item.id});
    throw std::runtime_error("the answer is lost");
  }
  engine::Task<> confirm(std::string) override { co_return; }
  void manageSubscriptions(std::string) override {}

  std::vector<StoreOrder> orders;
  bool isDown = false, isSheetClosed = false;
  int asked = 0, answered = 1;
};

struct Till {
  Till() {
    container.bind(object.add<Core>());
    container.bind(store);
    module = &container.bindNew<IAPModule>(object);
    (void)module->FinishInitialization({"pass"});
    step();
    REQUIRE(module->initializationState() == IAPModule::InitState::Success);
  }
  void step() {
    for (int i = 0; i < 5; i++) engine.step(0.1);
  }

  HeardLog log;
  engine::Engine engine;
  engine::Object& object = engine::Object::create("Store");
  SlowStore store;
  engine::Container container;
  IAPModule* module = nullptr;
};
}  // namespace

TEST_CASE_FIXTURE(Till, "whether he has paid, only a list of orders tells that was asked for after the sale") {
  (void)module->FetchPurchases();
  store.isDown = store.isSheetClosed = true;
  const auto bought = module->BuyProductID("pass");
  step();
  REQUIRE(bought.isDone());
  REQUIRE(module->isUnclear());
  store.isDown = false;
  store.answered++;  // the list from before
  step();
  CHECK(module->isUnclear());
  store.answered++;
  step();
  CHECK_FALSE(module->isUnclear());
  CHECK(module->purchases().size() == 1);
}

TEST_CASE_FIXTURE(Till, "a payment that becomes final while the store's sheet is open is known as soon as it closes") {
  const auto bought = module->BuyProductID("pass");
  store.orders.push_back({.receipt = "2", .product = "gold"});
  store.answered = 10;
  (void)module->FetchPurchases();
  step();
  CHECK(module->purchases().empty());
  store.isSheetClosed = true;
  step();
  CHECK(module->purchases().size() == 1);
}
