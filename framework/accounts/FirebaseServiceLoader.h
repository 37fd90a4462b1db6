#pragma once
#include "framework/accounts/GDPRModule.h"
#include "framework/accounts/IdentityService.h"

namespace Corvane::Core {

struct IFirebaseServiceLoader {
  virtual ~IFirebaseServiceLoader() = default;
  virtual bool isFirebaseReady() const = 0;
  virtual engine::Task<> InitializeAsync() = 0;  // throws, if the service can't be used; the next call tries anew
};

// Tells when the identity service may be used: once the player has agreed, and a check has shown that the service
// works.
class FirebaseServiceLoader : public BaseModule, public IGDPRManager, public IFirebaseServiceLoader {
 public:
  NEEDS(m_Service)
  void AcceptConsent(const GdprConsent&) override { m_HasConsent = true; }
  bool isFirebaseReady() const override { return m_IsFirebaseReady; }
  engine::Task<> InitializeAsync() override;

 private:
  engine::Ref<IdentityService> m_Service;
  bool m_HasConsent = false, m_IsFirebaseReady = false;
};

}  // namespace Corvane::Core
