/*
 * Checks the hero boss's life from the first spawn to his loot, on a small field with the battle
 * effect switched on. BossField sets up short waits and known loot numbers before it starts the
 * systems, and its helpers find, count and kill. The tests then tick through the waits: 60 frames
 * until he is created and another 60 until he lands, so he is there after 122 ticks.
 */
#include "simulation/rules/HeroBossSystem.h"

#include <doctest/doctest.h>

#include "simulation/ai/NpcField.h"
#include "simulation/combat/AutoaimSystem.h"
#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/ShootingSystem.h"
#include "simulation/combat/heroes/Leon.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/ItemComponents.h"
#include "simulation/model/WorldComponents.h"
#include "simulation/rules/PlayerCharacterSystem.h"

namespace {
// The configuration must be complete before start(), because HeroBossSystem plans the first spawn
// from it when it is initialised.
struct BossField : NpcField {
  explicit BossField(PlayerAbility ability = {}) {
    config.heroBossData.playerAbility = ability;
    for (auto& hero : heroes.bossConfigs) hero->abilityCooldown = 4;
    config.effect1 = BattleEffect::HeroBosses;
    config.heroBossSettings = {.oneTime = 1, .total = 2, .afterStartFrames = 60, .respawnFrames = 120};
    config.heroBossData.isHeroBoss = true;
    config.heroBossData.weaponIndex = weapons.weaponAttacks.back()->weaponIndex;
    config.maxSpeedup = config.maxSlowDown = 100;
    config.commonItemSpawnLimits = {300, 300, 300, 300};
    // The values from index 2 on are the loot: 2 tokens, 17 coins, 3 items, and 2 for the items'
    // quality.
    own<BattleEffectsConfig>().SetData(BattleEffect::HeroBosses, {0, 0, 2, 17, 3, 2});
    start<AutoaimSystem, PlayerCharacterSystem, HeroBossSystem, ShootingSystem>();
  }
  // Returns an empty reference while he is still landing, since his hp is zero until then.
  EntityRef boss() {
    for (auto [entity, boss, live] : frame->each<HeroBoss, LiveData>())
      if (live.hp > 0) return entity;
    return {};
  }
  int items(CommonItemType type) {
    int count = 0;
    for (auto [entity, item] : frame->each<TakeableItemData>()) count += item.common() && *item.common() == type;
    return count;
  }
  // Repeats the hit until he is dead, as one of 5000 may not be enough for his hp and kevlar.
  void kill(EntityRef entity) {
    while (frame->need<LiveData>(entity).hp > 0)
      DamageDealer::DealDamage(
          *frame, {.damage = 5000, .position = place(entity), .force = {0, 1}, .target = entity, .source = 0});
  }
};
}  // namespace

TEST_CASE("Hero bosses come one after the other") {
  BossField field;
  field.tick(120);
  CHECK(!field.boss());
  field.tick(2);
  EntityRef first = field.boss();
  REQUIRE(first);
  // Longer than the 180 frames a successor would need, so this shows that oneTime keeps a second
  // boss away while the first lives.
  field.tick(300);
  CHECK(field.boss() == first);
  field.kill(first);
  // 120 frames of respawnFrames and 60 of landing: the second boss is due just after this.
  field.tick(120 + 60);
  CHECK(!field.boss());
  field.tick(5);
  REQUIRE(field.boss());
  field.kill(field.boss());
  // total is 2, so no third boss comes, however long the wait.
  field.tick(600);
  CHECK(!field.boss());
}

TEST_CASE("A hero boss with a larger magazine comes with a full one") {
  constexpr uint8_t MAGAZINE = uint8_t(WeaponUpgrade::Magazine);
  BossField field;
  field.boosters.SetData(BoosterType::StartWithWeaponUpgrade, MAGAZINE, {std::vector<Fixed>{100}});
  field.config.heroBossData.boosters.AddBooster(BoosterType::StartWithWeaponUpgrade, MAGAZINE, 1);
  WeaponAttack& gun = *field.weapons.weaponAttacks.back();
  gun.ammoAddPerUpgrade = 6;
  field.tick(122);
  // One Magazine upgrade adds 6 to the base size, and the boss must land with the added rounds
  // loaded.
  CHECK(field.frame->need<Weapon>(field.boss()).ammo == gun.baseMagazineSize + 6);
}

