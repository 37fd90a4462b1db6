#pragma once
// How many battles in a row a player has won: a number in a circle, which burns once the number is high enough.
//
//   m_Streak->Initialize(5);                   // at rest
//   m_Streak->Initialize(5, 4);                // still 4
//   sequence.append(m_Streak->changeTween());  // and now 5

#include "engine/interface/Image.h"
#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"

namespace QV::Meta {
class PlayerManager;
}

namespace QV::Gui {

class WinStreakGui : public Component {
 public:
  static constexpr int UNCHANGED = -1;
  NEEDS(m_PlayerManager, m_SoundsManager)
  void onCreated() override { m_Rest = object().localScale().x; }
  void Initialize(int current, int previous = UNCHANGED);  // below 2 there is no streak, and nothing is seen
  Tween changeTween();                                     // shows how the streak begins, grows or breaks
  bool shown() const { return object().isSwitchedOn(); }
  FIELDS(m_Circle, m_Flame, m_Number, m_ReachedSound, m_IncreasedSound, m_BrokenSound)

 private:
  int flameOf(int streak) const;  // 0: none
  void show(int streak);
  void flicker(int flame);
  void showBroken();

  Ref<Image> m_Circle, m_Flame;
  Ref<Label> m_Number;
  OptionalRef<SoundEntryBase> m_ReachedSound, m_IncreasedSound, m_BrokenSound;
  OptionalRef<Meta::PlayerManager> m_PlayerManager;
  OptionalRef<SoundsManager> m_SoundsManager;
  Tween m_Flicker;
  float m_Rest = 1;  // the object's scale while no animation runs
  int m_CurrentStreak = 0, m_OldStreak = UNCHANGED;
};

}  // namespace QV::Gui
