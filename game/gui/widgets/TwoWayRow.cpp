/*
 * Fills both places of a pass level and locks the second.
 */
#include "game/gui/widgets/TwoWayRow.h"

namespace QV::Gui {

COMPONENT(TwoWayRow)

void TwoWayRow::fill(RewardBoxGui& box, const Tile& tile) {
  box.object().setActive(tile.reward.has_value());
  if (tile.reward) box.show(*tile.reward, tile.state, tile.claim);
}

void TwoWayRow::show(const Tile& forAll, const Tile& ofPass) {
  fill(*m_ForAll, forAll);
  fill(*m_OfPass, ofPass);
  // Both are checked, so that no lock hangs over an empty place.
  m_PassLock->setActive(ofPass.reward && ofPass.needsPass);
  m_PassLock->setSiblingIndex(-1);
}

}  // namespace QV::Gui
