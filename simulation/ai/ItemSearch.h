#pragma once
// What a bot collects when it isn't fighting: a crate from the sky, a small crate, a treasure, an item, or something
// that it makes from its scraps.

#include "simulation/ai/Bot.h"

namespace ItemSearch {
struct Range {
  Fixed sqrRadius = 324;  // of items; crates may be a little farther
  bool isChoosy = true;   // whether the bot may ignore items that it doesn't need
};

EntityRef nearestSmallCrate(BotOnField& bot, Fixed& within);  // `within` is squared, and becomes the crate's distance

// Gives the bot a new target. False when there is nothing to collect.
bool findTarget(BotOnField& bot, const Range& range);
bool craftTarget(BotOnField& bot);

// Roaming: without anything to collect, the bot walks to a point in the next play area. The last two return true if
// they have given it a new point.
bool isOnItsWay(const BotOnField& bot);  // whether the bot walks to a point that is worth keeping
bool findRoamingPoint(BotOnField& bot, bool withTeam);
bool goToNewRoamingPoint(BotOnField& bot, bool withTeam);  // even if the old one is worth keeping
}  // namespace ItemSearch

namespace FlockingBehaviour {
// The middle of the positions of `owner`'s friends, in which friends near `position` count more. Zero if there are no
// friends, or if the middle is near `position`: its squared distance is at most `maxDistFromTeam`.
Vec2 TeamCenterOfMass(Frame& f, Vec2 position, PlayerRef owner, int maxDistFromTeam);
}  // namespace FlockingBehaviour
