#pragma once
// The queue of windows that open by themselves on the main screen: rewards, letters, lessons, offers. Each waits until
// the one before it is closed, and until the player has closed what he opened himself.

#include <set>

#include "framework/modules/Scene.h"
#include "game/flow/events/IDueAtHome.h"

namespace Corvane::Core {
class GUIDialog;
class GUIModule;
}  // namespace Corvane::Core

namespace QV::Meta {
class PlayerManager;
}

namespace QV {
class IMenuTutorials;

class DueAtHome : public Corvane::Core::GameManager {
 public:
  NEEDS(m_GuiModule, m_PlayerManager, m_Features, m_Lessons)
  engine::Task<> InitAsync() override;
  void DoUpdate() override;

 private:
  bool isQuiet() const;
  IDueAtHome* next() const;  // none: nothing is due, or the player is busy
  engine::Routine showNext();
  engine::Routine shieldHome(engine::Ref<Corvane::Core::GUIDialog> window);

  engine::OptionalRef<Corvane::Core::GUIModule> m_GuiModule;
  engine::OptionalRef<Meta::PlayerManager> m_PlayerManager;
  engine::OptionalRef<IMenuTutorials> m_Lessons;
  std::vector<engine::Ref<IDueAtHome>> m_Features;
  std::set<IDueAtHome*> m_Failed;  // what failed to open since the player entered the menu
  engine::Running m_Showing;
  engine::Running m_Seeing;  // keeps fingers from the window that has just opened, until the player has seen it
  bool m_IsAtHome = false;
  double m_LooksAgainAt = 0;
};

}  // namespace QV
