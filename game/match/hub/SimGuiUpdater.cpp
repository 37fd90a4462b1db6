/*
 * Calls the registered parts of the interface at their own intervals, and at once when one becomes
 * active.
 */
#include "game/match/hub/SimGuiUpdater.h"

#include "engine/core/ComponentClass.h"

namespace QV::Game {

COMPONENT(SimGuiUpdater)

void SimGuiUpdater::GameTick(const MatchView& match) {
  std::erase_if(m_Entries, [](const Entry& entry) { return !entry.part; });
  for (size_t i = 0; i < m_Entries.size(); i++) {
    Entry& entry = m_Entries[i];
    // Checked again, as an earlier call may have destroyed this part.
    if (!entry.part) continue;
    const bool isActive = entry.part->isActive(), isNew = isActive && !entry.wasActive;
    entry.wasActive = isActive;
    if (!isActive && entry.when == Hears::WhileActive) continue;
    // The distance counts both ways, so a frame number that jumps back, from 900 to 5, doesn't
    // silence a part.
    if (!isNew && std::abs(match.frame.Number - entry.lastFrame) < entry.intervalFrames) continue;
    entry.lastFrame = match.frame.Number;
    try {
      entry.call(match);
    } catch (const std::exception& error) {
      match.frame.logError("{0}: {1}", entry.part ? entry.part->object().name() : "", std::string(error.what()));
    }
  }
}

}  // namespace QV::Game
