#pragma once
// Moves the legs of figures that may run in one direction and look in another.

#include "engine/figures/Animator.h"
#include "simulation/model/Frame.h"

namespace QV::Game {

// Sets the animator's speedSqr, stride and pace. Returns speedSqr.
float setWalk(engine::Animator& animator, const Frame& frame, EntityRef entity);

// Turns the launchers on a hero's shoulders to where his rockets fly, or ahead while he fires none.
void turnLaunchers(engine::Animator& animator, const Frame& frame, EntityRef entity);

// The velocity with which a body falls: away from what hit it, and in the direction of the blow.
engine::Vector3 fallVelocity(engine::Vector3 place, Vec2 hitPosition, Vec2 direction);

}  // namespace QV::Game
