#pragma once
// What the script of the first tutorial puts on the map: scraps to collect, zombies that wait to be shot, mercenaries,
// the boss and the rivals. The map's team areas mark their places, in the order of Mark; the mode of a bonus place
// tells when a scrap appears there.

#include <optional>

#include "lockstep/numbers/Vec2.h"
#include "lockstep/state/Refs.h"

class Frame;
struct PlayerHolder;
struct Transform2D;

namespace TutorialStage {
enum Mark { START, GRENADIER, SHOTGUNNER, BOSS, FRIEND, RIVALS };  // RIVALS: the first of two
enum MarkMode { ON_BRIDGE = 1, AT_START = 2 };                     // the modes of the marks where zombies stand
constexpr int LAST_SCRAP = -1;                                     // the mode of the place where the last scrap appears

Vec2 at(const Frame& f, int mark);
EntityRef pupil(const Frame& f);           // the player's character
void point(Frame& f, EntityRef thing);     // the client shows the thing to the player
std::optional<Vec2> goal(const Frame& f);  // where the present step wants him to go; none: he is where he should be

void placeScraps(Frame& f, int mode);
void placeGadgets(Frame& f);
void makeLasting(Frame& f, EntityRef item);  // the item never expires, and the client shows it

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
