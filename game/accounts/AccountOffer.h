#pragma once
#include "framework/core/LocalizationModule.h"
#include "game/accounts/GameAccountManager.h"

namespace QV::Meta {

// Asks the player whether to go on with somebody with whom he has played elsewhere.
class AccountOffer : public GameManager {
 public:
  void Construct(GameAccountManager& accounts, LocalizationModule& localization);
  engine::Task<> InitAsync() override;

 private:
  void offer(const Events::GameAccountChangedEvent& event);
  engine::Ref<GameAccountManager> m_GameAccountManager;
  engine::Ref<LocalizationModule> m_Localization;
};

}  // namespace QV::Meta
