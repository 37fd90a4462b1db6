#pragma once
// Tells each change of a bot's mind, how long it was of the last one, and in the end what it spent its time with.

#include <map>
#include <string>

class Frame;

class BotWatch {
 public:
  explicit BotWatch(int slot) : m_Slot(slot) {}  // below 0: nobody

  void look(Frame& f);  // once for each tick
  void finish() const;

 private:
  int m_Slot;
  int m_Tick = 0, m_Since = 0;
  std::string m_State;
  std::map<std::string, int> m_Ticks;  // by state
};
