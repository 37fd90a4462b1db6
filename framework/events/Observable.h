#pragma once
// Subjects: objects that pass values on to all who have subscribed.
//
//   Subject<const Reward> granted;
//   granted.Subscribe(this, [this](const Reward& reward) { show(reward); }).addTo(disposables);
//
// Subscribers are called in the order of subscribing. A handler that is added during a delivery is first called for the
// next one. A handler whose subscription ends during a delivery is still called for this one, unless its owner is gone.
// Subjects may be used from any thread: the one that calls OnNext runs the handlers.

#include <source_location>

#include "engine/core/Ref.h"

namespace Corvane::Core {

class CompositeDisposable;

// Ends something when Dispose() is called: a subscription, a timer, a request. Further calls do nothing. Destroying a
// Disposable doesn't end anything.
class Disposable {
 public:
  Disposable() = default;
  explicit Disposable(std::function<void()> end);
  void Dispose() const;
  bool isDisposed() const { return !m_End || !*m_End; }
  void addTo(CompositeDisposable& all) const;

 private:
  std::shared_ptr<std::function<void()>> m_End;
};

class CompositeDisposable {
 public:
  ~CompositeDisposable() { Dispose(); }
  void Add(const Disposable& entry);
  void Clear();    // disposes all entries; new ones can be added afterwards
  void Dispose();  // disposes all entries; later ones are disposed as soon as they are added

 private:
  std::vector<Disposable> m_Entries;
  bool m_IsDisposed = false;
};

// Knows whether the owner of a handler still exists, and reports an owner that was destroyed without ending the
// subscription.
class NullSafeWrapper {
 public:
  NullSafeWrapper(const engine::Referable* owner, std::source_location place);
  bool isAlive(const Disposable& subscription) const;

 private:
  engine::Handle m_CallbackTarget;
  const std::type_info* m_Class;
  std::source_location m_Place;  // where the handler was subscribed
};

// Subscribes a handler that isn't called any more when its owner is gone.
template <class Handler, class Stream>
Disposable subscribeFor(const engine::Referable* owner, Stream& stream, Handler handler, std::source_location place) {
  auto subscription = std::make_shared<Disposable>();
  return *subscription = stream.Subscribe(
             [wrapper = NullSafeWrapper(owner, place), handler = std::move(handler), subscription](auto& value) {
               if (wrapper.isAlive(*subscription)) handler(value);
             });
}

// What subjects of all kinds share.
class SubjectBase {
 public:
  SubjectBase();
  void OnCompleted();                      // ends all subscriptions, and no more can be made
  void OnError(std::exception_ptr error);  // does the same, then throws the error if there were any subscribers

 protected:
  using Handlers = std::vector<std::shared_ptr<void>>;
  Disposable add(std::shared_ptr<void> handler);
  std::shared_ptr<const Handlers> handlers() const;

 private:
  struct State;
  std::shared_ptr<State> m_State;
};

template <class T> class Subject : public SubjectBase {
 public:
  using Handler = std::function<void(T&)>;

  Disposable Subscribe(Handler handler) { return add(std::make_shared<Handler>(std::move(handler))); }
  Disposable Subscribe(const engine::Referable* owner, Handler handler,
                       std::source_location place = std::source_location::current()) {
    return subscribeFor(owner, *this, std::move(handler), place);
  }
  void OnNext(T& value) {
    auto present = handlers();
    for (auto& handler : *present) (*static_cast<Handler*>(handler.get()))(value);
  }
};

}  // namespace Corvane::Core
