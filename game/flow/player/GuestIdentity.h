#pragma once
// Who plays on a device without an identity service: a guest, whom it makes up once and keeps.

#include "framework/accounts/IdentityService.h"
#include "framework/core/PersistenceModule.h"

namespace Corvane::Core {

class GuestIdentity : public IdentityService, public IdentityInstance {
 public:
  explicit GuestIdentity(PersistenceModule& persistence);
  engine::Task<> check() override { co_return; }
  IdentityInstance& instance(std::string_view) override { return *this; }

  const IdentityUser* user() const override { return m_User.id.empty() ? nullptr : &m_User; }
  engine::Task<> signInAnonymously() override;
  void signOut() override { keep(""); }
  engine::Task<> reload() override { co_return; }
  engine::Task<std::string> idToken() override { co_return m_User.id + ".proof"; }

  // What takes a service.
  engine::Task<> signIn(Credential) override { return refuse(); }
  engine::Task<> link(Credential) override { return refuse(); }
  engine::Task<> unlink(std::string) override { return refuse(); }
  engine::Task<> updateProfile(std::string, std::optional<std::string>) override { return refuse(); }

 private:
  void keep(const std::string& id);
  engine::Task<> refuse();
  engine::Ref<PersistenceModule> m_PersistenceModule;
  IdentityUser m_User;
};

}  // namespace Corvane::Core
