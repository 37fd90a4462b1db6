/*
 * Turns deaths into loot thrown over the ground. The handlers choose the number of items, the
 * table and the random generator; SpawnKillItems then serves zombies and mercenaries,
 * SpawnCrateItems both sizes of crate, and dead players have a loop of their own. Each throws its
 * items in a fan, passes the next direction to OverspawnThrowCheck, and the two helpers add coins
 * when the mode is plunder. All chance comes from generators in the frame, so the order of the
 * draws is part of the result.
 */
#include "simulation/rules/TakeableItemSignalSystem.h"

#include "simulation/ai/PickTargetHelpers.h"
#include "simulation/combat/ItemSpawning.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/rules/PlunderSystem.h"

namespace {
constexpr Fixed THROW_FORCE = 2, FAN_STEP = 0.5_fp, HALF_TURN = fixed::PI, FULL_TURN = fixed::TWO_PI;

// Indexes indexedCoinCount in the plunder settings, so the order here must match the order there.
enum IndexedCoins { SMALL_CRATE, BIG_CRATE };

void SpawnKillItems(Frame& f, EntityRef dead, Vec2 killDirection, Place place, int items, const ItemDropGroup& group,
                    int skin, int plunderCoins, PlayerRef source) {
  RandomSession& rng = f.RNG(dead);
  Vec2 base = ItemSpawning::directionOf(rng, killDirection);
  // Angles are in radians. Three items start one radian before the half turn and the last one
  // flies at the half turn, all shifted by the same random amount of up to 0.5.
  Fixed angle = rng.nextFixed(-0.5_fp, 0.5_fp) - (items - 1) * FAN_STEP + HALF_TURN;
  ItemThrow how{place.transform->Position, place.vertical->Position, base, THROW_FORCE, source};
  for (int i = 0; i < items; i++, angle += FAN_STEP) {
    int index = group.GetRandomItemIndex(rng, skin);
    how.direction = rotate(base, angle);
    // An index past the end means that the roll gave nothing. The angle moves on all the same, so
    // a gap stays in the fan.
    if (index < ItemSpawning::INDEX_COUNT) ItemSpawning::TryThrowIndexedItem(f, rng, index, how);
  }
  if (auto* plunder = f.Config().modeData.as<PlunderingGameModeConstants>())
    PlunderSystem::DropCoins(f, *plunder, rng, how.position, how.h, base, plunderCoins);
  how.direction = rotate(base, angle);
  ItemSpawning::OverspawnThrowCheck(f, rng, how);
}

// A crate's coins fly out on the side opposite to its items: a few in a narrow fan, many all around.
struct CoinFan {
  Fixed angle, step;
  explicit CoinFan(int coins) {
    // Must return before the step is worked out, as one coin would mean a division by zero.
    if (coins <= 1) return;
    bool narrow = coins <= 6;
    angle = narrow ? Fixed::fromRaw(-25735) : -HALF_TURN;
    // There is one gap fewer than there are coins: five coins share an eighth of a turn in four
    // gaps, nine share the full turn in eight gaps of 45 degrees.
    step = (narrow ? fixed::QUARTER_PI : FULL_TURN) / (coins - 1);
  }
};

// Throws the items, then the coins, and meanwhile looks for the best thing for the bot to fetch.
// The bot may be null, and then nothing is rated.
void SpawnCrateItems(Frame& f, RandomSession& rng, Vec2 killDirection, PlayerBot* bot, Place place, PlayerRef source,
                     const ItemDropChances& table, int baseItems, IndexedCoins crate) {
  Fixed turn = rng.nextFixed(-0.25_fp, 0.25_fp), fan;
  ItemThrow how{place.transform->Position, place.vertical->Position, killDirection, THROW_FORCE, source};
  EntityRef best;
  int bestRating = INT32_MIN;
  for (int i = 0; i < baseItems; i++) {
    int index = table.GetRandomItemIndex(rng);
    // Unlike after a kill, an empty roll leaves no gap, because the fan only moves on after a real
    // item.
    if (index >= ItemSpawning::INDEX_COUNT) continue;
    how.direction = rotate(killDirection, fan + turn);
    EntityRef item = ItemSpawning::TryThrowIndexedItem(f, rng, index, how);
    fan = ItemSpawning::nextInFan(fan, FAN_STEP);
    if (!bot || !item) continue;
    int rating = PickTargetHelpers::RateTakeableItem(f, *bot, f.need<TakeableItemData>(item),
                                                     f.Global().playerHolders[bot->holder]);
    // A negative rating is never chosen, and of equal ratings the first item stays.
    if (rating >= 0 && rating > bestRating) {
      bestRating = rating;
      best = item;
    }
  }
  how.direction = rotate(killDirection, fan + turn);
  ItemSpawning::OverspawnThrowCheck(f, rng, how);

  if (auto* plunder = f.Config().modeData.as<PlunderingGameModeConstants>()) {
    int coins = plunder->indexedCoinCount[crate];
    CoinFan coinFan(coins);
    for (int i = 0; i < coins; i++, coinFan.angle += coinFan.step) {
      how.direction = rotate(-killDirection, coinFan.angle);
      EntityRef coin = ItemSpawning::TryThrowIndexedItem(f, rng, ItemSpawning::indexOf(CommonItemType::Coin), how);
      // A coin beats an item rated 0 or no item at all, but not one rated 1 or more. Setting the
      // rating to 2 makes the first coin thrown the target and keeps the later ones from replacing
      // it.
      if (coin && bestRating < 1) {
        bestRating = 2;
        best = coin;
      }
    }
  }
  // If nothing suited the bot, it keeps the target that it had.
  if (bot && best) bot->targetEntity = best;
}

// Of a dead player's scraps, he keeps a third, a third falls around him, and the rest is lost.
void dropScraps(Frame& f, RandomSession& rng, ItemThrow how, PlayerHolder& holder) {
  if (!f.Config().CanCraft()) return;
  int scraps = holder.scraps;
  holder.scraps = uint16_t(scraps / 3);
  // Rounding favours the ground: of 11 scraps he keeps 3, 4 fall and 4 are lost; of 2 he keeps
  // none and 1 falls.
  for (int i = 0; i < (scraps + 1) / 3; i++) {
    how.force = rng.nextFixed(Fixed(1), Fixed(4));
    ItemSpawning::TryThrowIndexedItem(f, rng, ItemSpawning::indexOf(CommonItemType::Scrap), how);
  }
}
}  // namespace

