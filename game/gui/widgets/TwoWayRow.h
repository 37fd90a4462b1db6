#pragma once
#include "game/gui/widgets/ProgressScroll.h"
#include "game/gui/widgets/RewardBoxGui.h"

namespace QV::Gui {

// A level of a pass: what everybody gets, and what owners of the pass get in addition. To add it, write in a .template
// file: `Row two-way-row`
class TwoWayRow : public ProgressLineRecordBase {
 public:
  struct Tile {
    std::optional<Server::RewardDataRaw> reward;  // none: the place stays empty
    RewardBoxGui::State state = RewardBoxGui::State::Shown;
    std::function<void()> claim;
    bool needsPass = false;  // the reward is seen behind a golden lock
  };
  void show(const Tile& forAll, const Tile& ofPass);  // the caller has to call InitializeLevel as well
  FIELDS(m_ForAll, m_OfPass, m_PassLock)

 protected:
  static void fill(RewardBoxGui& box, const Tile& tile);
  Ref<RewardBoxGui> m_ForAll, m_OfPass;

 private:
  Ref<Object> m_PassLock;
};

}  // namespace QV::Gui
