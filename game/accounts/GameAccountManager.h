#pragma once
// Keeps a card of the player (his name, level and hero) in his login account, so that another device can tell which
// player the account belongs to. When the player signs in to an account with somebody else's card, he may switch to
// that player.

#include "framework/accounts/Authentication.h"
#include "framework/modules/Scene.h"
#include "game/flow/player/DatabasePlayerData.h"

namespace QV::Meta {
class LegendsManager;
class PlayerManager;
}  // namespace QV::Meta

namespace QV::Events {
// The player signed in to a platform that isn't linked to his account.
struct GameAccountChangedEvent {
  bool newAccountFound = false;  // the platform's account has another player, to whom this one may switch
  Meta::DatabasePlayerInfo otherPlayerInfo;
  Corvane::Core::FirebaseAccount otherAccount;
  bool pairedNewProvider = false;  // the platform's account had no player: it is linked to this player's account now
  engine::Ref<Corvane::Core::ILoginProvider> loginProvider;
};
}  // namespace QV::Events

namespace QV::Meta {
using namespace Corvane::Core;

class GameAccountManager : public GameManager {
 public:
  NEEDS(m_Authentication, m_PlayerManager, m_LegendsManager)
  engine::Task<> InitAsync() override;

  const DatabasePlayerInfo& currentAccount() const { return m_PlayerInfo; }
  // A guest's account can't be reached from another device.
  bool isGuest() const { return m_Authentication->primaryAccount().isGuestAccount(); }
  static std::optional<DatabasePlayerInfo> GetPlayerInfo(const FirebaseAccount& account);
  void SwitchAccount(FirebaseAccount toAccount) { (void)switchAccountAsync(toAccount); }
  void KeepCurrent(FirebaseAccount other) { (void)keepCurrentAsync(other); }

 private:
  engine::Task<> switchAccountAsync(FirebaseAccount toAccount);
  engine::Task<> keepCurrentAsync(FirebaseAccount other);
  engine::Task<> writeCard();
  engine::Task<> OnLoggedIntoAccount(FirebaseAccount account);
  void updateCard();
  bool isOfPresentAccount() const;  // the downloaded player data belong to the primary account
  ILoginProvider* providerOf(const IdentityUser::Record& record) const;

  engine::Ref<Authentication> m_Authentication;
  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<LegendsManager> m_LegendsManager;
  DatabasePlayerInfo m_PlayerInfo;
  std::string m_Written;      // what writeCard() last wrote to the account: m_PlayerInfo as JSON; empty: unknown
  std::string m_RecordOwner;  // the account for which the player's record was downloaded
};

}  // namespace QV::Meta
