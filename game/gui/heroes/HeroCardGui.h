#pragma once
#include "engine/world/MeshImage.h"
#include "framework/gui/WindowKit.h"
#include "game/heroes/PlayerLegend.h"

namespace QV::Gui {

// The card of one hero in a list. It shows how far the player has come with him.
class HeroCardGui : public GUIElement {
 public:
  void show(Meta::PlayerLegend& hero, bool isChosen, std::function<void(Meta::PlayerLegend&)> pressed);
  void press() { m_Pressed(*m_Hero); }
  const Meta::PlayerLegend* hero() const { return m_Hero.get(); }
  FIELDS(m_Face, m_Name, m_Level, m_Cards, m_Counted, m_Ready, m_Fights, m_Lock, m_Chosen)

 private:
  Ref<Meta::PlayerLegend> m_Hero;
  std::function<void(Meta::PlayerLegend&)> m_Pressed;
  Ref<MeshImage> m_Face;
  Ref<Label> m_Name, m_Level, m_Counted;
  Ref<Bar> m_Cards;
  Ref<Object> m_Ready, m_Fights, m_Lock, m_Chosen;
};

}  // namespace QV::Gui
