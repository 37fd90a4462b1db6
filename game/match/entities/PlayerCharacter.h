#pragma once
// The view of a hero in a match: he drops from the sky, runs, aims, dies, and may come back.

#include "engine/effects/GroundSprite.h"
#include "engine/figures/Ragdoll.h"
#include "game/match/entities/ApexCharacterIndicator.h"
#include "game/match/entities/Armament.h"
#include "game/match/entities/HeroAim.h"
#include "game/match/entities/HeroGlow.h"
#include "game/match/entities/PlayerRocket.h"
#include "game/match/entities/SpeedTrail.h"
#include "game/match/view/DamageableEntity.h"
#include "game/match/view/EffectBars.h"
#include "game/match/view/HeroSigns.h"
#include "game/match/view/SoundLoop.h"

namespace QV::Game {

class PlayerCharacter : public DamageableEntity {
 public:
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  void UpdateRays(const Moment& moment) override;
  void Free() override;
  void AfterGameEndUpdate() override;
  void KillNow(Vec2 hitPosition, Vec2 direction) override;
  void RespawnedNow() override;
  void gesture(const char* trigger) override { m_Animator->trigger(trigger); }
  void standOut();  // gives him a white outline for a moment, so that he is seen in an effect
  float cameraDistance() const override { return m_CameraDistance; }
  FIELDS(m_Body, m_Animator, m_Ragdoll, m_TransformTo, m_TeamMateIndicator, m_JumpShadow, m_Aim, m_ApexField,
         m_OffAreaSound)

 protected:
  void BeforeFullySpawn(const Moment& moment, const LiveData& live) override;
  void FriendlyToCameraChanged(const Moment& moment, PlayerRef owner) override;
  engine::Color barColor(const Moment& moment, const LiveData& live) const override;

 private:
  // Ticks from the spawn until the hero has landed, and until his health bar appears.
  static constexpr int ARRIVAL = 60, BAR_AFTER = 76;

  // What the steps of one frame's update share.
  struct Now {
    const Moment& moment;
    const LiveData& live;
    const ::PlayerCharacter& hero;
    int sinceSpawn;
    bool isHere;   // he has landed, and is alive or has died only just now
    bool isLocal;  // the player's own hero
    bool isShown;  // the camera follows him
    bool isMounted;
  };
  void updateArrival(const Now& now);
  void UpdateDash(const Now& now);
  void updateTrail(const Now& now);
  void updateWeapon(const Now& now);
  void updateVisibility(const Now& now);
  void showLife(const Now& now);
  void updateSigns(const Now& now);
  void updateOffArea(const Now& now);
  void UpdateReloading(const Now& now);
  void fall(Vec2 hitPosition, Vec2 direction);
  void dropSigns();
  void SetCoin(const Now& now, bool isAllowed);
  void recolor(const Moment& moment, PlayerRef owner);
  engine::Color outline() const;  // while he lives, and doesn't stand out

  engine::Ref<engine::Figure> m_Body;
  engine::Ref<engine::Animator> m_Animator;
  engine::Ref<engine::Ragdoll> m_Ragdoll;
  engine::Ref<engine::Model> m_TransformTo;  // the thing that he looks like while he is disguised
  engine::Ref<engine::GroundSprite> m_TeamMateIndicator, m_JumpShadow;
  engine::Ref<HeroAim> m_Aim;
  engine::Ref<ApexCharacterIndicator> m_ApexField;
  engine::Ref<SoundLoop> m_OffAreaSound;
  engine::Ref<PlayerRocket> m_Pod;  // null once the hero has landed
  engine::Ref<PooledParticle> m_PlayerInDangerZoneParticles;
  SpeedTrail m_FastTrail;
  Armament m_Armament;
  HeroGlow m_Glow;
  EffectBarsController m_EffectIndicators;
  engine::Ref<Graphic::ReloadingIndicator> m_ReloadingIndicator;
  engine::Ref<Graphic::ReloadingText> m_ReloadingLabel;
  engine::Ref<Graphic::NumberIn3d> m_CoinCounter;
  bool m_IsComing = false;  // true while he falls from the sky
  float m_CameraDistance = 0;
  bool m_LooksDead = false, m_StandsOut = false;
  double m_StandOutTime = -1;
  // The frames of the last dash and of the last refused dash whose sounds were played, so that none is played twice.
  int32_t m_DashStartFrame = 0, m_LastDenyDashFrame = 0;
  double m_DenyTextEnd = 0;  // until then, a text tells of a refused dash
};

}  // namespace QV::Game
