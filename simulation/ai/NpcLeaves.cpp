/*
 * Supplies an addNpcLeaves that registers nothing. A program can link either this definition or
 * the one in NpcLife.cpp, not both.
 */
#include "lockstep/machines/Leaves.h"
#include "simulation/ai/Behaviour.h"

void addNpcLeaves(Leaves&) {}
