#include "game/match/headless/BotWatch.h"

#include "simulation/ai/Behaviour.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/Frame.h"

void BotWatch::look(Frame& f) {
  m_Tick++;
  const PlayerBot* bot = m_Slot < 0 ? nullptr : f.get<PlayerBot>(f.Global().playerHolders[m_Slot].bot);
  if (!bot) return;
  std::string now = Behaviour::explain(f, bot->HFSMAgent);
  m_Ticks[now.substr(0, now.find(':'))]++;
  if (now == m_State) return;
  std::printf("%6.2f after %.2f s %s\n", m_Tick / 60.0, (m_Tick - std::exchange(m_Since, m_Tick)) / 60.0, now.c_str());
  m_State = now;
}

void BotWatch::finish() const {
  for (const auto& [where, count] : m_Ticks) std::printf("%6.1f s in %s\n", count / 60.0, where.c_str());
}
