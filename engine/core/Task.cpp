/*
 * Drives coroutines from queues of waiters. A wait enters a queue of the engine or of an Outcome;
 * resuming it leaves the queue and continues the coroutine through its Strand, which destroys the
 * frame once it is stopped or done. Errors pass to whoever awaits, and those that nobody took are
 * logged, except Abandoned.
 */
#include "engine/core/Task.h"

#include "engine/core/Engine.h"
#include "engine/core/Log.h"

namespace engine {

void Strand::resume(std::coroutine_handle<> where) {
  // A task's promise holds its strand and may be destroyed during the resume, so this reference
  // keeps the strand alive for the lines after it.
  auto self = shared_from_this();
  if (isOwned && !owner.isAlive()) return stop();
  isRunning = true;
  where.resume();
  isRunning = false;
  if (isStopped || (top && top.done())) stop();
}

void Strand::stop() {
  isStopped = true;
  if (isRunning) return;
  // Cleared before the destruction, which can release the strand's last owner and so lead back
  // into stop().
  if (auto frame = std::exchange(top, nullptr)) frame.destroy();
}

void Waiter::resume() {
  leave();
  m_Strand->resume(m_Where);
}

void Waiter::stop() {
  leave();
  m_Strand->stop();
}

// Leaves a null pointer at its place in the queue, as a loop over the queue may be running just now.
void Waiter::leave() {
  if (Queue* queue = std::exchange(m_Queue, nullptr)) *std::find(queue->rbegin(), queue->rend(), this) = nullptr;
}

Waiter::Queue& Wait::begin() {
  // Until here m_Until is a duration; from now on it is a point in time.
  if (m_For == For::Time) m_Until += Time::now();
  if (m_For == For::UnscaledTime) m_Until += Time::unscaledNow();
  Engine& engine = Engine::current();
  return m_For == For::EndOfFrame ? engine.endOfFrameWaits : engine.frameWaits;
}

bool Wait::isOver() {
  if (m_For == For::Time) return Time::now() >= m_Until;
  if (m_For == For::UnscaledTime) return Time::unscaledNow() >= m_Until;
  if (m_For != For::Condition) return true;
  try {
    return m_Condition();
  } catch (...) {
    m_Error = std::current_exception();
    return true;
  }
}

std::coroutine_handle<> Routine::promise_type::End::await_suspend(std::coroutine_handle<promise_type> ended) noexcept {
  promise_type& promise = ended.promise();
  if (promise.parent) return promise.parent;
  if (promise.error) try {
      std::rethrow_exception(promise.error);
    } catch (const Abandoned&) {
    } catch (...) {
      logCaught("a routine");
    }
  return std::noop_coroutine();
}

bool Running::isRunning() const {
  auto strand = m_Strand.lock();
  return strand && strand->top && !strand->isStopped;
}

void Running::stop() {
  if (auto strand = m_Strand.lock()) strand->stop();
}

void Outcome::finish() {
  isDone = true;
  // A resumed coroutine may destroy other waiters, which then leave null at their places.
  for (size_t i = 0; i < waiters.size(); i++)
    if (waiters[i]) waiters[i]->resume();
}

void Outcome::abandon() {
  error = std::make_exception_ptr(Abandoned{});
  finish();
}

Outcome::~Outcome() {
  if (!error || isSeen) return;
  try {
    std::rethrow_exception(error);
  } catch (const Abandoned&) {
  } catch (...) {
    logCaught("a task");
  }
}

Task<> whenAll(std::vector<Task<>> tasks) {
  std::exception_ptr first;
  for (Task<>& task : tasks) {
    try {
      co_await task;
    } catch (...) {
      // First in the order of the list, not in time.
      if (!first) first = std::current_exception();
    }
  }
  if (first) std::rethrow_exception(first);
}

}  // namespace engine
