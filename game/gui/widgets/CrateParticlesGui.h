#pragma once
#include "framework/gui/ColoredParticles.h"
#include "framework/gui/WindowKit.h"

namespace QV::Gui {

// Sparks behind a crate, in its colours; the more precious the crate, the more there are. To add it, write in a
// .template file: `Sparkle crate-sparkle`
class CrateParticlesGui : public GUIElement {
 public:
  void show(const std::string& crateId);
  void onEnabled() override;
  void onDisabled() override;
  FIELDS(m_Dots, m_Stars)

 private:
  std::string m_CrateId;
  Ref<ColoredParticles> m_Dots, m_Stars;
};

}  // namespace QV::Gui
