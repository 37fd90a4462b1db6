/*
 * Fills two strips with more reward boxes than they have room for: one slides sideways in a loop,
 * the other fades from page to page. Both keep their own copy of the rewards, because boxes are
 * built from it again after show(): in arrange() when the first frame comes, and in showPage() at
 * each turn.
 */
#include "game/gui/widgets/RewardStrips.h"

#include "engine/interface/Layout.h"

namespace QV::Gui {
using Rewards = std::vector<Server::RewardDataRaw>;

COMPONENT(ScrollingRewardsGui)
COMPONENT(ExampleRewardsPartGui)

void ScrollingRewardsGui::show(Rewards rewards) {
  m_Rewards = std::move(rewards);
  m_Boxes->show<RewardBoxGui>(m_Rewards);
  m_IsNew = true;
}

// How wide the boxes are is known only while they are seen.
void ScrollingRewardsGui::arrange() {
  auto width = [this] {
    m_Boxes->get<Layout>()->rebuild();
    return m_Boxes->object().rect()->size().x;
  };
  const float room = object().rect()->size().x, once = width();
  m_Round = 0;
  if (once > room) {
    Rewards twice = m_Rewards;  // so that the first ones follow the last
    twice.insert(twice.end(), m_Rewards.begin(), m_Rewards.end());
    m_Boxes->show<RewardBoxGui>(twice);
    // Subtracting the single width, instead of taking it as the round, also counts a gap that the
    // layout leaves between the two copies. If one copy is 1200 wide and both are 2420, the round
    // is 1220.
    m_Round = width() - once;
  }
  m_Boxes->object().rect()->setAnchoredPosition({isMoving() ? 0 : (room - once) / 2, 0});
}
void ScrollingRewardsGui::onFrame() {
  if (std::exchange(m_IsNew, false)) arrange();
  if (!isMoving()) return;
  Rect& boxes = *m_Boxes->object().rect();
  const float x = boxes.anchoredPosition().x - m_Speed * float(Time::unscaledDelta());
  // Adding the round keeps the overshoot, so the loop has no jolt: with a round of 1220, -1223
  // becomes -3, where the second copy looks just like the first.
  boxes.setAnchoredPosition({x < -m_Round ? x + m_Round : x, 0});
}

void ExampleRewardsPartGui::show(Rewards rewards, const std::string& title, const std::string& subtitle) {
  m_Rewards = std::move(rewards);
  m_Title->setText(title);
  m_Subtitle->setText(subtitle);
  showPage(0);
  // A part that is already active gets no new onEnabled() from outside, so the timer is restarted
  // here; otherwise it starts once the part is enabled.
  if (isActive()) onEnabled();
}
void ExampleRewardsPartGui::onEnabled() {
  constexpr float STAYS = 3, FADES = 0.3f;
  GUIElement::onEnabled();
  m_Turning.kill();
  m_Page->setAlpha(1);
  if (m_Rewards.size() <= AT_ONCE) return;
  // The fade out starts after 2.7 seconds and ends at 3, so the boxes are exchanged while the page
  // is invisible. After the last page comes the first.
  m_Turning = Sequence(this)
                  .insert(STAYS - FADES, fadeTo(*m_Page, 0, FADES))
                  .call([this] { showPage(m_First + AT_ONCE < m_Rewards.size() ? m_First + AT_ONCE : 0); })
                  .append(fadeTo(*m_Page, 1, FADES));
  m_Turning.loops(-1).unscaled();
}
void ExampleRewardsPartGui::onDisabled() {
  m_Turning.kill();
  GUIElement::onDisabled();
}
void ExampleRewardsPartGui::showPage(size_t first) {
  m_First = first;
  const auto begin = m_Rewards.begin() + std::ptrdiff_t(first);
  // The last page may be shorter: of 6 rewards, the second page starts at 4 and takes min(4, 2) =
  // 2. An empty list gives an empty page.
  m_Boxes->show<RewardBoxGui>(Rewards(begin, begin + std::ptrdiff_t(std::min(AT_ONCE, m_Rewards.size() - first))));
}

}  // namespace QV::Gui
