/*
 * Turns the state of one bot into lines on the standard output. look() counts the tick, checks
 * whether the bot stays where it is, and compares Behaviour's text for it with the last one,
 * printing when they differ. The ticks that it sums up by state on the way are what finish()
 * prints.
 */
#include "game/match/headless/BotWatch.h"

#include "simulation/model/AiComponents.h"
#include "simulation/model/Behaviour.h"
#include "simulation/model/Frame.h"
#include "simulation/model/ItemComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/WorldComponents.h"

static std::string text(Vec2 place) {
  char line[32];
  // The raw number counts 65536ths: 98304 prints as 1.5.
  std::snprintf(line, sizeof line, "%.1f,%.1f", double(place.x.raw) / 65536, double(place.y.raw) / 65536);
  return line;
}

static std::string wishOf(const Frame& f, const PlayerBot& bot) {
  EntityRef target = bot.targetEntity;
  const Transform2D* place = f.get<Transform2D>(target);
  if (!place) return bot.validMainTarget ? "wants to go to " + text(bot.mainTargetPosition) : "wants nothing";
  const TakeableItemData* item = f.get<TakeableItemData>(target);
  std::string what = f.has<PlayerCharacter>(target) ? "somebody"
                     : item && item->gadget()       ? std::string(nameOf(*item->gadget()))
                     : item && item->common()       ? std::string(nameOf(*item->common()))
                                                    : "a crate";
  return "wants " + what + " at " + text(place->Position);
}

void BotWatch::lookWhetherItStays(const Frame& f, const PlayerBot& bot) {
  constexpr int LONG = 60 * 4;
  const PlayerHolder& holder = f.Global().playerHolders[m_Slot];
  const Transform2D* body = f.get<Transform2D>(holder.character);
  // m_Place stays put while the bot is within one unit of it, so steps to and fro count as
  // staying. A line appears at 240 such ticks, at 480 and so on.
  if (!body || holder.state != PlayerState::Live || sqrDistance(body->Position, m_Place) > 1) {
    m_Place = body ? body->Position : Vec2();
    m_Stay = 0;
  } else if (++m_Stay % LONG == 0)
    std::printf("%6.2f stays at %s and %s\n", m_Tick / 60.0, text(m_Place).c_str(), wishOf(f, bot).c_str());
}

void BotWatch::look(Frame& f) {
  m_Tick++;
  const PlayerBot* bot = m_Slot < 0 ? nullptr : f.get<PlayerBot>(f.Global().playerHolders[m_Slot].bot);
  if (!bot) return;
  lookWhetherItStays(f, *bot);
  std::string now = Behaviour::explain(f, bot->HFSMAgent);
  // The key ends before the first colon; without one, find() gives npos and the whole text counts.
  m_Ticks[now.substr(0, now.find(':'))]++;
  if (now == m_State) return;
  // Changes at ticks 90 and 210 print "3.50 after 2.00 s" for the second: the length is the old
  // state's, the name the new one's.
  std::printf("%6.2f after %.2f s %s\n", m_Tick / 60.0, (m_Tick - std::exchange(m_Since, m_Tick)) / 60.0, now.c_str());
  m_State = now;
}

void BotWatch::finish() const {
  for (const auto& [where, count] : m_Ticks) std::printf("%6.1f s in %s\n", count / 60.0, where.c_str());
}
