#pragma once
// What runs for some days: events, calendars, frenzies.

#include <functional>

class Traveller;

// Opens one after the other, as long as something of them is due, and lets him take what is in their windows.
bool lookThroughEvents(Traveller& player, const std::function<int()>& due, const std::function<void()>& take);
