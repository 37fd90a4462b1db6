#pragma once
#include "game/gui/widgets/MainScreenButtonBase.h"

namespace QV::Gui {

// A button at the side of the main screen that shows several things, one after the other.
class MainScreenPromoBase : public MainScreenButtonBase {
 public:
  void Initialize() override;
  void onEnabled() override;
  FIELDS(m_Card)

 protected:
  virtual size_t Load() = 0;  // how many cards there are now; 0: the button is hidden
  virtual void showCard(size_t index) = 0;
  size_t shown() const { return m_Count > 0 ? m_Index % m_Count : 0; }

 private:
  Routine turn();
  Ref<Group> m_Card;
  size_t m_Count = 0, m_Index = 0;
};

}  // namespace QV::Gui