TEST_CASE("A hero boss finds a player, circles him at the distance of its gun, and shoots") {
  BossField field;
  EntityRef hero = field.character(0, {0, 0});
  // Enough hp to outlive 900 frames of fire; a dead player would be no target at the end.
  field.frame->need<LiveData>(hero).hp = 60000;
  field.tick(122 + 900);
  EntityRef boss = field.boss();
  REQUIRE(boss);
  CHECK(field.frame->need<HeroBoss>(boss).targetEntity == hero);
  Fixed far = distance(field.place(boss), field.place(hero));
  CHECK(far > 3);
  CHECK(far < 11);
  CHECK(field.frame->need<LiveData>(hero).hp < 60000);
}

TEST_CASE("A hero boss sees nobody in smoke, unless it is his own") {
  // The two runs differ in the owner of the cloud alone.
  for (auto [smoker, isSeen] : {std::pair{PlayerRef(0), false}, {owner::HERO_BOSS, true}}) {
    BossField field;
    EntityRef hero = field.character(0, {0, 0});
    field.frame->need<LiveData>(hero).hp = 60000;
    field.frame->add<HideingCloud>(field.frame->create(), {.owner = smoker, .radius = 3});
    field.tick(122 + 120);
    REQUIRE(field.boss());
    CHECK((field.frame->need<HeroBoss>(field.boss()).targetEntity == hero) == isSeen);
  }
}

TEST_CASE("A dead hero boss leaves coins, or items, and tokens for everybody") {
  for (bool isPlunder : {true, false}) {
    BossField field;
    if (isPlunder) field.config.gameType = GameType::Plunder;
    field.tick(122);
    field.kill(field.boss());
    CHECK(field.items(CommonItemType::Coin) == (isPlunder ? 17 : 0));
    CHECK(field.items(CommonItemType::HeroToken) == 2);
  }
}

TEST_CASE("Whoever the hero boss is, he uses his ability") {
  for (int ability = 0; ability < memberCount<PlayerAbility>(); ability++) {
    CAPTURE(nameOf(PlayerAbility(ability)));
    using enum PlayerAbility;
    // These abilities are exempt from the check on the timer, but they still run the full time, so
    // errors they cause are found.
    bool isWonByFighting = PlayerAbility(ability) == HammerTime || PlayerAbility(ability) == Charge,
         isAlwaysOn = PlayerAbility(ability) == BioticField;
    BossField field{PlayerAbility(ability)};
    field.frame->need<LiveData>(field.character(0, {0, 0})).hp = 60000;
    // The cooldown is 4 and the timer starts at 2, so a timer above 2 shows that the ability was
    // used and its cooldown began anew.
    bool used = false;
    for (int i = 0; i < 1800; i++) {
      field.tick();
      auto* manager = field.frame->get<PlayerAbilityManager>(field.boss());
      // The boss starts with half of the cooldown.
      used |= manager && manager->playerAbilityTimer > manager->playerAbilityCooldown / 2;
    }
    CHECK((used || isWonByFighting || isAlwaysOn));
    CHECK(field.errors.empty());
    // Prints the errors themselves, as the check above tells only that there were some.
    for (const std::string& error : field.errors) MESSAGE(error);
  }
}

TEST_CASE("Leon kicks whom he charges into, as a boss without a booster for it, too") {
  BossField field{PlayerAbility::Charge};
  auto& leon = static_cast<LeonConfig&>(*field.heroes.bossConfigs[size_t(PlayerAbility::Charge)]);
  leon.abilityDuration = 2;
  leon.maxSpeed = 2;
  leon.accleration = 1;
  leon.hitDamage = 1000;
  // With harmless guns, the hp that the player loses must come from the charge.
  for (auto& gun : field.weapons.weaponAttacks) gun->baseDamage = 0;
  const EntityRef hero = field.character(0, {0, 0});
  field.frame->need<LiveData>(hero).hp = 60000;
  for (int i = 0; i < 1800; i++) {
    field.tick();
    // Keeps the ability ready, so he can charge again whenever he decides to.
    if (auto* manager = field.frame->get<PlayerAbilityManager>(field.boss())) manager->playerAbilityTimer = 0;
  }
  CHECK(field.frame->need<LiveData>(hero).hp < 60000);
}
