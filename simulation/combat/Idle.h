#pragma once
// An idle player does nothing, as if his phone lay on the table. Where the last one alive wins, players are idle, too,
// who only go some steps and don't fight, as one touch now and then is no play, and those who run about but hit nobody
// for long. Whoever sits in a car isn't idle, nor is a pupil in a lesson, who may read as long as he likes.

class Frame;
struct EntityRef;

bool isIdle(const Frame& f, EntityRef character);  // for longer than anybody takes aim, reads or lies in wait
