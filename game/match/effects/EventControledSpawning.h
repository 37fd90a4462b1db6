#pragma once
// Shows the events of a match to the player's eyes, ears and hands: flashes, sparks, numbers, sounds, vibration.
//
// Shots are shown as soon as this device predicts them, so that they don't lag behind the finger; hits and numbers only
// when they are verified. A prediction may be wrong, so a predicted event must change nothing that lasts. A spark too
// many does no harm.

#include <unordered_map>

#include "engine/core/Task.h"
#include "engine/core/Tween.h"
#include "framework/texts/LocalizationModule.h"
#include "game/match/effects/ContinuousAmounts.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PooledParticle.h"
#include "game/match/view/TextIn3d.h"
#include "game/match/view/ViewUpdater.h"
#include "simulation/model/Events.h"

namespace QV {
class SettingsManager;
}

namespace QV::Game {

class EventControledSpawning : public engine::Component {
 public:
  void Construct(MatchRunner& runner, GamePool& pool, PlayerCamera& camera, ViewUpdater& view,
                 GameResourceManager& resources, Corvane::Core::LocalizationModule& localization,
                 SettingsManager* settings);
  void onFrame() override;

  // Used by the functions that handle single events.
  void playParticle(std::string_view pool, engine::Vector3 place, engine::Quaternion rotation = {},
                    engine::Object* follow = nullptr, engine::Color tint = {}) const;
  void PlayParticleIngame(ParticleType type, engine::Vector3 place, engine::Quaternion rotation = {}) const;
  // Shows a text under the hero whom the camera shows.
  void ShowIngameText(std::string_view text, IngameText::TextType type);
  bool IsWithinViewLimit(engine::Vector3 place) const;
  bool IsLocalOrSpectated(PlayerRef player) const;
  bool IsSameTeamAsSpectated(const Moment& moment, PlayerRef player) const;

 private:
  static constexpr float SEE_LIMIT = 50;  // units
  // Added to the place where somebody is hurt or healed. A number starts there and moves to one side, clear of his body
  // and his health bar.
  static constexpr engine::Vector3 ABOVE_PLACE{0, 0.5f, 0};

  template <class Event> void on(Session& session, void (EventControledSpawning::*tell)(const Moment&, const Event&));
  void subscribe(Session& session);
  void OnHealLives(const Moment& moment, const EventHealLives& heal);
  void OnAddKevalr(const Moment& moment, const EventAddKevalr& kevlar);
  void OnAddAmmo(const Moment& moment, const EventAmmoAdded& ammo);
  void OnEventExplosion(const Moment& moment, const EventExplosion& explosion);
  void OnChainBullet(const Moment& moment, const EventChainBullet& chain);
  void OnBulletHit(const Moment& moment, const EventBulletHit& hit);
  void OnItemDisassembled(const Moment& moment, const EventItemDisassembled& item);
  void OnWeaponChanged(const Moment& moment, const EventWeaponChanged& change);
  void OnKilled(const Moment& moment, const EventKilled& killed);
  void OnEntityDestroyed(const Moment& moment, const EventEntityDestroyed& destroyed);
  void OnRoudCleaned(const Moment& moment, const EventRoudCleaned&);
  void OnShoot(const Moment& moment, const EventShoot& shot);
  void OnPlayerFullySpawned(const Moment& moment, const EventPlayerSpawnFinished& spawn);
  void OnPlaySound(const Moment& moment, const EventPlaySound& sound);
  void OnUsedPlayerAbility(const Moment& moment, const EventUsedPlayerAbility& use);
  void OnNPCSpawned(const Moment& moment, const EventNPCSpawned& spawn);
  void OnVehicleSpawned(const Moment& moment, const EventVehicleSpawned& spawn);
  void OnPlayerWeaponReloadCompleted(const Moment& moment, const EventPlayerWeaponReloaded& reload);
  void OnVehicleExplosion(const Moment& moment, const EventVehicleExplosion& explosion);
  void OnTreasureLanded(const Moment& moment, const EventTreasureLanded& treasure);
  void OnJumppadUsed(const Moment& moment, const EventJumppadUsed& jump, int32_t tick);
  void OnAmbushStart(const Moment& moment, const EventAmbushStart& ambush);
  void OnCanNotTakeItem(const Moment& moment, const EventCanNotTakeItem& item);
  void OnDamageDealed(const Moment& moment, const EventDamageDealed& damage);
  void OnItemTaken(const Moment& moment, const EventItemTaken& taken);
  std::string textOf(const TakeableItemData& item) const;  // for the player who has taken it; may be empty
  void OnImpactParticle(const Moment& moment, const EventImpactParticle& impact);
  engine::Routine breakGround(engine::Vector3 place, engine::Quaternion turn, float length);

  bool isToldAnew(const Moment& moment, const EventShoot& shot);
  void flash(const Moment& moment, const EventShoot& shot) const;
  void playEnd(EntityTypes summon, engine::Vector3 place) const;
  void tellLevelUp();
  struct NumberLook {
    engine::Color color;
    float scale;
    int weight;  // in a crowd, numbers with less weight are hidden
  };
  void showNumber(EntityRef who, std::string_view text, engine::Vector3 place, const NumberLook& look);
  bool makeRoom(EntityRef who, int weight);
  bool isHimself(const Moment& moment, EntityRef hit) const;
  size_t freeWay(const IngameText& text) const;
  engine::Color sideOf(const Moment& moment, PlayerRef player) const;
  void remember(const Moment& moment);
  void lightArrivals(const Moment& moment);
  void show(const ContinuousAmounts::Sum& sum, bool isKevlar);

  engine::Ref<MatchRunner> m_Runner;
  engine::Ref<GamePool> m_Pool;
  engine::Ref<PlayerCamera> m_PlayerCamera;
  engine::Ref<ViewUpdater> m_View;
  engine::Ref<GameResourceManager> m_Resources;
  engine::Ref<Corvane::Core::LocalizationModule> m_Localization;
  engine::Ref<SettingsManager> m_Settings;
  std::vector<EventSubscription> m_SimEvents;
  ContinuousAmounts m_ContinuousHealing, m_ContinuousKevlar;
  struct Number {
    EntityRef who;
    engine::Ref<IngameText> text;
    size_t way;
    int weight;
    double end;  // after that, the pooled text may show something else
  };
  std::vector<Number> m_Numbers;  // the numbers that are on the screen now
  double m_LastVibrateTime = 0;
  engine::Tween m_LevelUp;  // waits before a new level is announced
  // Who fired the grenades and shells that fly, by the index of their entity: when the event of the blast comes, the
  // entity no longer exists.
  std::unordered_map<int32_t, std::pair<EntityRef, PlayerRef>> m_Owners;
  std::unordered_map<int32_t, int32_t> m_Jumps;  // the tick of each hero's last jump, by the hero's index
  struct ToldShot {
    int32_t tick;
    int16_t ammo;  // left in the magazine
  };
  std::unordered_map<int32_t, ToldShot> m_Shots;  // the last shot that was shown, by the index of the shooter
  std::vector<EventNPCSpawned> m_Arrivals;        // bosses and mercenaries who have spawned, but aren't visible yet
};

}  // namespace QV::Game
