#pragma once
// What moves around a reward while it is revealed.

#include "framework/gui/WindowKit.h"

namespace QV::Gui {

Tween quake(Rect& rect, float far);  // the rectangle trembles, less and less, as if something heavy had come down

// Small pictures that grow and shrink around a reward, such as coins around a heap of coins. A larger amount has more
// of them.
class CurrencyParticlesEffectGui : public GUIElement {
 public:
  void show(const std::string& sprite, int amount, float delay);
  void onDisabled() override;
  FIELDS(m_Icon)

 private:
  void clear();
  Ref<Image> m_Icon;  // the pictures are copies of this one
  std::vector<Ref<Object>> m_Icons;
};

// How far a hero is on the way to his next level. The new cards fly into the bar.
class BigHeroCardsProgressGui : public GUIElement {
 public:
  // `maxCards` below 0: there is no next level. `from`: the place on the screen from which the new cards fly.
  void show(int previousCards, int maxCards, int addedCards, int level, Vector3 from, float delay);
  void onDisabled() override;
  FIELDS(m_Bar, m_Count, m_Level, m_Added, m_Card)

 private:
  void showCount(int cards);
  void clear();
  Ref<Bar> m_Bar;
  Ref<Label> m_Count, m_Level, m_Added;
  Ref<Image> m_Card;  // the cards that fly are copies of this one
  std::vector<Ref<Object>> m_Cards;
  int m_MaxCards = 0, m_Shown = 0;
  Sequence m_Flight;
};

}  // namespace QV::Gui
