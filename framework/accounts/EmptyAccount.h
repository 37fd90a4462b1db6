#pragma once
#include "engine/core/Task.h"
#include "framework/accounts/IdentityService.h"

namespace Corvane::Core {

class PersistenceModule;

// Takes the place of a FirebaseAccount where there is no identity service: the player is a guest, identified by a
// random text that stays on the device.
class EmptyAccount {
 public:
  struct AccountData {
    std::string token;
  };
  explicit EmptyAccount(PersistenceModule& module);

  std::string firebaseAccountId() const { return "no-firebase"; }
  std::vector<IdentityUser::Record> providerData() const { return {}; }
  std::string displayName() const { return "Empty Account"; }
  bool isGuestAccount() const { return true; }
  engine::Task<std::string> GetLoginToken() const;
  engine::Task<bool> CheckAndRecreateAccount() const;

 private:
  engine::Ref<PersistenceModule> m_PersistanceModule;
};

}  // namespace Corvane::Core
