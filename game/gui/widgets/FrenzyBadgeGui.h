#pragma once
#include "framework/gui/WindowKit.h"

namespace QV::Meta {
class FrenzyManager;
class PlayerLegend;
}  // namespace QV::Meta

namespace QV::Gui::Frenzy {

// Shows how much less a hero's upgrades cost now; hidden if they have their usual price. To add it, write in a
// .template file: `Frenzy frenzy-badge`
class HeroFrenzyBadgeHeadGui : public GUIElement {
 public:
  NEEDS(m_FrenzyManager)
  using GUIElement::Initialize;
  void Initialize(const Meta::PlayerLegend& hero);
  void Initialize() override;
  void ConnectEvents() override;
  void press();
  FIELDS(m_Badge)

 private:
  OptionalRef<Meta::FrenzyManager> m_FrenzyManager;
  Ref<const Meta::PlayerLegend> m_Hero;
  std::string m_Key;
  Ref<Label> m_Badge;
};

}  // namespace QV::Gui::Frenzy
