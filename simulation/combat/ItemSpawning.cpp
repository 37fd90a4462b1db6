/*
 * Creates the items that lie on the field and sets them falling or flying. An item index counts
 * the common items first and the gadgets from GADGET_INDEX_BASE on; the indexed functions split
 * it, create the item through TryCreateCommonItem() or TryCreateGadget(), then give it height and
 * speed. Those two also count the items in play in the frame's global spawnerInfos. forget()
 * lowers these counters, and an item that leaves play without it goes on filling a place under its
 * limit. Functions that create an item return an empty EntityRef when none was made.
 */
#include "simulation/combat/ItemSpawning.h"

#include "lockstep/physics/Physics.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/Frame.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"

namespace ItemSpawning {
namespace {
// The counters are uint16_t, so they can never reach this value.
constexpr int32_t NO_LIMIT = INT32_MAX;
constexpr std::array<int32_t, 4> COMMON_LIMITS{300, NO_LIMIT, NO_LIMIT, NO_LIMIT};  // by CommonItemType

constexpr int gadgetLimit(GadgetType gadget) {
  return gadget == GadgetType::Medkit ? 50 : gadget == GadgetType::Kevlar ? 30 : 20;
}

const DynamicGameobjectDefinition& itemDefinition(const Frame& f) {
  return gameObject(f, "Resources/DB/takeable-items");
}

// The item has no height above the field and no speed yet: SetItemFall() or SetItemThrown() sets
// them afterwards. The counters aren't touched either, so the caller must have counted the item.
EntityRef CreateItemBase(Frame& f, Vec2 position, const TakeableItemData& data) {
  const DynamicGameobjectDefinition& definition = itemDefinition(f);
  EntityRef item = f.create();
  f.add<Transform2D>(item, {.Position = position});
  f.add<TransformVertical>(item, {.Height = definition.height});
  f.add<PooledAsset>(item, {PooledItem::TakeableCommonItem});
  f.add<Collider2D>(item, {.shape = definition.shape, .layer = Layers::FLYING_ITEM});
  f.add<Body2D>(item, {.mass = 0.1_fp});
  f.add<TakeableItem>(item, {.spawnFrame = f.Number});
  f.add<TakeableItemData>(item, data);
  return item;
}
}  // namespace

EntityRef TryCreateCommonItem(Frame& f, CommonItemType type, Vec2 position, int8_t quality) {
  // This is a reference, so raising it below changes the global counter itself.
  uint16_t& inPlay = f.Global().spawnerInfos.spawnedCommonItems[size_t(type)];
  if (inPlay >= COMMON_LIMITS[size_t(type)]) return {};
  inPlay++;
  TakeableItemData data{.itemType = ItemType::CommonItem, .quality = quality};
  data.data.commonItemType() = type;
  return CreateItemBase(f, position, data);
}

// `force` passes over the limit only; the gadget is still counted and may push the counter above
// the limit.
EntityRef TryCreateGadget(Frame& f, GadgetType gadget, int8_t quality, Vec2 position, PlayerRef spawner, bool force) {
  uint16_t& inPlay = f.Global().spawnerInfos.spawnedGadgets[size_t(gadget)];
  if (!force && inPlay >= gadgetLimit(gadget)) {
    f.logVerified("#ABILITY# try spawn gadget {0}, but there isn't any free", gadget);
    return {};
  }
  // The quality is worked out only after the limit check, because an improvement starts the
  // spawner's wait for the next one. A refused gadget must not cost him that.
  TakeableItemData data{.itemType = ItemType::Gadget,
                        .quality = RecomputeGadgetQuality(f, f.RNG(), quality, gadget, spawner)};
  data.data.gadgetType() = gadget;
  inPlay++;
  return CreateItemBase(f, position, data);
}

// Places the item 1 above the ground that the map finds for its position and `spawnH`.
void SetItemFall(Frame& f, EntityRef item, Fixed spawnH) {
  Vec2 position = f.need<Transform2D>(item).Position;
  f.need<TransformVertical>(item).Position =
      mapData(f).GetHeightForPosition(position, spawnH, itemDefinition(f).shape.radius()) + 1;
  f.need<TakeableItem>(item).ySpeed = 0.01_fp;
}

void SetItemThrown(Frame& f, RandomSession& rng, EntityRef item, const ItemThrow& how) {
  Fixed ground = mapData(f).GetHeightForPosition(how.position, how.h, itemDefinition(f).shape.radius());
  // Whichever is higher counts, so that an item thrown from below the ground's height doesn't
  // start inside it: with h 0 and ground 3 it starts at 4, with h 5 at 6.
  f.need<TransformVertical>(item).Position = fixed::max(how.h, ground) + 1;
  f.need<TakeableItem>(item).ySpeed = 2 + rng.nextFixed(0, 0.5_fp);
  // The direction isn't normalised, so its length scales the speed. With length 1 and a force of
  // 6, the speed lies between 6 and 8.
  f.need<Body2D>(item).velocity = how.direction * (how.force + rng.nextFixed(Fixed(0), Fixed(2)));
}

EntityRef TrySpawnIndexedItem(Frame& f, Vec2 position, Fixed baseH, int itemIndex, PlayerRef spawner) {
  if (itemIndex >= INDEX_COUNT) {
    f.logVerified("#SPAWNED# try spawn item with too high index - overflow {0}", itemIndex - INDEX_COUNT);
    return {};
  }
  EntityRef item = itemIndex < GADGET_INDEX_BASE
                       ? TryCreateCommonItem(f, CommonItemType(itemIndex), position, 1)
                       : TryCreateGadget(f, GadgetType(itemIndex - GADGET_INDEX_BASE), 1, position, spawner);
  // The limit may have refused the item, and SetItemFall() needs its components.
  if (item) SetItemFall(f, item, baseH);
  return item;
}

EntityRef TryThrowIndexedItem(Frame& f, RandomSession& rng, int itemIndex, const ItemThrow& how, int8_t quality) {
  if (itemIndex >= INDEX_COUNT) {
    f.logVerified("#SPAWNED# try spawn item with too high index - overflow {0}", itemIndex - INDEX_COUNT);
    return {};
  }
  EntityRef item =
      itemIndex < GADGET_INDEX_BASE
          ? TryCreateCommonItem(f, CommonItemType(itemIndex), how.position, quality)
          : TryCreateGadget(f, GadgetType(itemIndex - GADGET_INDEX_BASE), quality, how.position, how.spawner);
  if (item) SetItemThrown(f, rng, item, how);
  return item;
}

// An almost zero vector points nowhere, so a random direction replaces it. Any other vector is
// returned with its own length, and no random number is drawn for it.
Vec2 directionOf(RandomSession& rng, Vec2 killDirection) {
  return killDirection.sqrLength() <= Fixed::fromRaw(654) ? rotate(Vec2::up(), rng.nextFixed(Fixed(), fixed::TWO_PI))
                                                          : killDirection;
}

Vec2 towardsKiller(RandomSession& rng, Vec2 killDirection) {
  // Half a turn sends the item back against the kill direction, with a spread of half a radian,
  // about 29 degrees, to either side.
  Fixed turn = fixed::PI + rng.nextFixed(-0.5_fp, 0.5_fp);
  return rotate(directionOf(rng, killDirection), turn);
}

void throwCoinRings(Frame& f, RandomSession& rng, ItemThrow how, int coins) {
  int rings = coins < 9 ? 1 : 2, inRing = coins / rings;
  // The loop overwrites how.position for each coin, so the middle must be kept apart.
  Vec2 center = how.position;
  Fixed start = rng.nextFixed(Fixed(), fixed::TWO_PI);
  // The second ring gets what the first left over: 11 coins make rings of 5 and 6. With 0 coins
  // the loop doesn't start, which also avoids dividing by 0.
  for (int ring = 0; ring < rings && inRing > 0; ring++, inRing = coins - inRing) {
    for (int i = 0; i < inRing; i++) {
      how.direction = rotate(Vec2::up(), start + i * fixed::TWO_PI / inRing);
      how.position = center + how.direction / 2;
      // The inner ring draws a force from 1 to 4, the outer one from 3 to 8, so the outer coins
      // tend to fly farther.
      how.force = rng.nextFixed(Fixed(1 + 2 * ring), Fixed(4 + 4 * ring));
      TryThrowIndexedItem(f, rng, indexOf(CommonItemType::Coin), how);
    }
    // This is half the angle between two coins of the ring just thrown. After 5 coins, 72 degrees
    // apart, the next ring starts 36 degrees further on.
    start += fixed::PI / inRing;
  }
}

void AddForAllPlayers(Frame& f, EntityRef item) {
  // One bit stands for each player: 3 players give 7, and 16 give 65535, the most that the 16 bits
  // hold.
  f.add<MultiTakeItem>(item, {.forPlayers = uint16_t((1 << std::min(f.PlayerCount(), 16)) - 1)});
}

void forget(Frame& f, CommonItemType item) {
  uint16_t& inPlay = f.Global().spawnerInfos.spawnedCommonItems[size_t(item)];
  // Below 0 the unsigned counter would wrap to 65535, and a limited item could then no longer be
  // created.
  if (inPlay > 0) inPlay--;
}

void forget(Frame& f, GadgetType gadget) {
  if (gadget == GadgetType::NOABILITY) return;
  uint16_t& inPlay = f.Global().spawnerInfos.spawnedGadgets[size_t(gadget)];
  if (inPlay > 0) inPlay--;
}

// Only looks at the counters and reserves nothing. A common item for which the config has no limit
// is refused.
bool PassOverspawnCheck(const Frame& f, int itemIndex) {
  const TakeableSpawnerInfos& info = f.Global().spawnerInfos;
  if (itemIndex < GADGET_INDEX_BASE) {
    const auto& limits = f.Config().commonItemSpawnLimits;
    return size_t(itemIndex) < limits.size() && info.spawnedCommonItems[size_t(itemIndex)] < limits[size_t(itemIndex)];
  }
  // These bounds are lower than those of gadgetLimit(), 30 against 50 and 10 against 30. Spawners
  // that ask here thus leave room for items from elsewhere, such as crafted ones.
  if (itemIndex == indexOf(GadgetType::Medkit)) return info.spawnedGadgets[size_t(GadgetType::Medkit)] < 30;
  if (itemIndex == indexOf(GadgetType::Kevlar)) return info.spawnedGadgets[size_t(GadgetType::Kevlar)] < 10;
  return true;
}

int8_t RecomputeGadgetQuality(Frame& f, RandomSession& rng, int8_t originalQuality, GadgetType gadget,
                              PlayerRef owner) {
  if (!owner.valid()) return originalQuality;
  const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(owner);
  if (!player || player->betterGadgetChances[size_t(gadget)] == 0) return originalQuality;
  PlayerHolder& holder = f.Global().playerHolders[owner];
  // During the wait no random number is drawn, since the first condition already decides.
  if (f.Number < holder.betterItemNext || rng.nextInt(0, 100) >= player->betterGadgetChances[size_t(gadget)])
    return originalQuality;

  // The entries are read as running sums. With 60, 90, 100, a draw of 59 raises the quality by 1,
  // a draw of 75 by 2 and a draw of 95 by 3, up to maxGadgetQuality.
  const auto& sums = f.Config().betterItemChances;
  if (sums.empty()) return originalQuality;
  int draw = rng.nextInt(0, sums.back());
  for (size_t i = 0; i < sums.size(); i++) {
    if (draw >= sums[i]) continue;
    // Only an improvement starts the wait; a failed draw leaves the next gadget its chance.
    holder.betterItemNext = f.In(f.Config().betterItemEvery);
    return int8_t(std::min<int>(f.Config().maxGadgetQuality, originalQuality + int(i) + 1));
  }
  return originalQuality;
}

EntityRef OverspawnThrowCheck(Frame& f, RandomSession& rng, const ItemThrow& how) {
  PlayerRef owner = how.spawner;
  // The slot must be checked before it serves as an index into playerHolders.
  if (!owner.valid() || owner.slot() >= MAX_PLAYERS) return {};
  const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(owner);
  PlayerHolder& holder = f.Global().playerHolders[owner];
  if (!player || player->gadgetDropSum == 0 || f.Number < holder.overspawnItemNext) return {};

  int draw = rng.nextInt(0, 100);
  if (draw >= player->gadgetDropSum) return {};
  int gadget = 0;
  // Takes each gadget's share off the draw until the rest fits. With shares 10, 5, 20, a draw of
  // 12 leaves 2 after the first, which is below 5, so gadget 1 is chosen. The bound keeps the
  // index on the last entry at most.
  while (gadget < int(player->gadgetDropChances.size()) - 1 && draw >= player->gadgetDropChances[size_t(gadget)])
    draw -= player->gadgetDropChances[size_t(gadget++)];
  EntityRef item = TryThrowIndexedItem(f, rng, gadget + GADGET_INDEX_BASE, how);
  if (!item) return {};
  f.need<TakeableItem>(item).ownPlayer = owner;
  // Set only once an item exists, so a draw that fails or meets a full limit doesn't start the
  // wait.
  holder.overspawnItemNext = f.In(f.Config().overspawnItemEvery);
  return item;
}

// If too many such items are in play, none is made, but the player still pays his scraps and waits for the cooldown.
EntityRef CraftItem(Frame& f, PlayerHolder& holder, const Transform2D& transform, const TransformVertical& vertical,
                    RandomSession& rng, const LiveData& live) {
  uint8_t cost = f.Config().GetScrapsToCrafting(f, holder.player);
  // A refusal here costs nothing. It also ensures that the subtraction below can't go under 0.
  if (holder.scraps < cost || f.Number < holder.allowCrafingFrame) {
    f.logVerified("#CRAFTING# player {0} try craft but have {1}/{2} scraps and cooldown {3} on frame {4}",
                  holder.player, holder.scraps, cost, holder.allowCrafingFrame, f.Number);
    return {};
  }
  holder.scraps = uint16_t(holder.scraps - cost);
  EntityRef item =
      CreateCraftedItem(f, 1, GenerateCraftedItemIndex(rng, live), transform, vertical, rng, 0, holder.player);
  if (item) f.logVerified("#CRAFTING# frame {1}: player {0} craft {2}", live.myOwner, f.Number, item);
  else f.logVerified("#CRAFTING# player {0} try craft but there is no free items", live.myOwner);
  holder.allowCrafingFrame = f.In(f.Config().craftingCooldown);
  return item;
}

int GenerateCraftedItemIndex(RandomSession& rng, const LiveData& live) {
  // Multiplying instead of dividing avoids rounding: with a maxHP of 2000, 1333 hit points are few
  // enough and 1334 aren't. The hurt hero's medkit is tried before armour, and each draw happens
  // only if its need exists.
  if (3 * live.hp < 2 * live.maxHP && rng.nextInt(0, 2) == 0) return indexOf(GadgetType::Medkit);
  if (2 * live.kevlar < live.maxKevlar && rng.nextInt(0, 4) == 0) return indexOf(GadgetType::Kevlar);
  return GADGET_INDEX_BASE + rng.nextInt(0, GADGET_TYPES);
}

EntityRef CreateCraftedItem(Frame& f, int8_t quality, int itemIndex, const Transform2D& transform,
                            const TransformVertical& vertical, RandomSession& rng, Fixed rotationOffset,
                            PlayerRef owner) {
  // Negative indices must stop here, because TryThrowIndexedItem() checks only the upper end.
  if (itemIndex < 0) return {};
  ItemThrow how{transform.Position, vertical.Position, rotate(Vec2::up(), rotationOffset + transform.Rotation), 6,
                owner};
  return TryThrowIndexedItem(f, rng, itemIndex, how, quality);
}
}  // namespace ItemSpawning
