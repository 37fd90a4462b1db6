#pragma once
// The view of something that has health: bars over it, fire on it while it burns, and what happens when it dies.

#include "game/match/view/GamePool.h"
#include "game/match/view/HealthBars.h"
#include "game/match/view/HeroSigns.h"
#include "game/match/view/PassingSigns.h"
#include "game/match/view/PooledParticle.h"
#include "game/match/view/SimObjectPooled.h"
#include "simulation/model/LiveComponents.h"

namespace QV::Game {

class GameResourceManager;

class DamageableEntity : public SimObjectPooled {
 public:
  NEEDS(m_Resources)

  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  void Free() override;

  void KillNow(Vec2 hitPosition, Vec2 direction) override;
  void RespawnedNow() override { m_IsDead = false; }

  void ShowBrokenKevlar();  // shows that the last of its armour is gone
  FIELDS(m_HealthBarPosition, m_HealthBarScale, m_ShowEnemyIndicators)

 protected:
  virtual void BeforeFullySpawn(const Moment&, const LiveData&) {}
  virtual void FriendlyToCameraChanged(const Moment& moment, PlayerRef owner);
  void CleanUp();  // takes its bars away
  virtual engine::Color barColor(const Moment& moment, const LiveData& live) const;
  bool hasHealthBar() const { return bool(m_HealthBar); }  // in some fights no enemy has one
  engine::Color nameColor(const Moment& moment, PlayerRef player) const;
  void SetName(bool show, const Moment& moment, PlayerRef player);
  void SetLevel(int level);  // 0: no badge
  // Raises a sign over its head, beside those that are there. When a sign's width changes, m_HudAligner.arrange() is
  // due.
  template <class Sign>
  Sign* raise(engine::Ref<Sign>& sign, float scale, int priority, Graphic::HudElementAligner::Line line) {
    sign = m_GamePool->Rent<Sign>();
    if (!sign) return nullptr;
    sign->InitializeHudElement(*m_HealthBarPosition, {}, scale);
    sign->object().setActive(true);
    m_HudAligner.AddItem(*sign, priority, line);
    return sign.get();
  }
  template <class Sign> void giveBack(engine::Ref<Sign>& sign) {
    if (!sign) return;
    m_HudAligner.RemoveItem(sign.get());
    sign->Free();
    sign = nullptr;
  }
  // What covers its body: a short flash when it is hurt, else the tint that it has anyway.
  engine::Color flashOr(engine::Color tint = {1, 1, 1, 0}) const;

  engine::Ref<GameResourceManager> m_Resources;
  engine::Ref<engine::Object> m_HealthBarPosition;
  float m_HealthBarScale = 1;
  bool m_ShowEnemyIndicators = false;  // small signs over enemies whose bars mustn't be seen
  Graphic::HudElementAligner m_HudAligner;
  bool m_CanShowHealthBar = false, m_IsFriendlyToCamera = false, m_IsDead = false;
  uint16_t m_LastHp = 0, m_LastKevlar = 0;
  int32_t m_LastChangeFrame = 0;  // of health or kevlar
  double m_HurtTime = 0;          // seconds: when its last flash began

 private:
  void UpdateBars(const Moment& moment, const LiveData& live);
  void updateHpIndicator(const LiveData& live);
  void fadeHpIndicator();
  void burn(const Moment& moment);
  engine::Ref<Graphic::HealthBarSimple> m_HealthBar;
  engine::Ref<Graphic::KevlarBarSimple> m_KevlarBar;
  engine::Ref<Graphic::TextIn3d> m_NameLabel;
  engine::Ref<Graphic::NpcLevel> m_NpcLevel;
  engine::Ref<Graphic::HudCameraFadeElement> m_HpIndicator, m_BrokenKevlar;
  engine::Ref<PooledParticle> m_Fire;
};

}  // namespace QV::Game
