/*
 * Checks how IAPModule finds out whether a purchase was paid when the store's answer is late, lost
 * or overtaken by an older list of orders. The fake store holds back its lists and its answer to a
 * sale until a test releases them through plain fields. The fixture initializes the module with
 * that store, and each test then steps the engine to let the waiting tasks go on.
 */
#include "framework/store/IAPModule.h"

#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "framework/basics/HeardLog.h"

using namespace Corvane::Core;

namespace {
// A slow store: a list of orders arrives late, and is as it was when it was asked for.
struct SlowStore : engine::Referable, IPlatformStore {
  engine::Task<std::vector<StoreItem>> fetchProducts(std::vector<std::string>) override {
    co_return std::vector{StoreItem{.id = "pass"}};
  }
  engine::Task<std::vector<StoreOrder>> fetchPurchases() override {
    if (isDown) throw std::runtime_error("no line");
    // Copied before the wait, so orders that a test adds later are missing from this list, as in a
    // real answer that is on its way.
    const std::vector<StoreOrder> known = orders;
    const int number = ++asked;
    co_await engine::until([&] { return answered >= number; });
    co_return known;
  }
  engine::Task<StoreAnswer> Purchase(StoreItem) override {
    co_await engine::until([this] { return isSheetClosed; });
    if (isLost) throw std::runtime_error("the answer is lost");
    co_return StoreAnswer{{}, failure};
  }
  engine::Task<> confirm(std::string) override { co_return; }
  void manageSubscriptions(std::string) override {}

  std::vector<StoreOrder> orders;
  StoreFailure failure = StoreFailure::UserCancelled;
  bool isDown = false, isLost = false, isSheetClosed = false;
  // List number n arrives once answered is at least n. The 1 lets the list of the initialization
  // through; later ones wait.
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
  store.orders.push_back({.receipt = "1", .product = "pass"});
  store.isDown = store.isLost = store.isSheetClosed = true;
  const auto bought = module->BuyProductID("pass");
  step();
  REQUIRE(bought.isDone());
  REQUIRE(module->isUnclear());
  store.isDown = false;
  // This list is number 2. FetchPurchases() throws it away, because m_Sales has grown from 0 to 1
  // since it was asked for, and asks for number 3, which has the order.
  store.answered++;  // the store sends the list that was asked for before the sale
  step();
  CHECK(module->isUnclear());
  store.answered++;
  step();
  CHECK_FALSE(module->isUnclear());
  CHECK(module->purchases().size() == 1);
}

TEST_CASE_FIXTURE(
    Till, "after a lost or late answer, the store sells again once that order is there, or half a minute later") {
  const auto learn = [this] {
    (void)module->FetchPurchases();
    step();
  };
  store.answered = 100;
  store.isSheetClosed = true;
  store.failure = StoreFailure::ExistingPurchasePending;
  for (const bool isLost : {true, false})
    for (const bool isPaid : {true, false}) {
      CAPTURE(isLost);
      CAPTURE(isPaid);
      store.isLost = isLost;
      // Known before the sale, so although it is open and for the same product, it isn't taken for
      // the new purchase.
      store.orders = {{.receipt = "of an earlier run", .product = "pass"}};
      learn();
      const auto bought = module->BuyProductID("pass");
      step();
      REQUIRE(bought.isDone());
      CHECK_FALSE(bought.result().order);
      // A new order, but for another product, so it says nothing about the pending one.
      store.orders.push_back({.receipt = "of another device", .product = "gold"});
      learn();
      CHECK(module->isBuyingInApp());
      if (isPaid) store.orders.push_back({.receipt = "his", .product = "pass"});
      else engine.step(30);
      // The fetch is needed even after the 30 seconds: isUnclear() returns a stored flag, which
      // learn() compares with the clock only when a list arrives.
      learn();
      CHECK_FALSE(module->isBuyingInApp());
    }
}

TEST_CASE_FIXTURE(Till, "a payment that becomes final while the store's sheet is open is known as soon as it closes") {
  const auto bought = module->BuyProductID("pass");
  store.orders.push_back({.receipt = "2", .product = "gold"});
  // The store would answer now, but FetchPurchases() doesn't even ask while m_IsBuying is set.
  store.answered = 10;
  (void)module->FetchPurchases();
  step();
  CHECK(module->purchases().empty());
  store.isSheetClosed = true;
  step();
  CHECK(module->purchases().size() == 1);
}
