#pragma once
// Ends the game at a random moment: in the menu, while a battle loads, during a battle, or while its result is on the
// way. strike() draws that moment. When it comes, `End` is told what the player had: the next run must go on from
// there.

#include <functional>

#include "engine/core/Engine.h"
#include "framework/events/EventAggregator.h"

class Fate : public engine::Referable {
 public:
  struct Possessions {
    int battles = 0, gold = 0;
    int paid = 0;             // gold from this run's battles that the server has confirmed
    bool isReported = false;  // a battle has ended, and the server hasn't answered yet
    bool isAsking = false;    // the server hasn't answered some request yet
  };
  using End = std::function<void(const std::string& moment, const Possessions& last)>;
  Fate(engine::Engine& engine, Corvane::Core::EventAggregator& events, End end);
  // Chooses at random whether the program ends in the menu or at some stage of a battle, such as its loading. `spared`:
  // how many such moments the program survives first. `atHome`: the most frames before it ends in the menu.
  void strike(int spared = 0, int atHome = 300);

  std::optional<Possessions> first;  // what the player had when this run began, as the server told it

 private:
  template <class Event> void comes(const std::string& moment, int longest);
  Possessions now() const;

  engine::Engine& m_Engine;
  Corvane::Core::EventAggregator& m_Events;
  const End m_End;
  std::string m_Moment;
  int m_Spared = 0;
  int m_Frames = -1;  // frames left until the end; below 0: the moment hasn't come
  int m_Paid = 0;
  bool m_IsReported = false;
};
