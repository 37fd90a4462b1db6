#pragma once
#include "game/accounts/GameAccountManager.h"
#include "game/flow/events/IGameFlow.h"

namespace QV::Events {
// Asks the player whether to switch to the player of the account to which he has just signed in.
struct AccountRestoreOffer {
  Meta::DatabasePlayerInfo player;
  Corvane::Core::FirebaseAccount account;
};
}  // namespace QV::Events

namespace QV::Meta {

// When the player signs in to an account that already has another player, asks whether to switch to that player.
class AccountOffer : public GameManager {
 public:
  NEEDS(m_GameFlow)
  engine::Task<> InitAsync() override;

 private:
  engine::Task<> offer(Events::GameAccountChangedEvent event);
  engine::OptionalRef<IGameFlow> m_GameFlow;
};

}  // namespace QV::Meta