// A gadget thrown out of its slot lies on the map again, whatever the limits say.
void TakeableItemSignalSystem::OnThrowGadget(Frame& f, GadgetType type, int8_t quality, RandomGenerator* rng, Vec2 pos,
                                             Fixed h, Vec2 forward) {
  ItemSpawning::forget(f, type);
  EntityRef item = ItemSpawning::TryCreateGadget(f, type, quality, pos, {}, true);
  // Up to 0.2 radians to either side. The generator is used without a check, so the caller must
  // pass one.
  Fixed turn = rng->RNG.nextFixed(-0.2_fp, 0.2_fp);
  ItemSpawning::SetItemThrown(f, rng->RNG, item, {pos, h, rotate(forward, turn), 6, {}});
}

void TakeableItemSignalSystem::OnGadgetItemFree(Frame& f, GadgetType gadget) { ItemSpawning::forget(f, gadget); }

void TakeableItemSignalSystem::OnPlayerCharacterDie(Frame& f, EntityRef entity, LiveData* liveData, Vec2 forceVector,
                                                    Place place, int moreItems, PlayerRef source) {
  // Once the game is over, a dead player drops nothing and keeps his scraps.
  if (f.Global().gameEnded) return;
  RandomSession& rng = f.RNG(entity);
  Vec2 base = ItemSpawning::towardsKiller(rng, forceVector);
  ItemThrow how{place.transform->Position, place.vertical->Position, base, THROW_FORCE, source};
  Fixed fan;
  for (int i = 0; i < moreItems + 2; i++) {
    int index =
        i == 0 ? ItemSpawning::indexOf(GadgetType::Kevlar) : f.Config().playerDropProbabilities.GetRandomItemIndex(rng);
    if (index >= ItemSpawning::INDEX_COUNT) continue;
    how.direction = rotate(base, fan);
    ItemSpawning::TryThrowIndexedItem(f, rng, index, how);
    fan = ItemSpawning::nextInFan(fan, FAN_STEP);
  }
  how.direction = rotate(base, fan);
  ItemSpawning::OverspawnThrowCheck(f, rng, how);
  how.direction = base;
  // A character without a valid owner has no holder whose scraps could be shared out.
  if (liveData->myOwner.valid()) dropScraps(f, rng, how, f.Global().playerHolders[liveData->myOwner]);
}

void TakeableItemSignalSystem::OnZombieDie(Frame& f, EntityRef entity, Zombie* zombie, Vec2 killDirection, Place place,
                                           int moreItems, PlayerRef source) {
  const auto& kinds = assetOf<NpcDefinitions>(f).zombies;
  // The battle effect counts as 0 or 1: with no extra items, a zombie throws one item, or two
  // under RichZombies.
  int items = moreItems + 1 + f.Config().IsBattleEffectActive(BattleEffect::RichZombies);
  SpawnKillItems(f, entity, killDirection, place, items, f.Config().zombieDrops, zombie->skin,
                 zombie->skin < kinds.size() ? kinds[zombie->skin].plunderDropCoins : 0, source);
}

void TakeableItemSignalSystem::OnNPCDie(Frame& f, EntityRef npc, Vec2 killDirection, Place place, int moreItems,
                                        PlayerRef source) {
  const auto& kinds = assetOf<NpcDefinitions>(f).definitions;
  const SimpleNPC* mercenary = f.get<SimpleNPC>(npc);
  // Without the component, the skin is set one past the last kind, so the check below gives no
  // coins instead of reading beyond the list.
  size_t skin = mercenary ? mercenary->skin : kinds.size();
  SpawnKillItems(f, npc, killDirection, place, moreItems + 1, f.Config().mercenaryDrops, int(skin),
                 skin < kinds.size() ? kinds[skin].plunderDropCoins : 0, source);
}

void TakeableItemSignalSystem::OnCrateDie(Frame& f, BonusCrate*, Vec2 killDirection, PlayerBot* bot, Place place,
                                          PlayerRef source) {
  // Big crates have a generator of their own in the global state, while small ones draw from the
  // frame's common one. Swapping them would change the results of everything else that draws from
  // either.
  SpawnCrateItems(f, f.Global().crateRNG, killDirection, bot, place, source, f.Config().bigCrateProbabilities,
                  f.Config().bigCrateItems, BIG_CRATE);
}

void TakeableItemSignalSystem::OnSmallCrateDie(Frame& f, SmallCrate*, Vec2 killDirection, PlayerBot* bot, Place place,
                                               PlayerRef source) {
  SpawnCrateItems(f, f.RNG(), killDirection, bot, place, source, f.Config().smallCrateProbabilities,
                  f.Config().smallCrateItems, SMALL_CRATE);
}
