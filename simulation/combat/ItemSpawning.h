#pragma once
// How items come into the match: dropped from a little above the ground ("spawn") or thrown out ("throw"). Here are
// the counts of items in play and their limits, better gadgets for those who earned them, and crafting.
//
// An item index names what is made: 0 to 3 a CommonItemType, from 4 on a GadgetType. 255 stands for no item: the table
// to draw from was empty.

#include "lockstep/numbers/Vec2.h"
#include "simulation/enums/GadgetType.h"
#include "simulation/enums/ItemTypes.h"
#include "simulation/model/ItemComponents.h"

class Frame;
struct LiveData;
struct PlayerHolder;
struct Transform2D;
struct TransformVertical;

// Where an item is thrown from and how. `direction` is a unit vector.
struct ItemThrow {
  Vec2 position;
  Fixed h;
  Vec2 direction;
  Fixed force;
  PlayerRef spawner;  // who caused the throw; if the item is a gadget, his gear may raise its quality
};

namespace ItemSpawning {
inline constexpr int GADGET_INDEX_BASE = 4, INDEX_COUNT = GADGET_INDEX_BASE + GADGET_TYPES, NO_INDEX = 255;
constexpr int indexOf(CommonItemType item) { return int(item); }
constexpr int indexOf(GadgetType gadget) { return GADGET_INDEX_BASE + int(gadget); }

// The Try... functions return no entity when too many such items are in play.
EntityRef TryCreateCommonItem(Frame& f, CommonItemType item, Vec2 position, int8_t quality);
EntityRef TryCreateGadget(Frame& f, GadgetType gadget, int8_t quality, Vec2 position, PlayerRef spawner,
                          bool force = false);
void SetItemFall(Frame& f, EntityRef item, Fixed spawnH);
void SetItemThrown(Frame& f, RandomSession& rng, EntityRef item, const ItemThrow& how);

EntityRef TrySpawnIndexedItem(Frame& f, Vec2 position, Fixed baseH, int itemIndex, PlayerRef spawner = {});
EntityRef TryThrowIndexedItem(Frame& f, RandomSession& rng, int itemIndex, const ItemThrow& how, int8_t quality = 1);

Vec2 directionOf(RandomSession& rng, Vec2 killDirection);  // a random direction if the kill has none
// Roughly the direction to the killer, in which the items of the dead fly.
Vec2 towardsKiller(RandomSession& rng, Vec2 killDirection);

// Flings coins out in a ring, or in two rings when there are many.
void throwCoinRings(Frame& f, RandomSession& rng, ItemThrow how, int coins);

void AddForAllPlayers(Frame& f, EntityRef item);  // each of them may take it once

// An item in play is gone: it no longer counts for the limits.
void forget(Frame& f, CommonItemType item);
void forget(Frame& f, GadgetType gadget);

// Whether spawners may make one more such item. They have a lower limit than all other sources of items.
bool PassOverspawnCheck(const Frame& f, int itemIndex);

int8_t RecomputeGadgetQuality(Frame& f, RandomSession& rng, int8_t originalQuality, GadgetType gadget, PlayerRef owner);

// May drop one more gadget, by the chance that the attachments of a killer's weapon give. Only his team may take it.
EntityRef OverspawnThrowCheck(Frame& f, RandomSession& rng, const ItemThrow& how);

EntityRef CraftItem(Frame& f, PlayerHolder& holder, const Transform2D& transform, const TransformVertical& vertical,
                    RandomSession& rng, const LiveData& live);
int GenerateCraftedItemIndex(RandomSession& rng,
                             const LiveData& live);  // a hurt player mostly gets an item that heals
EntityRef CreateCraftedItem(Frame& f, int8_t quality, int itemIndex, const Transform2D& transform,
                            const TransformVertical& vertical, RandomSession& rng, Fixed rotationOffset,
                            PlayerRef owner);

// Items thrown in a fan lie at 0, -step, +step, -2 step, +2 step ...
constexpr Fixed nextInFan(Fixed offset, Fixed step) { return offset < 0 ? -offset : -(offset + step); }
}  // namespace ItemSpawning
