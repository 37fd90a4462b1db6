#pragma once
// An idle player does nothing, as if his phone lay on the table. In modes where the last one alive wins, two more kinds
// of players are idle: those who only take a few steps and don't fight, and those who run about but hit nobody for
// long. Players in cars are never idle, nor are beginners in a lesson, who may read as long as they like.

class Frame;
struct EntityRef;

bool isIdle(const Frame& f, EntityRef character);  // true only after a longer pause than aiming or an ambush takes
