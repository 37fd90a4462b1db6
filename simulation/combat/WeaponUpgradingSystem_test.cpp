/*
 * Tests how experience, offers and picks work together in a small match with known rules. The
 * tests send the signals of deaths themselves instead of letting anyone fight, then look at
 * WeaponLeveling and at the raised events. The last one calls PickAndFillUpgrades directly, with a
 * weapon of its own.
 */
#include "simulation/combat/WeaponUpgradingSystem.h"

#include <doctest/doctest.h>

#include "simulation/combat/WeaponDefinition.h"
#include "simulation/combat/WeaponUpgradeDefinition.h"
#include "simulation/model/Events.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/TestMatch.h"

namespace {
// A match with one gun, which can take two levels of each upgrade, and with offers of every kind.
struct UpgradeMatch : TestMatch {
  // Owned by `assets`; moving the unique_ptr there leaves the object in place, so the pointer
  // stays good.
  WeaponUpgradeDefinition* rules;

  UpgradeMatch() {
    auto weapons = std::make_unique<WeaponDefinition>();
    weapons->Id = WeaponDefinition::ID;
    weapons->weaponAttacks.push_back(WeaponDefinition::createAttack(WeaponType::SMG));
    weapons->weaponAttacks[0]->maxUpgrades = {2, 2, 2, 2};
    assets.add(std::move(weapons));

    auto upgrades = std::make_unique<WeaponUpgradeDefinition>();
    rules = upgrades.get();
    rules->Id = WeaponUpgradeDefinition::ID;
    rules->xpToLevelUp = {10, 20, 30};
    // Gives the options 1 and 2 for Aim, 3 and 4 for Magazine, 5 and 6 for Damage.
    // `pointsToPercent` stays 0, so nothing shifts the weights and each offer is equally likely.
    for (WeaponUpgrade kind : {WeaponUpgrade::Aim, WeaponUpgrade::Magazine, WeaponUpgrade::Damage})
      for (int8_t levels : {1, 2}) rules->possibless.push_back({kind, levels, 100});
    rules->zombieXp = 12;
    rules->playerXp = 30;
    rules->autopickDelay = 5;
    assets.add(std::move(upgrades));
  }

  EntityRef character(int slot) {
    EntityRef entity = frame->create();
    frame->Global().playerHolders[slot].character = entity;
    frame->add<LiveData>(entity, {.hp = 100, .maxHP = 100, .myOwner = slot});
    frame->add<Weapon>(entity);
    // Comes last, because OnAdded reads the other two components to draw the first offers.
    frame->add<WeaponLeveling>(entity);
    return entity;
  }
};
}  // namespace

TEST_CASE("a kill levels the weapon, and its upgrade is picked by the player or after a while") {
  UpgradeMatch match;
  Frame& f = match.start<WeaponUpgradingSystem>();
  EntityRef hero = match.character(0);
  auto& leveling = f.need<WeaponLeveling>(hero);
  REQUIRE(leveling.toPick[0] != 0);
  REQUIRE(leveling.toPick[1] != 0);
  // Options count from 1, hence the -1; the two checks above make sure that it doesn't turn an
  // empty slot into a huge index.
  auto kindOf = [&](int offer) { return match.rules->possibless[size_t(leveling.toPick[size_t(offer)]) - 1].upgrade; };
  CHECK(kindOf(0) != kindOf(1));

  // The 12 points pay the 10 for the first level, and 2 remain.
  f.signal(&ISignalOnZombieDie::OnZombieDie, EntityRef{}, nullptr, Vec2{}, Place{}, 0, 0);
  CHECK(int(leveling.level) == 1);
  CHECK(leveling.xp == 2);
  CHECK(leveling.autoPickTimer == 5 * 60);
  CHECK(match.raised<EventWeaponChanged>().at(0).isLevelUp);

  // A copy, taken before the ticks, since the pick replaces the offers in `toPick`.
  auto offered = match.rules->possibless[size_t(leveling.toPick[0]) - 1];
  // The timer starts at 300, so the last of these ticks makes the pick.
  match.tick(5 * 60);
  CHECK(f.need<Weapon>(hero).level(offered.upgrade) == offered.value);
  CHECK(int(leveling.pickedLevel) == 1);
  CHECK(match.raised<EventWeaponChanged>().at(0).autopick);
}

TEST_CASE("whoever hurt a player shares the experience for him") {
  UpgradeMatch match;
  Frame& f = match.start<WeaponUpgradingSystem>();
  match.character(0);
  EntityRef victim = match.character(1);
  auto& assists = f.add<AssitingToKill>(victim);
  assists.AddAssist(f, 0, 100);
  assists.AddAssist(f, owner::ZOMBIES, 500);  // damage by zombies earns nobody anything
  assists.AddAssist(f, 1, 200);
  // The last argument makes player 1 the killer. He did 200 of the 300 damage himself, so he has a
  // share of the experience too, but OnPlayerCharacterDie gives him no assist, and one event
  // remains.
  f.signal(&ISignalOnPlayerCharacterDie::OnPlayerCharacterDie, victim, f.get<LiveData>(victim), Vec2{}, Place{}, 0, 1);
  // Player 0 did 100 of the 300 damage, so he gets 10 of the 30 points of experience.
  CHECK(int(f.need<WeaponLeveling>(f.Global().playerHolders[0].character).level) == 1);
  auto assisted = match.raised<EventAssisted>();
  REQUIRE(assisted.size() == 1);
  CHECK(assisted[0].who == PlayerRef(0));
}

TEST_CASE("upgrades beyond a weapon's limit are never offered; an empty offer still uses up its level") {
  UpgradeMatch match;
  Frame& f = match.start<WeaponUpgradingSystem>();
  EntityRef hero = match.character(0);
  auto& leveling = f.need<WeaponLeveling>(hero);
  // Damage has one level left below the limit of 2, so {Damage, 2} would reach 3 and drops out.
  // One candidate remains for two slots.
  Weapon full{.upgrades = {2, 2, 2, 1}};
  match.rules->PickAndFillUpgrades(f, 0, leveling, full, assetOf<WeaponDefinition>(f).GetWeaponAttack(0));
  CHECK(int(leveling.toPick[0]) == 5);  // 1 + the index of {Damage, 1} in `possibless`
  CHECK(int(leveling.toPick[1]) == 0);
}
