#pragma once
#include "game/gui/widgets/RewardBoxGui.h"

namespace QV::Gui {

// A step of a track, such as the trophy road, and what it brings, wide enough to be read in passing. To add it, write
// in a .template file: `Step step-card`. A new hero or new modes stand on a larger card, `step-feature`.
class StepCard : public RewardBoxGui {
 public:
  static bool isFeature(const Server::RewardDataRaw& reward);
  FIELDS(m_Lock, m_Figure, m_Crowd)

 protected:
  void paint(const RewardLook& look) override;

 private:
  Ref<Object> m_Lock;
  OptionalRef<MeshImage> m_Figure;  // a hero, who is taller than his card
  OptionalRef<Object> m_Crowd;      // several heroes, who stand for new modes
};

}  // namespace QV::Gui
