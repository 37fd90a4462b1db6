#pragma once
// Prints what a bot does: each change of its state, how long the last state held, where the bot stays for long, and in
// the end how much time it spent in each state.

#include <map>
#include <string>

#include "lockstep/numbers/Vec2.h"

class Frame;
struct PlayerBot;

class BotWatch {
 public:
  explicit BotWatch(int slot) : m_Slot(slot) {}  // below 0: no bot is watched

  void look(Frame& f);  // once for each tick
  void finish() const;

 private:
  void lookWhetherItStays(const Frame& f, const PlayerBot& bot);

  int m_Slot;
  int m_Tick = 0, m_Since = 0;
  std::string m_State;
  std::map<std::string, int> m_Ticks;  // by state
  Vec2 m_Place;
  int m_Stay = 0;  // ticks that the bot has been within a step of m_Place
};
