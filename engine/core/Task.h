#pragma once
// Work that goes on over several frames, written as one function.
//
//   Task<Reply> Shop::buy(Offer offer) {              Routine Fader::show() {
//     co_await seconds(0.5);                            for (; m_Fade < 1; co_await nextFrame())
//     co_return co_await m_Server->send(offer);           setFade(m_Fade + Time::unscaledDelta() / 0.15f);
//   }                                                 }
//
// A Task runs at once, up to its first wait, and goes on whether or not anybody awaits it. If its first parameter is a
// component or another Referable (as in every method of one), it ends quietly when that is destroyed; whoever awaits it
// gets the exception Abandoned, which isn't logged.
// A Routine runs when a component starts it, `start(show())`, and ends when the component's object becomes inactive.

#ifndef __cpp_impl_coroutine
#error "This compiler frees twice what a coroutine holds: take clang 16 or g++ 14, or leave CXX unset"
#endif
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "engine/core/Ref.h"

namespace engine {

struct Abandoned : std::exception {
  const char* what() const noexcept override { return "what this waited for is gone"; }
};

// An outermost coroutine with all routines that it awaits: they are resumed and stopped as one.
struct Strand : std::enable_shared_from_this<Strand> {
  std::coroutine_handle<> top;  // none after it has ended
  Handle owner;
  bool isOwned = false, isRunning = false, isStopped = false;

  void resume(std::coroutine_handle<> where);
  void stop();  // if it is running now, it stops at its next wait
  ~Strand() { stop(); }
};

struct StrandPromise {
  Strand* strand = nullptr;
};

// A coroutine's place in a queue. It leaves the queue when the coroutine is stopped.
class Waiter {
 public:
  using Queue = std::vector<Waiter*>;
  Waiter() = default;
  Waiter(const Waiter&) = delete;
  ~Waiter() { leave(); }
  void resume();
  void stop();
  // True if the owner of the coroutine is destroyed: resume() then only ends it.
  bool isOrphan() const { return m_Strand->isOwned && !m_Strand->owner.isAlive(); }

 protected:
  template <class Promise> void join(Queue& queue, std::coroutine_handle<Promise> where) {
    m_Queue = &queue;
    m_Where = where;
    m_Strand = where.promise().strand;
    queue.push_back(this);
  }
  void leave();

 private:
  Queue* m_Queue = nullptr;
  std::coroutine_handle<> m_Where;
  Strand* m_Strand = nullptr;
};

// ---- Waiting for time

class [[nodiscard("co_await it")]] Wait : public Waiter {
 public:
  enum class For { Frame, EndOfFrame, Time, UnscaledTime, Condition };
  explicit Wait(For what, double seconds = 0) : m_For(what), m_Until(seconds) {}
  explicit Wait(std::function<bool()> condition) : m_For(For::Condition), m_Condition(std::move(condition)) {}

  bool await_ready() const { return false; }
  template <class Promise> void await_suspend(std::coroutine_handle<Promise> where) { join(begin(), where); }
  void await_resume() const {
    if (m_Error) std::rethrow_exception(m_Error);
  }
  bool isOver();

 private:
  Queue& begin();
  For m_For;
  double m_Until = 0;
  std::function<bool()> m_Condition;
  std::exception_ptr m_Error;
};

inline Wait nextFrame() { return Wait(Wait::For::Frame); }
inline Wait endOfFrame() { return Wait(Wait::For::EndOfFrame); }                    // after drawing
inline Wait seconds(double s) { return Wait(Wait::For::Time, s); }                  // of game time
inline Wait unscaledSeconds(double s) { return Wait(Wait::For::UnscaledTime, s); }  // also while the game is paused
inline Wait until(std::function<bool()> condition) { return Wait(std::move(condition)); }  // asked once a frame

// ---- Routines

class [[nodiscard("start it, or co_await it")]] Routine {
 public:
  struct promise_type : StrandPromise {
    std::coroutine_handle<> parent;  // none for the outermost
    std::exception_ptr error;

    struct End {
      bool await_ready() noexcept { return false; }
      std::coroutine_handle<> await_suspend(std::coroutine_handle<promise_type> ended) noexcept;
      void await_resume() noexcept {}
    };
    Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    End final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }
  };

  Routine(Routine && other) noexcept : m_Handle(std::exchange(other.m_Handle, nullptr)) {}
  ~Routine() {
    if (m_Handle) m_Handle.destroy();
  }

  bool await_ready() const { return false; }
  template <class Promise> std::coroutine_handle<> await_suspend(std::coroutine_handle<Promise> parent) {
    m_Handle.promise().strand = parent.promise().strand;
    m_Handle.promise().parent = parent;
    return m_Handle;
  }
  void await_resume() const {
    if (m_Handle.promise().error) std::rethrow_exception(m_Handle.promise().error);
  }

 private:
  friend class Component;
  explicit Routine(std::coroutine_handle<promise_type> handle) : m_Handle(handle) {}
  std::coroutine_handle<promise_type> m_Handle;
};

