#pragma once
// Finds what a battle leaves behind. On the way into a match, and again on the way back to the menu, there is a moment
// at which neither scene exists: at the second of these moments, no more objects may live than at the first.

#include <set>

#include "engine/core/Engine.h"

class Leftovers : public engine::Referable {
 public:
  explicit Leftovers(engine::Engine& engine);
  std::set<std::string> found;  // leftovers, in words

 private:
  struct Living {
    size_t objects = 0, subscriptions = 0, tasks = 0;
    bool isAsking = false;  // a request isn't answered yet: tasks that wait for its answer aren't leftovers
  };
  void look();
  Living count() const;

  engine::Engine& m_Engine;
  std::optional<Living> m_Before;  // what lived before the present match
  int m_Frames = 0;                // frames since both menu and match were gone
};
