#pragma once
// A pool of experience that fills with time; battles take extra experience from it. The server keeps the pool. Until it
// answers next, the client computes by the same rule how full the pool is.

#include "game/flow/events/Notifications.h"
#include "game/flow/player/PlayerPart.h"

namespace QV::Meta {

struct XpPoolRaw {
  int32_t xp = 0;
  int64_t onTimestamp = 0;  // refills up to this server time are already in `xp`
  int32_t watchedAds = 0;
  int32_t xpDoubler = 0;   // how many of the next battles bring double experience
  bool fullyUsed = false;  // the pool was empty once: from then on, advertisements may fill it
};

// Whether the player has a subscription, which makes some things larger and faster.
struct IVip {
  virtual ~IVip() = default;
  virtual bool haveActiveVip() const = 0;
  virtual int64_t vipExpireTimestamp() const = 0;
};

class AdsManager;

class XpPoolManager : public GameManager, public PlayerPart<XpPoolManager, XpPoolRaw>, public INotificationProvider {
 public:
  static constexpr int64_t NEVER = INT64_MAX;
  NEEDS(m_Tables, m_ServerModule, m_AdsManager, m_VipManager)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;

  struct Level {
    int xp;
    int64_t nextRefill;  // server time; NEVER: nothing comes by itself
    bool isFull = false;
  };
  Level GetValuesForUI();
  int secondsUntil(int64_t time) const { return m_PlayerManager->serverTime.secondsUntil(time); }
  int maxXp() const { return number("XpPoolSize"); }
  int fillXp() const { return number("XpPoolFillXP"); }
  int fillTick() const { return number("XpPoolFillTime"); }  // seconds from one refill to the next
  int fillAd() const;
  bool isUnlocked() const;
  bool canAd() const;
  engine::Task<> RefillByAd();
  int xpDoublerAvailable() const { return m_RawData.xpDoubler; }
  std::vector<LocalNotificationDefinition> ScheduleNotifications(bool allowed) override;

 private:
  // Reads a row of GeneralNumbers: `name`, or `name` + "VIP" for players with a subscription.
  int number(const std::string& name) const;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<AdsManager> m_AdsManager;
  engine::OptionalRef<IVip> m_VipManager;
};

}  // namespace QV::Meta
