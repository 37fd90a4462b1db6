#pragma once
// What bots and NPCs want.

class Frame;
struct PlayerBot;
struct PlayerHolder;
struct TakeableItemData;

namespace PickTargetHelpers {
int RateTakeableItem(const Frame& f, const PlayerBot& bot, const TakeableItemData& item, const PlayerHolder& holder);  // 0 or more: worth taking
}
