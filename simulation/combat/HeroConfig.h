#pragma once
// What makes a hero: his ability, his passive strength and his perks. Each hero is one file in heroes/, and there is
// one object of it for all who play him: what changes in a match lies in the character's components.
//
// A hero's perks are the table `levelData`: one row for each perk, with one value for each level of the perk. What a
// value means (seconds, percent, a count) depends on the hero.

#include <memory>
#include <vector>

#include "lockstep/physics/Transforms.h"
#include "lockstep/state/Assets.h"
#include "simulation/enums/HeroTypes.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/Events.h"
#include "simulation/model/Frame.h"
#include "simulation/model/InterestItem.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimePlayer.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/model/WeaponComponents.h"

struct BotDifficultyDefinition;
struct Bullet;
struct DamageArea;
struct Hit;
struct PlayerBot;
struct Shot;
struct Strike;
class WeaponAttack;

// A character on the field, as his ability and his gadgets see him.
struct Hero {
  EntityRef character;
  PlayerRef owner;
  LiveData& live;
  PlayerAbilityManager& manager;
  Transform2D& transform;
  TransformVertical& vertical;
  RandomSession& rng;
  const RuntimePlayer* player;  // null: the owner has no entry in the match

  // None when the entity lacks what a hero needs.
  static std::optional<Hero> of(Frame& f, EntityRef character);

  const RuntimePlayer& entry() const;  // *player; if that is null, an entry without any talents
  const HeroPerks& perks() const { return entry().perks; }
  bool alive() const { return live.hp > 0; }
  // The damage and the health of an ability, with what the gear adds.
  uint16_t boostDamage(Fixed damage) const { return boosted(damage, manager.damageBoost, 100); }
  uint16_t boostHp(Fixed hp) const { return boosted(hp, manager.hpBoost, 100); }
  // Fire, gas and healing areas take effect ten times a second, but the tables hold the effect per second. These two
  // return what each of the ten times does.
  uint16_t boostDamageTick(Fixed perSecond) const { return boosted(perSecond, manager.damageBoost, 1000); }
  uint16_t boostHealTick(Fixed perSecond) const { return boosted(perSecond, manager.hpBoost, 1000); }
  // boostGrenadeArea() adds the hero's own passive ability to a radius. boostByTeam() adds the passive abilities of his
  // team to a damage: of several heroes with the same ability, only the strongest counts.
  Fixed boostGrenadeArea(Fixed radius) const { return entry().ApplyGrenadeAreaBoost(radius); }
  uint16_t boostByTeam(const Frame& f, uint16_t damage, DamageType type, EntityTypes source) const {
    return f.ApplyDamageBoost(damage, type, source, player, owner, DamageSourceType::Other);
  }
  // The sound is heard, and the booster's sign seen, where the hero stands.
  void PlaySound(Frame& f, CommonSounds sound) const;
  void showBooster(Frame& f, BoosterType booster) const;

 private:
  static uint16_t boosted(Fixed value, int boost, int whole) {
    return uint16_t(std::clamp((value * boost / whole).floor(), 0, 0xffff));
  }
};

// What a bot sees when it asks itself whether to use an ability or a gadget.
struct BotView {
  EntityRef character;
  const PlayerBot& bot;
  const BotDifficultyDefinition& difficulty;
  const LiveData& live;
  bool isTargetableNear;
  bool isAliveNear;
  bool isReallyNear;
  bool isFriendlyNear;

  int strength() const { return live.hp + live.kevlar; }
  Fixed carefulBelow() const;  // a bot of its difficulty is careful while strength() is lower
  bool hasManyEnemies() const;
};

// The number of a perk. It can be made from the list of perks (an enum) of any hero.
struct Perk {
  uint8_t number;
  template <class E>
  requires std::is_enum_v<E>
  constexpr Perk(E perk) : number(uint8_t(perk)) {}
  constexpr explicit Perk(int number) : number(uint8_t(number)) {}
};

// A value that a hero's table has for each level of a perk. Levels count from 1; beyond the table its last value holds.
template <class T> T forLevel(const std::vector<T>& values, int level) {
  return level < 1 || values.empty() ? T{} : values[std::min(size_t(level), values.size()) - 1];
}

// How a hero's perks change a gadget that he uses.
struct GadgetTuning {
  Fixed reach = 1, delay = 1;            // factors of its reach and of the time until it works
  int hits = 4;                          // of an electric trap, until it is used up
  int more = 0;                          // electric traps beside the first one: 0 to 3
  Fixed speedPercent = 100, longer = 0;  // a spiderling's speed, and how many seconds longer it lives
  int healPercent = 0;                   // the hero heals by so many percent of the gadget's damage
};

