#pragma once
// JackO jumps away and leaves a grenade behind. Wounds make him faster.

#include "simulation/combat/FallingHelper.h"
#include "simulation/combat/GrenadeCreator.h"
#include "simulation/combat/Strike.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/RuntimeConfig.h"

ENUM(JackOPerks, uint8_t, DamageIncrease, TriggeredExplosion, BurningDamage, LandingGrenade, SpeedByExplosion,
     ExplosionArmor, ExplosionSpawn)

class JackOConfig final : public HeroConfigBase {
 public:
  static constexpr auto ABILITY = PlayerAbility::Jump;

  Fixed explodeTime;  // seconds
  Fixed explosionRadius;
  uint16_t damage = 0;
  uint8_t injuredLimit = 0;            // percent of his health below which he is faster
  std::vector<Fixed> burningDuration;  // perk BurningDamage: seconds, by its level
  Fixed burneExplosionRadiusFract;     // perk BurningDamage: radius of the fire, as part of explosionRadius
  Fixed speedUpDuration;               // perk SpeedByExplosion: seconds
  std::vector<uint16_t> trapDamage;    // perk ExplosionSpawn, by its level
  FIELDS(explodeTime, explosionRadius, damage, injuredLimit, burningDuration, burneExplosionRadiusFract,
         speedUpDuration, trapDamage)

  uint16_t GetGrenadeDamage(const Hero& hero) const {
    return hero.boostDamage(GetValueOrDefault(hero.perks(), JackOPerks::DamageIncrease, damage));
  }

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::DoAbility(f, hero);
    if (auto* fall = f.get<FallData>(hero.character); fall && f.has<Body2D>(hero.character))
      fall->fallSpeed = -f.Config().jumpFallSpeed;  // a negative speed throws him up
    GrenadeCreator::CreateJumpGrenade(f, hero, *this);
    // The random number is drawn even if he hasn't got the perk.
    if (f.RNG().nextInt(0, 100) < GetPerkBoost(hero.perks(), JackOPerks::LandingGrenade))
      FallingHelper::AddLandEffect(f, hero.character, FallEndEffects::LandGrenadePerk);
    return {};
  }

  void onLandEffect(Frame& f, Hero& hero) const override { GrenadeCreator::CreateJumpGrenade(f, hero, *this); }

  // A bot jumps to get away from its enemy.
  bool BotCanAbility(Frame&, const BotView& bot) const override {
    return bot.bot.validMainTarget && 2 * bot.strength() < bot.live.maxHP;
  }

  void onSpawn(Frame& f, EntityRef character, const RuntimePlayer& player, int maxHp, int damageBoost) const override {
    int level = player.perks.HavePerk(JackOPerks::ExplosionSpawn);
    if (level == 0) return;
    Fixed limit = GetPerkBoostForLevel(JackOPerks::ExplosionSpawn, level) * maxHp / 100;
    f.add<HitCraftTrap>(character, {.damageType = DamageType::Any,
                                    .limit = uint16_t(limit.floor()),
                                    .trapDamage = uint16_t(forLevel(trapDamage, level) * damageBoost / 100)});
  }
  Fixed speedFactor(const Frame&, const Hero& hero, bool) const override {
    return hero.live.hp * 100 < injuredLimit * hero.live.maxHP ? hero.entry().passiveAbilityBoost : Fixed(1);
  }

  void onHurt(Strike& s) const override {
    if (s.hit.type != DamageType::Explosion) return;
    const HeroPerks& perks = s.victim->perks;
    s.takePercent(GetPerkBoost(perks, JackOPerks::ExplosionArmor));
    if (Fixed speedUp = GetPerkBoost(perks, JackOPerks::SpeedByExplosion); speedUp > 0)
      SpeedUp::AddSpeedup(s.f, s.hit.target, uint8_t(speedUp.floor()), s.f.frames(speedUpDuration),
                          SpeedUpSource::JackOPerk);
  }
};
