/*
 * Starts, cancels and ends hero abilities, and moves gadgets in and out of a player's slots.
 * DoAbility sends an index to the hero's ability, his vehicle, crafting or a gadget slot, and
 * returns an item only for the ability and the slots. Gadgets come in through AddGadget and leave
 * when used or thrown. The cooldowns are kept in the manager and block a new use while they are
 * above 0, so UpdateGadgetCooldowns has to run once per frame for the gadgets' timers to be right.
 */
#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/GadgetConfig.h"
#include "simulation/combat/Healing.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/ItemSpawning.h"
#include "simulation/combat/VehicleSystem.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/Signals.h"
#include "simulation/model/WorldComponents.h"

namespace {
EntityRef mountOf(const Frame& f, EntityRef character) {
  const PlayerCharacter* rider = f.get<PlayerCharacter>(character);
  return rider ? rider->mount : EntityRef{};
}

void healByAbility(Frame& f, const Hero& hero) {
  Fixed percent = assetOf<BoosterConfigs>(f).GetForPlayer(BoosterType::AbilityHeal, hero.player)[0];
  // This runs after the ability itself, so the hero is checked once more for being alive.
  if (percent <= 0 || !hero.alive()) return;
  // Rounded down before the boost: 5 percent of 250 hp is 12.
  auto amount = uint16_t((percent * hero.live.maxHP / 100).floor());
  HealLives(f, {.who = hero.character,
                .amount = f.ApplyHealBoost(amount, hero.player, hero.owner),
                .source = HealType::BoosterAbilityHeal,
                .origin = hero.owner,
                .spot = {hero.transform.Position, hero.vertical.Middle()}});
  hero.showBooster(f, BoosterType::AbilityHeal);
}

InterestItem useHeroAbility(Frame& f, Hero& hero) {
  PlayerAbilityManager& manager = hero.manager;
  EntityRef mount = mountOf(f, hero.character);
  if (!hero.player) return {};
  const HeroConfigBase& config = assetOf<HeroConfigs>(f).GetHeroConfig(*hero.player);
  // The cooldown starts together with the duration, so a second press during a running ability
  // lands here and ends it if it can be cancelled. A mounted hero can cancel in this way, but not
  // start.
  if (manager.playerAbilityTimer > 0 || mount) {
    if (PlayerAbilityManager::CanCancelAbility(manager.playerAbility) && manager.playerAbilityRemainingDuration > 0)
      manager.stopSoon();
    else
      f.logVerified("#ABILITY# try do playerability but can not cooldown {0}, mount {1}", manager.playerAbilityTimer,
                    mount);
    return {};
  }
  // The press goes to the ability that is already set, and this path starts neither duration nor
  // cooldown.
  if (PlayerAbilityManager::IsAbilityInteractable(manager.playerAbility)) {
    config.AbilityInteract(f, hero);
    return {};
  }
  // Both are set before DoAbility, so the ability finds them running and can still change them.
  manager.playerAbilityRemainingDuration = manager.playerAbilityDuration;
  manager.playerAbilityTimer = manager.playerAbilityCooldown;
  InterestItem made = config.DoAbility(f, hero);
  healByAbility(f, hero);
  return made;
}

// A cooldown belongs to a type of gadget, not to a slot: the next gadget of the same type has to wait for it.
InterestItem useSlot(Frame& f, Hero& hero, int index) {
  GadgetCommonData& slot = hero.manager.takenGadgets[size_t(index)];
  if (slot.gadgetType == GadgetType::NOABILITY) {
    f.logVerified("#ABILITY# try do ability on index {0} but don't have any - ERROR!!!", index);
    return {};
  }
  Fixed& timer = hero.manager.gadgetTimers[size_t(slot.gadgetType)];
  if (timer > 0) {
    f.logVerified("#ABILITY# try do ability {0} on index {1} but have cooldown {2}", slot.gadgetType, index, timer);
    return {};
  }
  // UseGadget receives the hero and with him this very slot, so it is given values from a copy.
  GadgetCommonData used = slot;
  InterestItem made = assetOf<GadgetConfigs>(f)[used.gadgetType].UseGadget(f, hero, used.quality);
  // The gadget is spent and the cooldown starts whatever UseGadget returns, even if no item was
  // made.
  timer = f.Config().commonAbilityCooldown;
  slot.gadgetType = GadgetType::NOABILITY;
  return made;
}
}  // namespace

