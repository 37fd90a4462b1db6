/*
 * Checks which subscribers an event reaches, in which order, and what happens when one of them
 * throws, ends a subscription or loses its owner. Most cases let handlers append to a string, so
 * that one comparison covers both the calls and their order. Problems are counted through
 * HeardLog, since Publish() logs errors and doesn't throw them.
 */
#include "framework/events/EventAggregator.h"

#include <doctest/doctest.h>

#include <future>
#include <stdexcept>
#include <thread>

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "framework/basics/HeardLog.h"

using namespace Corvane::Core;

namespace {
struct SoundEvent : PolymorphicEvent {
  explicit SoundEvent(int volume = 0) : volume(volume) {}
  int volume;
};
struct Named {
  std::string name;
};
// Named is no PolymorphicEvent. A horn still reaches its subscribers, because as() casts across
// from the PolymorphicEvent base to Named.
struct HornEvent : SoundEvent, Named {
  HornEvent(int volume, std::string name) : SoundEvent(volume), Named{std::move(name)} {}
};

struct Reply : PolymorphicEvent {};
struct HeroReply : Reply, Named {};

struct Audience : engine::Component {
  void listen(EventAggregator& bus) {
    bus.Subscribe<SoundEvent>(this, [](auto& event) { heard += event.volume; });
  }
  // Static, so that the test can still read it after the component is destroyed.
  static inline int heard = 0;
};
COMPONENT(Audience)
}  // namespace

TEST_CASE(
    "an event reaches whoever subscribed to its class, a base or an interface of it, in the order of subscribing") {
  EventAggregator bus;
  std::string heard;
  bus.Publish(HornEvent(1, "lost"));
  bus.GetEvent<Named>().Subscribe([&](const Named& event) { heard += event.name + " "; });
  bus.GetEvent<HornEvent>().Subscribe(
      [&](const HornEvent& event) { heard += "horn" + std::to_string(event.volume) + " "; });
  bus.GetEvent<SoundEvent>([](const SoundEvent& event) { return event.volume > 2; })
      .Subscribe([&](const SoundEvent& event) {
        // The nested event is delivered completely before this handler goes on, hence "nested
        // horn2" stands before "loud3". Its volume of 2 fails the predicate, so this handler isn't
        // entered again.
        if (event.volume == 3) bus.Publish(HornEvent(2, "nested"));
        heard += "loud" + std::to_string(event.volume) + " ";
      });
  bus.Publish(HornEvent(3, "big"));
  bus.Publish(SoundEvent{4});
  CHECK(heard == "big horn3 nested horn2 loud3 loud4 ");
}

TEST_CASE("an event that is published as its base reaches whoever subscribed to what it is") {
  EventAggregator bus;
  std::string heard;
  bus.GetEvent<HeroReply>().Subscribe([&](const HeroReply& reply) { heard += reply.name; });
  bus.GetEvent<Named>().Subscribe([&](const Named& named) { heard += " " + named.name; });
  HeroReply reply;
  reply.name = "Leon";
  // T is Reply here, but typeid and dynamic_cast look at the object itself and find the HeroReply.
  // The plain Reply after it is neither a HeroReply nor a Named, and adds nothing.
  bus.Publish<Reply>(reply);
  bus.Publish(Reply());
  CHECK(heard == "Leon Leon");
}

