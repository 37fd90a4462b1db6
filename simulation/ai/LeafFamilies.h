/*
 * Declares the registration functions through which sets of leaves are put together: each takes
 * the same Leaves object, to which a family is added. Leaves is only declared here, so a source
 * file that registers types must include its full definition.
 */
#pragma once
// The groups of leaves that addBotLeaves and addNpcLeaves put together.

class Leaves;

void addBotDecisions(Leaves& leaves);
void addBotResets(Leaves& leaves);
void addBotFollowPath(Leaves& leaves);
void addBotShooting(Leaves& leaves);
void addBotSpawning(Leaves& leaves);
void addBotRoaming(Leaves& leaves);
void addBotFighting(Leaves& leaves);
void addCloseCombat(Leaves& leaves);
void addEasyPrey(Leaves& leaves);
void addShieldReactions(Leaves& leaves);
void addDominanceRoutine(Leaves& leaves);
void addVehicleRide(Leaves& leaves);
void addInterestItems(Leaves& leaves);
void addPayloadMech(Leaves& leaves);
void addBotOwners(Leaves& leaves);
void addTutorialBots(Leaves& leaves);

// NpcLife.cpp joins these four in its addNpcLeaves.
void addNpcDecisions(Leaves& leaves);
void addNpcMovement(Leaves& leaves);
void addNpcTargets(Leaves& leaves);
void addHeroBossLeaves(Leaves& leaves);
