#pragma once
// What runs for some days: events, calendars, frenzies.

#include <functional>

class Traveller;

// Opens one after the other, as long as something of them is due, and takes what is in their windows; `take` tells
// whether there may be more in this one.
bool lookThroughEvents(Traveller& player, const std::function<int()>& due, const std::function<bool()>& take);
