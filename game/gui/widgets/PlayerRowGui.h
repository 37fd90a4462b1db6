#pragma once
// A player in a list: `Row player-row`. What he is doing stands below his name, and the right third is free for what
// the list is about. A press opens his profile.

#include "game/gui/widgets/PlayerIdentity.h"

namespace Corvane::Core {
class EventAggregator;
}

namespace QV::Gui {

class PlayerRowGui : public engine::Component {
 public:
  NEEDS(m_EventAggregator, m_Localization)

  void show(const std::string& playerId, const std::string& name, int iconId, int level);
  void showActivity(int64_t seconds, bool isInBattle = false);    // since he was last heard of
  void showStatus(const std::string& text, engine::Color color);  // empty: nothing is said of him
  void press();
  FIELDS(m_Face, m_Name, m_Level, m_Dot, m_Status)

 private:
  engine::Ref<Corvane::Core::EventAggregator> m_EventAggregator;
  engine::Ref<Corvane::Core::LocalizationModule> m_Localization;
  std::string m_PlayerId;
  engine::Ref<PlayerIconGui> m_Face;
  engine::Ref<engine::Label> m_Name, m_Level, m_Status;
  engine::Ref<engine::Image> m_Dot;
};

}  // namespace QV::Gui
