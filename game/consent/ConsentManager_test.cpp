/*
 * Plays the first start of the game against a fake consent form, with time moved on by hand in
 * steps of a tenth of a second. The fixture starts the manager and then announces the menu; the
 * cases check when consent is given, how often the form is loaded or shown, and when a failure
 * reaches the player.
 */
#include "game/consent/ConsentManager.h"

#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "framework/basics/HeardLog.h"
#include "framework/server/ServerError.h"
#include "game/consent/ATTDisplayer.h"
#include "game/flow/events/FlowEvents.h"

using namespace Corvane::Core;
using namespace QV;

namespace {
struct Form : engine::Referable, IConsentForm {
  int failures = 0, loads = 0, shown = 0;
  Status status = Status::Required;
  engine::Task<Status> Load() override {
    loads++;
    // With failures at 4, loads one to four throw and the fifth succeeds.
    if (failures-- > 0) throw std::runtime_error("no connection");
    co_return status;
  }
  engine::Task<> Show() override {
    // The manager loads the form again after each showing, so this makes it load three times and
    // show twice.
    if (++shown == 2) status = Status::Obtained;  // the first time, the player closes the form without an answer
    co_return;
  }
};
struct Fixture {
  HeardLog log;
  engine::Engine engine;
  EventAggregator events;
  engine::Object& object = engine::Object::create("Consent");
  GDPRModule& module = object.add<GDPRModule>();
  Scene& scene = object.add<Scene>();
  ATTDisplayer& tracking = object.add<ATTDisplayer>();
  Form form;
  bool hasWindows = false;
  void start(bool isTrackingAsked = false) {
    auto& manager = object.add<ConsentManager>();
    manager.GameManager::Construct(scene, events);
    tracking.GameManager::Construct(scene, events);
    manager.Construct(module, form, isTrackingAsked ? &tracking : nullptr);
    // This has to come before StartLoading, which the manager would otherwise miss; it would then
    // wait for the menu forever.
    engine.step(0.1);  // the scene starts the manager
    hasWindows = true;
    events.Publish(Events::StartLoading{Events::StartLoading::LoadingType::AppStart});
  }
  void wait(double seconds) {
    // Rounding can add a step: 0.5 runs six, as a tiny remainder is left after five.
    for (; seconds > 0; seconds -= 0.1) engine.step(0.1);
  }
};
}  // namespace

TEST_CASE_FIXTURE(Fixture, "consent is given when the player has agreed, or where nobody has to ask him") {
  SUBCASE("required") {
    start();
    wait(0.5);
    CHECK(form.shown == 2);
  }
  SUBCASE("elsewhere") {
    form.status = IConsentForm::Status::NotRequired;
    start();
    wait(0.1);
    CHECK(form.shown == 0);
  }
  SUBCASE("with a platform's own question") {
    bool isAsked = false;
    form.status = IConsentForm::Status::NotRequired;
    events.GetEvent<ShowTrackingQuestion>().Subscribe([&](auto&) { isAsked = hasWindows; });
    start(true);
    wait(1);
    CHECK(isAsked);
    CHECK(!module.hasConsent());
    tracking.ATTDone();
    wait(0.1);
  }
  CHECK(module.hasConsent());
}

TEST_CASE_FIXTURE(Fixture,
                  "the fourth failure in a row is told to the player, and nothing starts until he tries again") {
  form.failures = 4;
  engine::Ref<const ServerError> told;
  events.GetEvent<ServerError>().Subscribe([&](const ServerError& error) { told = &error; });
  start();
  // Loads happen at about 0, 1 and 2 seconds; the fourth is due at about 3.
  wait(2.5);
  CHECK(form.loads == 3);
  CHECK(!told);
  wait(10);
  CHECK(form.loads == 4);
  REQUIRE(told);
  CHECK(!module.hasConsent());
  told->Retry();
  wait(0.5);
  CHECK(module.hasConsent());
}
