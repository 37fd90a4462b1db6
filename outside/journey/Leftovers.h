#pragma once
// Finds what a battle leaves behind. On the way from the menu into a match, and on the way back, there is a moment at
// which neither of them is there: at the second one, no more may live than at the first.

#include <set>

#include "engine/core/Engine.h"

class Leftovers : public engine::Referable {
 public:
  explicit Leftovers(engine::Engine& engine);
  std::set<std::string> found;  // in words

 private:
  struct Living {
    size_t objects = 0, subscriptions = 0, tasks = 0;
    bool isAsking = false;  // the server, as after a long sleep: some of the tasks end with its answer
  };
  void look();
  Living count() const;

  engine::Engine& m_Engine;
  std::optional<Living> m_Before;  // the match that is played now
  int m_Frames = 0;                // since both were gone
};
