/*
 * Applies medkits and vests to the hero who uses them. Both build a Heal with healOf, pass it on
 * to the healing code and then signal that the gadget item is free; bots wait until they lack
 * enough.
 */
#include "simulation/combat/gadgets/Supplies.h"

#include "simulation/combat/AbilityController.h"
#include "simulation/combat/Healing.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/Signals.h"

namespace {
Heal healOf(const Hero& hero, uint16_t amount) {
  return {.who = hero.character,
          .amount = amount,
          .source = HealType::Medkit,
          .origin = hero.owner,
          .spot = {hero.transform.Position, hero.vertical.Middle()}};
}
}  // namespace

InterestItem MedkitConfig::UseGadget(Frame& f, Hero& hero, int8_t quality) const {
  GadgetConfigBase::UseGadget(f, hero, quality);
  // A dead hero gets no health, yet the signal below is still sent.
  if (hero.alive())
    HealLives(f, healOf(hero, f.ApplyHealBoost(AbilityController::RecomputeMedkidByQuality(f, hero, quality),
                                               hero.player, hero.owner)));
  f.signal(&ISignalOnGadgetItemFree::OnGadgetItemFree, gadgetType);
  return {};
}

bool MedkitConfig::BotCanGadget(Frame& f, const BotView& bot) const {
  // With maxHP 1000 and medkitAddHp 300, a bot waits until it has 700 or less, so that the plain
  // amount fits whole.
  return bot.live.maxHP - f.Config().medkitAddHp >= bot.live.hp;
}

InterestItem KevlarConfig::UseGadget(Frame& f, Hero& hero, int8_t quality) const {
  GadgetConfigBase::UseGadget(f, hero, quality);
  AddKevlar(f, healOf(hero, AbilityController::RecomputeKevlarByQuality(f, hero, quality)));
  // The hero's own hook runs after the vest has been added.
  assetOf<HeroConfigs>(f).GetHeroConfig(hero.player).onKevlar(f, hero);
  f.signal(&ISignalOnGadgetItemFree::OnGadgetItemFree, gadgetType);
  return {};
}

bool KevlarConfig::BotCanGadget(Frame& f, const BotView& bot) const {
  return bot.live.maxKevlar - f.Config().kevlarAddKevlar >= bot.live.kevlar;
}
