#include "game/gui/widgets/RanksGui.h"

#include "engine/core/ComponentClass.h"

namespace QV::Gui {

COMPONENT(RankGui)

void RankGui::Initialize(int rank) {
  constexpr const char* NUMERALS[] = {"", "I", "II", "III"};
  m_Shield->setSprite(RanksGui::GetPreset(rank).iconSprite);
  m_Tier->setText(NUMERALS[std::max(RanksGui::TierFromRank(rank), 0)]);
  m_Tier->object().setActive(!m_Tier->text().empty());
  onResized();
}

void RankGui::onResized() {
  const engine::Vector2 size = object().rect()->size(), drawn = m_Core->size();
  m_Core->object().setLocalScale(engine::Vector3::one() * std::min(size.x / drawn.x, size.y / drawn.y));
}

}  // namespace QV::Gui
