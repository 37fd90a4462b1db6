#pragma once

class Frame;
struct PlayerHolder;

// One frame of a player's slot: waits for the player, spawns him when it is time, lets him come back after his death,
// and carries out his commands.
void updatePlayerSlot(Frame& f, PlayerHolder& holder);
