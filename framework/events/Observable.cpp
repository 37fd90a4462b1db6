/*
 * Implements subscriptions that can end at any time, even while values are being delivered. Each
 * change to a subject swaps in a new list of handlers under a mutex, while OnNext() walks the list
 * it took at the start, without the lock. Disposables point back weakly, and NullSafeWrapper keeps
 * handlers from running after their owner is gone.
 */
#include "framework/events/Observable.h"

#include <atomic>
#include <mutex>

#include "engine/core/ClassName.h"
#include "framework/basics/LogBuilder.h"
#include "framework/events/LivingSubscriptions.h"

namespace Corvane::Core {

Disposable::Disposable(std::function<void()> end) : m_End(std::make_shared<std::function<void()>>(std::move(end))) {}

void Disposable::Dispose() const {
  // Copies share m_End, so disposing one ends them all. It is emptied before the call, which makes
  // a repeated or nested Dispose() do nothing.
  if (auto end = m_End ? std::exchange(*m_End, nullptr) : nullptr) end();
}

void Disposable::addTo(CompositeDisposable& all) const { all.Add(*this); }

void CompositeDisposable::Add(const Disposable& entry) {
  if (m_IsDisposed) entry.Dispose();
  else m_Entries.push_back(entry);
}

void CompositeDisposable::Clear() {
  // The list is taken out first, so an entry that adds to or clears this object while it ends
  // doesn't disturb the loop.
  for (const Disposable& entry : std::exchange(m_Entries, {})) entry.Dispose();
}

void CompositeDisposable::Dispose() {
  // Set before clearing, so that entries added meanwhile are disposed at once.
  m_IsDisposed = true;
  Clear();
}

static std::atomic<ptrdiff_t> subscriptions;
size_t livingSubscriptions() { return size_t(subscriptions); }

// A subject shares its state with the Disposables of its subscriptions, which may outlive the subject. The list is
// replaced, never changed: a delivery goes through the list that it began with.
struct SubjectBase::State {
  // Handlers that are still subscribed when the subject goes must leave the count, too.
  ~State() { subscriptions -= ptrdiff_t(present->size()); }
  std::mutex mutex;
  std::shared_ptr<const Handlers> present = std::make_shared<const Handlers>();
  bool isOver = false;

  template <class Change> void change(Change change) {
    std::shared_ptr<const Handlers> old;  // freed after the lock: what a handler held may end another subscription here
    std::lock_guard lock(mutex);
    auto changed = std::make_shared<Handlers>(*present);
    change(*changed);
    // Signed, because the list may shrink: from 3 handlers to 0 adds -3.
    subscriptions += ptrdiff_t(changed->size()) - ptrdiff_t(present->size());
    old = std::exchange(present, std::move(changed));
  }
};

SubjectBase::SubjectBase() : m_State(std::make_shared<State>()) {}

std::shared_ptr<const SubjectBase::Handlers> SubjectBase::handlers() const {
  // The lock covers only the copy of the pointer. Handlers run without it and may subscribe or
  // dispose here.
  std::lock_guard lock(m_State->mutex);
  return m_State->present;
}

Disposable SubjectBase::add(std::shared_ptr<void> handler) {
  bool isOver = false;
  m_State->change([&](Handlers& all) {
    // Read under the same lock as the insertion, so OnCompleted() can't come in between and leave
    // a handler behind.
    isOver = m_State->isOver;
    if (!isOver) all.push_back(handler);
  });
  if (isOver) return {};
  // Both pointers are weak. Handlers often hold their own Disposable, and a strong pointer back
  // would keep them alive in a cycle.
  return Disposable([state = std::weak_ptr(m_State), handler = std::weak_ptr(handler)] {
    // Keeps the handler alive until change() has returned, so that it isn't destroyed under the
    // lock.
    const std::shared_ptr<void> ended = handler.lock();
    if (auto subject = state.lock()) subject->change([&](Handlers& all) { std::erase(all, ended); });
  });
}

void SubjectBase::OnCompleted() {
  m_State->change([&](Handlers& all) {
    m_State->isOver = true;
    all.clear();
  });
}

void SubjectBase::OnError(std::exception_ptr error) {
  // Asked first, because OnCompleted() empties the list.
  bool isHeard = !handlers()->empty();
  OnCompleted();
  if (isHeard) std::rethrow_exception(error);
}

// The owner must not be null. Its class is noted now, since the object is gone when it is needed
// for the report.
NullSafeWrapper::NullSafeWrapper(const engine::Referable* owner, std::source_location place)
    : m_CallbackTarget(owner), m_Class(&typeid(*owner)), m_Place(place) {}

// Returns the method's name alone: "open" for "virtual void QV::Gui::Shop::open(int)".
static std::string methodOf(const std::source_location& place) {
  constexpr std::string_view UNNAMED = "(anonymous namespace)::";  // clang writes it before the method's name
  std::string_view name = place.function_name();
  // "void (anonymous namespace)::Audience::listen(...)" becomes "Audience::listen(...)"; otherwise
  // the first parenthesis would cut the name off too early.
  for (size_t at = name.find('('); at < name.size() && name.substr(at).starts_with(UNNAMED); at = name.find('('))
    name.remove_prefix(at + UNNAMED.size());
  name = name.substr(0, name.find('('));
  // Without a separator, find_last_of() gives npos, and adding 1 wraps to 0: the whole name is
  // kept.
  return std::string(name.substr(name.find_last_of(": ") + 1));
}

bool NullSafeWrapper::isAlive(const Disposable& subscription) const {
  if (m_CallbackTarget.isAlive()) return true;
  // A subscription that ended during this delivery is still in its list. Its owner cleaned up, so
  // there is nothing to report.
  if (subscription.isDisposed()) return false;
  LogBuilder::New("EventAggregator")
      .Append("Dangling event subscription has been detected!")
      .AppendLine(" " + engine::className(*m_Class) + "::" + methodOf(m_Place), {1, 0, 0, 1})
      .AppendLine("Make sure that all event subscriptions are disposed when an object is destroyed.")
      .PublishAsError();
  return false;
}

}  // namespace Corvane::Core
