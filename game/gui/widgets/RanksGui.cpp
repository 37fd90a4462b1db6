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
  const float scale = std::min(size.x / drawn.x, size.y / drawn.y);
  m_Core->object().setLocalScale(engine::Vector3::one() * scale);
  constexpr float SMALLEST = 27;  // units; a small shield has a larger plate, so that one can read it
  m_Tier->object().setLocalScale(engine::Vector3::one() * std::max(1.f, SMALLEST / (m_Tier->size() * scale)));
}

}  // namespace QV::Gui
