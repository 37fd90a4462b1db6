#pragma once
// The one queue for what opens at home by itself: rewards, letters, lessons, offers. Each waits until the one before it
// is gone, and until the player has closed what he opened himself.

#include <set>

#include "framework/modules/Scene.h"
#include "game/flow/events/IDueAtHome.h"

namespace Corvane::Core {
class GUIModule;
}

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

  engine::OptionalRef<Corvane::Core::GUIModule> m_GuiModule;
  engine::OptionalRef<Meta::PlayerManager> m_PlayerManager;
  engine::OptionalRef<IMenuTutorials> m_Lessons;
  std::vector<engine::Ref<IDueAtHome>> m_Features;
  std::set<IDueAtHome*> m_Failed;  // what didn't open, since the player came home
  engine::Running m_Showing;
  bool m_IsAtHome = false;
  double m_LooksAgainAt = 0;
};

}  // namespace QV