// Lightning jumps from one enemy to the next.
struct Lightning {
  int jumps = 4;
  int keepPercent = 50;  // of the damage, from one strike to the next
  Fixed range = 10;
  Fixed speed = 25;  // units per second
};

class HeroConfigBase {
 public:
  Fixed abilityCooldown = 25;       // seconds
  std::vector<Fixed> passiveBoost;  // strength of the passive ability by its level
  std::vector<std::vector<Fixed>> levelData;
  uint16_t baseHp = 2000;
  uint16_t baseKevlar = 1000;
  FIELDS(abilityCooldown, passiveBoost, levelData, baseHp, baseKevlar)

  virtual ~HeroConfigBase() = default;

  // The player uses the ability: its cooldown and its duration have just been started. Returns what a bot that used
  // it should attend to, such as its turret.
  virtual InterestItem DoAbility(Frame& f, Hero& hero) const;
  virtual void StopAbility(Frame&, Hero&) const {}  // its duration has run out, or the character leaves play
  virtual void UpdatePlayerAbility(Frame& f, Hero& hero) const;  // once a frame: counts cooldown and duration down
  virtual void AbilityInteract(Frame&, Hero&) const {}           // in place of DoAbility, for abilities that always run
  virtual bool BotCanAbility(Frame&, const BotView&) const { return false; }
  virtual bool CanHeroBossAbility(Frame& f, EntityRef boss) const;         // whether the boss should use it now
  virtual Fixed GetAbilityDuration(const HeroPerks&) const { return -1; }  // seconds; below 0: it is over at once

  // Rules call the following functions when something happens to the hero in a fight. Most heroes leave them empty.
  virtual void onSpawn(Frame&, EntityRef, const RuntimePlayer&, int /*maxHp*/, int /*damageBoost*/) const {}
  virtual void onHurt(Strike&) const {}                            // he is hit: his perks may still reduce the damage
  virtual void onWounded(Strike&, PlayerAbilityManager&) const {}  // he has lost hit points
  virtual void onKill(Strike&) const {}
  virtual bool findsMore(Strike&) const { return false; }  // whether the victim that he killed drops one more item
  // Somebody, perhaps the hero himself, stands in an area that the hero has made.
  virtual void onArea(Frame&, const DamageArea&, EntityRef, bool /*isEnemy*/, const RuntimePlayer&) const {}
  virtual void onSafeTrap(Frame&, EntityRef, const HeroPerks&) const {}  // he runs over a friend's electric trap

  // Called for the hero and for each thing that he has placed: when it is shot at, and when it disappears.
  virtual void onShotAt(Frame&, const Bullet&, const Hit&, PlayerRef /*hero*/, const HeroPerks&) const {}
  virtual void onGone(Frame&, EntityRef, const HeroPerks&) const {}
  virtual uint8_t tauntSlowsBy(const HeroPerks&) const { return 0; }  // percent, for enemies at his taunt station

  // Called in each frame in which the hero wants to shoot.
  virtual void onTrigger(const Frame&, EntityRef, const RuntimePlayer&, const WeaponAttack&, Shooter&) const {}
  virtual void tuneRange(const WeaponAttack&, const HeroPerks&, Fixed& /*units*/, Fixed& /*factor*/) const {}
  virtual int pellets(const WeaponAttack&, const HeroPerks&, int usual) const { return usual; }  // of a shotgun's shot
  virtual void onShot(const Frame&, const WeaponAttack&, Shot&) const {}  // before it leaves his weapon
  virtual void onHit(Strike&, const Bullet&) const {}                     // his own shot hit something
  virtual Lightning lightningOf(const HeroPerks&) const { return {}; }    // how lightning from his weapon jumps
  // His lightning has struck its first enemy.
  virtual void onLightning(Frame&, const Bullet&, EntityRef, const HeroPerks&) const {}
  virtual void onReloaded(Frame&, EntityRef, const HeroPerks&) const {}

