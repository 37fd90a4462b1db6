#pragma once

class Frame;
struct PlayerHolder;

// One frame of a player's slot: waits for him, spawns him in time, brings him back, and does what he commands.
void updatePlayerSlot(Frame& f, PlayerHolder& holder);
