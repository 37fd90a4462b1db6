#pragma once
// Lets tasks that need the same thing run one after the other, in the order in which they asked:
//
//   AsyncLock::Turn turn(m_OperationLock);
//   co_await turn.comes();
//
// A turn ends when its Turn is destroyed, so also when the task ends early or is destroyed with its owner.

#include <deque>
#include <memory>

#include "engine/core/Task.h"

namespace Corvane::Core {

class AsyncLock {
 public:
  class Turn;
  bool isTaken() const { return !m_Turns->empty(); }

 private:
  std::shared_ptr<std::deque<const Turn*>> m_Turns = std::make_shared<std::deque<const Turn*>>();
};

class AsyncLock::Turn {
 public:
  explicit Turn(const AsyncLock& lock) : m_Turns(lock.m_Turns) { m_Turns->push_back(this); }
  ~Turn() { std::erase(*m_Turns, this); }
  Turn(const Turn&) = delete;

  struct Coming : engine::Wait {
    explicit Coming(const Turn& turn) : Wait([&turn] { return turn.isNow(); }), turn(turn) {}
    bool await_ready() const { return turn.isNow(); }
    const Turn& turn;
  };
  Coming comes() const { return Coming(*this); }

 private:
  bool isNow() const { return m_Turns->front() == this; }
  std::shared_ptr<std::deque<const Turn*>> m_Turns;
};

}  // namespace Corvane::Core