// A routine that a component started.
class Running {
 public:
  Running() = default;
  explicit Running(const std::shared_ptr<Strand>& strand) : m_Strand(strand) {}
  bool isRunning() const;
  void stop();

 private:
  std::weak_ptr<Strand> m_Strand;
};

// ---- Tasks

struct Outcome {
  Waiter::Queue waiters;
  std::exception_ptr error;
  bool isDone = false, isSeen = false;

  void finish();  // resumes whoever waits, in the order of waiting
  void abandon();
  ~Outcome();  // logs an error that nobody saw
};
template <class T> struct OutcomeOf : Outcome { std::optional<T> value; };
template <> struct OutcomeOf<void> : Outcome {};

template <class T> struct TaskPromise;

template <class T = void> class [[nodiscard("say (void) to let it go on alone")]] Task {
 public:
  using promise_type = TaskPromise<T>;
  Task() = default;
  explicit Task(std::shared_ptr<OutcomeOf<T>> outcome) : m_Outcome(std::move(outcome)) {}
  bool isDone() const { return m_Outcome && m_Outcome->isDone; }

  class Awaiter : public Waiter {
   public:
    explicit Awaiter(std::shared_ptr<OutcomeOf<T>> outcome) : m_Outcome(std::move(outcome)) {}
    ~Awaiter() { leave(); }  // leaves the queue before the outcome, which holds the queue, can be destroyed
    bool await_ready() const { return m_Outcome->isDone; }
    template <class Promise> void await_suspend(std::coroutine_handle<Promise> where) {
      join(m_Outcome->waiters, where);
    }
    T await_resume() const {
      m_Outcome->isSeen = true;
      if (m_Outcome->error) std::rethrow_exception(m_Outcome->error);
      if constexpr (std::is_copy_constructible_v<T>) return *m_Outcome->value;
      else if constexpr (!std::is_void_v<T>) return std::move(*m_Outcome->value);
    }

   private:
    std::shared_ptr<OutcomeOf<T>> m_Outcome;
  };
  Awaiter operator co_await() const { return Awaiter(m_Outcome); }

  T result() const {  // for code that is no coroutine; throws what the task threw
    assert(isDone() && "a task has a result once it is done");
    return Awaiter(m_Outcome).await_resume();
  }

 private:
  std::shared_ptr<OutcomeOf<T>> m_Outcome;
};

template <class T> struct TaskReturn {
  std::shared_ptr<OutcomeOf<T>> outcome = std::make_shared<OutcomeOf<T>>();
  template <class Value> void return_value(Value&& value) { outcome->value.emplace(std::forward<Value>(value)); }
};
template <> struct TaskReturn<void> {
  std::shared_ptr<OutcomeOf<void>> outcome = std::make_shared<OutcomeOf<void>>();
  void return_void() {}
};

template <class T> struct TaskPromise : StrandPromise, TaskReturn<T> {
  std::shared_ptr<Strand> own = std::make_shared<Strand>();
  bool hasReturned = false;

  TaskPromise() { strand = own.get(); }
  template <class First, class... Others> explicit TaskPromise(First& first, Others&...) : TaskPromise() {
    if constexpr (std::is_base_of_v<Referable, std::remove_reference_t<First>>) {
      own->owner = Handle(&first);
      own->isOwned = true;
    }
  }
  ~TaskPromise() { hasReturned ? this->outcome->finish() : this->outcome->abandon(); }

  Task<T> get_return_object() {
    own->top = std::coroutine_handle<TaskPromise>::from_promise(*this);
    return Task<T>(this->outcome);
  }
  std::suspend_never initial_suspend() noexcept { return {}; }
  std::suspend_never final_suspend() noexcept {
    own->top = nullptr;
    hasReturned = true;
    return {};
  }
  void unhandled_exception() { this->outcome->error = std::current_exception(); }
};

// A task that is completed by hand: by a reply, a click, the end of an animation.
template <class T = void> class Completion {
 public:
  Completion() : m_Outcome(std::make_shared<OutcomeOf<T>>()) {}
  Completion(Completion&&) = default;
  Completion& operator=(Completion&& other) noexcept {
    std::swap(m_Outcome, other.m_Outcome);
    return *this;
  }
  ~Completion() {
    if (m_Outcome && !m_Outcome->isDone) m_Outcome->abandon();
  }
  Task<T> task() const { return Task<T>(m_Outcome); }
  bool isDone() const { return m_Outcome->isDone; }

  template <class... Value> void complete(Value&&... value) {
    if (m_Outcome->isDone) return;
    auto outcome = m_Outcome;  // whoever waits may destroy this
    if constexpr (!std::is_void_v<T>) outcome->value.emplace(std::forward<Value>(value)...);
    outcome->finish();
  }
  void fail(std::exception_ptr error) {
    if (m_Outcome->isDone) return;
    auto outcome = m_Outcome;
    outcome->error = error;
    outcome->finish();
  }

 private:
  std::shared_ptr<OutcomeOf<T>> m_Outcome;
};

// Ends when all tasks have ended; then fails with the first error, if any task failed.
Task<> whenAll(std::vector<Task<>> tasks);

}  // namespace engine
