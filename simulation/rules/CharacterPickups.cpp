// What a character does with an item that it took.

#include "simulation/combat/AbilityController.h"
#include "simulation/combat/Healing.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/ItemSpawning.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/rules/PlayerCharacterSystem.h"
#include "simulation/rules/PlunderSystem.h"
#include "simulation/rules/ScavengeHunt.h"

namespace {
// For common items, quality is an amount: 5 scraps and an item of quality 3 make 8.
void addCommonItem(Frame& f, PlayerRef player, CommonItemType type, int quality, EntityRef item) {
  PlayerHolder& holder = f.Global().playerHolders[player];
  switch (type) {
    case CommonItemType::Scrap: holder.scraps = uint16_t(holder.scraps + quality); break;
    case CommonItemType::Coin: PlunderSystem::ProcessTakenCoin(f, player, quality, item); break;
    case CommonItemType::ScavengeToken: ScavengeHunt::ProcessTaken(f, player, quality); break;
    case CommonItemType::HeroToken: holder.collectedHotw = uint16_t(holder.collectedHotw + quality); break;
  }
  // Runs for whichever type was taken, so a new case above needs no call of its own.
  ItemSpawning::forget(f, type);
}

// Uses a medkit or kevlar that the hero needs now. False when the gadget goes into a slot.
bool useAtOnce(Frame& f, const Hero& hero, GadgetType gadget, int8_t quality) {
  // Shared by both branches, so kevlar is also reported with HealType::Medkit as its source. Each
  // branch fills in only the amount.
  Heal heal{.who = hero.character,
            .source = HealType::Medkit,
            .origin = hero.owner,
            .spot = {hero.transform.Position, hero.vertical.Middle()}};
  // Kevlar at its maximum falls through to false. So does a medkit at full hp or at 0 hp, and
  // OnTakeItem() then hands the gadget to AddGadget().
  if (gadget == GadgetType::Kevlar && hero.live.kevlar < hero.live.maxKevlar) {
    heal.amount = AbilityController::RecomputeKevlarByQuality(f, hero, quality);
    AddKevlar(f, heal);
    assetOf<HeroConfigs>(f).GetHeroConfig(hero.player).onKevlar(f, hero);
  } else if (gadget == GadgetType::Medkit && hero.live.hp && hero.live.hp < hero.live.maxHP) {
    // The heal boost applies to medkits only; the kevlar amount above goes without it.
    heal.amount =
        f.ApplyHealBoost(AbilityController::RecomputeMedkidByQuality(f, hero, quality), hero.player, hero.owner);
    HealLives(f, heal);
  } else {
    return false;
  }
  // Sent only for a gadget consumed on the spot, not for one that goes to a slot.
  f.signal(&ISignalOnGadgetItemFree::OnGadgetItemFree, gadget);
  return true;
}
}  // namespace

void PlayerCharacterSystem::OnTakeItem(Frame& f, EntityRef itemRef, TakeableItem*, TakeableItemData* itemData, Vec2 pos,
                                       Fixed h, EntityRef character, Place place, LiveData* live) {
  std::optional<Hero> hero = Hero::of(f, character);
  // Without a hero or a valid owner nothing is applied and no event is raised.
  if (!hero || !live->myOwner.valid()) return;
  if (const GadgetType* gadget = itemData->gadget()) {
    int8_t quality = assetOf<HeroConfigs>(f).GetHeroConfig(hero->player).onGadgetTaken(f, *hero, itemData->quality);
    // The cap comes after the hero's hook, so a hero can't lift the quality above
    // maxGadgetQuality.
    quality = std::min(quality, f.Config().maxGadgetQuality);
    // The offset goes onto the item's own quality, not the hero's adjusted one. It must be added
    // before EventItemTaken copies the data, or listeners couldn't tell a used gadget from a
    // stored one.
    if (useAtOnce(f, *hero, *gadget, quality))
      itemData->quality = int8_t(itemData->quality + TakeableItemData::USED_AT_ONCE);
    else hero->manager.AddGadget(f, character, *gadget, quality);
  } else if (const CommonItemType* common = itemData->common()) {
    addCommonItem(f, live->myOwner, *common, itemData->quality, itemRef);
  }
  f.raise(EventItemTaken{.itemData = *itemData,
                         .position = pos,
                         .y = h,
                         .hPos = place.vertical->Middle(),
                         .byPlayer = live->myOwner,
                         .character = character});
}
