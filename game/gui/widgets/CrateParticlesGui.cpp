/*
 * Runs two particle systems in the colours of a crate's preset, for as long as the widget is
 * enabled and has a crate.
 */
#include "game/gui/widgets/CrateParticlesGui.h"

#include "game/crates/CratesGui.h"

namespace QV::Gui {

COMPONENT(CrateParticlesGui)

void CrateParticlesGui::show(const std::string& crateId) {
  // A visible widget restarts with the new crate's colours; a hidden one only remembers the id
  // until it is enabled.
  if (std::exchange(m_CrateId, crateId) != crateId && isActive()) onEnabled();
}
void CrateParticlesGui::onEnabled() {
  GUIElement::onEnabled();
  if (m_CrateId.empty()) return;
  constexpr float DOTS = 18, STARS = 7;  // particles a second, around the finest crates
  const DataPresets::CratePreset& crate = CratesGui::GetPreset(m_CrateId);
  m_Dots->get<Particles>()->setRate(DOTS * crate.particlesStrength);
  m_Stars->get<Particles>()->setRate(STARS * crate.particlesStrength);
  m_Dots->StartPlay(crate.guiColor, crate.guiContrastColor, true);
  // The stars start with the colour that is the dots' second one.
  m_Stars->StartPlay(crate.guiContrastColor, Color(), true);
}
void CrateParticlesGui::onDisabled() {
  for (auto& particles : {m_Dots, m_Stars}) particles->Stop(true);
  GUIElement::onDisabled();
}

}  // namespace QV::Gui