  virtual Fixed speedFactor(const Frame&, const Hero&, bool /*fires*/) const { return 1; }
  // The factor of his speed while his ability makes him run, or while he holds the ability's gun.
  virtual Fixed abilitySpeedFactor(const Hero&) const { return 1; }
  virtual bool aimsAbility() const { return true; }  // the gun of his ability aims by itself
  virtual void onRunInto(Frame&, Hero&) const {}     // his charge meets somebody whom it can't pass
  virtual void onLandEffect(Frame&, Hero&) const {}  // he lands after a jump that has an effect at its end
  virtual void onDash(Hero&) const {}
  virtual void onDashing(Frame&, const Hero&) const {}            // in each frame of a dash
  virtual bool mayDashAgain(const Hero&) const { return false; }  // as soon as a dash ends
  virtual Fixed dashDuration(const HeroPerks&, Fixed seconds) const { return seconds; }
  // A hero begins to heal by himself when nobody has hurt him for a while. Returns how long this hero must wait, in
  // percent of the usual time; 0 stands for the usual time.
  virtual Fixed restPercent(const Frame&, EntityRef, const HeroPerks&) const { return 0; }
  // How much the hero heals while he is in a fight, in percent of the usual healing.
  virtual int healsInFight(const RuntimePlayer&, const PlayerAbilityManager&) const { return 0; }

  // Whether he takes items by just passing them, without the usual wait.
  virtual bool takesInstantly(Frame&, EntityRef, const HeroPerks&) const { return false; }
  virtual Fixed gadgetTakeSpeed(const HeroPerks&) const { return 0; }  // a factor; 0: the usual speed
  virtual void onGadgetUsed(Frame&, const Hero&) const {}              // a gadget of any kind
  virtual int8_t onGadgetTaken(Frame&, const Hero&, int8_t quality) const { return quality; }
  virtual void onKevlar(Frame&, const Hero&) const {}  // he has put on new armour
  virtual GadgetTuning tune(GadgetType, const HeroPerks&) const { return {}; }
  virtual Fixed gadgetLife(const HeroPerks&, Fixed life) const { return life; }
  // Called for each grenade, mine, spiderling or turret that the hero has made by a gadget, not for other gadgets.
  virtual void onGadget(Frame&, const Hero&, GadgetType, EntityRef) const {}

  // For abilities that change the hero himself: `bits` are the reasons why others can't aim at him meanwhile.
  static void StartStateSwitchAbility(Frame& f, Hero& hero, DenyAimIndicators bits);
  static void StopStateSwitchAbility(Frame& f, const Hero& hero, DenyAimIndicators bits);

  // For abilities that are charged by fighting: once the hero has had peace for as long as his passive ability says, he
  // loses `speed` seconds of the charge in each second.
  static void loseRage(const Frame& f, Hero& hero, Fixed speed);

  static bool isBossTargetWithin(Frame& f, EntityRef boss, Fixed distance);

  // The value of a perk at the level that the player has. For a perk that he hasn't taken, GetPerkBoost returns 0,
  // GetPerkBoostOr1 returns 1, and GetValueOrDefault returns `otherwise`.
  Fixed GetPerkBoost(const HeroPerks& perks, Perk perk) const {
    return GetPerkBoostForLevel(perk, perks.HavePerk(perk.number));
  }
  Fixed GetPerkBoostOr1(const HeroPerks& perks, Perk perk) const { return GetValueOrDefault(perks, perk, Fixed(1)); }
  Fixed GetValueOrDefault(const HeroPerks& perks, Perk perk, Fixed otherwise) const;
  uint16_t GetValueOrDefault(const HeroPerks& perks, Perk perk, int otherwise) const;  // the value without its fraction
  Fixed GetPerkBoostForLevel(Perk perk, int level) const;
  Fixed GetMaxPerkBoost(Perk perk) const;

  void SetLevelData(std::vector<Fixed> data, size_t perk);

 protected:
  static int8_t mayImprove(const Hero& hero, int8_t quality, Fixed chance) {
    return int8_t(quality + (chance > 0 && chance > hero.rng.nextInt(0, 100)));
  }
};

// A hero whose ability lasts.
class HeroConfigWithDuration : public HeroConfigBase {
 public:
  Fixed abilityDuration;  // seconds
  FIELDS(abilityDuration)
  Fixed GetAbilityDuration(const HeroPerks&) const override { return abilityDuration; }

 protected:
  // Makes the ability last longer, now and in its later uses.
  static void prolong(PlayerAbilityManager& manager, Fixed seconds, Fixed longest) {
    const Fixed before = manager.playerAbilityDuration;
    manager.playerAbilityDuration = fixed::min(before + seconds, longest);
    if (!manager.stopsSoon())  // an ability that is over, or about to end, gets no more time
      manager.playerAbilityRemainingDuration += fixed::max(0, manager.playerAbilityDuration - before);
  }
};