InterestItem PlayerAbilityManager::DoAbility(Frame& f, EntityRef character, int index) {
  std::optional<Hero> hero = Hero::of(f, character);
  if (!hero || !hero->alive()) return {};
  if (index == HERO_ABILITY) return useHeroAbility(f, *hero);
  // While the player controls another entity, only the hero's ability above remains available.
  if (f.exists(controlledEntity)) return {};
  if (index == VEHICLE_SELF_DESTRUCT) {
    EntityRef mount = mountOf(f, character);
    if (Vehicle* car = f.get<Vehicle>(mount)) {
      car->isSelfExplode = true;
      VehicleSystem::AutodestructVehicle(f, mount);
    }
  } else if (index == CRAFTING) {
    // The owner is the index into the holders, so a character without a valid one can't craft.
    if (hero->owner.valid())
      ItemSpawning::CraftItem(f, f.Global().playerHolders[hero->owner], hero->transform, hero->vertical, hero->rng,
                              hero->live);
  } else if (index >= 0 && index < GADGET_SLOTS) {
    return useSlot(f, *hero, index);
  } else {
    f.logVerified("#ABILITY# do player ability with too high index {0} - ERROR!!!", index);
  }
  return {};
}

void PlayerAbilityManager::ThrowGadget(Frame& f, EntityRef character, int index) {
  std::optional<Hero> hero = Hero::of(f, character);
  RandomGenerator* own = f.get<RandomGenerator>(character);
  if (!hero || !hero->alive() || !own) return;
  if (index < 0 || index >= GADGET_SLOTS)
    return f.logVerified("#ABILITY# try throw ability with too high index {0} - ERROR!!!", index);
  GadgetCommonData& slot = takenGadgets[size_t(index)];
  if (slot.gadgetType == GadgetType::NOABILITY)
    return f.logVerified("#ABILITY# try throw player ability on index {0} but don't have any - ERROR!!!", index);
  // The signal has to come before the slot is cleared, as it passes on the type and quality. The
  // cooldown of the type is left as it is.
  f.signal(&ISignalOnThrowGadget::OnThrowGadget, slot.gadgetType, slot.quality, own, hero->transform.Position,
           hero->vertical.Position, hero->transform.Up());
  // The aimer goes with the grenade: AddGadget adds it when a grenade takes a slot.
  if (slot.gadgetType == GadgetType::Grenade) f.remove<GrenadeAimer>(character);
  slot = {};
}

// A second gadget of a type makes the first one better. The caller has checked that there is a slot for the gadget.
void PlayerAbilityManager::AddGadget(Frame& f, EntityRef who, GadgetType gadget, int8_t quality) {
  if (int same = GadgetIndex(gadget); same >= 0) {
    GadgetCommonData& slot = takenGadgets[size_t(same)];
    // Qualities add up to the limit: 2 and 3 with a limit of 4 give 4. Two gadgets have become
    // one, so one is reported as free.
    slot.quality = int8_t(std::min<int>(slot.quality + quality, f.Config().maxGadgetQuality));
    return f.signal(&ISignalOnGadgetItemFree::OnGadgetItemFree, gadget);
  }
  int empty = GadgetIndex(GadgetType::NOABILITY);
  if (empty < 0) return;
  takenGadgets[size_t(empty)] = {gadget, quality};
  if (gadget == GadgetType::Grenade) f.add<GrenadeAimer>(who, {.range = f.Config().grenadeAimRadius});
}

// Asked for NOABILITY, it finds the first empty slot; AddGadget relies on this.
int PlayerAbilityManager::GadgetIndex(GadgetType gadget) const {
  for (int slot = 0; slot < GADGET_SLOTS; slot++)
    if (takenGadgets[size_t(slot)].gadgetType == gadget) return slot;
  return -1;
}

// Only reports the gadgets and leaves the slots filled, so a second call would report them again.
void PlayerAbilityManager::ReturnTakenGadget(Frame& f) const {
  for (const GadgetCommonData& slot : takenGadgets)
    if (slot.gadgetType != GadgetType::NOABILITY) f.signal(&ISignalOnGadgetItemFree::OnGadgetItemFree, slot.gadgetType);
}

void PlayerAbilityManager::UpdateGadgetCooldowns(const Frame& f) {
  for (Fixed& timer : gadgetTimers)
    if (timer > 0) timer -= f.DeltaTime();
}

void PlayerAbilityManager::ReportEntityDestroyed(const Frame& f) {
  // With a counter of 3, the third report ends the ability. At most one frame of its duration is
  // left, and a shorter rest stays as it is.
  playerAbilityCustomCounter -= 1;
  if (playerAbilityCustomCounter <= 0)
    playerAbilityRemainingDuration = fixed::min(playerAbilityRemainingDuration, f.DeltaTime());
}

void PlayerAbilityManager::ForceStopAbility(Frame& f, EntityRef character, PlayerAbility ability) {
  auto* manager = f.get<PlayerAbilityManager>(character);
  // Does nothing if a different ability is active, so callers needn't check first.
  if (manager && manager->HaveActive(ability)) manager->stopSoon();
}

bool PlayerAbilityManager::CanCancelAbility(PlayerAbility ability) {
  using enum PlayerAbility;
  // For all other abilities, a press during the cooldown is only logged.
  return ability == SelfTransform || ability == Minigun || ability == MakeItRain || ability == Wunderwaffe ||
         ability == WraithDrone;
}
