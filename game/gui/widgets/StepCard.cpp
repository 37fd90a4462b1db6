#include "game/gui/widgets/StepCard.h"

#include "engine/world/MeshImage.h"

namespace QV::Gui {

COMPONENT(StepCard)

bool StepCard::isFeature(const Server::RewardDataRaw& reward) {
  using enum Server::RewardType;
  return reward.type == HeroSkin || reward.type == ModeSlot || reward.type == ClanFeature;
}

void StepCard::paint(const RewardLook& look) {
  RewardBoxGui::paint(look);
  constexpr float LARGE = 76, NORMAL = 50;
  constexpr Color PLAIN{0.085f, 0.13f, 0.25f, 1};
  const bool isClaimed = state() == State::Claimed, isClaimable = state() == State::Claimable;
  // RewardBoxGui::paint() has filled m_Amount with the reward's amount, with its name, or with nothing.
  const bool isAmount = !m_Amount->text().empty() && m_Amount->text() == look.amountText();
  if (m_Amount->text().empty()) m_Amount->setText(look.title);  // the reward has no amount, and no name but its title
  const std::string kind = look.kind.empty() ? look.title : look.title + " · " + look.kind;
  // A name such as "Common gear" already contains the kind ("Common"), so m_Title stays empty.
  const bool isAllSaid = !look.kind.empty() && m_Amount->text().find(look.kind) != std::string::npos;
  m_Title->setText(isAllSaid ? "" : m_Amount->text() == look.title ? look.kind : kind);
  m_Amount->setSize(isAmount || m_Figure ? LARGE : NORMAL);
  const float alpha = isClaimed ? 0.45f : 1;
  m_Amount->setAlpha(alpha);
  m_Title->setAlpha(alpha);
  m_Reward->get<Group>()->setAlpha(alpha);
  m_Count->get<Group>()->setAlpha(alpha);
  m_Lock->setActive(state() == State::Locked);

  Image& card = *Ref<Image>(get<Image>());
  const Color color = m_Figure ? look.color : PLAIN;
  card.setColor(mix(PLAIN, color, isClaimed ? 0.3f : 1).withAlpha(1));
  card.setEdgeColor(isClaimable ? *paletteColor("action") : Color{1, 1, 1, 0.15f});
  card.setShadowColor(isClaimable ? paletteColor("action")->withAlpha(0.45f) : Color{0, 0, 0, 0.4f});

  constexpr Color SHADE{0.55f, 0.55f, 0.62f, 1};
  // A profile picture may have a mesh, too, but that is shown inside the picture and not as a large figure.
  const bool isFigure = !look.mesh.empty() && look.ground != "Icon";
  if (m_Figure) {
    m_Figure->object().setActive(isFigure);
    if (isFigure) m_Figure->setMesh(look.mesh);
    m_Figure->setColor(isClaimed ? SHADE : Color());
  }
  if (!m_Crowd) return;
  const bool isForAll = look.sprite == "new-modes";
  m_Crowd->setActive(isForAll);
  m_Reward->object().setActive(!isFigure && !isForAll);
  RewardLook white = look;
  white.tint = Color();  // the picture is white, because the card itself has the reward's colour
  m_Reward->show(white);
}

}  // namespace QV::Gui
