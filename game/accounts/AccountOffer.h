#pragma once
#include "game/accounts/GameAccountManager.h"

namespace QV::Events {
// The player is asked whether he goes on with somebody else.
struct AccountRestoreOffer {
  Meta::DatabasePlayerInfo player;
  Corvane::Core::FirebaseAccount account;
};
}  // namespace QV::Events

namespace QV::Meta {

// Asks the player whether to go on with somebody with whom he has played elsewhere.
class AccountOffer : public GameManager {
 public:
  engine::Task<> InitAsync() override;

 private:
  void offer(const Events::GameAccountChangedEvent& event);
};

}  // namespace QV::Meta
