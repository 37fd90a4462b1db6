#pragma once
// Somebody who neither moves nor shoots, as if his phone lay on the table. Who sits in a car is none, nor is a pupil in
// a lesson, who may read as long as he likes.

class Frame;
struct EntityRef;

bool isIdle(const Frame& f, EntityRef character);  // for longer than anybody takes aim or reads what he may choose
bool isIdleForLong(const Frame& f, EntityRef character);
