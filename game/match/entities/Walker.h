#pragma once
// Moves the legs of figures that may run one way and look another.

#include "engine/figures/Animator.h"
#include "simulation/model/Frame.h"

namespace QV::Game {

// Sets the animator's speedSqr, stride and pace. Returns speedSqr.
float setWalk(engine::Animator& animator, const Frame& frame, EntityRef entity);

// Turns the launchers on a hero's shoulders to where his rockets go, else ahead.
void turnLaunchers(engine::Animator& animator, const Frame& frame, EntityRef entity);

// How a body falls: away from what hit it, and along the blow.
engine::Vector3 fallVelocity(engine::Vector3 place, Vec2 hitPosition, Vec2 direction);

}  // namespace QV::Game
