#include "game/match/effects/EventControledSpawning.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "engine/sound/AudioSource.h"
#include "framework/presets/ColorPreset.h"
#include "game/flow/player/SettingsManager.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "game/match/entities/ItemToTake.h"
#include "game/match/entities/PlayerCharacter.h"
#include "game/match/hub/Units.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/WorldComponents.h"

using namespace engine;

namespace QV::Game {

COMPONENT(EventControledSpawning)

void EventControledSpawning::Construct(MatchRunner& runner, GamePool& pool, PlayerCamera& camera, ViewUpdater& view,
                                       GameResourceManager& resources, Corvane::Core::LocalizationModule& texts,
                                       SettingsManager* settings) {
  m_Runner = &runner;
  m_Pool = &pool;
  m_PlayerCamera = &camera;
  m_View = &view;
  m_Resources = &resources;
  m_Localization = &texts;
  m_Settings = settings;
  runner.gameStarted.add(this, [this](Session& session) { subscribe(session); });
  runner.viewUpdated.add(this, [this](const Moment& moment) {
    remember(moment);
    lightArrivals(moment);
  });
  runner.gameDestroyed.add(this, [this](Session&) {
    m_SimEvents.clear();
    m_Owners.clear();
    m_Jumps.clear();
    m_Shots.clear();
    m_Arrivals.clear();
    m_LevelUp.kill();
  });
}

template <class Event>
void EventControledSpawning::on(Session& session, void (EventControledSpawning::*tell)(const Moment&, const Event&)) {
  m_SimEvents.push_back(session.events.Subscribe<Event>(
      [this, tell, &session](const Event& event, int32_t) { (this->*tell)(Moment(session), event); }));
}

void EventControledSpawning::subscribe(Session& session) {
  using Self = EventControledSpawning;
  m_SimEvents.clear();
  on(session, &Self::OnDamageDealed);
  on(session, &Self::OnItemTaken);
  on(session, &Self::OnImpactParticle);
  on(session, &Self::OnHealLives);
  on(session, &Self::OnAddKevalr);
  on(session, &Self::OnAddAmmo);
  on(session, &Self::OnEventExplosion);
  on(session, &Self::OnChainBullet);
  on(session, &Self::OnBulletHit);
  on(session, &Self::OnItemDisassembled);
  on(session, &Self::OnWeaponChanged);
  on(session, &Self::OnKilled);
  on(session, &Self::OnEntityDestroyed);
  on(session, &Self::OnRoudCleaned);
  on(session, &Self::OnShoot);
  on(session, &Self::OnCanNotTakeItem);
  on(session, &Self::OnPlayerFullySpawned);
  on(session, &Self::OnPlaySound);
  on(session, &Self::OnUsedPlayerAbility);
  on(session, &Self::OnNPCSpawned);
  on(session, &Self::OnVehicleSpawned);
  on(session, &Self::OnPlayerWeaponReloadCompleted);
  m_SimEvents.push_back(session.events.subscribeVerified<EventVehicleExplosion>(
      [this, &session](const EventVehicleExplosion& explosion, int32_t) {
        OnVehicleExplosion(Moment(session), explosion);
      }));
  on(session, &Self::OnTreasureLanded);
  m_SimEvents.push_back(session.events.Subscribe<EventJumppadUsed>(
      [this, &session](const EventJumppadUsed& jump, int32_t tick) { OnJumppadUsed(Moment(session), jump, tick); }));
  on(session, &Self::OnAmbushStart);
}

// --- What the handlers share

bool EventControledSpawning::IsWithinViewLimit(Vector3 place) const {
  return (place - m_PlayerCamera->position()).squaredLength() < SEE_LIMIT * SEE_LIMIT;
}

bool EventControledSpawning::IsLocalOrSpectated(PlayerRef player) const {
  return player == m_PlayerCamera->showedForPlayer;
}

bool EventControledSpawning::IsSameTeamAsSpectated(const Moment& moment, PlayerRef player) const {
  return m_PlayerCamera->IsFriendly(moment, player);
}

void EventControledSpawning::playParticle(std::string_view pool, Vector3 place, Quaternion rotation, Object* follow,
                                          Color tint) const {
  if (!IsWithinViewLimit(place)) return;
  auto* effect = m_Pool->Rent<PooledParticle>(pool);
  if (!effect) return;
  effect->setColor(tint);
  effect->PlayOnPosition(place, rotation, 0, follow);
}

void EventControledSpawning::PlayParticleIngame(ParticleType type, Vector3 place, Quaternion rotation) const {
  if (type != ParticleType::noParticle) playParticle(nameOf(type), place, rotation);
}

void EventControledSpawning::ShowIngameText(std::string_view text, IngameText::TextType type) {
  SimObjectPooled* hero = m_View->GetByEntityRef(m_PlayerCamera->showedFor);
  auto* shown = hero ? m_Pool->Rent<IngameText>() : nullptr;
  if (shown) shown->showUnder(hero->object(), text, IngameText::GetColorByType(type), 1);
}

Color EventControledSpawning::sideOf(const Moment& moment, PlayerRef player) const {
  const auto& colors = Graphic::ColorPreset::get();
  return IsSameTeamAsSpectated(moment, player) ? colors.friendly : colors.enemy;
}

// --- Shots

// Whether this event repeats a shot that was shown already. Shots of other players are predicted, and each new
// prediction may report the same shot again, a few ticks earlier or later. Only a new shot takes another bullet from
// the magazine.
bool EventControledSpawning::isToldAnew(const Moment& moment, const EventShoot& shot) {
  constexpr int LATEST = 20;  // ticks: predictions seldom reach further ahead
  const auto* weapon = moment.now.get<::Weapon>(shot.shootSource);
  const auto* live = moment.now.get<LiveData>(shot.shootSource);
  const bool isGuessed = moment.now.Number != moment.verified.Number && live && live->myOwner != moment.local;
  // A repeated shot is recognised by the ammo in `weapon`. Blades have no ammo, and a shot with another weaponIndex
  // didn't come from `weapon`.
  if (!isGuessed || !weapon || weapon->weaponIndex != shot.weaponIndex || shot.weaponType == WeaponType::Meelee)
    return false;
  const ToldShot now{moment.now.Number, weapon->ammo};
  const auto [last, isFirst] = m_Shots.try_emplace(shot.shootSource.index, now);
  if (!isFirst && now.ammo >= last->second.ammo && now.tick < last->second.tick + LATEST) return true;
  last->second = now;
  return false;
}

void EventControledSpawning::OnShoot(const Moment& moment, const EventShoot& shot) {
  if (isToldAnew(moment, shot)) return;
  SimObjectPooled* view = m_View->GetByEntityRef(shot.shootSource);
  const bool isShown = shot.shootSource && shot.shootSource == m_PlayerCamera->showedFor;
  // The player's own shots stand out from those of a whole fight.
  if (isShown) AudioListener::standOut();
  if (view) m_Resources->PlaySoundForWeapon(view->GetPosition(), shot.weaponIndex, isShown ? 1 : 0.45f);
  if (shot.outOfAmmo && isShown) {
    m_Resources->PlaySound(m_PlayerCamera->position(), "StartReloading");
    ShowIngameText(m_Localization->Localize("ID_Mag_Empty"), IngameText::hurt);
  }
  if (view) flash(moment, shot);
  if (!isShown || Time::unscaledNow() <= m_LastVibrateTime + 0.2) return;
  if (m_Settings && !m_Settings->allowedIngameVibrations()) return;
  m_LastVibrateTime = Time::unscaledNow();
  Device::get().vibrate(Device::Vibration::Pop);
}

// Shows the flash at the end of the barrel, where the simulation lets bullets begin.
void EventControledSpawning::flash(const Moment& moment, const EventShoot& shot) const {
  if (shot.weaponType == WeaponType::Punch || shot.weaponType == WeaponType::Meelee) return;
  SimObjectPooled& view = *m_View->GetByEntityRef(shot.shootSource);
  const WeaponConcreteTier* weapon = m_Resources->weapon(shot.weaponIndex);
  const auto* attack = moment.now.get<AttackData>(shot.shootSource);
  Vec2 offset = weapon ? shot.primary ? weapon->type.bulletOffset : weapon->type.secondaryBulletOffset : Vec2();
  Fixed height = weapon ? weapon->type.shootH : 1;
  const auto* live = moment.now.get<LiveData>(shot.shootSource);
  if (live && live->myOwner == owner::HERO_BOSS) {
    offset = offset * 1.5_fp;
    height = shootHeightOfLarge(height);
  }
  if (attack) {
    offset = attack->bulletSpawnOffset;
    height = attack->shootHeight;
  }
  const Quaternion turn = Quaternion::looking(toWorld(shot.direction));
  const Vector3 muzzle = view.GetPosition() + turn * toWorld(offset, height);
  const bool isEnemy = live && !IsSameTeamAsSpectated(moment, live->myOwner);
  const Color tint = isEnemy ? mix(Color(), Graphic::ColorPreset::get().enemy, 0.6f) : Color();
  switch (shot.weaponType) {
    case WeaponType::ChainGun: return playParticle("Muzzle-electry", muzzle, turn, &view.object());
    case WeaponType::RocketLauncher:
    case WeaponType::GrenadeLauncher: return playParticle("muzzle-rocket", muzzle, turn, &view.object(), tint);
    default: playParticle("muzzle-common", muzzle, turn, &view.object(), tint); playParticle("ammoShell", muzzle, turn);
  }
}

void EventControledSpawning::OnChainBullet(const Moment&, const EventChainBullet& chain) {
  m_Resources->PlaySound(toWorld(chain.position, chain.hPos), "ChainGunJump");
}

void EventControledSpawning::OnBulletHit(const Moment& moment, const EventBulletHit& hit) {
  const Vector3 place = toWorld(hit.position, hit.hPos);
  if (hit.particle == ParticleType::electricTrap)
    return playParticle("electricHit", place, {}, nullptr, sideOf(moment, hit.bulletOwner));
  PlayParticleIngame(hit.particle, place, turnOf(hit.rotation));
}

void EventControledSpawning::OnPlayerWeaponReloadCompleted(const Moment& moment,
                                                           const EventPlayerWeaponReloaded& reload) {
  const auto* live = moment.now.get<LiveData>(reload.character);
  const auto* transform = moment.now.get<Transform2D>(reload.character);
  if (live && transform && IsLocalOrSpectated(live->myOwner))
    m_Resources->PlaySound(toWorld(transform->Position), "ReloadingFinished");
}

// --- Blasts, and things that are destroyed

void EventControledSpawning::remember(const Moment& moment) {
  // The verified frame comes last: if both have different entities at an index, a blast's event names the verified one.
  for (const Frame* frame : {&moment.now, &moment.verified}) {
    for (auto [entity, grenade] : frame->each<::Grenade>()) m_Owners[entity.index] = {entity, grenade.myOwner};
    for (auto [entity, bullet] : frame->each<::Bullet>())
      if (bullet.fromWeapon == WeaponType::RocketLauncher || bullet.fromWeapon == WeaponType::GrenadeLauncher)
        m_Owners[entity.index] = {entity, bullet.owner};
  }
}

void EventControledSpawning::OnEventExplosion(const Moment& moment, const EventExplosion& explosion) {
  const Vector3 place = toWorld(explosion.position, explosion.hPos);
  PlayParticleIngame(explosion.explosionType, place);
  const auto known = m_Owners.find(explosion.sourceEntity.index);
  const bool isKnown = known != m_Owners.end() && known->second.first == explosion.sourceEntity;
  if (isKnown) playParticle("blastSide", place, {}, nullptr, sideOf(moment, known->second.second));
  constexpr float NEAR = 6;
  const bool isNear = (place - m_PlayerCamera->position()).squaredLength() < NEAR * NEAR;
  // The blast of the player's own shot is as loud as if it were beside him.
  const bool isMine = isKnown && IsLocalOrSpectated(known->second.second);
  if (isMine) AudioListener::standOut();
  m_Resources->PlaySound(isMine ? m_PlayerCamera->position() : place, "Explosion", isMine || isNear ? 1 : 0.6f);
  // A blast near the hero shakes the screen. The hero gets an outline for a moment, so that the player doesn't lose
  // sight of him.
  if (!isNear) return;
  m_PlayerCamera->SmallCameraShake(0.3f);
  if (auto* hero = dynamic_cast<PlayerCharacter*>(m_View->GetByEntityRef(m_PlayerCamera->showedFor))) hero->standOut();
}

void EventControledSpawning::OnVehicleExplosion(const Moment&, const EventVehicleExplosion& explosion) {
  const Vector3 place = toWorld(explosion.position, explosion.hPos);
  playParticle("landExplosionBig", place);
  for (int i = 0; i < 8; i++) {
    const Vector3 way = Quaternion::about(Vector3::up(), float(45 * i)) * Vector3::forward();
    playParticle("itemExplosion", place + way * (real(explosion.radius) - 2));
  }
}

// Where a summoned thing bursts; none, if `summon` isn't one.
static std::optional<Vector3> middleOf(EntityTypes summon, Vector3 place) {
  switch (summon) {
    case EntityTypes::Drone: return place + Vector3{0, 1, 0};
    case EntityTypes::HealingPole:
    case EntityTypes::Turret:
    case EntityTypes::InvisibilityPole:
    case EntityTypes::TauntStationPole: return place + Vector3{0, 0.5f, 0};
    case EntityTypes::Spiderling: return place;
    default: return std::nullopt;
  }
}

void EventControledSpawning::playEnd(EntityTypes summon, Vector3 place) const {
  const std::string own = std::string(nameOf(summon)) + "Die";
  m_Resources->PlaySound(place, Corvane::Core::SoundEntryBase::named(own) ? own : "Explosion");
}

// Ignores summons that end without being killed: a spiderling that bursts is already heard by its blast, and if a
// taunting station ends with its owner's ability, the event has the owner's place. That station's view shows its end.
void EventControledSpawning::OnKilled(const Moment&, const EventKilled& killed) {
  const auto middle = middleOf(killed.killedType, toWorld(killed.hitPosition, killed.hitH));
  if (!middle || killed.damageData.sourceTypeCode == sourceCode::NOT_KILLED) return;
  if (killed.killedType != EntityTypes::Spiderling) PlayParticleIngame(ParticleType::itemExplosion, *middle);
  playEnd(killed.killedType, *middle);
}

void EventControledSpawning::OnEntityDestroyed(const Moment&, const EventEntityDestroyed& destroyed) {
  if (!destroyed.wasAlive) return;
  const Vector3 place = toWorld(destroyed.position, destroyed.hPos);
  if (destroyed.type == EntityTypes::PlayerClone) return PlayParticleIngame(ParticleType::smokeDecent, place);
  const auto middle = middleOf(destroyed.type, place);
  if (!middle) return;
  PlayParticleIngame(ParticleType::itemExplosion, *middle);
  playEnd(destroyed.type, *middle);
}

void EventControledSpawning::OnRoudCleaned(const Moment&, const EventRoudCleaned&) {
  m_ContinuousHealing.clear();
  m_ContinuousKevlar.clear();
}

// --- Arrivals

void EventControledSpawning::OnPlayerFullySpawned(const Moment& moment, const EventPlayerSpawnFinished& spawn) {
  if (!spawn.player.valid() || spawn.player == spawn.aliveBy || !spawn.aliveBy.valid()) return;
  const PlayerHolder& holder = moment.now.Global().playerHolders[spawn.player];
  PlayParticleIngame(ParticleType::revive, toWorld(holder.diePosition, holder.dieH + 0.75_fp));
}

void EventControledSpawning::OnNPCSpawned(const Moment& moment, const EventNPCSpawned& spawn) {
  static constexpr int PREPARED = 60;  // ticks; NPCs that are there from the start get no effect of arrival
  if (moment.now.Number <= PREPARED) return;
  const Vector3 place = toWorld(spawn.position, spawn.h);
  switch (spawn.enemyType) {
    case EntityTypes::Zombie: {
      const bool isBoss = m_Resources->GetZombieSettings(spawn.variant).mainScale > 1.2f;
      return playParticle(isBoss ? "zombieboss-spawn" : "zombie-spawn", place);
    }
    case EntityTypes::HeroBoss:
    case EntityTypes::SimpleNPC: return m_Arrivals.push_back(spawn);
    case EntityTypes::CoinSpider:
      if (SimObjectPooled* view = m_View->GetByEntityRef(spawn.entity)) view->RespawnedNow();
      return playParticle("treasure-spawn", place);
    default: return playParticle("smokeDecent", place);
  }
}

// Hero bosses and mercenaries become visible only when they can be hit. A flash of light comes just before.
void EventControledSpawning::lightArrivals(const Moment& moment) {
  constexpr float AHEAD = 0.3f;  // seconds; a player nearby takes the light as a warning
  std::erase_if(m_Arrivals, [&](const EventNPCSpawned& spawn) {
    const auto* boss = moment.now.get<::HeroBoss>(spawn.entity);
    const auto* mercenary = moment.now.get<::SimpleNPC>(spawn.entity);
    const int left = boss ? boss->toSpawn : mercenary ? mercenary->toSpawn : 0;
    if (float(left) > AHEAD * float(moment.now.updateRate())) return false;
    const auto* live = moment.now.get<LiveData>(spawn.entity);
    const bool comes = live && (left > 0 || live->hp > 0);  // false: it was gone before it became visible
    if (comes) playParticle(boss ? "zombieboss-spawn" : "npc-spawn", toWorld(spawn.position, spawn.h));
    return true;
  });
}

void EventControledSpawning::OnVehicleSpawned(const Moment&, const EventVehicleSpawned& spawn) {
  const Vector3 place = toWorld(spawn.position, spawn.h);
  const Quaternion turn = turnOf(spawn.rotation);
  for (float across : {-0.5f, 0.5f})
    for (float along : {-2.f, 0.f, 2.f}) playParticle("npc-spawn", place + turn * Vector3{across, 0, along});
}

void EventControledSpawning::OnTreasureLanded(const Moment&, const EventTreasureLanded& treasure) {
  playParticle("DropSmoke", toWorld(treasure.position, treasure.h));
}

// Jumps of other players are predicted, and each new prediction may report the same jump again, a few ticks earlier or
// later. So a jump that follows another one too soon isn't heard.
void EventControledSpawning::OnJumppadUsed(const Moment& moment, const EventJumppadUsed& jump, int32_t tick) {
  constexpr float SHORTEST_JUMP = 0.6f;  // seconds
  const auto [last, isFirst] = m_Jumps.try_emplace(jump.character.index, tick);
  const int way = std::abs(tick - std::exchange(last->second, tick));
  if (!isFirst && float(way) < SHORTEST_JUMP * float(moment.now.updateRate())) return;
  const Circle& pad = mapData(moment.now).jumpPads.at(jump.jumpPadId);
  m_Resources->PlaySound(toWorld(pad.center, pad.hDown), "JumppadSound");
}

void EventControledSpawning::OnAmbushStart(const Moment&, const EventAmbushStart&) {
  m_Resources->PlaySound(m_PlayerCamera->position(), "ZombieAmbushNow");
  m_PlayerCamera->SmallCameraShake(0.75f);
}

// --- Items and upgrades

void EventControledSpawning::OnItemDisassembled(const Moment& moment, const EventItemDisassembled& item) {
  const Vector3 place = toWorld(item.position, item.h);
  if (!IsWithinViewLimit(place)) return;
  m_Resources->PlaySound(place, IsLocalOrSpectated(item.byPlayer)              ? "Scrapped-you"
                                : IsSameTeamAsSpectated(moment, item.byPlayer) ? "Scrapped-ally"
                                                                               : "Scrapped-enemy");
}

void EventControledSpawning::OnCanNotTakeItem(const Moment&, const EventCanNotTakeItem& refused) {
  auto* item = dynamic_cast<SimpleItemToTake*>(m_View->GetByEntityRef(refused.item));
  if (item && IsLocalOrSpectated(refused.player) && item->BlickCannotTake())
    m_Resources->PlaySound(item->GetPosition(), "CanNotTake");
}

void EventControledSpawning::OnWeaponChanged(const Moment& moment, const EventWeaponChanged& change) {
  if (!change.forPlayer.valid()) return;
  const EntityRef hero = moment.now.Global().playerHolders[change.forPlayer].character;
  const auto* transform = moment.now.get<Transform2D>(hero);
  const auto* vertical = moment.now.get<TransformVertical>(hero);
  if (!transform || !vertical) return;
  const Vector3 place = toWorld(transform->Position, vertical->Position);
  if (change.isLevelUp) {
    if (IsLocalOrSpectated(change.forPlayer)) tellLevelUp();
    playParticle("weapon-lvl-up", place);
  }
  if (change.picked >= 0) playParticle("weapon-upgraded", place);
}

// Waits a moment: a new level mostly comes from a kill, and the player should read about the kill first.
void EventControledSpawning::tellLevelUp() {
  constexpr float AFTER = 1.3f;  // seconds
  m_LevelUp.kill();
  m_LevelUp = delayedCall(this, AFTER,
                          [this] { ShowIngameText(m_Localization->Localize("ID_HasLeveledUp"), IngameText::levelUp); });
}

void EventControledSpawning::OnAddAmmo(const Moment&, const EventAmmoAdded& ammo) {
  if (ammo.filledEntity != m_PlayerCamera->showedFor) return;
  ShowIngameText(m_Localization->LocalizeFormat("ID_Add_Ammo", ammo.amount), IngameText::common);
}

void EventControledSpawning::OnPlaySound(const Moment&, const EventPlaySound& sound) {
  m_Resources->PlaySound(toWorld(sound.pos, sound.h), nameOf(sound.sound));
}

// The sound of an ability has the ability's name. Abilities without such a sound are heard only by what they do.
void EventControledSpawning::OnUsedPlayerAbility(const Moment& moment, const EventUsedPlayerAbility& use) {
  using enum PlayerAbility;
  if (!use.player.valid()) return;  // a hero boss
  const EntityRef hero = moment.now.Global().playerHolders[use.player].character;
  const auto* manager = moment.now.get<PlayerAbilityManager>(hero);
  const SimObjectPooled* view = m_View->GetByEntityRef(hero);
  if (!manager || !view) return;
  const PlayerAbility ability = manager->playerAbility;
  // The simulation has its own event for the hammer's sound. The sounds "Drone" and "Minigun" aren't those of the
  // abilities, but of shots.
  if (ability == HammerTime || ability == Drone || ability == Minigun) return;
  m_Resources->PlaySound(view->GetPosition(), nameOf(ability));
}

// --- Healing and armour

// The player sees numbers for all healing and armour that his hero gets. For team mates, he sees only what they get
// from the healing field of his own hero.
template <class Event>
static bool concerns(const EventControledSpawning& effects, const Moment& moment, const Event& event) {
  if (!effects.IsWithinViewLimit(toWorld(event.position, event.hPos))) return false;
  if (effects.IsLocalOrSpectated(event.who)) return true;
  return event.source == HealType::ApexAbility && effects.IsSameTeamAsSpectated(moment, event.who) &&
         effects.IsLocalOrSpectated(event.originPlayer);
}

void EventControledSpawning::OnHealLives(const Moment& moment, const EventHealLives& heal) {
  if (heal.heal == 0 || !concerns(*this, moment, heal)) return;
  const EntityRef hero = moment.now.Global().playerHolders[heal.who].character;
  const Vector3 place = toWorld(heal.position, heal.hPos);
  // Small amounts, such as one for each hit, are added up like continuous healing, and shown as one sum.
  const bool isSmall = 50 * heal.heal < heal.max;
  if (!heal.isContinuous && !isSmall) return show({hero, place, heal.heal, heal.max}, false);
  if (auto sum = m_ContinuousHealing.add(hero, place, heal.heal, heal.max, Time::now())) show(*sum, false);
}

void EventControledSpawning::OnAddKevalr(const Moment& moment, const EventAddKevalr& kevlar) {
  if (!concerns(*this, moment, kevlar)) return;
  const EntityRef hero = moment.now.Global().playerHolders[kevlar.who].character;
  const Vector3 place = toWorld(kevlar.position, kevlar.hPos);
  if (!kevlar.isContinuous) return show({hero, place, kevlar.kevlar, kevlar.max}, true);
  if (auto sum = m_ContinuousKevlar.add(hero, place, kevlar.kevlar, kevlar.max, Time::now())) show(*sum, true);
}

void EventControledSpawning::show(const ContinuousAmounts::Sum& sum, bool isKevlar) {
  const Color color = IngameText::GetColorByType(isKevlar ? IngameText::kevlar : IngameText::heal);
  showNumber(sum.hero, m_Localization->LocalizeFormat(isKevlar ? "ID_Add_Kevlar" : "ID_Add_HP", sum.value),
             sum.place + ABOVE_PLACE, {sum.value == 0 ? color.withAlpha(0.75f) : color, 0.75f, int(sum.value)});
  if (isKevlar || 20 * sum.value < sum.max) return;
  m_Resources->PlaySound(m_PlayerCamera->position(), "Healed");
  if (SimObjectPooled* hero = m_View->GetByEntityRef(sum.hero))
    playParticle("Heal", hero->GetPosition(), {}, &hero->object());
}

void EventControledSpawning::onFrame() {
  for (const auto& sum : m_ContinuousHealing.takeFinished(Time::now())) show(sum, false);
  for (const auto& sum : m_ContinuousKevlar.takeFinished(Time::now())) show(sum, true);
}

}  // namespace QV::Game
