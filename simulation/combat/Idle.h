#pragma once
// Somebody who does nothing, as if his phone lay on the table. Where the last one wins, that is also whoever goes no
// further than some steps and doesn't fight, as one touch now and then is no play, and whoever runs about but hits
// nobody. Whoever sits in a car is none, nor is a pupil in a lesson, who may read as long as he likes.

class Frame;
struct EntityRef;

bool isIdle(const Frame& f, EntityRef character);  // for longer than anybody takes aim, reads or lies in wait
