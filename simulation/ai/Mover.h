#pragma once
// An entity that finds its own way: an NPC, clone, drone or spiderling. Its PathFinder finds the path, its
// SteeringAgent moves the body along it, and its AiTargeting says where it wants to go and whom it hunts. Actions of
// behaviour graphs move it through a Mover:
//
//   if (Mover mover(f, entity); mover) mover.goTo(point);

#include "lockstep/navigation/Agents.h"
#include "lockstep/physics/Transforms.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/Frame.h"

struct Mover {
  Mover(Frame& f, EntityRef entity);
  // False while the entity spawns, as some components are missing.
  explicit operator bool() const { return targeting && transform && vertical && finder; }

  void goTo(Vec2 point);              // a point on its ground()
  void goAnywhere();                  // to a random place on the map; sets AITimer, so that it soon plans anew
  void stay();                        // its target becomes the place where it is
  void endMove();                     // stands still, and its move is over
  void loseInterest();                // in whom it follows
  void setSpeed(Fixed speed);         // units per second; less while it is slowed down
  void face(bool inMovement = true);  // turns to what it shoots or aims at, else to where it walks

  // Whether it is a mortar that takes aim: it stands still meanwhile.
  static bool isTakingAim(const Frame& f, EntityRef entity);
  bool isTakingAim() const { return isTakingAim(f, entity); }
  bool isAt(Vec2 point, Fixed speed) const;  // or gets there within this frame
  PlayerRef owner() const;                   // none without health data
  Fixed sqrDistanceTo(Vec2 point) const { return sqrDistance(transform->Position, point); }
  const NavMesh& ground() const;  // the mesh for its place and height

  Frame& f;
  EntityRef entity;
  AiTargeting* targeting;
  Transform2D* transform;
  TransformVertical* vertical;
  PathFinder* finder;
  SteeringAgent* steering;
  RandomSession& rng;  // the entity's own, or the frame's if it has none
};

// The position of an entity, if it has one.
const Vec2* positionOf(const Frame& f, EntityRef entity);
// The character of the player whom the entity serves.
EntityRef ownerCharacter(const Frame& f, EntityRef entity);