TEST_CASE("what a subscriber throws ends only the delivery of that event") {
  EventAggregator bus;
  HeardLog log;
  std::string heard;
  int count = 0;
  bus.GetEvent<SoundEvent>().Subscribe([&](auto&) { heard += "A"; });
  bus.GetEvent<SoundEvent>().Subscribe([&](auto&) {
    heard += "B";
    // The first event stops here and gives "AB"; the second passes and gives "ABC".
    if (++count == 1) throw std::runtime_error("broken");
  });
  bus.GetEvent<SoundEvent>().Subscribe([&](auto&) { heard += "C"; });
  bus.Publish(SoundEvent{});
  bus.Publish(SoundEvent{});
  CHECK(heard == "ABABC");
  CHECK(log.problems.size() == 1);

  // A predicate that throws ends its own subscription, and those after it miss the event.
  bus.GetEvent<Named>([](const Named&) -> bool { throw std::runtime_error("broken"); }).Subscribe([](auto&) {});
  bus.GetEvent<Named>().Subscribe([&](auto&) { heard = "last"; });
  // The first Named ends the subscription with the throwing predicate, so the second one gets
  // through to the last handler.
  bus.Publish(Named{});
  CHECK(heard != "last");
  bus.Publish(Named{});
  CHECK(heard == "last");

  bus.Dispose();
  heard = "";
  bus.Publish(SoundEvent{});
  CHECK(heard == "");
  // One problem each from the handler, the predicate and publishing after Dispose().
  CHECK(log.problems.size() == 3);
}

TEST_CASE("a subscription that ends during a delivery hears this event and no other") {
  EventAggregator bus;
  std::string heard;
  Disposable second;
  bus.GetEvent<SoundEvent>().Subscribe([&](auto&) {
    second.Dispose();
    // The text is empty only during the first delivery, so just one new handler is added. It is
    // missing from the list that this delivery goes through and first hears the second event.
    if (heard.empty()) bus.GetEvent<SoundEvent>().Subscribe([&](auto&) { heard += "new "; });
  });
  second = bus.GetEvent<SoundEvent>().Subscribe([&](auto&) { heard += "second "; });
  bus.Publish(SoundEvent{});
  CHECK(heard == "second ");
  bus.Publish(SoundEvent{});
  CHECK(heard == "second new ");
}

TEST_CASE("a handler that ends may end another one of the same subject, which it was the last to hold") {
  // The future of a packaged_task doesn't wait in its destructor, unlike one from std::async, so a
  // stuck thread makes the test fail after ten seconds and not hang.
  std::packaged_task<int()> deliver([] {
    Subject<int> subject;
    int heard = 0;
    auto others = std::make_shared<CompositeDisposable>();
    subject.Subscribe([&](int& value) { heard += value; }).addTo(*others);
    // Moving the pointer makes this handler the only holder of `others`. Disposing it frees the
    // handler, whose destruction ends the first subscription through the same state. If that
    // happened under the subject's mutex, the thread would wait for itself.
    Disposable last = subject.Subscribe([others = std::move(others)](int&) {});
    last.Dispose();
    int value = 1;
    subject.OnNext(value);
    return heard;
  });
  std::future<int> heard = deliver.get_future();
  std::thread(std::move(deliver)).detach();  // if the two waited for each other, it would never end
  REQUIRE(heard.wait_for(std::chrono::seconds(10)) == std::future_status::ready);
  CHECK(heard.get() == 0);
}

TEST_CASE("a component that is gone isn't called, and the log names it") {
  engine::Engine engine;
  EventAggregator bus;
  HeardLog log;
  Audience& listener = engine::Object::create("Ear").add<Audience>();
  listener.listen(bus);
  bus.Publish(SoundEvent{5});
  CHECK(Audience::heard == 5);
  listener.object().destroy();
  // The filter rejects this event before the owner is checked, so nothing is logged.
  bus.Publish(Named{"other"});
  CHECK(log.problems.empty());
  bus.Publish(SoundEvent{5});
  // One event comes before this step and one after it. Neither reaches the destroyed component,
  // and each is reported, because a report doesn't end the subscription.
  engine.step(0.1);
  bus.Publish(SoundEvent{5});
  CHECK(Audience::heard == 5);
  REQUIRE(log.problems.size() == 2);
  CHECK(
      log.problems[1].starts_with("#EventAggregator#Dangling event subscription has been detected!<color=#FF0000FF> "));
  CHECK(log.problems[1].find("Audience::listen</color>\nMake sure") != std::string::npos);
}
