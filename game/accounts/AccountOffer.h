#pragma once
#include "game/accounts/GameAccountManager.h"
#include "game/flow/events/IGameFlow.h"

namespace QV::Events {
// The player has just signed in to an account that already has another player: asks whether to go on as that other
// player.
struct AccountRestoreOffer {
  Meta::DatabasePlayerInfo player;
  Corvane::Core::FirebaseAccount account;
  bool isUnasked = false;  // the question comes by itself, some time after the sign-in
};
}  // namespace QV::Events

namespace QV::Meta {

// Waits for GameAccountChangedEvent. If the account already has another player, asks whether to go on as that player.
class AccountOffer : public GameManager {
 public:
  NEEDS(m_GameFlow)
  engine::Task<> InitAsync() override;

 private:
  engine::Task<> offer(Events::GameAccountChangedEvent event);
  engine::OptionalRef<IGameFlow> m_GameFlow;
};

}  // namespace QV::Meta
