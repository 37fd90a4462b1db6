#include "game/gui/widgets/RanksGui.h"

#include "engine/core/ComponentClass.h"

namespace QV::Gui {

COMPONENT(RankGui)

void RankGui::Initialize(int rank) {
  constexpr const char* NUMERALS[] = {"", "I", "II", "III"};
  m_Glow->setActive(rank >= RanksGui::MAX_RANK);
  m_Shield->setSprite(RanksGui::GetPreset(rank).iconSprite);
  m_Number->setText(NUMERALS[std::max(RanksGui::TierFromRank(rank), 0)]);
  m_Tier->setActive(!m_Number->text().empty());
  onResized();
}

void RankGui::onResized() {
  const engine::Vector2 size = object().rect()->size(), drawn = m_Core->size();
  const float scale = std::min(size.x / drawn.x, size.y / drawn.y);
  m_Core->object().setLocalScale(engine::Vector3::one() * scale);
  constexpr float SMALLEST = 27;   // units; on a small shield the number is larger, so that one can read it
  constexpr float LARGEST = 1.6f;  // a larger plate would cover the shield
  const float larger = std::max(1.f, SMALLEST / (m_Number->size() * scale));
  m_Tier->setLocalScale(engine::Vector3::one() * larger);
  m_Plate->setActive(larger < LARGEST);
}

}  // namespace QV::Gui
