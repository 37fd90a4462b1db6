#pragma once
// What runs for some days: events, calendars, frenzies.

#include <functional>

class Traveller;

// Opens one event after the other, as long as `due` isn't 0. `take` takes what is in the open window, and returns
// whether there may be more in it.
bool lookThroughEvents(Traveller& player, const std::function<int()>& due, const std::function<bool()>& take);
