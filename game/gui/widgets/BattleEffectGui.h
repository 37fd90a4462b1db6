#pragma once
#include "engine/interface/Label.h"

enum class BattleEffect : uint8_t;

namespace Corvane::Core {
class LocalizationModule;
class TablesModule;
}  // namespace Corvane::Core
namespace QV::Meta {
class SeasonManager;
}

namespace QV::Gui {
using namespace engine;

// An effect that changes a whole match: its sign and, where there is room, its name and what it does. For `None`,
// nothing is shown.
class BattleEffectGui : public Component {
 public:
  NEEDS(m_Localization, m_Tables, m_SeasonManager)
  virtual void Initialize(BattleEffect effect);
  void nameBoss(const std::string& hero);  // only with the effect HeroBosses: shows which hero is the boss
  FIELDS(m_Icon, m_ColoredElements, m_EffectName, m_EffectDescription)

 private:
  BattleEffect m_Effect{};
  Ref<Image> m_Icon;
  std::vector<Ref<engine::Graphic>> m_ColoredElements;
  OptionalRef<Label> m_EffectName, m_EffectDescription;
  Ref<Corvane::Core::LocalizationModule> m_Localization;
  Ref<Corvane::Core::TablesModule> m_Tables;
  OptionalRef<Meta::SeasonManager> m_SeasonManager;
};

}  // namespace QV::Gui
