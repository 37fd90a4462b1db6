#pragma once
#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"
#include "game/assignments/AssignmentManager.h"

namespace engine {
class MeshImage;
}

namespace QV::Gui {
class RewardGui;

// The character who gives a group of tasks, and the milestones: the rewards that he adds when enough tasks are done.
class MilestoneGui : public GUIElement {
 public:
  NEEDS(m_Assignments)
  void show(Meta::AssignmentGroup& group);
  void ConnectEvents() override;
  void press();
  FIELDS(m_Giver, m_What, m_Filled, m_Counted, m_Points, m_Way, m_Prize, m_Gift, m_GiftAmount, m_Glow, m_ClaimSound)

 private:
  std::string headline(int due) const;
  Task<> claim();

  Ref<Meta::AssignmentManager> m_Assignments;
  Meta::AssignmentGroup* m_ShownGroup = nullptr;
  Ref<MeshImage> m_Giver;
  Ref<Label> m_What, m_Counted, m_GiftAmount;
  Ref<Image> m_Filled;
  Ref<Tiles> m_Points;
  Ref<Object> m_Way, m_Prize, m_Glow;  // either m_Way or m_Prize is seen
  Ref<RewardGui> m_Gift;
  Ref<SoundEntryBase> m_ClaimSound;
};

}  // namespace QV::Gui
