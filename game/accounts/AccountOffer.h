#pragma once
#include "game/accounts/GameAccountManager.h"
#include "game/flow/events/IGameFlow.h"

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
  NEEDS(m_GameFlow)
  engine::Task<> InitAsync() override;

 private:
  engine::Task<> offer(Events::GameAccountChangedEvent event);
  engine::OptionalRef<IGameFlow> m_GameFlow;
};

}  // namespace QV::Meta
