#pragma once
// A player in a list. What he is doing stands below his name, and the right third is free for what the list is about. A
// press opens his profile. To add it, write in a .template file: `Row player-row`

#include "game/gui/widgets/PlayerIdentity.h"

namespace Corvane::Core {
class EventAggregator;
}

namespace QV::Gui {

class PlayerRowGui : public engine::Component {
 public:
  NEEDS(m_EventAggregator, m_Localization)

  struct Card {
    std::string playerId, name;
    int icon, level, flag, title;
  };
  void show(const Card& player);
  void showActivity(int64_t seconds, bool isInBattle = false);    // seconds since the player was last heard of
  void showStatus(const std::string& text, engine::Color color);  // empty: nothing is said of him
  void press();
  FIELDS(m_Face, m_Name, m_Level, m_Flag, m_Title, m_Dot, m_Status)

 private:
  void arrange();
  engine::Ref<Corvane::Core::EventAggregator> m_EventAggregator;
  engine::Ref<Corvane::Core::LocalizationModule> m_Localization;
  std::string m_PlayerId;
  engine::Ref<PlayerIconGui> m_Face;
  engine::Ref<FlagGui> m_Flag;
  engine::Ref<PlayerTitleGui> m_Title;
  engine::Ref<engine::Label> m_Name, m_Level, m_Status;
  engine::Ref<engine::Image> m_Dot;
};

}  // namespace QV::Gui
