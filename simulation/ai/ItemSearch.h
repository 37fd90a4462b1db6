#pragma once
// What a bot collects when it isn't fighting: a crate from the sky, a small crate, a treasure, an item, or something
// that it makes from its scraps.

#include "simulation/ai/Bot.h"

namespace ItemSearch {
struct Range {
  Fixed sqrRadius = 324;  // of items; crates may be a little farther
  bool isChoosy = true;   // whether it may leave what it doesn't need
};

EntityRef nearestSmallCrate(BotOnField& bot, Fixed& within);  // a squared distance, which becomes the crate's

// Gives the bot a new target. False when there is nothing to collect.
bool findTarget(BotOnField& bot, const Range& range);
bool craftTarget(BotOnField& bot);

// Roams: keeps the bot's point or finds another one in the next play area. True when it is new.
bool isOnItsWay(const BotOnField& bot);  // to a point worth keeping
bool findRoamingPoint(BotOnField& bot, bool withTeam);
bool goToNewRoamingPoint(BotOnField& bot, bool withTeam);  // whatever the old one was
}  // namespace ItemSearch

namespace FlockingBehaviour {
// Where the friends of somebody are; the nearer one is, the more he counts. Zero when there is none, or when that place
// lies within so many units squared.
Vec2 TeamCenterOfMass(Frame& f, Vec2 position, PlayerRef owner, int maxDistFromTeam);
}  // namespace FlockingBehaviour
