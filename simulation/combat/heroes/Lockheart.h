/*
 * Raises the running speed for the time of the ability and, with perk Tracking, lays a trail of
 * burning ground. The trail is a component on the character, added at the start and taken away at
 * the stop. Kills can prolong the ability while it still runs. The other perks act through
 * separate hooks for spawning, shooting speed and loot.
 */
#pragma once
// Lockheart runs, and the ground burns behind him.

#include "simulation/combat/HeroConfig.h"
#include "simulation/combat/Strike.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/model/AreaComponents.h"

ENUM(LockheartPerks, uint8_t, ExtendedCollecting, KillProlong, Tracking, ShootingSpeedUp, KillDropItem,
     ShootingIgnoreBullets)

class LockheartConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::SpeedUp;

  Fixed speedMult;
  Fixed trackingPathDuration;                 // perk Tracking: seconds
  std::vector<Fixed> prolongedDurationLimit;  // perk KillProlong: longest duration in seconds, by its level
  FIELDS(speedMult, trackingPathDuration, prolongedDurationLimit)

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::DoAbility(f, hero);
    // The perk's boost is the trail's damage, and 0 means that no trail is laid.
    if (Fixed damage = GetPerkBoost(hero.perks(), LockheartPerks::Tracking); damage > 0) {
      auto& trail = f.add<DamagePathSpawner>(hero.character, {.damageOriginCode = sourceCode::TRAIL,
                                                              .damageType = DamageType::Burning,
                                                              .damage = hero.boostDamageTick(damage),
                                                              .pathDuration = f.frames(trackingPathDuration)});
      // The trail begins at his present place and height, so its first stretch is measured from
      // here.
      trail.modeData.distance() = {.lastH = hero.vertical.Position, .lastPos = hero.transform.Position};
    }
    hero.PlaySound(f, CommonSounds::SpeedUpStarted);
    return {};
  }

  void StopAbility(Frame& f, Hero& hero) const override {
    f.remove<DamageReduction>(hero.character);
    // Without this he would go on laying fire after the ability has ended.
    f.remove<DamagePathSpawner>(hero.character);
  }

  // With a maximum of 100, a bot runs at a strength of 49 but not at 50.
  bool BotCanAbility(Frame&, const BotView& bot) const override { return 2 * bot.strength() < bot.live.maxHP; }
  bool CanHeroBossAbility(Frame& f, EntityRef boss) const override { return isBossTargetWithin(f, boss, 30); }

  void onSpawn(Frame& f, EntityRef character, const RuntimePlayer& player, int, int) const override {
    if (Fixed chance = GetPerkBoost(player.perks, LockheartPerks::ShootingIgnoreBullets); chance > 0)
      f.add<BulletIgnore>(character, {.chance = uint8_t(chance.floor()), .byAbility = ABILITY});
  }
  Fixed speedFactor(const Frame&, const Hero& hero, bool fires) const override {
    // A boost of 20 gives a factor of 1.2 while he fires. Otherwise the perk changes nothing.
    return fires ? 1 + GetPerkBoost(hero.perks(), LockheartPerks::ShootingSpeedUp) / 100 : Fixed(1);
  }
  Fixed abilitySpeedFactor(const Hero&) const override { return speedMult; }
  void onShot(const Frame&, const WeaponAttack&, Shot& shot) const override {
    shot.penetrating = shot.player->passiveAbilityBoost < shot.rng.nextInt(0, 100);
  }
  // Perk KillProlong: each kill prolongs the ability.
  void onKill(Strike& s) const override {
    // This test has to stay first: the source is used as an index of playerHolders below, and the
    // attacker's perks are read, which needs a player as the killer.
    if (!s.byPlayer() || !(s.isCharacter || s.isZombie || s.isNpc)) return;
    EntityRef killer = s.f.Global().playerHolders[s.hit.source].character;
    auto* live = s.f.get<LiveData>(killer);
    auto* manager = s.f.get<PlayerAbilityManager>(killer);
    int level = s.attacker->perks.HavePerk(LockheartPerks::KillProlong);
    // A killer who is dead by now gains nothing, and a kill after the ability has run out can't
    // start it again.
    if (!live || live->hp == 0 || !manager || manager->playerAbilityRemainingDuration <= 0 || level == 0) return;
    // The level picks both the seconds added and the limit that goes with them.
    prolong(*manager, GetPerkBoostForLevel(LockheartPerks::KillProlong, level),
            forLevel(prolongedDurationLimit, level));
  }
  bool findsMore(Strike& s) const override {
    // A bigger boost leaves more rolls below it. A roll equal to the boost finds nothing more.
    return Fixed(s.roll()) < GetPerkBoost(s.attacker->perks, LockheartPerks::KillDropItem);
  }
};
