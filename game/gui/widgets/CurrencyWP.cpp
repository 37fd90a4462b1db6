#include "framework/gui/Window.h"
#include "game/flow/player/PlayerManager.h"

namespace QV::Gui {

// How much the player has of one kind of money: `Gold currency currency=Gold`
class CurrencyWP : public GUIElement {
 public:
  void Construct(Meta::PlayerManager& playerManager) { m_PlayerManager = playerManager; }

  void Initialize() override {
    m_Count.kill();
    m_Icon->setSprite(m_Currency);
    show(wallet().Get(kind()));
  }
  void ConnectEvents() override {
    Hear(wallet(), [this](auto&) { Initialize(); });
    Hear(wallet().CurrencyChanged, [this](Meta::Wallet::Currency currency, int32_t balance, int32_t) {
      if (currency == kind()) countTo(balance);
    });
  }
  void DisconnectEvents() override { m_Count.kill(); }
  FIELDS(m_Currency, m_Icon, m_Amount)

 private:
  Meta::Wallet& wallet() const { return m_PlayerManager->data.wallet; }
  Meta::Wallet::Currency kind() const { return Meta::Wallet::CurrencyFromString(m_Currency); }

  void countTo(int balance) {  // from what is seen, also while more comes
    constexpr float SECONDS = 2;
    m_Count.kill();
    m_Count = tweenValue(
        this, [this] { return m_Shown; }, [this](int amount) { show(amount); }, balance, SECONDS);
    m_Count.unscaled();
  }
  void show(int amount) {
    m_Shown = amount;
    m_Amount->setText(NumberFormatting::Format(amount));
  }

  Ref<Meta::PlayerManager> m_PlayerManager;
  std::string m_Currency = "Gold";
  Ref<Image> m_Icon;
  Ref<Label> m_Amount;
  int m_Shown = 0;
  Tween m_Count;
};
COMPONENT(CurrencyWP)

}  // namespace QV::Gui
