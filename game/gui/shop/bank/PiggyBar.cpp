#include "game/shop/piggy/PiggyBankManager.h"

namespace QV::Gui {

// How full the piggy bank is, wherever the bank is seen: blue while it fills, orange as soon as it can be opened.
class PiggyBar : public GUIElement {
 public:
  NEEDS(m_PiggyBank)
  void Initialize() override {
    const Meta::PiggyBankRaw& bank = m_PiggyBank->GetPiggyBank();
    const bool canOpen = m_PiggyBank->CanOpenPiggyBank();
    get<Bar>()->setAmount(bank.progress() > 0 ? std::max(bank.progress(), m_Least) : 0);
    m_Filled->setColor(*paletteColor(canOpen ? "reward" : "rare"));
    m_Percent->setText(bank.isFull() && canOpen
                           ? translated("ID_Full")
                           : NumberFormatting::FormatPercent(std::floor(bank.progress() * 100) / 100));
  }
  void ConnectEvents() override { refreshOn<Events::PiggyBankUpdated>(); }
  FIELDS(m_Filled, m_Percent, m_Least)

 private:
  Ref<Meta::PiggyBankManager> m_PiggyBank;
  Ref<Image> m_Filled;
  Ref<Label> m_Percent;
  float m_Least = 0.16f;  // the smallest part of the bar that can be seen
};
COMPONENT(PiggyBar)

}  // namespace QV::Gui
