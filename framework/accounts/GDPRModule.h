#pragma once
// A service that talks to outside parties starts only after the player has agreed. It implements IGDPRManager. Modules
// are added automatically; services of scenes call `gdpr.Add(*this)` in Construct.

#include "engine/core/Task.h"
#include "framework/modules/BaseModule.h"

namespace Corvane::Core {

struct GdprConsent {
  int flags = 0;
};

struct IGDPRManager {
  virtual ~IGDPRManager() = default;
  virtual void AcceptConsent(const GdprConsent& consent) = 0;
  virtual void UpdateConsent(const GdprConsent&) {}
};

struct IGDPRModule {
  virtual ~IGDPRModule() = default;
  virtual bool hasConsent() const = 0;
  virtual std::optional<GdprConsent> consent() const = 0;
  virtual engine::Task<GdprConsent> WaitForConsent() = 0;
  virtual void GiveConsent(int flags) = 0;
  virtual void UpdateConsent(int flags) = 0;
  virtual void Add(IGDPRManager& manager) = 0;  // if the player has agreed already, it is told at once
};

class GDPRModule : public BaseModule, public IGDPRModule {
 public:
  NEEDS(m_GdprManagers)
  bool hasConsent() const override { return m_Consent.has_value(); }
  std::optional<GdprConsent> consent() const override { return m_Consent; }
  engine::Task<GdprConsent> WaitForConsent() override;
  void GiveConsent(int flags) override;  // only the first call counts
  void UpdateConsent(int flags) override;
  void Add(IGDPRManager& manager) override;

 private:
  void tellAll(void (IGDPRManager::*what)(const GdprConsent&), const GdprConsent& consent);
  std::vector<engine::Ref<IGDPRManager>> m_GdprManagers;
  std::optional<GdprConsent> m_Consent;
};

// For programs that don't ask the player: gives the consent at the start.
class GDPRModuleAutoAccept : public GDPRModule {
 public:
  void onStarted() override { GiveConsent(0); }
};

}  // namespace Corvane::Core
