#pragma once
// What the script of the first tutorial puts on the map: scraps to collect, zombies that wait to be shot, mercenaries,
// the boss and the rivals. The map file has a `team` line for each Mark, in the same order, and a `bonus` line for each
// scrap, whose `mode` tells when the scrap appears.

#include <optional>

#include "lockstep/numbers/Vec2.h"
#include "lockstep/state/Refs.h"

class Frame;
struct PlayerHolder;
struct Transform2D;

namespace TutorialStage {
enum Mark { START, GRENADIER, SHOTGUNNER, BOSS, FRIEND, RIVALS };  // the second rival's mark is RIVALS + 1
// In the map file, a `team` line with one of these modes marks a place for a zombie.
enum MarkMode { ON_BRIDGE = 1, AT_START = 2 };
constexpr int LAST_SCRAP = -1;  // the `mode` of the `bonus` line for the last scrap

Vec2 at(const Frame& f, int mark);
EntityRef pupil(const Frame& f);           // the player's character
void point(Frame& f, EntityRef thing);     // the client shows the thing to the player
std::optional<Vec2> goal(const Frame& f);  // where the present step wants him to go; none: he is where he should be

void placeScraps(Frame& f, int mode);
void placeGadgets(Frame& f);
void makeLasting(Frame& f, EntityRef item);  // the item never expires, and the client draws attention to it

void placeMercenaries(Frame& f);
void placeZombies(Frame& f, MarkMode mode);
void placeFirstZombie(Frame& f, bool isPointedAt);  // within shooting distance
void placeTurretsZombie(Frame& f);
void surroundPupil(Frame& f);
void replaceZombiesByBoss(Frame& f);
void placeRivals(Frame& f);

void finishMercenaries(Frame& f);
void finishZombies(Frame& f, bool walk);
void holdZombies(Frame& f);
void destroyCars(Frame& f);
}  // namespace TutorialStage
